#include <gmock/gmock.h>

#include <filesystem>

#include "exports/call_test_helpers.h"
#include "tavix/stream.h"

namespace tavix {
namespace {

using ::testing::HasSubstr;

TEST(StreamExports, GiveTheirBytesBack) {
  TavixHandle stream = Stream_CreateByBytes("abc", 3, NoError());
  EXPECT_EQ(TakeBytes(Stream_Save(stream, NoError())), "abc");
  EXPECT_EQ(Stream_get_Position(stream, NoError()), 3);
  EXPECT_EQ(TakeBytes(Stream_ToArray(stream, NoError())), "abc");
  EXPECT_EQ(Stream_get_Position(stream, NoError()), 0);
  EXPECT_EQ(Stream_ReadByte(stream, NoError()), 'a');

  // No bytes: an array of zeros from one, an empty buffer from the other.
  TavixHandle empty = Stream_Create(NoError());
  EXPECT_EQ(Stream_Save(empty, NoError()).slots[0], 0u);
  EXPECT_EQ(Stream_Save(0, NoError()).slots[0], 0u);
  EXPECT_NE(Stream_ToArray(empty, NoError()).slots[0], 0u);
  EXPECT_NE(FailureOf([](char** e) { Stream_ToArray(0, e); }), "");
}

TEST(StreamExports, SaveOverTheBeginningOfAFile) {
  std::string path = std::filesystem::temp_directory_path() / ("tavix_save_" + std::to_string(::getpid()));
  TavixHandle file = Stream_CreateByFile(path.c_str(), NoError());
  for (char c : std::string("0123456789")) Stream_WriteByte(file, c, NoError());
  Stream_Close(file, NoError());
  Stream_SaveToFile(Stream_CreateByBytes("abc", 3, NoError()), path.c_str(), NoError());
  TavixHandle again = Stream_CreateByFile(path.c_str(), NoError());
  EXPECT_EQ(TakeBytes(Stream_Save(again, NoError())), "abc3456789");
  Stream_Dispose(again, NoError());
  std::filesystem::remove(path);
  EXPECT_THAT(FailureOf([](char** e) { Stream_CreateByFile("/no/such/folder/x", e); }), HasSubstr("/no/such/folder/x"));
}

TEST(StreamExports, CopyInOneCall) {
  TavixHandle source = Tavix_CreateStream("abcd", 4), target = Stream_Create(NoError());
  EXPECT_NE(Stream_CopyToAsyncD(source, target, NoError()), 0u);
  EXPECT_EQ(Stream_get_Length(target, NoError()), 4);
  EXPECT_NE(FailureOf([&](char** e) { Stream_CopyToDB(source, target, 0, e); }), "");
  EXPECT_NE(FailureOf([&](char** e) { Stream_CopyToAsync(source, target, 10, source, e); }), "");

  // The fault of a copy on its way is the task's.
  TavixHandle full = Stream_CreateByBytes("x", 1, NoError());
  Stream_set_Position(source, 0, NoError());
  EXPECT_NE(Stream_CopyToAsyncD(source, full, NoError()), 0u);
  EXPECT_NE(FailureOf([&](char** e) { Stream_CopyTo(source, 0, e); }), "");
  // No bytes, no check.
  Stream_CopyToDB(Stream_Null(0, NoError()), target, 0, NoError());
  Stream_CopyTo(Stream_Null(0, NoError()), 0, NoError());
}

TEST(StreamExports, TellWhatAnAsynchronousWriteLost) {
  TavixHandle full = Stream_CreateByFile("/dev/full", NoError());
  for (int i = 0; i < 10; ++i) Stream_WriteByte(full, 'x', NoError());
  EXPECT_NE(Stream_FlushAsync(full, NoError()), 0u);
  EXPECT_THAT(FailureOf([&](char** e) { Stream_Flush(full, e); }), HasSubstr("/dev/full"));
  EXPECT_THAT(FailureOf([&](char** e) { Stream_Close(full, e); }), HasSubstr("/dev/full"));
}

TEST(StreamExports, RefuseWhatIsNotThere) {
  EXPECT_EQ(Tavix_CreateStream(nullptr, 4), 0u);
  EXPECT_EQ(Tavix_CreateStream("abc", -1), 0u);
  EXPECT_EQ(Stream_get_Length(Tavix_CreateStream(nullptr, 0), NoError()), 0);
  EXPECT_NE(FailureOf([](char** e) { Stream_CreateByBytes(nullptr, 0, e); }), "");
  TavixHandle stream = Stream_Create(NoError());
  EXPECT_FALSE(Stream_get_CanTimeout(stream, NoError()));
  EXPECT_NE(FailureOf([&](char** e) { Stream_get_ReadTimeout(stream, e); }), "");
  EXPECT_NE(FailureOf([&](char** e) { Stream_EndRead(stream, 0, e); }), "");
}

}  // namespace
}  // namespace tavix
