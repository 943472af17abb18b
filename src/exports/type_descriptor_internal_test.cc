/*
 * Checks that a culture picks its format object by the type named in a TypeDescriptor, which is
 * passed through the C interface as a value behind a handle.
 */
#include "exports/type_descriptor.h"

#include <gtest/gtest.h>

#include "exports/marshalling.h"
#include "exports/call_test_helpers.h"
#include "tavix/culture_info.h"
#include "values/culture_info.h"

namespace tavix {
namespace {

TEST(TypeDescriptors, ChooseAFormat) {
  TavixHandle culture = CultureInfo_get_InvariantCulture(NoError());
  auto format = [&](const std::type_info& type) {
    return CultureInfo_GetFormat(culture, ValueToPtr(TypeDescriptor{type}), NoError());
  };
  auto invariant = CultureInfo::InvariantCulture();
  // Pointers are compared, so it must be the culture's own object, not an equal copy.
  EXPECT_EQ(PtrToObject<NumberFormat>(format(typeid(NumberFormat))), invariant->NumberFormat());
  EXPECT_EQ(PtrToObject<DateTimeFormat>(format(typeid(DateTimeFormat))), invariant->DateTimeFormat());
  // A type without a format yields handle 0, not a failure.
  EXPECT_EQ(format(typeid(int)), 0u);
}

}  // namespace
}  // namespace tavix
