#include "base/reed_solomon_decoder.h"

#include <algorithm>
#include <array>

namespace tavix {
namespace {

// The largest field has 4096 elements, and a code has fewer codewords than its field has elements. Buffers of that size
// stand on the stack: a reader tries many words, most of them short.
constexpr int kMaxCodewords = 4095;
using Polynomial = std::array<uint16_t, kMaxCodewords + 1>;  // lowest power first

// The word as a polynomial, evaluated at each root of the code. Returns false when all values are 0: no damage.
template <class Field>
bool ComputeSyndromes(const Field& field, int first_root, std::span<const int> codewords,
                      std::span<uint16_t> syndromes) {
  std::ranges::fill(syndromes, 0);
  // All roots advance together: their table look-ups do not wait for each other.
  for (int codeword : codewords) {
    int root = first_root;
    for (uint16_t& value : syndromes) value = field.Add(field.Exp(field.Log(value) + root++), codeword);
  }
  return std::ranges::any_of(syndromes, [](int value) { return value != 0; });
}

// Berlekamp-Massey: the shortest recurrence that produces the syndromes. Its polynomial is the error locator, the
// product of (1 - X x) over the locators X of the damaged codewords. Returns their number, -1 when there are too many.
// The locators of the erasures are known before.
template <class Field>
int FindErrorLocator(const Field& field, std::span<const uint16_t> syndromes, std::span<const int> erasure_powers,
                     Polynomial& locator) {
  const int count = static_cast<int>(syndromes.size());
  const int erasures = static_cast<int>(erasure_powers.size());
  const int max_errors = (count + erasures) / 2;
  Polynomial previous, saved;
  std::fill_n(locator.begin(), max_errors + 1, 0);
  locator[0] = 1;
  for (int i = 0; i < erasures; ++i) {
    const int erased = field.Exp(erasure_powers[i]);
    for (int j = i + 1; j > 0; --j) {
      locator[j] = field.Subtract(locator[j], field.Multiply(erased, locator[j - 1]));
    }
  }
  std::copy_n(locator.begin(), max_errors + 1, previous.begin());
  int errors = erasures;
  int previous_discrepancy = 1;
  int shift = 1;  // of `previous` against `locator`

  for (int i = erasures; i < count; ++i, ++shift) {
    int discrepancy = syndromes[i];
    for (int j = 1; j <= errors; ++j) {
      discrepancy = field.Add(discrepancy, field.Multiply(locator[j], syndromes[i - j]));
    }
    if (discrepancy == 0) continue;

    const int grown = i + 1 + erasures - errors;
    const bool grows = grown > errors;
    if (grows && grown > max_errors) return -1;
    if (grows) std::copy_n(locator.begin(), max_errors + 1, saved.begin());
    const int factor = field.Multiply(discrepancy, field.Inverse(previous_discrepancy));
    for (int j = shift; j <= max_errors; ++j) {
      locator[j] = field.Subtract(locator[j], field.Multiply(factor, previous[j - shift]));
    }
    if (grows) {
      std::copy_n(saved.begin(), max_errors + 1, previous.begin());
      errors = grown;
      previous_discrepancy = discrepancy;
      shift = 0;
    }
  }
  return errors;
}

struct CodewordError {
  int power;  // of the codeword: 0 for the last one. The locator X is the field's generator to this power.
  int value;  // what was added to the codeword
};

// Chien search: a codeword is damaged when the error locator has a root at 1 / X. Returns the number of roots found.
template <class Field>
int FindErrors(const Field& field, const Polynomial& locator, int codeword_count, std::span<CodewordError> errors) {
  // The terms of the polynomial but the first, which is 1, as logarithms: from one codeword to the next the logarithm
  // of the term with x^j falls by j.
  struct Term {
    int logarithm;
    int degree;
  };
  std::array<Term, kMaxCodewords> terms;
  int term_count = 0;
  for (int j = 1; j <= static_cast<int>(errors.size()); ++j) {
    if (locator[j] != 0) terms[term_count++] = {field.Log(locator[j]), j};
  }

  size_t found = 0;
  for (int power = 0; power < codeword_count && found < errors.size(); ++power) {
    int sum = 1;
    for (int k = 0; k < term_count; ++k) {
      Term& term = terms[k];
      sum = field.Add(sum, field.Exp(term.logarithm));
      term.logarithm -= term.degree;
      if (term.logarithm < 0) term.logarithm += field.Size() - 1;
    }
    if (sum == 0) errors[found++] = {power, 0};
  }
  return static_cast<int>(found);
}

// Forney's formula.
template <class Field>
void FindErrorValues(const Field& field, int first_root, std::span<const uint16_t> syndromes, const Polynomial& locator,
                     std::span<CodewordError> errors) {
  // The evaluator: syndromes times locator, of which only the powers below the number of errors are not 0.
  Polynomial evaluator;
  const int count = static_cast<int>(errors.size());
  for (int i = 0; i < count; ++i) {
    int sum = 0;
    for (int j = 0; j <= i; ++j) sum = field.Add(sum, field.Multiply(locator[j], syndromes[i - j]));
    evaluator[i] = sum;
  }

  for (CodewordError& error : errors) {
    const int inverse = field.Inverse(field.Exp(error.power));
    int value = 0;
    for (int i = count - 1; i >= 0; --i) value = field.Add(field.Multiply(value, inverse), evaluator[i]);
    int denominator = 1;
    for (const CodewordError& other : errors) {
      if (&other == &error) continue;
      denominator = field.Multiply(denominator, field.Subtract(1, field.Multiply(field.Exp(other.power), inverse)));
    }
    value = field.Multiply(value, field.Inverse(denominator));
    for (int i = 0; i < first_root; ++i) value = field.Multiply(value, inverse);
    error.value = value;
  }
}

}  // namespace

template <class Field>
bool BasicReedSolomonDecoder<Field>::Decode(std::span<int> codewords, int check_count,
                                            std::span<const int> erasures) const {
  const int codeword_count = static_cast<int>(codewords.size());
  if (codeword_count >= field_.Size() || check_count < 0 || check_count > codeword_count) return false;
  if (std::ssize(erasures) > check_count) return false;
  const bool in_field = std::ranges::all_of(codewords, [&](int c) { return c >= 0 && c < field_.Size(); });
  if (!in_field) return false;

  Polynomial syndrome_buffer;
  const auto syndromes = std::span(syndrome_buffer).first(check_count);
  if (!ComputeSyndromes(field_, first_root_, codewords, syndromes)) return true;

  std::array<int, kMaxCodewords> power_buffer;
  const auto erasure_powers = std::span(power_buffer).first(erasures.size());
  std::ranges::transform(erasures, erasure_powers.begin(), [&](int index) { return codeword_count - 1 - index; });

  Polynomial locator;
  const int error_count = FindErrorLocator(field_, syndromes, erasure_powers, locator);
  if (error_count < 0) return false;

  std::array<CodewordError, kMaxCodewords> error_buffer;
  const auto errors = std::span(error_buffer).first(error_count);
  if (FindErrors(field_, locator, codeword_count, errors) != error_count) return false;
  FindErrorValues(field_, first_root_, syndromes, locator, errors);

  for (const CodewordError& error : errors) {
    int& codeword = codewords[codeword_count - 1 - error.power];
    codeword = field_.Subtract(codeword, error.value);
  }
  return true;
}

template class BasicReedSolomonDecoder<GaloisField>;
template class BasicReedSolomonDecoder<PrimeGaloisField>;

}  // namespace tavix
