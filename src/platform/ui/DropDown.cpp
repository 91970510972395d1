#include "platform/input/Input.h"
#include "platform/ui/Theme.h"

namespace platform {

void DropDown::OnCreate() {
  if (shown && !options.empty()) shown->SetText(options[static_cast<size_t>(chosen)]);
}

void DropDown::OnDisable() {
  Control::OnDisable();
  Close();
}

void DropDown::Choose(int index, bool tell) {
  if (index < 0 || index >= static_cast<int>(options.size()) || index == chosen) return;
  chosen = index;
  if (shown) shown->SetText(options[static_cast<size_t>(index)]);
  if (tell) onChange(index);
}

void DropDown::Close() {
  if (list) list->Destroy();
  if (Input::Selected() == &node) Input::Select(nullptr);
}

void DropDown::OnKey(const KeyPress& press) {
  if (press.key != Key::Escape) return;
  Input::TakeBack();  // only the list goes
  Close();
}

void DropDown::OnUse() {
  if (options.empty()) return;
  // In front of everything on its canvas, with a surface around it that closes it.
  Node* canvas = &node;
  while (canvas->Parent() && !canvas->Get<Canvas>()) canvas = canvas->Parent();
  Node& around = canvas->AddChild("DropDownList").Stretch();
  list = around;
  around.Add<LayoutItem>().ignored = true;
  Listen(Tappable(around).onTap, [this] { Close(); });

  constexpr float kRow = 100;
  constexpr size_t kMostRows = 6;
  Rect own = node.LocalRect();
  Vec2 size{own.width, kRow * static_cast<float>(std::min(options.size(), kMostRows)) + 24};
  Node& panel = Box(around, "Options", size).SetPivot({0.5f, 1});
  Plate(panel, Theme::kSurfaceHigh, 32).shadow = 40;
  ScrollView& rows = ScrollList(panel, {.gap = 0, .across = Align::Stretch, .name = "Rows"});
  rows.node.Stretch(12, 12, 12, 12);
  for (size_t i = 0; i < options.size(); ++i) {
    Node& row = Box(*rows.content, "Option" + std::to_string(i), {size.x, kRow});
    bool current = static_cast<int>(i) == chosen;
    if (current) Plate(row, Theme::kAccent, 24);
    Label& text = Body(row, options[i], "Text");
    text.node.Stretch(28, 0, 28, 0);
    text.style.wrap = false;
    Listen(Tappable(row).onTap, [this, i] {
      Close();
      Choose(static_cast<int>(i));
    });
  }
  around.SetActive(true);
  Input::Select(&node);
  // Below the control, or above it where there is no room.
  Vec2 below = node.LocalToWorld({own.Center().x, own.y - 8});
  float height = size.y * (node.LocalToWorld({0, 1}).y - node.LocalToWorld({0, 0}).y);
  if (below.y < height) {
    panel.SetPivot({0.5f, 0});
    below = node.LocalToWorld({own.Center().x, own.Top() + 8});
  }
  panel.SetWorldPosition(below);
  if (chosen >= static_cast<int>(kMostRows))
    if (Node* row = rows.content->FindChild("Option" + std::to_string(chosen))) rows.Show(*row);
}

}  // namespace platform
