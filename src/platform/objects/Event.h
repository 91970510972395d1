// Events with several subscribers, for the main thread.
#pragma once

#include <algorithm>
#include <exception>
#include <memory>
#include <source_location>
#include <vector>

#include "platform/objects/Callback.h"

namespace platform {

namespace detail {
void LogFailedSubscriber(const char* what, const std::source_location& where);
}

// Names one subscription, so that exactly that one can be taken away again.
struct Subscription {
  uint64_t id = 0;
  explicit operator bool() const { return id != 0; }
};

// Subscribers are called in the order they came, from the list as it was when the event was raised; one
// removed meanwhile is skipped, one that fails is logged with its place in the code, and the next is called.
template <class... Args>
class Event {
 public:
  Event() = default;
  Event(Event&&) = default;
  Event& operator=(Event&&) = default;

  Subscription Add(Callback<Args...> callback, std::source_location where = std::source_location::current()) {
    List& entries = Alterable();
    std::erase_if(entries, [](auto& entry) { return !entry->callback; });  // their owners are gone
    entries.push_back(std::make_shared<Entry>(++lastId, std::move(callback), where));
    return {lastId};
  }

  // Taking away what is not there does no harm.
  void Remove(Subscription subscription) {
    if (!list || !subscription) return;
    List& entries = Alterable();
    auto found = std::find_if(entries.begin(), entries.end(),
                              [&](auto& entry) { return entry->id == subscription.id; });
    if (found == entries.end()) return;
    auto removed = *found;
    entries.erase(found);
    removed->callback = nullptr;  // a raise that is under way skips it
  }

  void Clear() {
    if (list)
      for (auto& entry : *list) entry->callback = nullptr;
    list = nullptr;
  }

  bool HasSubscribers() const {
    if (list)
      for (auto& entry : *list)
        if (entry->callback) return true;
    return false;
  }

  void operator()(Args... args) const {
    auto called = list;  // keeps the entries even when the event itself goes away meanwhile
    if (!called) return;
    for (auto& entry : *called) {
      if (!entry->callback) continue;
      try {
        entry->callback(args...);
      } catch (const std::exception& error) {
        detail::LogFailedSubscriber(error.what(), entry->where);
      } catch (...) {
        detail::LogFailedSubscriber("unknown failure", entry->where);
      }
    }
  }

 private:
  struct Entry {
    Entry(uint64_t id, Callback<Args...> callback, std::source_location where)
        : id(id), callback(std::move(callback)), where(where) {}
    uint64_t id;
    Callback<Args...> callback;
    std::source_location where;
  };
  using List = std::vector<std::shared_ptr<Entry>>;
  // A list that is being called is left alone; the next raise sees the new one.
  List& Alterable() {
    if (!list)
      list = std::make_shared<List>();
    else if (list.use_count() > 1)
      list = std::make_shared<List>(*list);
    return *list;
  }
  std::shared_ptr<List> list;
  uint64_t lastId = 0;
};

}  // namespace platform
