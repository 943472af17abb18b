#pragma once

#include <string_view>

#include "exports/member.h"

namespace tavix {

// The arguments of a method as one text: "int : 5, string : abc, true". Types are intptr (the number of a handle),
// string, int, long, double, bool, boolean and datetime; a value that its type cannot read stays a text, and so does an
// item without a type, unless it is a whole number. A text may begin with separators of its own:
// "${;:=}int=5;bool=true". Numbers and dates are those of the thread's culture.
MemberValues ParseParameterText(std::u16string_view text);

// Whether a text looks like a number of the thread's culture.
bool IsNumber(std::u16string_view text);

}  // namespace tavix
