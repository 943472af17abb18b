#include "exports/member.h"

#include <algorithm>

namespace tavix {

bool Member::Type::Accepts(const MemberValue& value) const {
  if (value.index() != Index) return false;
  const auto* object = std::get_if<HandleTable::Entry>(&value);
  return !object || !object->object || *object->type == *Object;  // no object stands for one of any kind
}

bool Member::Accepts(const MemberValues& arguments) const {
  return std::equal(arguments.begin(), arguments.end(), Parameters.begin(), Parameters.end(),
                    [](const MemberValue& argument, const Type& parameter) { return parameter.Accepts(argument); });
}

}  // namespace tavix
