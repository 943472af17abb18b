#include "exports/handle_table.h"

#include "base/exception.h"

namespace tavix {

HandleTable& HandleTable::Instance() {
  // Never destroyed: threads of the caller may still free handles while the process ends.
  static HandleTable* const table = new HandleTable;
  return *table;
}

TavixHandle HandleTable::AddEntry(Entry entry) {
  TavixHandle handle = next_.fetch_add(1, std::memory_order_relaxed);
  Shard& shard = shards_[handle % shards_.size()];
  std::lock_guard lock(shard.mutex);
  shard.entries.emplace(handle, std::move(entry));
  return handle;
}

HandleTable::Entry HandleTable::FindAny(TavixHandle handle) const {
  const Shard& shard = shards_[handle % shards_.size()];
  std::lock_guard lock(shard.mutex);
  auto found = shard.entries.find(handle);
  return found == shard.entries.end() ? Entry{} : found->second;
}

std::shared_ptr<void> HandleTable::FindEntry(TavixHandle handle, const std::type_info* type) const {
  Entry entry = FindAny(handle);
  if (entry.object && *entry.type != *type) throw InvalidCastException("Arg_InvalidCastException");
  return std::move(entry.object);
}

void HandleTable::Remove(TavixHandle handle) {
  Shard& shard = shards_[handle % shards_.size()];
  // The object dies outside the lock: its end may take long or free other handles.
  std::unique_lock lock(shard.mutex);
  auto entry = shard.entries.extract(handle);
  lock.unlock();
}

void HandleTable::Clear() {
  for (Shard& shard : shards_) {
    std::unordered_map<TavixHandle, Entry> entries;
    std::unique_lock lock(shard.mutex);
    entries.swap(shard.entries);
    lock.unlock();
  }
}

}  // namespace tavix
