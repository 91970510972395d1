// Lets a label and a row follow the selected language.
#pragma once

#include "platform/ui/Label.h"

namespace ui_kit {

enum class LabelAlignment : int32_t { Preserve, FollowLanguage, Center, Left, Right };

// Screens go on writing Persian into their labels. What is found in the table is shown in the selected
// language; any other text stays as it was written. Works beside the label.
class LocalizedLabel : public Component {
 public:
  LabelAlignment alignment = LabelAlignment::Preserve;
  bool useLanguageDigits = false;
  bool turnsSides = false;  // what Persian keeps at the right edge stands at the left one of other scripts
  bool autoTranslateWrittenText = true;

  // Shows this entry until somebody writes into the label.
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

// Turns the order of what stands in a row or a grid where the language runs the other way than it was built
// for, and with it arrows, switches and bars that fill.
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

// From now on every text of a new screen follows the language. Does nothing in a build with one language.
void LocalizeScreens();

}  // namespace ui_kit
