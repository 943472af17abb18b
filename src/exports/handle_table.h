#pragma once

#include <array>
#include <memory>
#include <mutex>
#include <typeinfo>
#include <utility>
#include <vector>

#include "tavix/tavix.h"

namespace tavix {

// Names the library's objects for callers in other languages: a process-wide map from handles to shared objects.
// An object is found under the very type under which it was added: streams, for one, are added as Stream.
// No handle is ever used twice, so that a stale one finds nothing.
class HandleTable {
 public:
  static HandleTable& Instance();

  // An object of any kind.
  struct Entry {
    std::shared_ptr<void> object;  // none when a handle names nothing
    const std::type_info* type = nullptr;

    bool operator==(const Entry&) const = default;
  };

  // 0 for no object.
  TavixHandle Add(Entry entry) { return entry.object ? AddEntry(std::move(entry)) : 0; }
  template <class T>
  TavixHandle Add(std::shared_ptr<T> object) {
    return Add(Entry{std::move(object), &typeid(T)});
  }

  // None for 0 and for handles that are not in the table; InvalidCastException when the handle names another kind.
  template <class T>
  std::shared_ptr<T> Find(TavixHandle handle) {
    return std::static_pointer_cast<T>(FindEntry(handle, &typeid(T)));
  }

  Entry FindAny(TavixHandle handle);

  // True when the handle names an object of this kind.
  template <class T>
  bool Names(TavixHandle handle) {
    Entry entry = FindAny(handle);
    return entry.object && *entry.type == typeid(T);
  }

  void Remove(TavixHandle handle);
  void Clear();

 private:
  // A place for one entry after another. The lower half of a handle tells its place, the upper half how often the place
  // has been used: an entry is found with one look at memory, where a hash map needs three.
  struct Slot {
    TavixHandle handle;  // of the entry, or of the next one to come
    Entry entry;
    uint32_t next_free;
  };
  // Every thread adds to one of many small tables, so that threads rarely wait for each other.
  struct alignas(64) Shard {
    std::mutex mutex;
    std::vector<Slot> slots;
    uint32_t first_free = kNoSlot;

    // Null when the handle names nothing. The mutex must be held.
    Slot* Find(TavixHandle handle);
  };
  static constexpr uint32_t kShardCount = 64;
  static constexpr uint32_t kNoSlot = ~0u;
  static constexpr TavixHandle kNextUse = TavixHandle{1} << 32;
  static constexpr size_t kMaxSlots = kNextUse / kShardCount;

  Shard& ShardOf(TavixHandle handle) { return shards_[handle % kShardCount]; }
  static uint32_t SlotOf(TavixHandle handle) { return static_cast<uint32_t>(handle) / kShardCount; }

  TavixHandle AddEntry(Entry entry);
  std::shared_ptr<void> FindEntry(TavixHandle handle, const std::type_info* type);

  std::array<Shard, kShardCount> shards_;
};

}  // namespace tavix
