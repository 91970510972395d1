// The player's own profile page.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/TextField.h"

namespace shell {

class ProfileUI : public Component {
 public:
  Ref<Label> nicknameText;
  Ref<TextField> nicknameInput;
  Ref<Button> nicknameConfirmButton;
  Ref<Image> avatarImage, bannerImage;
  std::string avatarKey = "Avatar01";
  Picture normalBannerSprite, premiumBannerSprite;

  // Beyond the Part: each applies the picture that it shows, by its key.
  std::vector<std::pair<std::string, Ref<Button>>> avatarButtons;
  Ref<Button> backButton;
};

ProfileUI& ProfilePageLayout(Node& screen);

}  // namespace shell
