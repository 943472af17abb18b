#include "base/stream.h"
#include "exports/marshalling.h"
#include "scanner/barcode_scanner.h"
#include "tavix/barcode_scanner.h"

using namespace tavix;

namespace {

std::string PathOf(const char* path) { return path ? path : ""; }

std::optional<BarCodeType> TypeOf(int32_t type) { return static_cast<BarCodeType>(type); }

}  // namespace

IntPtrArray BarcodeScanner_Scan(const char* path, int32_t type, char** error) {
  return Export(error, [&] { return TextsToArray(BarcodeScanner::Scan(PathOf(path), TypeOf(type))); });
}

IntPtrArray BarcodeScanner_ScanF(const char* path, char** error) {
  return Export(error, [&] { return TextsToArray(BarcodeScanner::Scan(PathOf(path))); });
}

IntPtrArray BarcodeScanner_ScanFI(const char* path, uint8_t include_check_sum, char** error) {
  return Export(error, [&] { return TextsToArray(BarcodeScanner::Scan(PathOf(path), {}, include_check_sum)); });
}

IntPtrArray BarcodeScanner_ScanFBI(const char* path, int32_t type, uint8_t include_check_sum, char** error) {
  return Export(error,
                [&] { return TextsToArray(BarcodeScanner::Scan(PathOf(path), TypeOf(type), include_check_sum)); });
}

IntPtrArray BarcodeScanner_ScanS(TavixHandle stream, char** error) {
  return Export(error, [&] { return TextsToArray(BarcodeScanner::Scan(PtrToObject<Stream>(stream).get())); });
}

IntPtrArray BarcodeScanner_ScanSI(TavixHandle stream, uint8_t include_check_sum, char** error) {
  return Export(error, [&] {
    return TextsToArray(BarcodeScanner::Scan(PtrToObject<Stream>(stream).get(), {}, include_check_sum));
  });
}

IntPtrArray BarcodeScanner_ScanSBI(TavixHandle stream, int32_t type, uint8_t include_check_sum, char** error) {
  return Export(error, [&] {
    return TextsToArray(BarcodeScanner::Scan(PtrToObject<Stream>(stream).get(), TypeOf(type), include_check_sum));
  });
}

char* BarcodeScanner_ScanOne(const char* path, char** error) {
  return Export(error, [&] { return StringToPtr(BarcodeScanner::ScanOne(PathOf(path))); });
}

char* BarcodeScanner_ScanOneFI(const char* path, uint8_t include_check_sum, char** error) {
  return Export(error, [&] { return StringToPtr(BarcodeScanner::ScanOne(PathOf(path), {}, include_check_sum)); });
}

char* BarcodeScanner_ScanOneFBI(const char* path, int32_t type, uint8_t include_check_sum, char** error) {
  return Export(error,
                [&] { return StringToPtr(BarcodeScanner::ScanOne(PathOf(path), TypeOf(type), include_check_sum)); });
}

char* BarcodeScanner_ScanOneS(TavixHandle stream, char** error) {
  return Export(error, [&] { return StringToPtr(BarcodeScanner::ScanOne(PtrToObject<Stream>(stream).get())); });
}

char* BarcodeScanner_ScanOneSI(TavixHandle stream, uint8_t include_check_sum, char** error) {
  return Export(error, [&] {
    return StringToPtr(BarcodeScanner::ScanOne(PtrToObject<Stream>(stream).get(), {}, include_check_sum));
  });
}

char* BarcodeScanner_ScanOneSBI(TavixHandle stream, int32_t type, uint8_t include_check_sum, char** error) {
  return Export(error, [&] {
    return StringToPtr(BarcodeScanner::ScanOne(PtrToObject<Stream>(stream).get(), TypeOf(type), include_check_sum));
  });
}

IntPtrArray BarcodeScanner_ScanInfo(const char* path, char** error) {
  return Export(error, [&] { return ValuesToArray(BarcodeScanner::ScanInfo(PathOf(path))); });
}

IntPtrArray BarcodeScanner_ScanInfoFB(const char* path, int32_t type, char** error) {
  return Export(error, [&] {
    return ValuesToArray(BarcodeScanner::ScanInfo(PathOf(path), type == 0 ? std::nullopt : TypeOf(type)));
  });
}

char* BarcodeInfo_get_DataString(TavixHandle info, char** error) {
  return Export(error, [&] { return StringToPtr(RequireObject<BarcodeInfo>(info)->DataString); });
}

void BarcodeInfo_set_DataString(TavixHandle info, const char* text, char** error) {
  Export(error, [&] { RequireObject<BarcodeInfo>(info)->DataString = PtrToString(text); });
}

int64_t BarcodeInfo_get_BarCodeReadType(TavixHandle info, char** error) {
  return Export(error, [&] { return static_cast<int64_t>(RequireObject<BarcodeInfo>(info)->BarCodeReadType); });
}

void BarcodeInfo_set_BarCodeReadType(TavixHandle info, int32_t value, char** error) {
  Export(error, [&] { RequireObject<BarcodeInfo>(info)->BarCodeReadType = static_cast<BarCodeReadType>(value); });
}

IntPtrArray BarcodeInfo_get_Vertexes(TavixHandle info, char** error) {
  return Export(error, [&] { return ValuesToArray(RequireObject<BarcodeInfo>(info)->Vertexes()); });
}

char* BarcodeInfo_checkSum(TavixHandle info, char** error) {
  return Export(error, [&] {
    auto barcode = RequireObject<BarcodeInfo>(info);
    if (!barcode->CheckSum) throw NullReferenceException("The barcode has no check characters beside its text.");
    return StringToPtr(*barcode->CheckSum);
  });
}

char* BarcodeInfo_ToString(TavixHandle info, char** error) {
  return Export(error, [&] { return StringToPtr(RequireObject<BarcodeInfo>(info)->ToString()); });
}
