// Lets a label and a row follow the selected language.
#pragma once

#include "platform/ui/Label.h"

namespace ui_kit {

enum class LabelAlignment : int32_t { Preserve, FollowLanguage, Center, Left, Right };

// On the node of a label. Screens write Persian texts into the label; those that are in the table are shown
// in the selected language, all others stay as they are.
class LocalizedLabel : public Component {
 public:
  LabelAlignment alignment = LabelAlignment::Preserve;
  bool useLanguageDigits = false;
  bool turnsSides = false;  // right-aligned text becomes left-aligned in left-to-right languages
  bool autoTranslateWrittenText = true;

  // Shows this entry until another text is written into the label.
  void SetKey(std::string_view key, std::vector<std::string> arguments = {});
  void SetArguments(std::vector<std::string> arguments);

  void OnCreate() override;
  void OnEnable() override;
  void OnLateFrame() override { FollowWriter(); }

 private:
  void FollowWriter();
  void Resolve();
  void ShowEntry();
  TextAlign AlignFor(bool rightToLeft) const;
  void ShowUntranslated();
  void Render(std::string text);

  Ref<Label> target;
  float originalSize = 0, originalMin = 0;
  TextAlign originalAlign{};
  bool originalDigits = false;
  std::string written, key, preferredKey, lastVisible;
  std::vector<std::string> arguments;
};

// Reverses the children of a row or grid when the selected language has another direction than the one that
// it was built for, and mirrors arrows, switches and progress bars in it.
class LocalizedLayout : public Component {
 public:
  std::vector<Ref<Node>> children;
  Ref<Node> directionalIcon;
  bool originalIsRightToLeft = true;

  void OnCreate() override;
  void OnEnable() override { Apply(); }

 private:
  void Apply();
  std::vector<int> indices;
  std::vector<std::pair<Ref<Node>, Vec2>> directional;  // and their scales
};

// Call it once: from then on the texts of all new screens are translated. Does nothing in a build with one
// language.
void LocalizeScreens();

}  // namespace ui_kit
