#include "shell/menu/ProfileUI.h"

#include "platform/text/Utf.h"
#include "profile/AvatarSelectionPanel.h"
#include "profile/EditProfilePanelUI.h"
#include "profile/ProfileManager.h"
#include "profile/ProfilePanelUI.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

namespace shell {

namespace ProfileManager = profile::ProfileManager;
namespace QuarnServer = server_client::QuarnServer;

void ProfileUI::OnCreate() {
  Listen(ProfileManager::OnNicknameChanged(),
         [this](const std::string& name) { nicknameText->SetText(name); });
  Listen(ProfileManager::OnAvatarChanged(), [this](const std::string& key) { ShowAvatar(key); });
  Listen(profile::AvatarManager::OnAvatarPurchased(),
         [this](auto&) { ShowAvatar(ProfileManager::CurrentAvatarKey()); });
  nicknameConfirmButton->SetInteractable(false);
  Listen(nicknameInput->onChange, [this](const std::string& text) {
    nicknameConfirmButton->SetInteractable(ProfileManager::IsName(text));
  });
  Listen(nicknameConfirmButton->onTap, [this] { OnNicknameConfirm(); });
  Listen(nicknameInput->onSubmit, [this](const std::string&) { OnNicknameConfirm(); });
  Listen(renameButton->onTap, [] {
    if (auto& editor = profile::EditProfilePanelUI::Instance) AutoPanelAnimator::OpenPopup(&editor->node);
  });
  auto follow = [this] {
    Listen(QuarnServer::ClientFlexData()["Meta"].OnChange(),
           [this](auto&, auto&, auto&) { ShowWayToName(); });
    for (auto* key : {"ZiviveRaru", "SocialMedia"})
      Listen(QuarnServer::ProfileFlexData()[key].OnChange(), [this](auto&, auto&, auto&) { ShowRank(); });
    ShowWayToName();
  };
  Listen(QuarnServer::OnLoginToServer(), follow);  // which brings new trees
  follow();
  Listen(backButton->onTap, [this] { AutoPanelAnimator::ClosePopup(&node); });
  Listen(recordButton->onTap, [] { profile::OpenProfile(QuarnServer::AccountId()); });
  for (auto& face : faces) Listen(face.button->onTap, [this, key = face.key] { ApplyAvatar(key); });
}

void ProfileUI::OnEnable() {
  ProfileManager::Initialize("Player", "Avatar01");
  Refresh();
}

void ProfileUI::Refresh() {
  nicknameText->SetText(ProfileManager::Nickname());
  nicknameInput->SetText("");
  ShowWayToName();
  ShowAvatar(ProfileManager::CurrentAvatarKey());
  ShowRank();
}

void ProfileUI::ShowRank() {
  bool isPremium = QuarnServer::ProfileFlexData()["ZiviveRaru"]["IsPremium"].asInt() == 1;
  DressProfile(*bannerImage, *avatarImage, isPremium);
  FlexData ids = QuarnServer::ProfileFlexData()["SocialMedia"];
  socialMedia->SetupProfile(true, ids["Telegram"].asString(), ids["Instagram"].asString(),
                            ids["Rubika"].asString());
}

void ProfileUI::ShowWayToName() {
  bool isFree = ProfileManager::IsNewNameFree();
  nicknameLine->SetActive(isFree);
  renameButton->node.SetActive(!isFree);
}

void ProfileUI::ShowAvatar(const std::string& key) {
  if (Picture picture = AvatarPicture(key); picture && !key.empty()) avatarImage->SetPicture(picture);
  for (auto& face : faces) {
    bool isOwned = ProfileManager::HasAvatar(face.key);
    face.picture->GetOrAdd<FadeGroup>().SetAlpha(isOwned ? 1 : 0.4f);
    face.lock->SetActive(!isOwned);
    face.mark->SetActive(isOwned && face.key == key);
  }
}

void ProfileUI::OnNicknameConfirm() { ProfileManager::SetNickname(nicknameInput->Text()); }

// Those that aren't the player's yet lead to where they are sold.
void ProfileUI::ApplyAvatar(const std::string& key) {
  auto& shop = profile::AvatarSelectionPanel::Instance;
  if (shop && !ProfileManager::HasAvatar(key)) return AutoPanelAnimator::OpenPopup(&shop->node);
  ProfileManager::SetAvatar(key);
}

}  // namespace shell
