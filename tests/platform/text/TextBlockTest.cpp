// Texts as a Persian reader expects them, and texts that mean harm.
#include "platform/text/TextBlock.h"

#include <gtest/gtest.h>

#include "platform/MainThread.h"
#include "platform/draw/Graphic.h"
#include "platform/draw/Screen.h"
#include "platform/objects/Frame.h"
#include "platform/text/Utf.h"

namespace platform {
namespace {

std::string Times(std::string_view text, int count) {
  std::string all;
  for (int i = 0; i < count; ++i) all += text;
  return all;
}

TEST(TextBlock, DirectionComesFromTheLetters) {
  struct Case {
    const char* text;
    bool rightToLeft;
  };
  for (const Case& one :
       {Case{"سلام", true}, Case{"Level 7", false}, Case{"Level 7 باز شد", true}, Case{"۱۲:۳۰", false},
        Case{"Cyrus بیا بازی، همه منتظریم!", true}, Case{"See you at the میز!", false},
        Case{"\u2068Alexander the Great\u2069 برد", true}, Case{"😀", true}, Case{"😀 ok", false},
        Case{"👍 10", false}, Case{"", false}, Case{"https://t.me/dovi", false},
        Case{"بازی با Saman_92 در room-7 (VIP)!", true}}) {
    auto block = TextBlock::Make(one.text, {}, 500);
    EXPECT_EQ(block->IsRightToLeft(), one.rightToLeft) << one.text;
    float start = block->CaretAt(0).bottom.x;
    EXPECT_NEAR(start, one.rightToLeft ? 500 : 0, 1) << one.text;  // where reading begins
  }
}

TEST(TextBlock, EachLineRunsItsOwnWay) {
  struct Case {
    const char* text;
    const char* ways;  // of each line: < to the left
  };
  for (const Case& one :
       {Case{"Hello.\nسلام!\n:)", "><<"}, Case{"سلام\nCyrus بیا بازی\nSee you at the میز", "<<>"},
        Case{"برنده:\n\u2068Sara\u2069 +۵", "<<"}, Case{"۱۲:۳۰\nسلام", "<<"},
        Case{"<size=50>Cyrus بیا بازی</size>\n<b>See</b> 😀 you!\n\u2068علی\u2069 won", "<>>"}}) {
    auto block = TextBlock::Make(one.text, {.markup = true}, 900);
    std::string text = one.text, ways;
    for (size_t at = 0; at <= text.size(); at = std::min(text.find('\n', at), text.size()) + 1)
      ways += block->CaretAt(ByteToUtf16(text, at)).bottom.x > 450 ? '<' : '>';
    EXPECT_EQ(ways, one.ways) << one.text;
  }
}

// Neither a long name nor an address throws a Persian line to the other side while it is typed.
TEST(TextBlock, ALineTurnsOnlyOnceWhileItIsTyped) {
  std::string text = "Alexander سلام، https://www.example.com/tournaments/spring رو ببین Alexander!", ways;
  for (size_t at = 0; at < text.size();) {
    NextCodePoint(text, at);
    char way = TextBlock::Make(text.substr(0, at), {}, 900)->IsRightToLeft() ? '<' : '>';
    if (!ways.ends_with(way)) ways += way;
  }
  EXPECT_EQ(ways, "><");
}

TEST(Utf, SearchesFindNamesInAnySpelling) {
  EXPECT_EQ(SearchForm("علي\u200Cرضا كريمي ÉMİLE Иван"), SearchForm("علیرضا کریمی émİle иВАН"));
  EXPECT_EQ(SearchForm("تک خال ۱۰۰۲"), SearchForm("تک\u200Cخال ١٠٠2"));
  EXPECT_NE(SearchForm("علی"), SearchForm("علا"));
}

TEST(TextBlock, AnAndNeverEndsALineAndCountdownsDoNotJump) {
  TextStyle style;
  float width = TextBlock::Make("و مریم", style)->Size().x + 2;
  auto block = TextBlock::Make("علی و مریم", style, width);
  EXPECT_EQ(block->LineCount(), 2);
  EXPECT_EQ(block->CaretAt(4).bottom.y, block->CaretAt(6).bottom.y) << "it goes with its word";
  style.evenDigits = true;
  EXPECT_EQ(TextBlock::Make("۰۱:۱۱", style)->Size().x, TextBlock::Make("۲۳:۵۹", style)->Size().x);
}

TEST(TextBlock, AFontOfItsOwnLeavesNoLetterOut) {
  auto width = [](const char* font) { return TextBlock::Make("Level 7", {.font = font})->Size().x; };
  EXPECT_NE(width("DejaVu Sans"), width(Fonts::kFamily));
  EXPECT_EQ(width("No such font"), width(Fonts::kFamily));
}

// Whoever taps where a caret stands gets that caret.
TEST(TextBlock, EveryCaretIsFoundAgain) {
  struct Case {
    const char* text;
    std::vector<size_t> stops;  // UTF-16 units
    TextStyle style;
    float width;
  };
  const Case cases[] = {
      {"سلام", {0, 1, 2, 3, 4}, {}, 0},
      {"قیمت ۱۲۳", {0, 1, 2, 3, 4, 5, 6, 7, 8}, {}, 0},
      {"از Level 7 تا", {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13}, {}, 400},
      {"Sara رفت بالا", {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13}, {}, 400},
      {"a😀b", {0, 1, 3, 4}, {}, 0},
      {"x👨‍👩‍👧y", {0, 1, 9, 10}, {}, 0},
      {"مُحَم", {0, 2, 4, 5}, {}, 0},  // a letter and its mark are one
      {"یک\nدو\n", {0, 1, 2, 3, 4, 5, 6}, {}, 300},
      {"ab<b>c</b>d", {0, 1, 5, 10, 11}, {.markup = true}, 0},
  };
  for (const Case& one : cases) {
    auto block = TextBlock::Make(one.text, one.style, one.width);
    for (size_t unit : one.stops) {
      CaretPlace caret = block->CaretAt(unit);
      EXPECT_EQ(block->UnitAt(caret.bottom + Vec2{0, caret.height / 2}), unit) << one.text;
    }
  }
}

TEST(TextBlock, CaretsRunTheWayOfTheirText) {
  auto x = [](const char* text, size_t unit) { return TextBlock::Make(text, {})->CaretAt(unit).bottom.x; };
  EXPECT_GT(x("سلام", 1), x("سلام", 2));
  EXPECT_LT(x("abc", 1), x("abc", 2));
  // Latin within Persian runs to the right, but begins at its right side and ends at its left side.
  const char* mixed = "از abc تا";
  EXPECT_LT(x(mixed, 4), x(mixed, 5));
  EXPECT_GT(x(mixed, 3), x(mixed, 5));
  EXPECT_LT(x(mixed, 6), x(mixed, 4));
}

TEST(TextBlock, SelectionsCoverWhatIsBetweenTheCarets) {
  auto block = TextBlock::Make("از abc تا", {});
  ASSERT_EQ(block->SelectionRects(0, 9).size(), 1u);
  EXPECT_NEAR(block->SelectionRects(0, 9)[0].width, block->Size().x, 0.1f);
  EXPECT_EQ(block->SelectionRects(1, 4).size(), 2u);  // across the change of direction
  EXPECT_TRUE(block->SelectionRects(3, 3).empty());
}

TEST(TextBlock, WrapsAndEndsInAnEllipsis) {
  std::string text = Times("یک متن بلند فارسی ", 12);
  auto whole = TextBlock::Make(text, {}, 500);
  EXPECT_GT(whole->LineCount(), 3);
  EXPECT_LE(whole->Size().x, 500);
  EXPECT_FALSE(whole->IsCut());
  struct Case {
    const char* what;
    TextStyle style;
    float height;
    int lines;
  };
  float line = whole->Size().y / static_cast<float>(whole->LineCount());
  for (const Case& one :
       {Case{"two lines", {.maxLines = 2}, 0, 2}, Case{"one line", {.wrap = false, .maxLines = 1}, 0, 1},
        Case{"the height", {}, line * 3.2f, 3}, Case{"no room at all", {}, 5, 1}}) {
    auto cut = TextBlock::Make(text, one.style, 500, one.height);
    EXPECT_TRUE(cut->IsCut()) << one.what;
    EXPECT_EQ(cut->LineCount(), one.lines) << one.what;
    EXPECT_LE(cut->Size().x, 500.5f) << one.what;
    EXPECT_GT(cut->Size().x, 350) << one.what;  // no more is cut than must be
  }
  EXPECT_FALSE(TextBlock::Make("کوتاه", {.maxLines = 1}, 500)->IsCut());
}

TEST(TextBlock, FitsTheLargestSize) {
  std::string text = "یک متن که باید در جای خود بماند و خوانا باشد";
  Vec2 box{400, 160};
  float size = TextBlock::FitSize(text, {}, box, 10, 80);
  EXPECT_GT(size, 12);
  auto high = [&](float s) { return TextBlock::Make(text, {.size = s}, box.x)->Size().y; };
  EXPECT_LE(high(size), box.y + 1);
  EXPECT_GT(high(size + 1.5f), box.y);
  EXPECT_EQ(TextBlock::FitSize("کوتاه", {}, box, 10, 40), 40);
  EXPECT_EQ(TextBlock::FitSize(Times(text, 50), {}, box, 10, 40), 10);
}

TEST(TextBlock, IsWholeAtTheSizeThatFits) {
  for (const char* text : {"-۱۶۵", "۱٬۱۶۵", "میز دوستان"})
    for (float width = 40; width < 200; width += 3.7f) {
      TextStyle style{.size = 62, .maxLines = 1};
      style.size = TextBlock::FitSize(text, style, {width, 92}, 8, style.size);
      EXPECT_FALSE(TextBlock::Make(text, style, width, 92)->IsCut()) << text << " in " << width;
    }
}

TEST(TextBlock, KnowsItsTagsAndShowsTheOthers) {
  auto width = [](std::string_view text, bool markup) {
    return TextBlock::Make(text, {.markup = markup})->Size().x;
  };
  float plain = width("abc", false);
  struct Case {
    const char* text;
    bool sameAsPlain;
  };
  for (const Case& one :
       {Case{"a<color=#FF0000>b</color>c", true}, Case{"<u>abc", true}, Case{"abc</size></b>", true},
        Case{"a<sprite index=9999>bc", true}, Case{"<link=x>abc</link>", true},
        Case{"<color=red>a</u>bc</color>", true}, Case{"<color=#3a3>abc", true},
        Case{"<color=Navy>abc", true}, Case{"<size=72>abc</size>", false}, Case{"<foo>abc", false},
        Case{"<color=#12>abc", false}, Case{"a<bc", false}})
    EXPECT_EQ(std::abs(width(one.text, true) - plain) < 0.1f, one.sameAsPlain) << one.text;

  std::string hostile = "<size=90>R&D</size> &lt;";
  EXPECT_NEAR(width(EscapeMarkup(hostile), true), width(hostile, false), 0.1f);

  auto link = TextBlock::Make("go <link=shop>here</link>", {.markup = true});
  Rect here = link->SelectionRects(14, 18)[0];
  EXPECT_EQ(link->LinkAt(here.Center()), "shop");
  EXPECT_EQ(link->LinkAt({1, here.Center().y}), "");
}

TEST(TextBlock, NamesCannotTurnTheTextAroundThem) {
  EXPECT_EQ(IsolateName("a\u202Eb\u2069\u200Fc\nd"), "\u2068abc d\u2069");
  // The number after the name stays where it is, whatever the name holds.
  auto caretAfter = [](const std::string& name) {
    std::string text = IsolateName(name) + " ۵ امتیاز";
    return TextBlock::Make(text, {}, 900)->CaretAt(Utf16Length(text) - 1).bottom.x -
           TextBlock::Make(text, {}, 900)->CaretAt(Utf16Length(text)).bottom.x;
  };
  EXPECT_NEAR(caretAfter("Sara"), caretAfter("Sara\u202E\u2067"), 0.1f);
}

// Marks and joiners that follow no letter, in boxes narrower than a letter: the shaper's own checks end the
// program there unless it is kept from such breaks.
TEST(TextBlock, StrayMarksFitIntoNarrowBoxes) {
  for (const char* text :
       {"س \u064Ea", "<\u200Dم😀 <b> a", "😀 \u200D\u0301日 \u064E\u064E", "\u0301 \u200C \u200D"})
    for (float width : {1.0f, 2.0f, 9.0f, 14.0f, 23.0f, 40.0f})
      for (float size : {20.0f, 60.0f})
        EXPECT_GE(TextBlock::Make(text, {.size = size}, width)->LineCount(), 1);
}

struct Shown : Graphic {
  std::shared_ptr<const TextBlock> block;
  void Draw(Painter& painter) override {
    Rect place = node.LocalRect();
    painter.DrawText(*block, {place.x, place.Top() - block->Size().y}, color);
  }
};

TEST(TextBlock, HostileTextIsHarmless) {
  MainThread::Reset();
  Frame::Reset();
  Display::Open({.headless = true, .window = {270, 480}});
  Node& node = Scenes::Root().AddChild("Text");
  node.Stretch().SetActive(true);
  auto& shown = node.Add<Shown>();
  const std::string cases[] = {
      Times("س", 100'000),
      Times("سلام 😀 ", 20'000),
      Times("\n", 100'000),
      Times("<b><i><color=red><size=1000000>س", 3'000),
      Times("<", 100'000),
      "<size=1000000>" + Times("W", 200),
      "<sprite index=99999999999999999999><sprite index=-1>x",
      "\xFF\xFE سلام \xC3\x28 \xF0\x9F\x98",
      Times("a\u0301\u064E", 50'000),
      Times("\u202E\u2067\u200D", 30'000) + "x",
      Times("\uFDFD", 4'000),
  };
  for (const std::string& text : cases)
    for (bool wrap : {true, false}) {
      auto worked = std::clock();
      shown.block = TextBlock::Make(text, {.wrap = wrap, .maxLines = wrap ? 5 : 0, .markup = true}, 900);
      Pixels pixels = Display::TakePicture();
      shown.block->UnitAt({300, 30});
      TextBlock::FitSize(text, {.wrap = wrap, .markup = true}, {900, 300}, 20, 60);
      EXPECT_LT(std::clock() - worked, 5 * CLOCKS_PER_SEC) << text.substr(0, 30);
      EXPECT_GE(shown.block->LineCount(), 1);
      // Something can be seen, unless there are only line breaks.
      auto drawn = std::count_if(pixels.data.begin(), pixels.data.end(),
                                 [](uint32_t pixel) { return (pixel >> 16 & 255) > 100; });
      if (text[0] != '\n') EXPECT_GT(drawn, 3) << text.substr(0, 30);
    }
  Frame::Reset();
  Display::Close();
}

}  // namespace
}  // namespace platform
