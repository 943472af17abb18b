#pragma once

#include <span>

#include "base/galois_field.h"

namespace tavix {

// Corrects damaged codewords of the codes that BasicReedSolomonEncoder writes.
template <class Field>
class BasicReedSolomonDecoder {
 public:
  // `field` must outlive the decoder. `first_root` is 0 for QR Code and Micro QR, 1 for all others.
  BasicReedSolomonDecoder(const Field& field, int first_root) : field_(field), first_root_(first_root) {}

  // Corrects `codewords` in place; the last `check_count` of them are the check codewords. True means: the word belongs
  // to the code, and at most check_count / 2 codewords were changed. False: more than that are damaged, or a codeword
  // lies outside the field, or the counts fit no code; `codewords` is unchanged then.
  //
  // `erasures` are the indexes of codewords that could not be read, each once. Of these, whose values don't matter,
  // twice as many can be restored as of codewords that are wrong without a sign.
  [[nodiscard]] bool Decode(std::span<int> codewords, int check_count, std::span<const int> erasures = {}) const;

 private:
  const Field& field_;
  int first_root_;
};

using ReedSolomonDecoder = BasicReedSolomonDecoder<GaloisField>;
using PrimeReedSolomonDecoder = BasicReedSolomonDecoder<PrimeGaloisField>;

}  // namespace tavix
