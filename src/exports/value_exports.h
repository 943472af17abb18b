#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>

#include "exports/marshalling.h"

// What the exported functions of all value kinds (points, sizes, rectangles) share. Values behind handles never change:
// every function that yields a value returns a new handle.

namespace tavix {

// Equal values have equal hashes within a process; +0 and -0 count as one value, and so do all NaN.
int32_t HashComponents(std::initializer_list<int32_t> components);
int32_t HashComponents(std::initializer_list<float> components);

// The shortest digits that read back as the same number, with an exponent beyond nine places before the point or four
// behind it.
std::string NumberText(int32_t value);
std::string NumberText(float value);

// Float to whole number; what an int32_t cannot hold becomes the least one.
int32_t CeilingToInt(float value);
int32_t RoundToInt(float value);  // halves to even
int32_t TruncateToInt(float value);

// Whether the second handle names the same value; one of any other kind, or none, is no failure.
template <class Value>
bool EqualsAny(TavixHandle value, TavixHandle other) {
  Value first = PtrToValue<Value>(value);
  return HandleTable::Instance().Names<Value>(other) && first == PtrToValue<Value>(other);
}

// For functions without a result: they tell of handles of another kind and do nothing else.
template <class Value, class Argument>
void TestHandles(TavixHandle value, TavixHandle argument) {
  PtrToValue<Value>(value);
  PtrToValue<Argument>(argument);
}

}  // namespace tavix

#define TAVIX_VALUE_EXPORTS(Kind)                                                   \
  TavixHandle Kind##_Create(char** error) {                                         \
    return Export(error, [&] { return ValueToPtr(Kind{}); });                       \
  }                                                                                 \
  TavixHandle Kind##_Empty(char** error) {                                          \
    return Export(error, [&] { return ValueToPtr(Kind{}); });                       \
  }                                                                                 \
  uint8_t Kind##_Equals(TavixHandle value, TavixHandle other, char** error) {       \
    return Export(error, [&] { return EqualsAny<Kind>(value, other); });            \
  }                                                                                 \
  int32_t Kind##_GetHashCode(TavixHandle value, char** error) {                     \
    return Export(error, [&] { return Hash(PtrToValue<Kind>(value)); });            \
  }                                                                                 \
  char* Kind##_ToString(TavixHandle value, char** error) {                          \
    return Export(error, [&] { return Utf8ToPtr(Text(PtrToValue<Kind>(value))); }); \
  }

#define TAVIX_VALUE_COMPARISONS(Kind)                                                 \
  uint8_t Kind##_op_Equality(TavixHandle a, TavixHandle b, char** error) {            \
    return Export(error, [&] { return PtrToValue<Kind>(a) == PtrToValue<Kind>(b); }); \
  }                                                                                   \
  uint8_t Kind##_op_Inequality(TavixHandle a, TavixHandle b, char** error) {          \
    return Export(error, [&] { return PtrToValue<Kind>(a) != PtrToValue<Kind>(b); }); \
  }

#define TAVIX_VALUE_GETTER(Kind, Type, Member, expression)    \
  Type Kind##_get_##Member(TavixHandle value, char** error) { \
    return Export(error, [&]() -> Type {                      \
      Kind v = PtrToValue<Kind>(value);                       \
      return expression;                                      \
    });                                                       \
  }

#define TAVIX_VALUE_SETTER(Kind, Type, Member)                                    \
  TavixHandle Kind##_set_##Member(TavixHandle value, Type member, char** error) { \
    return Export(error, [&] {                                                    \
      Kind v = PtrToValue<Kind>(value);                                           \
      v.Member = member;                                                          \
      return ValueToPtr(v);                                                       \
    });                                                                           \
  }

// A function of two values, of the kinds A and B, under a name of the public interface.
#define TAVIX_BINARY_EXPORT(name, A, B, expression)                       \
  TavixHandle name(TavixHandle first, TavixHandle second, char** error) { \
    return Export(error, [&] {                                            \
      A a = PtrToValue<A>(first);                                         \
      B b = PtrToValue<B>(second);                                        \
      return ValueToPtr(expression);                                      \
    });                                                                   \
  }

// A function that makes another value of one of kind A.
#define TAVIX_CONVERSION_EXPORT(name, A, expression)  \
  TavixHandle name(TavixHandle value, char** error) { \
    return Export(error, [&] {                        \
      A a = PtrToValue<A>(value);                     \
      return ValueToPtr(expression);                  \
    });                                               \
  }
