#include "encoders/linear/leitcode_symbology.h"

namespace tavix {

std::string LeitcodeSymbology::Encode(const std::u16string& text) { return EncodeInForm(text, u"#####.###.###.## #"); }

}  // namespace tavix
