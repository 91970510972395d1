// Lets whoever raises an event say more about a failing subscriber than where it was added.
#pragma once

#include <source_location>
#include <utility>

#include "platform/Namespaces.h"

namespace platform {

// While one lives, it is told of failing subscribers in place of the log; the innermost counts.
class EventFailures {
 public:
  EventFailures(const EventFailures&) = delete;
  virtual void OnFailure(const char* what, const std::source_location& addedAt) = 0;

  static EventFailures* Current() { return current; }

 protected:
  EventFailures() : outer(std::exchange(current, this)) {}
  ~EventFailures() { current = outer; }

 private:
  static inline EventFailures* current = nullptr;
  EventFailures* outer;
};

}  // namespace platform
