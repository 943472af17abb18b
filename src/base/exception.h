#pragma once

#include <exception>
#include <string>

namespace tavix {

// Every failure of the library: a UTF-8 message that names the fault and the value at fault.
class Exception : public std::exception {
 public:
  // Long messages lose their middle: they quote texts of any length.
  explicit Exception(std::string message);

  const char* what() const noexcept override { return message_.c_str(); }
  const std::string& Message() const { return message_; }

 private:
  std::string message_;
};

// General failures, told apart by callers that react to one kind.
struct ArgumentException : Exception {
  using Exception::Exception;
};
struct ArgumentNullException : ArgumentException {
  using ArgumentException::ArgumentException;
};
struct ArgumentOutOfRangeException : ArgumentException {
  using ArgumentException::ArgumentException;
};
struct DivideByZeroException : Exception {
  using Exception::Exception;
};
struct FormatException : Exception {
  using Exception::Exception;
};
struct IndexOutOfRangeException : Exception {
  using Exception::Exception;
};
struct InvalidCastException : Exception {
  using Exception::Exception;
};
struct InvalidOperationException : Exception {
  using Exception::Exception;
};
struct IOException : Exception {
  using Exception::Exception;
};
struct EndOfStreamException : IOException {
  using IOException::IOException;
};
struct KeyNotFoundException : Exception {
  using Exception::Exception;
};
struct NotImplementedException : Exception {
  using Exception::Exception;
};
struct NotSupportedException : Exception {
  using Exception::Exception;
};
struct NullReferenceException : Exception {
  using Exception::Exception;
};
struct ObjectDisposedException : InvalidOperationException {
  using InvalidOperationException::InvalidOperationException;
};
struct OverflowException : Exception {
  using Exception::Exception;
};

// A setting or text from which no barcode can be drawn, or a symbology the library does not know.
struct BarcodeException : Exception {
  using Exception::Exception;
};
// Data that an encoder cannot bring into a symbol.
struct InvalidCodeException : BarcodeException {
  using BarcodeException::BarcodeException;
};

// The scanning side's failures.
struct ScanFailureException : Exception {
  using Exception::Exception;
};
// A scan that was stopped, or that has nothing to choose a result from.
struct ScanException : ScanFailureException {
  ScanException() : ScanFailureException("The scan was stopped.") {}
};

}  // namespace tavix
