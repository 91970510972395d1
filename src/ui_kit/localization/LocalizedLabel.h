// Lets a label and a row follow the selected language.
#pragma once

#include "platform/ui/Label.h"

namespace ui_kit {

struct LanguageStyle;

enum class LabelAlignment : int32_t { Preserve, FollowLanguage, Center, Left, Right };

// A component beside a LocalizedLabel that knows what was written where the label shows something else.
class ILocalizedTextSource {
 public:
  virtual ~ILocalizedTextSource() = default;
  virtual std::string ReadSource(const Label& target) = 0;
};
// One that puts the finished text into the label in its own way.
class ILocalizedTextRenderer {
 public:
  virtual ~ILocalizedTextRenderer() = default;
  virtual void Render(Label& target, const std::string& text, std::string_view language, bool rtl) = 0;
};

// On a label with what players have written: it is never translated, also where a table has the same words.
class LocalizationIgnore : public Component {
 public:
  bool includeChildren = false;                         // all labels below, too
  std::string reason = "User content or dynamic data";  // for whoever makes the tables
};

// Gives the label on its node the selected language's font. A LocalizedLabel does that by itself.
class LocalizedFont : public Component {
 public:
  std::string authoredFont;  // "": the one that the label has
  std::string SourceFont() const;
  void ApplyPreview(std::string_view language);

  void OnCreate() override;
  void OnEnable() override;
};

// On the node of a label. Screens write Persian texts into the label; those that are in the table are shown
// in the selected language, all others stay as they are.
class LocalizedLabel : public Component {
 public:
  LabelAlignment alignment = LabelAlignment::Preserve;
  bool useLanguageDigits = false;
  bool turnsSides = false;  // right-aligned text becomes left-aligned in left-to-right languages
  bool autoTranslateWrittenText = true;

  // Shows this entry until another text is written into the label. On one that sleeps, as soon as it wakes.
  void SetKey(std::string_view key, std::vector<std::string> arguments = {});
  void SetArguments(std::vector<std::string> arguments);

  void RefreshWrittenText();  // at once, not only in the next frame
  void RenderPreview(std::string text, std::string_view language);
  void ResetPreviewBaseline() { isCaptured = false; }  // the label's style was changed: that is now its own

  void OnCreate() override;
  void OnEnable() override;
  void OnLateFrame() override { RefreshWrittenText(); }

 private:
  void Capture();
  std::string ReadSource() const;
  bool HasExternalWrite() const;
  void Remember();
  void Resolve();
  bool IsIgnored() const;
  void ShowEntry();
  TextAlign AlignFor(bool rightToLeft) const;
  bool HasPersianDigits(const LanguageStyle* language) const;
  void ShowUntranslated();

  Ref<Label> target;
  bool isCaptured = false, hasSource = false;
  std::string originalFont;
  float originalSize = 0, originalMin = 0;
  TextAlign originalAlign{};
  bool originalDigits = false;
  std::string written, key, preferredKey, lastVisible, lastSource;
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
  Align along = Align::Center;                          // of a row
};

// Call it once: from then on the texts of all new screens are translated. Does nothing in a build with one
// language.
void LocalizeScreens();

}  // namespace ui_kit
