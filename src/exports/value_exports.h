#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>

#include "exports/marshalling.h"

// What the exported functions of all value kinds (points, sizes, rectangles, dates ...) share. Values behind handles
// never change: every function that yields a value returns a new handle.

namespace tavix {

// Equal values have equal hashes within a process; +0 and -0 count as one value, and so do all NaN.
int32_t HashComponents(std::initializer_list<int32_t> components);
int32_t HashComponents(std::initializer_list<float> components);

// As the culture of the calling thread writes numbers.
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

// 1 when the second handle names a smaller value, -1 for a greater one, else 0.
template <class Value>
int32_t CompareValues(TavixHandle value, TavixHandle other) {
  Value first = PtrToValue<Value>(value), second = PtrToValue<Value>(other);
  return (first > second) - (first < second);
}

// The same with any other handle: 1 when it names nothing. ArgumentException with the key `wrong_kind` when it names
// something else.
template <class Value>
int32_t CompareToAny(TavixHandle value, TavixHandle other, const char* wrong_kind) {
  PtrToValue<Value>(value);  // fails for another kind
  if (!HandleTable::Instance().FindAny(other).object) return 1;
  if (!HandleTable::Instance().Names<Value>(other)) throw ArgumentException(wrong_kind);
  return CompareValues<Value>(value, other);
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

// All comparisons of a kind whose values follow one another. The tests for equality have names of their own in each.
#define TAVIX_ORDER_EXPORTS(Kind, wrong_kind)                                           \
  TAVIX_VALUE_COMPARISONS(Kind)                                                         \
  TAVIX_TEST_EXPORT(Kind##_EqualsTT, Kind, a == b)                                      \
  TAVIX_TEST_EXPORT(Kind##_op_LessThan, Kind, a < b)                                    \
  TAVIX_TEST_EXPORT(Kind##_op_LessThanOrEqual, Kind, a <= b)                            \
  TAVIX_TEST_EXPORT(Kind##_op_GreaterThan, Kind, a > b)                                 \
  TAVIX_TEST_EXPORT(Kind##_op_GreaterThanOrEqual, Kind, a >= b)                         \
  int32_t Kind##_Compare(TavixHandle first, TavixHandle second, char** error) {         \
    return Export(error, [&] { return CompareValues<Kind>(first, second); });           \
  }                                                                                     \
  int32_t Kind##_CompareToV(TavixHandle first, TavixHandle second, char** error) {      \
    return Export(error, [&] { return CompareValues<Kind>(first, second); });           \
  }                                                                                     \
  int32_t Kind##_CompareTo(TavixHandle value, TavixHandle other, char** error) {        \
    return Export(error, [&] { return CompareToAny<Kind>(value, other, wrong_kind); }); \
  }                                                                                     \
  uint8_t Kind##_Equals(TavixHandle value, TavixHandle other, char** error) {           \
    return Export(error, [&] { return EqualsAny<Kind>(value, other); });                \
  }                                                                                     \
  int32_t Kind##_GetHashCode(TavixHandle value, char** error) {                         \
    return Export(error, [&] { return PtrToValue<Kind>(value).Hash(); });               \
  }

// A yes or no about two values of one kind.
#define TAVIX_TEST_EXPORT(name, Kind, expression)                     \
  uint8_t name(TavixHandle first, TavixHandle second, char** error) { \
    return Export(error, [&] {                                        \
      Kind a = PtrToValue<Kind>(first), b = PtrToValue<Kind>(second); \
      return expression;                                              \
    });                                                               \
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

// A function that makes a value of numbers or texts, which it names in brackets: (int64_t ticks, char** error).
#define TAVIX_FACTORY_EXPORT(name, parameters, expression)        \
  TavixHandle name parameters {                                   \
    return Export(error, [&] { return ValueToPtr(expression); }); \
  }

// A function of a value and a number.
#define TAVIX_CHANGE_EXPORT(name, Kind, Number, expression)             \
  TavixHandle name(TavixHandle original, Number number, char** error) { \
    return Export(error, [&] {                                          \
      Kind value = PtrToValue<Kind>(original);                          \
      return ValueToPtr(expression);                                    \
    });                                                                 \
  }
