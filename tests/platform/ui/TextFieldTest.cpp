#include "platform/ui/TextField.h"

#include <SDL2/SDL.h>

#include <cstdlib>

#include "platform/input/Input.h"
#include "platform/input/OnScreenKeyboard.h"
#include "platform/text/Utf.h"
#include "platform/ui/Theme.h"
#include "tests/support/TestHost.h"

using namespace platform;
using Headless::Press;
using Headless::Type;
using testing::ElementsAre;

namespace {

const std::string kFamily = "👨‍👩‍👧";  // three people, joined: eight units

TEST(TextEditTest, ErasesWhatAPersianWriterMeans) {
  TextEdit edit;
  edit.SetText("می\u200cشود" + kFamily + "🇮🇷");
  edit.EraseBefore();
  edit.EraseBefore();
  EXPECT_EQ(edit.Text(), "می\u200cشود") << "an emoji goes whole";
  for (int i = 0; i < 3; ++i) edit.EraseBefore();
  EXPECT_EQ(edit.Text(), "می\u200c");
  edit.EraseBefore();
  EXPECT_EQ(edit.Text(), "می") << "a half-space goes alone";
}

TEST(TextEditTest, TheCaretNeverStandsInsideALetter) {
  TextEdit edit;
  edit.SetText("س" + kFamily + "ب");
  EXPECT_EQ(edit.Caret(), 10u);
  edit.Step(-1);
  edit.Step(-1);
  EXPECT_EQ(edit.Caret(), 1u);
  edit.MoveTo(3);
  EXPECT_EQ(edit.Caret(), 1u);
  edit.MoveTo(7);
  EXPECT_EQ(edit.Caret(), 9u);
  edit.MoveTo(0);
  edit.Step(2, true);
  EXPECT_EQ(edit.Selected(), "س" + kFamily);
  edit.Insert("و");
  EXPECT_EQ(edit.Text(), "وب");
  EXPECT_EQ(edit.Caret(), 1u);
}

TEST(TextEditTest, KeepsToItsLimit) {
  struct Case {
    size_t limit;
    bool multiLine;
    std::string typed, kept;
  };
  for (const Case& c : std::vector<Case>{
           {10, false, "سلام" + kFamily, "سلام"},  // half a family would be strangers
           {12, false, "سلام" + kFamily, "سلام" + kFamily},
           {0, false, "یک\nدو\tسه\x07", "یک دو سه"},
           {0, true, "یک\r\nدو", "یک\nدو"},
           {0, false,
            "a\xff"
            "b",
            "a\uFFFD"
            "b"},
       }) {
    TextEdit edit;
    edit.limit = c.limit;
    edit.multiLine = c.multiLine;
    edit.Insert(c.typed);
    EXPECT_EQ(edit.Text(), c.kept) << c.typed;
  }
}

TEST(TextEditTest, WhatIsSelectedMakesRoomInAFullField) {
  TextEdit edit;
  edit.limit = 5;
  edit.SetText("12345");
  edit.MoveTo(1);
  edit.MoveTo(4, true);
  EXPECT_TRUE(edit.Insert("abcdef"));
  EXPECT_EQ(edit.Text(), "1abc5");
  EXPECT_FALSE(edit.Insert("x"));
}

class TextFieldTest : public TestHost {
 protected:
  TextFieldTest() {
    Node& root = Scenes::Root();
    Node& form = root.AddChild("Form").Stretch();
    form.Add<TouchSurface>();
    field = Field(form, "پیام", "Message");
    field->node.SetPosition({0, 200});
    QuietButton(form, "ارسال", "Send");
    field->onFocus.Add(Bind(field.Get(), [this](bool on) { log.push_back(on ? "focus" : "blur"); }));
    field->onEndEdit.Add(
        Bind(field.Get(), [this](const std::string& text) { log.push_back("end " + text); }));
    field->onSubmit.Add(
        Bind(field.Get(), [this](const std::string& text) { log.push_back("submit " + text); }));
    form.SetActive(true);
  }
  Ref<TextField> field;
  std::vector<std::string> log;
};

TEST_F(TextFieldTest, TheFocusBringsTheKeyboardAndGoesWithATouchElsewhere) {
  std::vector<float> keyboard;
  OnScreenKeyboard::SimulateHeight(700);
  OnScreenKeyboard::OnChanged().Add(
      Bind(field.Get(), [&](bool, float height) { keyboard.push_back(height); }));
  Type("نادیده");
  EXPECT_EQ(field->Text(), "") << "without the focus nothing is heard";
  ASSERT_TRUE(Headless::Tap("Message"));
  Type("سلام");
  Headless::Tap("Send");
  EXPECT_FALSE(field->IsFocused());
  EXPECT_THAT(keyboard, ElementsAre(700, 0));
  EXPECT_THAT(log, ElementsAre("focus", "blur", "end سلام"));

  log.clear();
  field->keepsFocus = Headless::Find("Send");
  field->staysOnSubmit = true;
  Headless::Tap("Message");
  Headless::Tap("Send");
  Press(Key::Enter);
  EXPECT_TRUE(field->IsFocused());
  EXPECT_THAT(log, ElementsAre("focus", "submit سلام"));
  field->node.SetActive(false);
  EXPECT_EQ(Input::Selected(), nullptr);
  EXPECT_FALSE(OnScreenKeyboard::IsVisible());
}

TEST_F(TextFieldTest, ArrowsFollowTheEyeInPersianText) {
  Headless::Tap("Message");
  Type("سلام");
  Press(Key::Right);  // back towards the beginning, which is at the right
  EXPECT_EQ(field->Caret(), 3u);
  Press(Key::Left);
  EXPECT_EQ(field->Caret(), 4u);
  Press(Key::Home);
  Press(Key::Left, true);
  Press(Key::Left, true);
  Type("ک");
  EXPECT_EQ(field->Text(), "کام");
  Press(Key::A, false, true);
  Press(Key::Delete);
  EXPECT_EQ(field->Text(), "");
}

TEST_F(TextFieldTest, SeveralLinesAreWalkedUpAndDownAndEnterBreaksThem) {
  field->SetMultiLine(true);
  field->submitsOnEnter = false;
  Headless::Tap("Message");
  Type("باران");
  Press(Key::Enter);
  Type("با");
  Press(Key::Up);
  EXPECT_EQ(field->Caret(), 2u);
  Press(Key::Down);
  EXPECT_EQ(field->Caret(), 8u);
  Press(Key::Up);
  Press(Key::Up);
  EXPECT_EQ(field->Caret(), 0u);
  EXPECT_EQ(field->Text(), "باران\nبا");
}

// As the field of a chat does when much is pasted into it.
TEST_F(TextFieldTest, AFieldThatGrowsWithItsTextIsFullOfIt) {
  field->SetMultiLine(true);
  field->node.SetSize({600, 100});
  Headless::Tap("Message");
  field->Insert("یک\nدو\nسه\nچهار\nپنج\nشش\nهفت\nهشت\nنه\nده");
  Headless::Advance(0);
  field->node.SetSize({600, 300});
  Headless::Advance(0);
  auto& view = *field->node.GetInChildren<TextFieldView>();
  Rect room = view.node.LocalRect();
  EXPECT_NEAR(view.Corner().y, room.y, 1) << "the last line, where the caret is";
  EXPECT_GT(view.Corner().y + view.Block().Size().y, room.Top());
  field->node.SetSize({600, 2000});
  Headless::Advance(0);
  room = view.node.LocalRect();
  EXPECT_NEAR(view.Corner().y + view.Block().Size().y, room.Top(), 1);
}

TEST_F(TextFieldTest, WhatIsStillBeingComposedIsNotYetText) {
  Headless::Tap("Message");
  Type("a");
  Input::Compose("にほ");
  Press(Key::Backspace);  // the input method's own
  EXPECT_EQ(field->Text(), "a");
  Type("日本");
  EXPECT_EQ(field->Text(), "a日本");
  Press(Key::Backspace);
  EXPECT_EQ(field->Text(), "a日");
}

TEST_F(TextFieldTest, ATapPutsTheCaretWhereItFalls) {
  field->SetText("سلام دوست عزیز");
  Headless::Tap("Message");
  Rect box = field->node.LocalRect();
  auto tap = [&](float x) {
    Headless::Drag(field->node.LocalToWorld({x, 0}), field->node.LocalToWorld({x, 0}), 0);
    return field->Caret();
  };
  EXPECT_EQ(tap(box.Right() - 10), 0u);
  EXPECT_EQ(tap(box.x + 10), Utf16Length(field->Text()));
  field->Unfocus();
  field->SetText(
      "متنی که از جای خود بلندتر است و تا جایی که نوشته می‌شود دیده می‌شود");
  EXPECT_EQ(tap(box.Right() - 10), 0u) << "as it was seen, not as it then scrolls";
}

TEST_F(TextFieldTest, AShortcutOnAPersianKeyboardWritesNoLetter) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  ASSERT_TRUE(Display::Open({.window = {1080, 1920}}));
  field->SetText("سلام");
  field->Focus();
  auto press = [](uint16_t modifier) {  // the system sends the key and then what it writes
    SDL_Event key{.type = SDL_KEYDOWN}, text{.type = SDL_TEXTINPUT};
    key.key.keysym = {.scancode = SDL_SCANCODE_A, .mod = modifier};
    std::strcpy(text.text.text, "ش");
    SDL_PushEvent(&key);
    SDL_PushEvent(&text);
    Headless::Advance(0);
  };
  press(KMOD_LCTRL);
  EXPECT_EQ(field->Text(), "سلام");
  EXPECT_EQ(field->Anchor(), 0u) << "all is selected";
  press(0);
  EXPECT_EQ(field->Text(), "ش");
  Display::Close();
}

}  // namespace
