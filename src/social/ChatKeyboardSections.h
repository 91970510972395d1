// A list in sections, each with a heading over a grid, and a bar above it that leads to them.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"

namespace social {

// Leads to a section or page; a light plate lies under the present one.
struct ChatKeyboardTab {
  Ref<Button> Tap;
  Ref<Node> Selected;
  Ref<Label> Title;  // none where a picture tells
};

// In a pack that is locked there is also what it costs.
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

  void Rebuild();  // the sections hold something else; what is seen stays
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
  uint64_t jump = 0;  // the tween that is on its way
};

}  // namespace social
