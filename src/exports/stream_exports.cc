#include "base/file_stream.h"
#include "base/memory_stream.h"
#include "base/stream.h"
#include "exports/marshalling.h"
#include "exports/task.h"
#include "tavix/stream.h"

using namespace tavix;

namespace {

[[noreturn]] int32_t RefuseTimeout(TavixHandle stream) {
  RequireObject<Stream>(stream);
  throw InvalidOperationException("Streams of this kind have no timeouts.");
}

// Tests the arguments, then lets `run` do the copying. Null `buffer_size`: the size that fits.
template <class Run>
void Copy(TavixHandle stream, TavixHandle destination, const int32_t* buffer_size, Run run) {
  auto source = PtrToObject<Stream>(stream);
  auto target = PtrToObject<Stream>(destination);
  if (!source) throw NullReferenceException("Arg_NullReferenceException");
  if (source == NullStream()) return;  // has nothing to copy, wherever it should go
  if (!target) throw ArgumentNullException("The destination stream is missing.");
  source->TestCopyTo(*target, buffer_size ? *buffer_size : 1);
  run([&] { buffer_size ? source->CopyTo(*target, *buffer_size) : source->CopyTo(*target); });
}

void CopyNow(TavixHandle stream, TavixHandle destination, const int32_t* buffer_size) {
  Copy(stream, destination, buffer_size, [](auto copy) { copy(); });
}

TavixHandle CopyAsTask(TavixHandle stream, TavixHandle destination, const int32_t* buffer_size) {
  Task task;
  Copy(stream, destination, buffer_size, [&](auto copy) { task.Run(copy); });
  return ValueToPtr(task);
}

TavixHandle FlushAsTask(TavixHandle stream) {
  auto source = RequireObject<Stream>(stream);
  Task task;
  task.Run([&] { source->Flush(); });
  return ValueToPtr(task);
}

// No function of the library makes cancellation tokens or pending reads: any handle but 0 names something else.
void RefuseToken(TavixHandle cancellation_token) {
  struct CancellationToken {};
  PtrToObject<CancellationToken>(cancellation_token);
}

}  // namespace

TavixHandle Stream_Create(char** error) {
  return Export(error, [&] { return ObjectToPtr<Stream>(std::make_shared<MemoryStream>()); });
}

TavixHandle Stream_CreateByBytes(const void* data, int32_t length, char** error) {
  return Export(error, [&] {
    if (length < 0) throw OverflowException("The length " + std::to_string(length) + " is negative.");
    if (!data) throw ArgumentNullException("The address of the bytes is null.");
    std::span bytes(static_cast<const uint8_t*>(data), static_cast<size_t>(length));
    return ObjectToPtr<Stream>(std::make_shared<MemoryStream>(bytes));
  });
}

TavixHandle Stream_CreateByFile(const char* path, char** error) {
  return Export(error, [&] {
    return ObjectToPtr<Stream>(std::make_shared<FileStream>(path ? path : "", FileMode::OpenOrCreate));
  });
}

IntPtrArray Stream_Save(TavixHandle stream, char** error) {
  return Export(error, [&] { return StreamToArray(PtrToObject<Stream>(stream).get()); });
}

IntPtrArray Stream_ToArray(TavixHandle stream, char** error) {
  return Export(error, [&] {
    auto source = RequireObject<Stream>(stream);
    source->Seek(0, SeekOrigin::Begin);
    IntPtrArray array = source->Length() > 0 ? StreamToArray(source.get()) : BytesToArray({});
    source->Seek(0, SeekOrigin::Begin);
    return array;
  });
}

void Stream_SaveToFile(TavixHandle stream, const char* path, char** error) {
  Export(error, [&] {
    auto source = PtrToObject<Stream>(stream);
    FileStream file(path ? path : "", FileMode::OpenOrCreate);
    if (!source) throw NullReferenceException("Arg_NullReferenceException");
    source->SetPosition(0);
    source->CopyTo(file);
    file.Close();
  });
}

uint8_t Stream_get_CanRead(TavixHandle stream, char** error) {
  return Export(error, [&] { return RequireObject<Stream>(stream)->CanRead(); });
}
uint8_t Stream_get_CanSeek(TavixHandle stream, char** error) {
  return Export(error, [&] { return RequireObject<Stream>(stream)->CanSeek(); });
}
uint8_t Stream_get_CanWrite(TavixHandle stream, char** error) {
  return Export(error, [&] { return RequireObject<Stream>(stream)->CanWrite(); });
}
uint8_t Stream_get_CanTimeout(TavixHandle stream, char** error) {
  return Export(error, [&] {
    RequireObject<Stream>(stream);
    return false;
  });
}

int32_t Stream_get_ReadTimeout(TavixHandle stream, char** error) {
  return Export(error, [&] { return RefuseTimeout(stream); });
}
void Stream_set_ReadTimeout(TavixHandle stream, int32_t, char** error) {
  Export(error, [&] { RefuseTimeout(stream); });
}
int32_t Stream_get_WriteTimeout(TavixHandle stream, char** error) {
  return Export(error, [&] { return RefuseTimeout(stream); });
}
void Stream_set_WriteTimeout(TavixHandle stream, int32_t, char** error) {
  Export(error, [&] { RefuseTimeout(stream); });
}

int64_t Stream_get_Length(TavixHandle stream, char** error) {
  return Export(error, [&] { return RequireObject<Stream>(stream)->Length(); });
}
int64_t Stream_get_Position(TavixHandle stream, char** error) {
  return Export(error, [&] { return RequireObject<Stream>(stream)->Position(); });
}
void Stream_set_Position(TavixHandle stream, int64_t value, char** error) {
  Export(error, [&] { RequireObject<Stream>(stream)->SetPosition(value); });
}
int64_t Stream_Seek(TavixHandle stream, int64_t offset, int32_t origin, char** error) {
  return Export(error, [&] { return RequireObject<Stream>(stream)->Seek(offset, static_cast<SeekOrigin>(origin)); });
}
void Stream_SetLength(TavixHandle stream, int64_t value, char** error) {
  Export(error, [&] { RequireObject<Stream>(stream)->SetLength(value); });
}
int32_t Stream_ReadByte(TavixHandle stream, char** error) {
  return Export(error, [&] { return RequireObject<Stream>(stream)->ReadByte(); });
}
void Stream_WriteByte(TavixHandle stream, uint8_t value, char** error) {
  Export(error, [&] { RequireObject<Stream>(stream)->WriteByte(value); });
}
void Stream_Flush(TavixHandle stream, char** error) {
  Export(error, [&] { RequireObject<Stream>(stream)->Flush(); });
}

TavixHandle Stream_FlushAsync(TavixHandle stream, char** error) {
  return Export(error, [&] { return FlushAsTask(stream); });
}
TavixHandle Stream_FlushAsyncC(TavixHandle stream, TavixHandle cancellation_token, char** error) {
  return Export(error, [&] {
    RefuseToken(cancellation_token);
    return FlushAsTask(stream);
  });
}

void Stream_CopyTo(TavixHandle stream, TavixHandle destination, char** error) {
  Export(error, [&] { CopyNow(stream, destination, nullptr); });
}
void Stream_CopyToDB(TavixHandle stream, TavixHandle destination, int32_t buffer_size, char** error) {
  Export(error, [&] { CopyNow(stream, destination, &buffer_size); });
}
TavixHandle Stream_CopyToAsync(TavixHandle stream, TavixHandle destination, int32_t buffer_size,
                               TavixHandle cancellation_token, char** error) {
  return Export(error, [&] {
    RefuseToken(cancellation_token);
    return CopyAsTask(stream, destination, &buffer_size);
  });
}
TavixHandle Stream_CopyToAsyncD(TavixHandle stream, TavixHandle destination, char** error) {
  return Export(error, [&] { return CopyAsTask(stream, destination, nullptr); });
}
TavixHandle Stream_CopyToAsyncDB(TavixHandle stream, TavixHandle destination, int32_t buffer_size, char** error) {
  return Export(error, [&] { return CopyAsTask(stream, destination, &buffer_size); });
}

int32_t Stream_EndRead(TavixHandle stream, TavixHandle async_result, char** error) {
  return Export(error, [&]() -> int32_t {
    RequireObject<Stream>(stream);
    if (async_result == 0) throw ArgumentNullException("The asynchronous result is missing.");
    throw ArgumentException("The handle names no read that was begun on this stream.");
  });
}

void Stream_Close(TavixHandle stream, char** error) {
  Export(error, [&] { RequireObject<Stream>(stream)->Close(); });
}
void Stream_Dispose(TavixHandle stream, char** error) {
  Export(error, [&] { RequireObject<Stream>(stream)->Close(); });
}

TavixHandle Stream_Null(TavixHandle unused, char** error) {
  return Export(error, [&] {
    PtrToObject<Stream>(unused);
    return ObjectToPtr(NullStream());
  });
}
