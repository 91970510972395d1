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
  Ref<Node> nicknameLine;  // with the field for a new name; only while renaming is free
  Ref<TextField> nicknameInput;
  Ref<Button> nicknameConfirmButton, backButton;
  Ref<Button> renameButton;  // after that: opens the paid rename
  Ref<Button> recordButton;  // opens the profile as others see it: games, badges, links
  Ref<Image> avatarImage, bannerImage;
  Ref<profile::ProfileSocialMedia> socialMedia;
  struct Face {
    std::string key;
    Ref<Button> button;
    Ref<Node> picture, lock, mark;  // lock: not bought yet; mark: the chosen one
  };
  std::vector<Face> faces;

  void OnNicknameConfirm();
  void ApplyAvatar(const std::string& key);

  void OnCreate() override;
  void OnEnable() override;

 private:
  void Refresh();
  void ShowRank();  // and the social links, which need the golden pass
  void ShowWayToName();
  void ShowAvatar(const std::string& key);
};

ProfileUI& ProfilePageLayout(Node& screen);

}  // namespace shell
