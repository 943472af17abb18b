#pragma once

#include <cstdint>

#include "symbology/symbology_type.h"
#include "tavix/barcode_settings.h"

namespace tavix {

struct LinearSymbol {
  SymbologyType Type;
  int32_t CallerType;  // 0: callers have no number for it
  const char* Data;
  const char* Text;  // as it is read
};

// One symbol of every linear symbology that is drawn and read.
constexpr LinearSymbol kLinearSymbols[] = {
    {SymbologyType::Codabar, BarCodeType_Codabar, "40156", "40156"},
    {SymbologyType::Code11, BarCodeType_Code11, "123-45", "123-45"},
    {SymbologyType::Code39Standard, BarCodeType_Code39, "ABC-1234", "ABC-1234"},
    {SymbologyType::Code39Extended, BarCodeType_Code39Extended, "Ab/c", "Ab/c"},
    {SymbologyType::Code93Standard, BarCodeType_Code93, "TEST93", "TEST93"},
    {SymbologyType::Code93Extended, BarCodeType_Code93Extended, "Test 93", "Test 93"},
    {SymbologyType::Code128, BarCodeType_Code128, "N\u00B01234 fish", "N\u00B01234 fish"},
    {SymbologyType::GS1Code128, BarCodeType_EAN128, "(10)ABC(21)12", "(10)ABC(21)12"},
    {SymbologyType::EAN14, BarCodeType_EAN14, "09501101530003", "(01)09501101530003"},
    {SymbologyType::SCC14, BarCodeType_SCC14, "09501101530003", "(01)09501101530003"},
    {SymbologyType::SSCC18, BarCodeType_SSCC18, "376104250021234569", "(00)376104250021234569"},
    {SymbologyType::EAN8, BarCodeType_EAN8, "96385074", "9638507"},
    {SymbologyType::EAN13, BarCodeType_EAN13, "5901234123457", "590123412345"},
    {SymbologyType::UPCA, BarCodeType_UPCA, "036000291452", "03600029145"},
    {SymbologyType::UPCE, BarCodeType_UPCE, "123456", "0123456"},
    {SymbologyType::ISBN, 0, "9783161484100", "978316148410"},
    {SymbologyType::ISSN, 0, "03178471", "03178471"},
    {SymbologyType::ISMN, 0, "9790260000438", "979026000043"},
    {SymbologyType::Standard2of5, BarCodeType_Code25, "1234567", "1234567"},
    {SymbologyType::Interleaved2of5, BarCodeType_Interleaved25, "12345678", "12345678"},
    {SymbologyType::Matrix2of5, 0, "1234567", "1234567"},
    {SymbologyType::ItalianPost25, 0, "123456789012", "123456789012"},
    {SymbologyType::IATA2of5, 0, "1234567", "1234567"},
    {SymbologyType::ITF14, BarCodeType_ITF14, "1234567890123", "1234567890123"},
    {SymbologyType::ITF6, BarCodeType_ITF6, "123456", "123456"},
    {SymbologyType::MSI, BarCodeType_MSI, "1234", "1234"},
    {SymbologyType::VIN, 0, "1M8GDM9AXKP042788", "1M8GDM9AXKP042788"},
    {SymbologyType::DeutschePostIdentcode, BarCodeType_DeutschePostIdentcode, "56310243031", "56310243031"},
    {SymbologyType::DeutschePostLeitcode, BarCodeType_DeutschePostLeitcode, "2134807501640", "2134807501640"},
    {SymbologyType::OPC, BarCodeType_OPC, "123456789", "123456789"},
    {SymbologyType::PZN, BarCodeType_PZN, "12345678", "PZN-1234567"},
    {SymbologyType::SwissPostParcel, BarCodeType_SwissPostParcel, "RR473124829CH", "RR473124829CH"},
    {SymbologyType::DatabarOmniDirectional, BarCodeType_RSS14, "09501101530003", "(01)0950110153000"},
    {SymbologyType::DatabarTruncated, BarCodeType_RSS14Truncated, "09501101530003", "(01)0950110153000"},
    {SymbologyType::DatabarLimited, BarCodeType_RSSLimited, "09501101530003", "(01)0950110153000"},
    {SymbologyType::DatabarExpanded, BarCodeType_RSSExpanded, "(01)09501101530003", "(01)09501101530003"},
};

}  // namespace tavix
