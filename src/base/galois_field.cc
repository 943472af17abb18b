#include "base/galois_field.h"

namespace tavix {

GaloisTables::GaloisTables(int size) : size_(size), exp_(4 * (size - 1) + 1, 0), log_(size, 2 * (size - 1)) {}

void GaloisTables::SetPower(int exponent, int value) {
  exp_[exponent] = exp_[exponent + size_ - 1] = static_cast<uint16_t>(value);
  log_[value] = static_cast<uint16_t>(exponent);
}

GaloisField::GaloisField(int primitive_polynomial, int size) : GaloisTables(size) {
  int power = 1;
  for (int i = 0; i < size - 1; ++i) {
    SetPower(i, power);
    power *= 2;
    if (power >= size) power ^= primitive_polynomial;
  }
}

PrimeGaloisField::PrimeGaloisField(int prime, int generator) : GaloisTables(prime) {
  int power = 1;
  for (int i = 0; i < prime - 1; ++i) {
    SetPower(i, power);
    power = power * generator % prime;
  }
}

const GaloisField& Gf16() {
  static const GaloisField field(19, 16);
  return field;
}

const GaloisField& Gf64() {
  static const GaloisField field(67, 64);
  return field;
}

const GaloisField& Gf256Qr() {
  static const GaloisField field(285, 256);
  return field;
}

const GaloisField& Gf256DataMatrix() {
  static const GaloisField field(301, 256);
  return field;
}

const GaloisField& Gf1024() {
  static const GaloisField field(1033, 1024);
  return field;
}

const GaloisField& Gf4096() {
  static const GaloisField field(4201, 4096);
  return field;
}

const PrimeGaloisField& Gf929() {
  static const PrimeGaloisField field(929, 3);
  return field;
}

}  // namespace tavix
