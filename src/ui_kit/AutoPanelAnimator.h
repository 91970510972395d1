// How every popup of the app opens and closes.
#pragma once

#include <string>

#include "platform/draw/Graphic.h"
#include "platform/ui/Controls.h"

namespace ui_kit {

// Sits on the popup's own node. It animates the popup in whenever that becomes active and out before it is
// hidden, plays both sounds and brings it to the front; a popup that is too large for the screen shrinks. One
// may also put away the text fields behind it.
// Opening and closing end every tween and delayed call on the popup's node: screens keep theirs on other
// nodes.
class AutoPanelAnimator : public Component {
 public:
  enum class AnimType {
    None,
    Fade,
    Pop,
    PopBounce,
    ElasticPop,
    ZoomDrop,
    Squeeze,
    SlideUp,
    SlideDown,
    SlideLeft,
    SlideRight,
    FadeSlideUp,
    FadeSlideDown,
    FadeSlideLeft,
    FadeSlideRight,
    FlipX,
    FlipY,
    SpinFade,
    SpinPop,
    DropBounce,
    SlideBounce
  };

  AnimType animType = AnimType::Pop;
  float duration = 0.35f;  // closing takes 0.8 of it
  Ref<Button> closeButton;
  bool playSounds = true;
  std::string openSoundName = "PanelOpen";
  std::string closeSoundName = "PanelClose";
  bool suspendMobileInputs = false;  // text fields are out of use while this popup is open

  // Both ignore null. A popup without an animator gets one on opening, and is hidden at once on closing.
  static void OpenPopup(Node* popup);
  static void ClosePopup(Node* popup);
  // For a popup that opens by itself. The screen takes no touches for 0.6 s: they were meant for what was
  // there before.
  static void ArrivePopup(Node* popup);
  static void BringPopupToFront(Node& popup);
  // While a popup with suspendMobileInputs is open, the emoji keyboard stays closed too.
  static bool AreInputsSuspended();

  void ClosePanel();

  void OnCreate() override { Initialize(); }
  void OnEnable() override { Open(); }
  void OnResize() override;
  void OnDisable() override;

 private:
  void Initialize();
  void Open();
  void StartOpenTweens();
  void StartCloseTweens(float seconds);
  void Sound(const std::string& name);
  float RestScale() const;
  void ToRest();
  void SuspendInputs();
  void ReleaseInputs();

  Vec2 originalPos;
  float rest = 1;  // the scale at which it stands
  bool isInitialized = false;
  bool isClosing = false;
  bool inputScope = false;
};

// For a moment nothing on this node is touched: until the player has seen what has come under the finger.
// Popups that open by themselves do it with the screen, and lists where a row goes: the next ones move up.
constexpr float kRowGone = 0.4f;
void HoldTouches(Node& on, float seconds = 0.6f);

}  // namespace ui_kit
