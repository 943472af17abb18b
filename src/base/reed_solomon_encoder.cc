#include "base/reed_solomon_encoder.h"

namespace tavix {

template <class Field>
BasicReedSolomonEncoder<Field>::BasicReedSolomonEncoder(const Field& field, int first_root, int check_count)
    : field_(field), generator_(check_count + 1, 0) {
  // The product of (x - root), built from the lowest coefficient's end: generator_[0] is the leading 1.
  generator_[0] = 1;
  for (int degree = 1; degree <= check_count; ++degree) {
    const int root = field.Exp((first_root + degree - 1) % (field.Size() - 1));
    for (int i = degree; i > 0; --i) {
      generator_[i] = field.Subtract(generator_[i], field.Multiply(generator_[i - 1], root));
    }
  }
  generator_.erase(generator_.begin());
}

// Long division by the generator: `check` is the remainder of the data read so far, times x^check_count, negated.
template <class Field>
std::vector<int> BasicReedSolomonEncoder<Field>::Encode(std::span<const int> data) const {
  const size_t count = generator_.size();
  std::vector<int> check(count + 1, 0);
  for (int codeword : data) {
    const int factor = field_.Subtract(check[0], codeword);
    for (size_t i = 0; i < count; ++i) {
      check[i] = field_.Subtract(check[i + 1], field_.Multiply(factor, generator_[i]));
    }
  }
  check.pop_back();
  return check;
}

template class BasicReedSolomonEncoder<GaloisField>;
template class BasicReedSolomonEncoder<PrimeGaloisField>;

}  // namespace tavix
