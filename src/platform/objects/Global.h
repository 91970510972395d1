// State that outlives a scene.
#pragma once

#include <functional>
#include <memory>

#include "platform/objects/Callback.h"

namespace platform {

namespace detail {
int RegisterGlobal(std::function<void()> reset);
}

// Makes every Global as it was at the start of the program. Start-up and test hosts call it.
void ResetGlobals();

// One value for the whole program, made on first use and made anew by ResetGlobals:
//   Global<State> state;
//   Friends::Search(text, Bind(state, [](auto& rows) { state->rows = rows; }));
// Callbacks bound to it do nothing after a reset.
template <class T>
class Global {
 public:
  Global() {
    detail::RegisterGlobal([this] { value.reset(); });
  }
  Global(const Global&) = delete;

  T& operator*() {
    if (!value) value = std::make_unique<Held>();
    return value->value;
  }
  T* operator->() { return &**this; }
  const Tracked& Owner() {
    **this;
    return *value;
  }

 private:
  struct Held : Tracked {
    T value{};
  };
  std::unique_ptr<Held> value;
};

template <class T, class F>
Bound<std::decay_t<F>> Bind(Global<T>& owner, F&& call) {
  return Bind(owner.Owner(), std::forward<F>(call));
}

}  // namespace platform
