// The player's own profile page, and the drawer over it in which the palace lives.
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

class ProfilePalaceDrawer : public Component {
 public:
  Ref<Button> arrowButton;
  Ref<Node> arrowIcon;
  Ref<ScrollView> profileScroll;
  Ref<FadeGroup> profileInput;
  float peekFraction = 0.3f, animationDuration = 0.3f, dragCommitFraction = 0.12f;
  float progress = 0;  // 0 closed, 1 open

  void Apply(float value);
  void OnEnable() override { Apply(progress); }
  void OnResize() override { Apply(progress); }
};

ProfileUI& ProfilePageLayout(Node& screen);

}  // namespace shell
