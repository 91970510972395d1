#include "shell/menu/MenuWidgets.h"

#include "platform/draw/Graphic.h"
#include "platform/input/Input.h"
#include "platform/motion/Tween.h"
#include "ui_kit/Looks.h"

namespace shell {

void ButtonInfoBox::OnStart() {
  infoBox->SetScale(0);
  infoBox->SetActive(false);
}

void ButtonInfoBox::OnTap(Pointer&) {
  if (infoBox->IsActive()) {
    Input::Select(nullptr);
    Close();
  } else {
    Open();
    Input::Select(&node);
  }
}

void ButtonInfoBox::Open() {
  CancelTweens(*infoBox);
  infoBox->SetActive(true);
  infoBox->SetScale(0);
  Tween(*infoBox).Scale(1, 0.25f).Ease(Ease::OutBack);
}

void ButtonInfoBox::Close() {
  if (!infoBox->IsActive()) return;
  CancelTweens(*infoBox);
  Tween(*infoBox).Scale(0, 0.15f).Ease(Ease::InBack).Then([this] { infoBox->SetActive(false); });
}

ButtonInfoBox& Explained(Node& node, std::string_view text) {
  Node& bubble = Floating(Column(node, {.gap = 0, .padding = Insets::Sides(28, 16), .name = "InfoBubble"}));
  bubble.SetAnchor({0.5f, 1}).SetPivot({0.5f, 0}).SetPosition({0, 14});
  bubble.GetOrAdd<LayoutItem>().ignored = true;
  Lit(bubble, Tones::kDeep, 32, true).shadow = 24;
  bubble.Add<Canvas>().order = 1;
  Label& label = Sized(Note(bubble, text), 30, TextWeight::Medium);
  label.style.color = Theme::kText;
  node.Add<TouchSurface>();
  return node.Add<ButtonInfoBox>([&](ButtonInfoBox& box) { box.infoBox = bubble; });
}

void ResponsiveGridWidth::OnResize() {
  auto* grid = node.Get<GridGroup>();
  float width = node.RectSize().x;
  if (!grid || columns <= 0 || cellAspectRatio <= 0 || width <= 0) return;
  float gap = width * horizontalSpacingPercent;
  float cell = (width - grid->padding.left - grid->padding.right - gap * static_cast<float>(columns - 1)) /
               static_cast<float>(columns);
  grid->columns = columns;
  grid->cell = {cell, cell / cellAspectRatio};
  grid->gap = gap;
  grid->rowGap = grid->cell.y * verticalSpacingPercent;
  node.MarkLayout();
}

}  // namespace shell
