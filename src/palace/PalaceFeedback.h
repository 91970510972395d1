// Feedback of the palace's screen: sounds, vibration, dust, short messages, and questions with yes and no.
#pragma once

#include "palace/PalaceConfig.h"
#include "platform/time/DateTime.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace palace {

namespace PalaceText {
std::string Digits(int64_t number);
std::string Date(DateTime utc);  // ۱۴۰۳/۰۵/۰۹  ۱۴:۰۵, as the player's clock shows it
}  // namespace PalaceText

namespace PalaceHaptics {
inline bool Enabled = true;
void Vibrate(int milliseconds);
}  // namespace PalaceHaptics

class PalaceFeedback : public Component {
 public:
  static inline bool SoundEnabled = true;

  Ref<Node> fxLayer;  // lies on the board
  Picture puffSprite;
  int puffCount = 9;
  Color puffColor{1, 0.97f, 0.90f, 0.9f};

  void Lift();
  void Tick();   // the dragged item enters another cell
  void Error();  // the item can't be dropped there
  void UiTap();
  void Flip();
  void Drop(const RoomRect& footprint);  // the item lands there and raises dust
  static void Play(std::string_view sound, float volume, float pitchJitter);  // one of UIAudioManager

 private:
  void Spawn(Vec2 position, Vec2 drift);
  Image& GetPuff();
  std::vector<Ref<Image>> pool;
};

class PalaceToast : public Component {
 public:
  Ref<Label> label;
  Ref<FadeGroup> group;
  float holdSeconds = 1.8f;

  void Show(std::string_view message);  // replaces the message before it
  void OnCreate() override { home = node.Position(); }

 private:
  Vec2 home;
};

class PalaceConfirmDialog : public Component {
 public:
  Ref<FadeGroup> group;  // hidden with everything under it
  Ref<Node> box;
  Ref<Label> title, message, yesLabel;
  Ref<Button> yes, no, backdrop;

  void Show(std::string_view titleText, std::string_view messageText, std::string_view yesText,
            Callback<> confirmed);
  void Close();
  void OnCreate() override;

 private:
  Callback<> onYes;
};

}  // namespace palace
