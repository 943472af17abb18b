#pragma once

#include <cstdint>
#include <vector>

namespace tavix {

// What all finite fields share: multiplication by logarithm tables. Elements are the numbers 0 to Size() - 1; every
// element but 0 is a power of one generator.
class GaloisTables {
 public:
  int Size() const { return size_; }

  // The generator to the power of `exponent`, a logarithm or the sum of two.
  int Exp(int exponent) const { return exp_[exponent]; }
  // The exponent that gives `a`, 0 to Size() - 2. 0 has a logarithm too: one with which every sum leads back to 0.
  int Log(int a) const { return log_[a]; }

  int Multiply(int a, int b) const { return exp_[log_[a] + log_[b]]; }
  // 1 / a. `a` is not 0.
  int Inverse(int a) const { return exp_[size_ - 1 - log_[a]]; }

 protected:
  explicit GaloisTables(int size);
  void SetPower(int exponent, int value);

 private:
  int size_;
  // The powers stand twice, so that the sum of two logarithms needs no modulo; behind them stand zeros, where the
  // logarithm of 0 leads.
  std::vector<uint16_t> exp_;
  std::vector<uint16_t> log_;
};

// GF(2^m): the bits of an element are the coefficients of a polynomial modulo a primitive one. The generator is 2.
class GaloisField : public GaloisTables {
 public:
  // `size` is 2^m, at most 4096; `primitive_polynomial` includes its top bit.
  GaloisField(int primitive_polynomial, int size);

  int Add(int a, int b) const { return a ^ b; }
  int Subtract(int a, int b) const { return a ^ b; }
};

// GF(p): the numbers modulo a prime.
class PrimeGaloisField : public GaloisTables {
 public:
  PrimeGaloisField(int prime, int generator);

  int Add(int a, int b) const { return a + b < Size() ? a + b : a + b - Size(); }
  int Subtract(int a, int b) const { return a < b ? a - b + Size() : a - b; }
};

// The fields of the symbologies, each built once, on first use.
const GaloisField& Gf16();             // polynomial 19: mode message of Aztec
const GaloisField& Gf64();             // polynomial 67: Aztec with 1 and 2 layers, Australia Post
const GaloisField& Gf256Qr();          // polynomial 285: QR Code, Micro QR
const GaloisField& Gf256DataMatrix();  // polynomial 301: Data Matrix, Aztec with 3 to 8 layers
const GaloisField& Gf1024();           // polynomial 1033: Aztec with 9 to 22 layers
const GaloisField& Gf4096();           // polynomial 4201: Aztec with more layers
const PrimeGaloisField& Gf929();       // generator 3: PDF417, MicroPDF417

}  // namespace tavix
