#include "shell/menu/MenuHeader.h"

#include "profile/ProfileManager.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

namespace shell {

void MenuHeader::OnStart() {
  Listen(QuarnServer::OnLoginToServer(), [this] { Meet(); });
  Listen(profile::ProfileManager::OnNicknameChanged(), [this](auto&) { Show(); });
  Listen(profile::ProfileManager::OnAvatarChanged(), [this](auto&) { Show(); });
  Listen(profileButton->onTap, [this] { AutoPanelAnimator::OpenPopup(profilePage); });
  Meet();
}

void MenuHeader::Meet() {
  Show();
  profile::ProfileManager::Initialize("Player", "Avatar01");
}

void MenuHeader::Show() {
  portrait->SetPicture(AvatarPicture(profile::ProfileManager::CurrentAvatarKey()));
  nickname->SetText(profile::ProfileManager::Nickname());
}

}  // namespace shell
