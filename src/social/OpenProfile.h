#pragma once

#include "profile/ProfilePanelUI.h"

namespace social {

template <class Panel>
void OpenProfileIn(Panel& panel, const std::string& accountId) {
  if constexpr (requires { panel.OpenProfileFromNetwork(accountId); })
    panel.OpenProfileFromNetwork(accountId);
}
inline void OpenProfile(const std::string& accountId) {
  if (auto& panel = profile::ProfilePanelUI::Instance) OpenProfileIn(*panel, accountId);
}

}  // namespace social
