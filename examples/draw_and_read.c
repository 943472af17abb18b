/* Draws a barcode into a PNG file and reads it back: draw_and_read [FILE [TEXT]] */
#include <stdio.h>
#include <stdlib.h>

#include "tavix/bar_code_generator.h"
#include "tavix/barcode_scanner.h"
#include "tavix/barcode_settings.h"

/* One slot serves all calls; the first failure ends the program. */
static char* error = NULL;

static void check(const char* doing) {
  if (!error) return;
  fprintf(stderr, "%s failed: %s\n", doing, error);
  Tavix_FreeAllAllocated();
  exit(1);
}

static void draw(const char* path, const char* text) {
  TavixHandle settings = BarcodeSettings_CreateBarcodeSettings(&error);
  check("Drawing");
  BarcodeSettings_set_Type(settings, BarCodeType_QRCode, &error);
  BarcodeSettings_set_Data(settings, text, &error);
  BarcodeSettings_set_X(settings, 1, &error); /* modules of one millimetre */

  TavixHandle generator = BarCodeGenerator_CreateBarCodeGeneratorS(settings, &error);
  IntPtrArray png = BarCodeGenerator_GenerateImageBytes(generator, &error);
  check("Drawing");

  void* bytes = (void*)png.slots[0];
  FILE* file = fopen(path, "wb");
  if (!file || fwrite(bytes, 1, png.count, file) != (size_t)png.count || fclose(file) != 0) {
    perror(path);
    exit(1);
  }
  Tavix_FreeHGlobal(bytes);
  Tavix_FreeHandle(generator);
  Tavix_FreeHandle(settings);
  printf("%s shows \"%s\"\n", path, text);
}

static void read_back(const char* path) {
  IntPtrArray infos = BarcodeScanner_ScanInfo(path, &error);
  check("Reading");
  /* Up to ten handles stand in the array itself. */
  const uint64_t* handles = infos.count > 10 ? (const uint64_t*)infos.slots[0] : NULL;
  for (int i = 0; i < infos.count; ++i) {
    TavixHandle info = handles ? handles[i] : infos.slots[i];
    char* text = BarcodeInfo_get_DataString(info, &error);
    check("Reading");
    printf("read back: \"%s\"\n", text);
    Tavix_FreeHGlobal(text);
    Tavix_FreeHandle(info);
  }
  if (handles) Tavix_FreeHGlobal((void*)handles);
  if (infos.count == 0) {
    fprintf(stderr, "%s holds no barcode\n", path);
    exit(1);
  }
}

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "barcode.png";
  draw(path, argc > 2 ? argv[2] : "Hello, barcode!");
  read_back(path);
  return 0;
}
