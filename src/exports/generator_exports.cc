#include "base/size.h"
#include "exports/marshalling.h"
#include "generator/bar_code_generator.h"
#include "tavix/bar_code_generator.h"
#include "tavix/bit_array_helper.h"
#include "values/bit_array_helper.h"

using namespace tavix;

TavixHandle BarCodeGenerator_CreateBarCodeGeneratorS(TavixHandle settings, char** error) {
  return Export(
      error, [&] { return ObjectToPtr(std::make_shared<BarCodeGenerator>(PtrToObject<BarcodeSettings>(settings))); });
}

IntPtrArray BarCodeGenerator_GenerateImageBytes(TavixHandle generator, char** error) {
  return Export(error, [&] { return BytesToArray(RequireObject<BarCodeGenerator>(generator)->GenerateImageBytes()); });
}

IntPtrArray BarCodeGenerator_GenerateImageBytesB(TavixHandle generator, TavixHandle size, char** error) {
  return Export(error, [&] {
    Size image_size = PtrToValue<Size>(size);
    return BytesToArray(RequireObject<BarCodeGenerator>(generator)->GeneratePixels(image_size));
  });
}

void BarCodeGenerator_CopySettings(TavixHandle, TavixHandle destination, TavixHandle source, char** error) {
  Export(error, [&] {
    BarCodeGenerator::CopySettings(*RequireObject<BarcodeSettings>(destination),
                                   *RequireObject<BarcodeSettings>(source));
  });
}

TavixHandle BitArrayHelper_ToBitArray(const char* text, char** error) {
  return Export(error, [&] { return ValueToPtr(BitArrayHelper::ToBitArray(PtrToString(text))); });
}

IntPtrArray BitArrayHelper_ToBitMatrix(const char* const* rows, int32_t count, char** error) {
  return Export(error, [&] {
    std::vector<BitArray> arrays;
    for (const std::u16string& row : PtrToStringArray(rows, count)) arrays.push_back(BitArrayHelper::ToBitArray(row));
    return ValuesToArray(arrays);
  });
}

TavixHandle BitArrayHelper_PopFront(TavixHandle bit_arrays, char** error) {
  return Export(error, [&] { return ObjectToPtr(BitArrayHelper::PopFront(*RequireObject<BitArrays>(bit_arrays))); });
}
TavixHandle BitArrayHelper_PopBack(TavixHandle bit_arrays, char** error) {
  return Export(error, [&] { return ObjectToPtr(BitArrayHelper::PopBack(*RequireObject<BitArrays>(bit_arrays))); });
}
