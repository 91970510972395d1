#include "social/ClanKeyboardLayout.h"

namespace social {
namespace {

constexpr float kMargin = 20, kTypingLine = 56;  // on a canvas 1080 wide

}  // namespace

void ClanKeyboardLayout::OnCreate() {
  const Node& chat = *composer->node.Parent();
  below = chat.LocalToWorld({0, chat.LocalRect().y}).y;
}

void ClanKeyboardLayout::OnLateFrame() {
  float unit = Display::CanvasSize().x / 1080;
  Node& bar = composer->node;
  float covered = std::max(composer->KeyboardHeight(), Display::SafeArea().y);
  float bottom = std::max(0.f, covered - below) + kMargin * unit;
  bar.SetPosition({bar.Position().x, bottom});
  float top = bottom + bar.RectSize().y;
  if (typing)
    typing->SetPosition({typing->Position().x, top + (kTypingLine * unit - typing->RectSize().y) / 2});
  if (scroll) MoveList(*scroll, top + kTypingLine * unit);
}

void ClanKeyboardLayout::MoveList(Node& list, float bottom) {
  constexpr float kUnseen = 0.1f;
  float pivot = list.Pivot().y;
  float old = list.Position().y - list.Size().y * pivot, top = old + list.Size().y;
  float risen = bottom - old;
  if (std::abs(risen) < kUnseen) return;
  auto* view = list.Get<ScrollView>();
  list.SetSize({list.Size().x, top - bottom}).SetPosition({list.Position().x, Lerp(bottom, top, pivot)});
  if (!view || !view->content) return;
  float hidden = view->content->Position().y;
  view->Shift({0, std::clamp(hidden + risen, 0.f, std::max(0.f, view->HiddenSize().y)) - hidden});
}

}  // namespace social
