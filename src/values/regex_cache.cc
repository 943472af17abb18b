#include "values/regex_cache.h"

#include <list>
#include <map>
#include <mutex>
#include <string>
#include <tuple>

#include "base/exception.h"
#include "values/culture_info.h"

namespace tavix {
namespace {

// Pattern, name of the culture, options, ticks of the time-out.
using Key = std::tuple<std::u16string, std::string, int32_t, int64_t>;

struct Entries {
  std::mutex Mutex;
  size_t Capacity = 15;
  std::list<std::pair<Key, std::shared_ptr<Regex>>> ByLastUse;  // the latest first
  std::map<Key, decltype(ByLastUse)::iterator> ByKey;

  void DropSurplus() {
    for (; ByLastUse.size() > Capacity; ByLastUse.pop_back()) ByKey.erase(ByLastUse.back().first);
  }
};

Entries& SharedEntries() {
  static Entries* const shared = new Entries;  // outlives all threads of the caller
  return *shared;
}

}  // namespace

std::shared_ptr<Regex> RegexCache::Get(std::u16string_view pattern, int32_t options, TimeSpan timeout) {
  Entries& cache = SharedEntries();
  const Key key(pattern, Regex::CultureOf(options)->Name(), options, timeout.Ticks);
  {
    std::lock_guard lock(cache.Mutex);
    auto found = cache.ByKey.find(key);
    if (found != cache.ByKey.end()) {
      cache.ByLastUse.splice(cache.ByLastUse.begin(), cache.ByLastUse, found->second);
      return found->second->second;
    }
  }
  std::shared_ptr<Regex> regex = Regex::Create(pattern, options, timeout);
  std::lock_guard lock(cache.Mutex);
  if (!cache.ByKey.contains(key)) {  // another thread may have been faster
    cache.ByLastUse.emplace_front(key, regex);
    cache.ByKey.emplace(key, cache.ByLastUse.begin());
    cache.DropSurplus();
  }
  return regex;
}

int32_t RegexCache::Capacity() {
  std::lock_guard lock(SharedEntries().Mutex);
  return static_cast<int32_t>(SharedEntries().Capacity);
}

void RegexCache::SetCapacity(int32_t capacity) {
  if (capacity < 0) {
    throw ArgumentOutOfRangeException("The cache can't hold " + std::to_string(capacity) + " patterns.");
  }
  std::lock_guard lock(SharedEntries().Mutex);
  SharedEntries().Capacity = static_cast<size_t>(capacity);
  SharedEntries().DropSurplus();
}

}  // namespace tavix
