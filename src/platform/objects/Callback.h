// Stored callbacks that do nothing once their owner is destroyed.
#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <utility>

#include "platform/objects/Ref.h"

namespace platform {

template <class F>
struct Bound {
  Lifeline owner;
  F call;
};

// Ties a lambda to the object that it uses: Search(text, Bind(this, [this](auto& rows) { Show(rows); })).
template <class F>
Bound<std::decay_t<F>> Bind(const Tracked* owner, F&& call) {
  return {owner->Life(), std::forward<F>(call)};
}
template <class F>
Bound<std::decay_t<F>> Bind(const Tracked& owner, F&& call) {
  return Bind(&owner, std::forward<F>(call));
}

// Takes only a bound lambda or one without captures, so that no late answer can reach a dead object.
// Main thread only. Calling an empty or orphaned one does nothing.
template <class... Args>
class Callback {
 public:
  Callback() = default;
  Callback(std::nullptr_t) {}

  template <class F>
  requires std::invocable<F&, Args...> Callback(Bound<F> bound)
      : owned(true),
        owner(bound.owner),
        call(std::make_shared<std::function<void(Args...)>>(std::move(bound.call))) {}

  template <class F>
  requires std::convertible_to<F, void (*)(Args...)> Callback(F plain)
      : call(std::make_shared<std::function<void(Args...)>>(static_cast<void (*)(Args...)>(plain))) {}

  template <class F>
  requires(std::invocable<F&, Args...> && !std::convertible_to<F, void (*)(Args...)> &&
           !std::same_as<F, Callback>) Callback(F)
  = delete;  // It captures: give Bind(owner, [...] { ... })

  explicit operator bool() const { return call && (!owned || owner.IsAlive()); }

  void operator()(Args... args) const {
    if (!*this) return;
    auto held = call;  // the callback may be replaced while it runs
    (*held)(std::forward<Args>(args)...);
  }

 private:
  bool owned = false;
  Lifeline owner;
  std::shared_ptr<const std::function<void(Args...)>> call;
};

}  // namespace platform
