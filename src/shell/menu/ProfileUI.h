// The player's own page: name, portrait and banner, under the palace's drawer.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"
#include "profile/ProfileSocialMedia.h"

namespace shell {

class ProfileUI : public Component {
 public:
  Ref<Label> nicknameText;
  Ref<Node> nicknameLine;  // while a new name is free
  Ref<TextField> nicknameInput;
  Ref<Button> nicknameConfirmButton, backButton;
  Ref<Button> renameButton;  // from then on: leads to where it is paid for
  Ref<Button> recordButton;  // leads to what others see: games, badges, links
  Ref<Image> avatarImage, bannerImage;
  Ref<profile::ProfileSocialMedia> socialMedia;
  struct Face {
    std::string key;
    Ref<Button> button;
    Ref<Node> picture, lock, mark;  // a lock while it has to be bought, a mark while it is the player's
  };
  std::vector<Face> faces;

  void OnNicknameConfirm();
  void ApplyAvatar(const std::string& key);

  void OnCreate() override;
  void OnEnable() override;

 private:
  void Refresh();
  void ShowRank();  // and the names elsewhere, which only owners of the golden pass give
  void ShowWayToName();
  void ShowAvatar(const std::string& key);
};

ProfileUI& ProfilePageLayout(Node& screen);

}  // namespace shell
