#include "social/ChatKeyboardSections.h"

#include "platform/input/Input.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Layout.h"

namespace social {

void ChatKeyboardSectionList::OnCreate() {
  scroll = node.Get<ScrollView>();
  Listen(scroll->onBeginDrag, [this] { StopJump(); });
}

float ChatKeyboardSectionList::Offset() const { return scroll->content->Position().y; }

void ChatKeyboardSectionList::SetOffset(float offset) {
  scroll->Stop();
  scroll->content->SetPosition({0, std::clamp(offset, 0.f, scroll->HiddenSize().y)});
}

void ChatKeyboardSectionList::Rebuild() {
  if (!scroll || !node.IsVisible()) return;
  if (Sections.empty()) return tops.clear();
  int section = CurrentSection();
  float within = tops.empty() ? 0 : Offset() - tops[static_cast<size_t>(section)];
  Measure();
  if (jump) return;
  SetOffset(tops[static_cast<size_t>(section)] + within);
  Select(CurrentSection());
}

void ChatKeyboardSectionList::Measure() {
  constexpr float kEnd = 16;
  Node& content = *scroll->content;
  auto& column = *content.Get<LinearGroup>();
  LayoutNow(node);
  column.padding.bottom =
      std::max(kEnd, std::ceil(content.Parent()->RectSize().y - Sections.back()->node.RectSize().y));
  content.MarkLayout();
  LayoutNow(node);
  tops.clear();
  for (auto& section : Sections) {
    Vec2 top = section->node.LocalToWorld({0, section->node.LocalRect().Top()});
    tops.push_back(content.LocalRect().Top() - content.WorldToLocal(top).y);
  }
}

int ChatKeyboardSectionList::CurrentSection() const {
  constexpr float kReached = 2;
  auto after = std::upper_bound(tops.begin(), tops.end(), scroll ? Offset() + kReached : 0);
  return std::max(0, static_cast<int>(after - tops.begin()) - 1);
}

void ChatKeyboardSectionList::Select(int index) {
  if (std::exchange(selected, index) != index) SelectionChanged(index);
}

void ChatKeyboardSectionList::JumpTo(int index) {
  Rebuild();
  StopJump();
  if (tops.empty()) return;
  index = std::clamp(index, 0, static_cast<int>(Sections.size()) - 1);
  jump = Tween(node)
             .Number(Offset(), tops[static_cast<size_t>(index)], JumpDuration,
                     [this](float at) { SetOffset(at); })
             .Ease(Ease::OutCubic)
             .Unscaled()
             .Then([this] { jump = 0; })
             .Id();
  Select(index);
}

void ChatKeyboardSectionList::StopJump() { CancelTween(std::exchange(jump, 0)); }

void ChatKeyboardSectionList::OnFrame() {
  if (Input::WheelTurned()) StopJump();
  if (!jump) Select(CurrentSection());
}

}  // namespace social
