#!/usr/bin/env python3
"""Draws a barcode into a PNG file and reads it back: draw_and_read.py [FILE [TEXT]]"""
import ctypes
import os
import sys
from ctypes import c_char_p, c_float, c_int32, c_uint8, c_uint64, c_void_p
from pathlib import Path


class IntPtrArray(ctypes.Structure):
    _pack_ = 1
    _layout_ = "ms"  # what _pack_ means; newer versions of Python want it said
    _fields_ = [("count", c_int32), ("slots", c_uint64 * 10), ("reserved", c_uint8 * 4)]


built_here = Path(__file__).resolve().parent.parent / "build/release/libtavix.so"
installed = "libtavix.so.0"
library = ctypes.CDLL(os.environ.get("TAVIX_LIBRARY") or (str(built_here) if built_here.exists() else installed))


def function(name, result, *arguments):
    """A function of the library that raises its failures. Without a type ctypes takes results for 32 bits."""
    call = library[name]
    call.restype = result
    call.argtypes = [*arguments, ctypes.POINTER(c_void_p)]

    def checked(*values):
        error = c_void_p()
        answer = call(*values, ctypes.byref(error))
        if error:
            raise RuntimeError(take_text(error.value))
        return answer

    return checked


free_buffer = library["Tavix_FreeHGlobal"]
free_buffer.argtypes = [c_void_p]
free_handle = library["Tavix_FreeHandle"]
free_handle.argtypes = [c_uint64]


def take_text(address):
    """Copies a text and frees it. As c_char_p it would arrive as a copy whose original nobody can free."""
    text = ctypes.string_at(address).decode()
    free_buffer(address)
    return text


create_settings = function("BarcodeSettings_CreateBarcodeSettings", c_uint64)
set_type = function("BarcodeSettings_set_Type", None, c_uint64, c_int32)
set_data = function("BarcodeSettings_set_Data", None, c_uint64, c_char_p)
set_module_width = function("BarcodeSettings_set_X", None, c_uint64, c_float)
create_generator = function("BarCodeGenerator_CreateBarCodeGeneratorS", c_uint64, c_uint64)
generate_image = function("BarCodeGenerator_GenerateImageBytes", IntPtrArray, c_uint64)
scan = function("BarcodeScanner_ScanF", IntPtrArray, c_char_p)

QR_CODE = 24  # BarCodeType_QRCode


def draw(path, text):
    settings = create_settings()
    set_type(settings, QR_CODE)
    set_data(settings, text.encode())
    set_module_width(settings, 1)  # millimetre
    generator = create_generator(settings)
    png = generate_image(generator)
    Path(path).write_bytes(ctypes.string_at(png.slots[0], png.count))
    free_buffer(png.slots[0])
    free_handle(generator)
    free_handle(settings)


def read(path):
    texts = scan(path.encode())
    addresses = (c_uint64 * texts.count).from_address(texts.slots[0])
    found = [take_text(address) for address in addresses]
    free_buffer(texts.slots[0])
    return found


def main():
    path = sys.argv[1] if len(sys.argv) > 1 else "barcode.png"
    text = sys.argv[2] if len(sys.argv) > 2 else "Hello, barcode!"
    draw(path, text)
    print(f'{path} shows "{text}"')
    found = read(path)
    for text in found:
        print(f'read back: "{text}"')
    if not found:
        sys.exit(f"{path} holds no barcode")


main()
