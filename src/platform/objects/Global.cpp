#include "platform/objects/Global.h"

namespace platform {
namespace {

std::vector<std::function<void()>>& Resets() {
  static auto& resets = *new std::vector<std::function<void()>>;
  return resets;
}

}  // namespace

int detail::RegisterGlobal(std::function<void()> reset) {
  Resets().push_back(std::move(reset));
  return static_cast<int>(Resets().size());
}

void ResetGlobals() {
  auto& resets = Resets();
  for (auto reset = resets.rbegin(); reset != resets.rend(); ++reset) (*reset)();
}

}  // namespace platform
