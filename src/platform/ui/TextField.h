// A field to write in.
#pragma once

#include <memory>
#include <string>

#include "platform/draw/Graphic.h"
#include "platform/input/Keys.h"
#include "platform/input/Pointer.h"
#include "platform/ui/Image.h"
#include "platform/ui/Layout.h"
#include "platform/ui/TextEdit.h"

namespace platform {

// A tap puts the caret into it and brings up the on-screen keyboard; a touch elsewhere takes both away. The
// text scrolls within the field so that the caret is always seen.
class TextField : public Component,
                  public PressHandler,
                  public TapHandler,
                  public DragHandler,
                  public SelectHandler,
                  public KeyHandler {
 public:
  TextStyle style;
  std::string placeholder;
  Ref<Surface> frame;          // its border lights up while the field has the focus
  Ref<Node> keepsFocus;        // touches in here do not take the focus: the send button's bar
  bool submitsOnEnter = true;  // in a field of one line always
  bool staysOnSubmit = false;  // the focus remains, for the next message
  Insets padding = Insets::Sides(32, 16);

  Event<const std::string&> onChange;   // every change, by the player or by code
  Event<const std::string&> onSubmit;   // Enter, or the keyboard's own key
  Event<const std::string&> onEndEdit;  // the focus has gone
  Event<bool> onFocus;

  const std::string& Text() const { return edit.Text(); }
  void SetText(std::string_view text);
  void SetLimit(size_t utf16Units) { edit.limit = utf16Units; }
  void SetMultiLine(bool on);

  void Focus();
  void Unfocus();
  bool IsFocused() const { return focused; }
  bool IsInteractable() const;
  void SetInteractable(bool on);

  // What a keyboard of the app's own does, whether the field has the focus or not.
  void Insert(std::string_view text);
  void EraseBefore();
  void Submit();
  size_t Caret() const { return edit.Caret(); }
  size_t Anchor() const { return edit.Anchor(); }
  void Select(size_t anchor, size_t caret);

  // The height that the whole text needs at the field's present width, padding included.
  float WishedHeight();

  void OnCreate() override;
  void OnDisable() override;
  void OnFrame() override;
  void OnResize() override { Moved(); }
  void OnPress(Pointer& pointer) override;
  void OnTap(Pointer& pointer) override;
  void OnBeginDrag(Pointer& pointer) override;
  void OnDrag(Pointer& pointer) override;
  void OnSelect() override;
  void OnDeselect() override;
  bool KeepsSelection(const Node* touched) override;
  void OnKey(const KeyPress& press) override;
  void OnText(std::string_view text) override;
  void OnComposition(std::string_view text) override;

 private:
  friend class TextFieldView;
  void LightUp();
  void Changed();
  void Moved();  // the caret is elsewhere: show it
  void StepLine(int lines, bool selecting);
  void PutCaret(Vec2 canvasPoint, bool selecting);

  TextEdit edit;
  std::string composition;
  Ref<class TextFieldView> view;
  bool focused = false;
  bool interactable = true;
  double caretSince = 0;
  bool caretShown = false;
};

// Draws the text, the selection and the caret of a field.
class TextFieldView : public Graphic {
 public:
  Ref<TextField> field;

  void Draw(Painter& painter) override;
  const TextBlock& Block();
  Vec2 Corner();     // of the text's block, in the node's own coordinates
  void ShowCaret();  // scrolls
  void ShowBeginning() { scroll = {}; }
  void Melt();  // lines beyond an edge fade there: a text that is higher than its field is not cut through
  size_t UnitAt(Vec2 canvasPoint);
  CaretPlace CaretAt(size_t unit);
  void Forget() { block = nullptr; }

 private:
  const TextBlock& Hint(float width);

  std::shared_ptr<const TextBlock> block, hint;
  Vec2 blockSize;
  std::string hintText;
  float hintWidth = 0;
  Vec2 scroll;
};

}  // namespace platform
