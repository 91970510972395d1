// A list in sections, each with a heading over a grid, and a bar above it that leads to them.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"

namespace social {

// A button that leads to a section or page. `Selected` is shown under the current one.
struct ChatKeyboardTab {
  Ref<Button> Tap;
  Ref<Node> Selected;
  Ref<Label> Title;  // none for tabs with a picture
};

// The purchase panel is shown for packs that have to be bought first.
class ChatKeyboardSection : public Component {
 public:
  Ref<Label> Heading, Subtitle, Empty;
  Ref<Node> Grid, PurchasePanel;
  Ref<Label> PurchaseDescription, Price;
  Ref<Button> BuyButton, PremiumButton;
};

// Sits on the scroll view. The last section can be scrolled up to the top like every other.
class ChatKeyboardSectionList : public Component {
 public:
  std::vector<Ref<ChatKeyboardSection>> Sections;
  int Columns = 9;
  float JumpDuration = 0.22f;
  Event<int> SelectionChanged;  // by scrolling or by a jump

  void Rebuild();  // call it after sections have changed; keeps the scroll position
  void JumpTo(int index);
  int CurrentSection() const;

  void OnCreate() override;
  void OnEnable() override { Rebuild(); }
  void OnResize() override { Rebuild(); }
  void OnFrame() override;

 private:
  void Measure();
  float Offset() const;
  void SetOffset(float offset);
  void StopJump();
  void Select(int index);

  Ref<ScrollView> scroll;
  std::vector<float> tops;  // of each section, from the top of the content
  int selected = -1;
  uint64_t jump = 0;  // the running tween; 0: none
};

}  // namespace social
