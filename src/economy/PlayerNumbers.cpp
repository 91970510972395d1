#include "economy/PlayerNumbers.h"

#include "server_client/core/QuarnServer.h"

namespace economy {

void PlayerNumbers::Follow() {
  if (auto& present = QuarnServer::AccountId(); !present.empty() && present != account) {
    account = present;
    last = {};
  }
  FlexData node = tree()[nodeName];
  if (observed == node) return;
  if (observed) observed->OnChange().Remove(subscription);
  observed.emplace(node);
  subscription = node.OnChange().Add(Bind(this, [this](auto& key, auto&, auto&) { Heard(key); }));
}

std::optional<int32_t> PlayerNumbers::Present(size_t which) const {
  int32_t value = (*observed)[keys[which]].asIntDef(-1);
  return value < 0 ? std::nullopt : std::optional(value);
}

int32_t PlayerNumbers::Read(size_t which) {
  Follow();
  return last[which] = Present(which).value_or(last[which]);
}

void PlayerNumbers::Heard(const std::string& key) {
  for (size_t i = 0; i < keys.size(); ++i)
    if (key == keys[i] && Present(i)) onChange[i](Read(i));
}

void PlayerNumbers::Tell() {
  for (size_t i = 0; i < keys.size(); ++i) onChange[i](Read(i));
}

}  // namespace economy
