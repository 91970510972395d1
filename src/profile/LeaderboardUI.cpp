#include "profile/LeaderboardUI.h"

namespace profile {

void LeaderboardTopRankUI::SetClanLayout(bool clan) {
  avatarFrame->SetActive(!clan);
  emblem->node.SetActive(clan);
}

}  // namespace profile
