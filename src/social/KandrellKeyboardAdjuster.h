// Keeps the text field of any screen above the phone's keyboard. A chat's ChatComposerView has a
// ClanKeyboardLayout instead.
#pragma once

#include "platform/motion/Animator.h"
#include "platform/ui/Controls.h"
#include "platform/ui/TextField.h"

namespace social {

// What is named here rises together while the keyboard is up, and then stands exactly where it stood before.
class KandrellKeyboardAdjuster : public Component {
 public:
  Ref<Node> footerPanel, scrollView;      // of the list only the lower edge rises
  std::vector<Ref<Node>> ElementsToMove;  // further ones
  // They rise until this field stands `keyboardClearance` above the keyboard; without a field, by the
  // keyboard's height.
  Ref<TextField> chatMobileInput;
  float keyboardClearance = 15;
  Ref<Button> closeKeyboardButton;

  Event<> OnKeyboardOpened, OnKeyboardClosed;
  // In this scene its clip "IsKeyboardOpen" runs as the keyboard comes, and backwards as it goes.
  Ref<Animator> chatAnimator;
  std::string gameplaySceneName = "GameScene - Copy";

  // From now on the footer stands right above the keyboard or, while there is none, above this bar.
  void AlignWithNavigationFooter(Node& navigation);
  void CloseKeyboard();

  void OnStart() override;
  void OnLateFrame() override;

 private:
  float RestOf(const Node& element) const;
  float CalculateRequiredOffset(float keyboardHeight) const;
  void Rise(float offset);
  void HandleChatAnimations(bool isKeyboardVisible);

  Ref<Node> navigationFooter;
  std::vector<float> defaultYPositions;  // of the elements; the footer is the last of them
  float initialScrollBottom = 0, currentKeyboardOffset = 0, seenHeight = 0;
  bool wasOpen = false;
};

}  // namespace social
