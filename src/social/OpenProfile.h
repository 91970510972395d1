#pragma once

#include "profile/ProfilePanelUI.h"

namespace social {

inline void OpenProfile(const std::string& accountId) {
  if (profile::ProfilePanelUI::Instance) profile::ProfilePanelUI::Instance->OpenProfileFromNetwork(accountId);
}

}  // namespace social
