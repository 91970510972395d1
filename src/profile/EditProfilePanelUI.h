// Where players change their name, their portrait and the ways to find them elsewhere.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"

namespace profile {

// Lies on the popup's own node: it fills itself whenever that opens.
class EditProfilePanelUI : public Component {
 public:
  static inline Ref<EditProfilePanelUI> Instance;
  static constexpr int MIN_CHAR = 3, MAX_CHAR = 12;

  Ref<Button> btnClose;
  Ref<Image> currentAvatarImage;
  Ref<Button> btnEditAvatar;
  Ref<TextField> usernameInput;
  Ref<Button> btnSubmitUsername;
  Ref<Label> submitUsernameText, successMessageText;
  Ref<TextField> instagramInput, telegramInput, rubikaInput;
  Ref<Button> btnSaveSocialIds;

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  void InitializeProfile();
  void RefreshProfileData();
  void UpdateAvatarUI(const std::string& key);
  void UpdateSubmitButton(std::string_view name);
  void ShowPrice();
  void OnClick_SubmitUsername();
  void OnClick_SaveSocialIds();
  Routine ShowSuccessMessage(std::string message);

  bool initialized = false;
  bool isFirstTimeFree = false;
  bool isChangingName = false;  // what is typed until the answer comes isn't paid too
  std::string nameAsShown;      // the current one, cut where it is longer than the field takes
  RoutineHandle success;
  Subscription login, avatarChanges;
};

EditProfilePanelUI& EditProfileLayout(Node& screen);

}  // namespace profile
