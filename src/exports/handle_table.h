#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <typeinfo>
#include <unordered_map>

#include "tavix/tavix.h"

namespace tavix {

// Names the library's objects for callers in other languages: a process-wide map from handles to shared objects.
// An object is found under the very type under which it was added: streams, for one, are added as Stream.
// Handles count upward and are never used twice, so that a stale one finds nothing.
class HandleTable {
 public:
  static HandleTable& Instance();

  // 0 for no object.
  template <class T>
  TavixHandle Add(std::shared_ptr<T> object) {
    return object ? AddEntry({std::move(object), &typeid(T)}) : 0;
  }

  // None for 0 and for handles that are not in the table; InvalidCastException when the handle names another kind.
  template <class T>
  std::shared_ptr<T> Find(TavixHandle handle) const {
    return std::static_pointer_cast<T>(FindEntry(handle, &typeid(T)));
  }

  // True when the handle names an object of this kind.
  template <class T>
  bool Names(TavixHandle handle) const {
    Entry entry = FindAny(handle);
    return entry.object && *entry.type == typeid(T);
  }

  void Remove(TavixHandle handle);
  void Clear();

 private:
  struct Entry {
    std::shared_ptr<void> object;
    const std::type_info* type = nullptr;
  };
  // Threads rarely meet in one of many small tables.
  struct alignas(64) Shard {
    mutable std::mutex mutex;
    std::unordered_map<TavixHandle, Entry> entries;
  };

  TavixHandle AddEntry(Entry entry);
  Entry FindAny(TavixHandle handle) const;
  std::shared_ptr<void> FindEntry(TavixHandle handle, const std::type_info* type) const;

  std::atomic<TavixHandle> next_ = 1;
  std::array<Shard, 64> shards_;
};

}  // namespace tavix
