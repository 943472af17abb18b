#pragma once

#include <span>
#include <vector>

#include "base/galois_field.h"

namespace tavix {

// Computes the check codewords of one Reed-Solomon code. Make it once for all blocks of a symbol that have the same
// number of check codewords.
//
// Data and check codewords together, first codeword first, are a polynomial (highest power first) with the roots
// g^first_root ... g^(first_root + check_count - 1), g being the field's generator. The first root is 0 for QR Code and
// Micro QR, 1 for all others.
template <class Field>
class BasicReedSolomonEncoder {
 public:
  // `field` must outlive the encoder. `check_count` is at least 1.
  BasicReedSolomonEncoder(const Field& field, int first_root, int check_count);

  // The check codewords that belong behind `data`, whose codewords are elements of the field.
  std::vector<int> Encode(std::span<const int> data) const;

 private:
  const Field& field_;
  // The generator polynomial without its leading 1, highest power first.
  std::vector<int> generator_;
};

using ReedSolomonEncoder = BasicReedSolomonEncoder<GaloisField>;
using PrimeReedSolomonEncoder = BasicReedSolomonEncoder<PrimeGaloisField>;

}  // namespace tavix
