// What the log says when a subscriber of the match fails: who it was, and where the match stood.
#pragma once

#include <string>
#include <string_view>

#include "platform/objects/Event.h"
#include "platform/objects/EventFailures.h"

namespace match {

// Knows its own name, for the log:
//   GAME_EVENT(OnBidPlaced, int, int);  // seat, bid
template <class... Args>
class NamedEvent : public Event<Args...> {
 public:
  explicit NamedEvent(const char* name) : name(name) {}
  const char* Name() const { return name; }

 private:
  const char* name;
};
#define GAME_EVENT(Name, ...) \
  NamedEvent<__VA_ARGS__> Name { #Name }

// While it lives, a failing subscriber gives one error line with `State()` in it, and then its own failure:
//   [DOVI-001][GameEvent:OnCardPlayed] Subscriber table::DealAndTurnUILogic.Initialize failed. Core state ...
class SubscriberGuard : public EventFailures {
 public:
  SubscriberGuard(std::string_view kind, std::string_view eventName) : kind(kind), eventName(eventName) {}
  void OnFailure(const char* what, const std::source_location& addedAt) final;

 protected:
  ~SubscriberGuard() = default;
  virtual std::string State() const = 0;

 private:
  std::string_view kind, eventName;
};

}  // namespace match
