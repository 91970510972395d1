#include "platform/ui/TextField.h"

#include "platform/device/Device.h"
#include "platform/input/Input.h"
#include "platform/input/OnScreenKeyboard.h"
#include "platform/input/WindowInput.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "platform/ui/Theme.h"

namespace platform {

// --- The text

void TextField::SetText(std::string_view text) {
  if (edit.Text() == text) return;
  edit.SetText(text);
  Changed();
}

void TextField::SetMultiLine(bool on) {
  edit.multiLine = on;
  if (on) padding.top = padding.bottom = std::max(padding.top, 28.f);
}

void TextField::Insert(std::string_view text) {
  if (edit.Insert(text)) Changed();
}

void TextField::EraseBefore() {
  if (edit.EraseBefore()) Changed();
}

void TextField::Select(size_t anchor, size_t caret) {
  edit.MoveTo(anchor);
  edit.MoveTo(caret, true);
  Moved();
}

void TextField::Submit() {
  // The handler may clear the field, or destroy it.
  std::string text = edit.Text();
  Ref<TextField> self = this;
  onSubmit(text);
  if (self && !staysOnSubmit) Unfocus();
}

void TextField::Changed() {
  Moved();
  node.MarkLayout();
  std::string text = edit.Text();
  onChange(text);
}

void TextField::Moved() {
  caretSince = Clock::UnscaledTime();
  if (!view) return;
  view->Forget();
  if (focused) {
    view->ShowCaret();
    Rect place = node.LocalRect();
    Vec2 corner = node.LocalToWorld({place.x, place.y});
    Input::ShowWhereTextGoes({corner.x, corner.y, place.width, place.height});
  }
  view->Melt();
  node.MarkChanged();
}

// --- The focus

void TextField::Focus() {
  if (IsInteractable()) Input::Select(&node);
}

void TextField::Unfocus() {
  if (Input::Selected() == &node) Input::Select(nullptr);
}

void TextField::OnSelect() {
  focused = true;
  LightUp();
  Moved();
  OnScreenKeyboard::Show();
  onFocus(true);
}

void TextField::OnDeselect() {
  if (!focused) return;
  focused = false;
  LightUp();
  composition.clear();
  if (view) view->ShowBeginning();
  Moved();
  OnScreenKeyboard::Hide();
  Ref<TextField> self = this;
  onFocus(false);
  if (self) onEndEdit(edit.Text());
}

void TextField::LightUp() {
  if (!frame) return;
  ShapeLook look = frame->look;
  look.borderColor = focused ? Theme::kAccentBright : Theme::kSurfaceHigh;
  frame->SetLook(look);
}

bool TextField::KeepsSelection(const Node* touched) {
  return touched && keepsFocus && touched->IsInside(*keepsFocus);
}

bool TextField::IsInteractable() const {
  return interactable && IsActiveAndEnabled() && Input::IsInteractable(node);
}

void TextField::SetInteractable(bool on) {
  if (interactable == on) return;
  interactable = on;
  if (!on) Unfocus();
  node.GetOrAdd<FadeGroup>().SetAlpha(on ? 1 : Theme::kDisabledAlpha);
}

void TextField::OnCreate() {
  // The text may be seen a little beyond its own room, so that neither letters nor
  // the caret lose their edges.
  constexpr float kBeyond = 8;
  Node& window = node.AddChild("Window");
  window.Stretch(padding.left - kBeyond, 4, padding.right - kBeyond, 4);
  window.Add<Mask>();
  Node& inner = window.AddChild("Text");
  inner.Stretch(kBeyond, padding.bottom - 4, kBeyond, padding.top - 4);
  view = inner.Add<TextFieldView>([this](TextFieldView& v) {
    v.field = this;
    v.takesTouches = false;
  });
  window.SetActive(true);
}

void TextField::OnDisable() {
  // A hidden field hears nothing from the input any more.
  if (Input::Selected() == &node) Input::Select(nullptr);
  OnDeselect();
}

void TextField::OnFrame() {
  bool shown = focused && std::fmod(Clock::UnscaledTime() - caretSince, 1.0) < 0.55;
  if (shown == caretShown) return;
  caretShown = shown;
  node.MarkChanged();
}

// --- Touches

void TextField::PutCaret(Vec2 canvasPoint, bool selecting) {
  if (!view) return;
  edit.MoveTo(view->UnitAt(canvasPoint), selecting);
  Moved();
}

void TextField::OnPress(Pointer& pointer) {
  if (focused) PutCaret(pointer.position, false);
}

void TextField::OnTap(Pointer& pointer) {
  if (focused || !IsInteractable()) return;
  PutCaret(pointer.position, false);  // where the finger saw it: with the focus the text scrolls to the caret
  Focus();
}

// Dragging selects in the field that is being written in; otherwise it belongs to the list around it.
void TextField::OnBeginDrag(Pointer& pointer) {
  bool downwards = std::abs(pointer.movement.y) > std::abs(pointer.movement.x);
  if (!focused || (downwards && !edit.multiLine)) pointer.HandOver();
}

void TextField::OnDrag(Pointer& pointer) {
  if (focused) PutCaret(pointer.position, true);
}

// --- Keys

void TextField::OnText(std::string_view text) {
  composition.clear();
  if (!edit.Insert(text)) return Moved();
  Changed();
}

void TextField::OnComposition(std::string_view text) {
  composition = ValidUtf8(text);
  Moved();
}

void TextField::StepLine(int lines, bool selecting) {
  if (!view) return;
  CaretPlace caret = view->CaretAt(edit.Caret());
  Vec2 point = caret.bottom + Vec2{0, caret.height * (0.5f - static_cast<float>(lines))};
  float height = view->Block().Size().y;
  if (point.y > height) return edit.MoveTo(0, selecting), Moved();
  if (point.y < 0) return edit.MoveTo(SIZE_MAX, selecting), Moved();
  edit.MoveTo(view->Block().UnitAt(point), selecting);
  Moved();
}

void TextField::OnKey(const KeyPress& press) {
  // While letters are being composed, the keys belong to the input method.
  if (!composition.empty()) return;
  bool rightToLeft = view && view->CaretAt(edit.Caret()).rightToLeft;
  switch (press.key) {
    case Key::Backspace: return EraseBefore();
    case Key::Delete:
      if (edit.EraseAfter()) Changed();
      return;
    case Key::Enter:
      if (edit.multiLine && (!submitsOnEnter || press.shift)) return Insert("\n");
      return Submit();
    case Key::Escape:
      Input::TakeBack();  // the popup around it stays
      return Unfocus();
    case Key::Left: edit.Step(rightToLeft ? 1 : -1, press.shift); break;
    case Key::Right: edit.Step(rightToLeft ? -1 : 1, press.shift); break;
    case Key::Up: return StepLine(-1, press.shift);
    case Key::Down: return StepLine(1, press.shift);
    case Key::Home: edit.MoveTo(0, press.shift); break;
    case Key::End: edit.MoveTo(SIZE_MAX, press.shift); break;
    case Key::A:
      if (!press.control) return;
      edit.SelectAll();
      break;
    case Key::C:
    case Key::X:
      if (!press.control || !edit.HasSelection()) return;
      Device::I().clipboard->SetText(edit.Selected());
      if (press.key == Key::X) EraseBefore();
      return;
    case Key::V:
      if (press.control) Insert(Device::I().clipboard->Text());
      return;
    default: return;
  }
  Moved();
}

float TextField::WishedHeight() {
  return (view ? view->Block().Size().y : style.size) + padding.bottom + padding.top;
}

// --- The picture

const TextBlock& TextFieldView::Block() {
  Vec2 room = node.RectSize();
  if (!block || blockSize.x != room.x) {
    const TextEdit& edit = field->edit;
    std::string shown = edit.Text();
    shown.insert(Utf16ToByte(shown, edit.Caret()), field->composition);
    TextStyle style = field->style;
    style.markup = false;
    style.wrap = edit.multiLine;
    style.maxLines = 0;
    if (shown.empty()) style.align = TextAlign::Right;  // the caret waits where Persian begins
    block = TextBlock::Make(shown, style, edit.multiLine ? room.x : 0);
    blockSize = room;
  }
  return *block;
}

const TextBlock& TextFieldView::Hint(float width) {
  if (!hint || hintText != field->placeholder || hintWidth != width) {
    TextStyle faint = field->style;
    faint.color = faint.color.WithAlpha(faint.color.a * 0.45f);
    faint.markup = false;
    faint.wrap = field->edit.multiLine;
    hintText = field->placeholder;
    hintWidth = width;
    hint = TextBlock::Make(hintText, faint, width);
  }
  return *hint;
}

Vec2 TextFieldView::Corner() {
  const TextBlock& text = Block();
  Rect room = node.LocalRect();
  Vec2 size = text.Size();
  bool isEmpty = field->edit.Text().empty(), right = isEmpty || text.IsRightToLeft();
  if (field->edit.multiLine) return {room.x, room.Top() - size.y + scroll.y};
  float x = right ? room.Right() - size.x : room.x;
  if (field->style.align == TextAlign::Center && !isEmpty) x = room.Center().x - size.x / 2;
  return {x + scroll.x, room.Center().y - size.y / 2};
}

CaretPlace TextFieldView::CaretAt(size_t unit) {
  CaretPlace place = Block().CaretAt(unit);
  if (place.height <= 0) place.height = field->style.size * 1.3f;
  return place;
}

size_t TextFieldView::UnitAt(Vec2 canvasPoint) {
  const TextBlock& text = Block();
  Vec2 point = node.WorldToLocal(canvasPoint) - Corner();
  if (!field->edit.multiLine) point.y = text.Size().y / 2;
  return text.UnitAt(point);
}

void TextFieldView::ShowCaret() {
  if (!field) return;
  Rect room = node.LocalRect();
  Vec2 size = Block().Size();
  CaretPlace caret = CaretAt(field->edit.Caret() + Utf16Length(field->composition));
  Vec2 place = Corner() + caret.bottom;
  // First the caret comes into view, then the text fills the field again: it may have been cut since, or the
  // field may have grown.
  if (field->edit.multiLine) {
    if (place.y < room.y)
      scroll.y += room.y - place.y;
    else if (place.y + caret.height > room.Top())
      scroll.y += room.Top() - place.y - caret.height;
    scroll.y = std::clamp(scroll.y, 0.f, std::max(0.f, size.y - room.height));
  } else if (size.x <= room.width) {
    scroll = {};
  } else {
    constexpr float kEdge = 4;  // the caret's own width
    scroll.x += std::clamp(place.x, room.x + kEdge, room.Right() - kEdge) - place.x;
    float left = Corner().x;
    scroll.x += std::clamp(left, room.Right() - kEdge - size.x, room.x + kEdge) - left;
  }
}

void TextFieldView::Melt() {
  if (!field->edit.multiLine) return;
  float hidden = std::max(0.f, Block().Size().y - node.RectSize().y), above = std::min(scroll.y, hidden);
  node.Parent()->Get<Mask>()->SetFades(std::min(above, field->padding.top),
                                       std::min(hidden - above, field->padding.bottom));
}

void TextFieldView::Draw(Painter& painter) {
  if (!field) return;
  const TextEdit& edit = field->edit;
  Rect room = node.LocalRect();
  if (edit.Text().empty() && field->composition.empty() && !field->placeholder.empty()) {
    float height = Hint(room.width).Size().y;
    float y = edit.multiLine ? room.Top() - height : room.Center().y - height / 2;
    painter.DrawText(*hint, {room.x, y}, color);
  }
  const TextBlock& text = Block();
  Vec2 corner = Corner();
  if (field->focused && edit.HasSelection() && field->composition.empty())
    for (Rect part : text.SelectionRects(edit.From(), edit.To()))
      painter.DrawShape({corner.x + part.x, corner.y + part.y, part.width, part.height},
                        {.color = Theme::kAccentBright.WithAlpha(0.45f)});
  painter.DrawText(text, corner, color);
  size_t composed = Utf16Length(field->composition);
  if (composed > 0)
    for (Rect part : text.SelectionRects(edit.Caret(), edit.Caret() + composed))
      painter.DrawLine({corner.x + part.x, corner.y + part.y + 2},
                       {corner.x + part.x + part.width, corner.y + part.y + 2}, 3, field->style.color);
  if (field->caretShown) {
    CaretPlace caret = CaretAt(edit.Caret() + composed);
    Vec2 foot = corner + caret.bottom;
    painter.DrawShape({foot.x - 2, foot.y, 4, caret.height}, {.color = Theme::kAccentBright, .radius = 2});
  }
}

}  // namespace platform
