#include "ui_kit/localization/Localization.h"

#include "platform/MainThread.h"
#include "platform/device/Preferences.h"
#include "platform/ui/Theme.h"
#include "tests/support/TestHost.h"
#include "ui_kit/localization/LocalizedLabel.h"
#include "ui_kit/localization/SourceTextIndex.h"

namespace ui_kit {
namespace {

using namespace platform::Headless;
using testing::ElementsAre;

TEST(DigitsTest, KeepsThoseOfTags) {
  struct Case {
    const char* text;
    DigitStyle style;
    const char* shown;
  };
  for (auto [text, style, shown] :
       {Case{"<size=40>1٢۳</size>", DigitStyle::Persian, "<size=40>۱۲۳</size>"},
        Case{"3 < 4", DigitStyle::Arabic, "٣ < ٤"}, Case{"۱۲ از 20", DigitStyle::Latin, "12 از 20"},
        Case{"1٢۳", DigitStyle::Preserve, "1٢۳"}})
    EXPECT_EQ(Localization::FormatDigits(text, style), shown);
}

class LocalizationTest : public TestHost {
 protected:
  // Persian and English texts; Arabic has no table.
  void SetUp() override {
    StringTables::Add({"Game",
                       "fa",
                       {{1, "play", "بازی"},
                        {2, "progress", "{0} از {1}"},
                        {3, "twice", "{0} و باز {0}"},
                        {4, "shop.title", "خانه"},
                        {5, "home.title", "خانه"},
                        {6, "odd", "{{0}} {8}"}}});
    StringTables::Add({"Game",
                       "en",
                       {{1, "play", "Play"},
                        {2, "progress", "{0:N0} of {1}"},
                        {4, "shop.title", "House"},
                        {5, "home.title", "Home"}}});
  }
  void Open() {
    Localization::Start(LocalizationProfile{.languages = {{.code = "fa", .rightToLeft = true},
                                                          {.code = "en", .fontScale = 0.9f},
                                                          {.code = "ar", .rightToLeft = true}}});
    StringTables::Load();
    SourceTextIndex::Initialize();
    Advance(0.1);
  }
  static std::string Resolved(std::string_view text, std::string_view preferred = {}) {
    auto match = SourceTextIndex::TryResolve(text, preferred);
    if (!match) return "";
    for (auto& argument : match->arguments) match->key += " " + argument;
    return match->key;
  }
};

TEST_F(LocalizationTest, FindsTheEntryOfAWrittenText) {
  EXPECT_EQ(Resolved("بازی"), "");  // before the table is there
  Open();
  for (auto [text, found] : {std::pair{"بازی", "play"},
                             {"۱۲ از −۳", "progress 12 -3"},
                             {"١٬٢٣٤٫٥ از +2,000", "progress 1234.5 2000"},
                             {"1.2.3 از 4", ""},
                             {"۳ و باز ۳", "twice 3"},
                             {"۳ و باز 3", ""},
                             {"{0} از {1}", ""},
                             {"خانه", ""},
                             {"{{0}} 5", ""},
                             {"سلام", ""}})
    EXPECT_EQ(Resolved(text), found) << text;
  EXPECT_EQ(Resolved("خانه", "home.title"), "home.title");
  EXPECT_EQ(SourceTextIndex::KeyForId(2), "progress");
}

TEST_F(LocalizationTest, OnlyTheLastRequestCounts) {
  auto profile = LocalizationProfile();
  Preferences::SetText(profile.preferenceKey, "de");
  Localization::Start(profile);
  Localization::SetLanguage("fa");
  Localization::SetLanguage("en");
  Localization::SetLanguage("de");
  StringTables::Load();
  Advance(0.1);
  EXPECT_EQ(Localization::Language(), "en");
  EXPECT_EQ(Preferences::GetText(profile.preferenceKey), "en");
  Localization::SetLanguage("ar");
  EXPECT_EQ(Localization::Language(), "en");
}

// Knows what was written, and puts the language before what is shown.
struct Companion : Component, ILocalizedTextSource, ILocalizedTextRenderer {
  std::string source = "خانه";
  std::string ReadSource(const Label&) override { return source; }
  void Render(Label& target, const std::string& text, std::string_view language, bool rtl) override {
    target.SetText(std::string(language) + (rtl ? "<" : ">") + text);
  }
};

TEST_F(LocalizationTest, LabelsAreToldWhatToShowBeforeTheyWake) {
  struct Case {
    const char* what;
    std::function<void(LocalizedLabel&)> tell;
    const char* persian;
    const char* english;
  };
  auto ignore = [](Node& node, bool includeChildren) {
    node.Add<LocalizationIgnore>().includeChildren = includeChildren;
  };
  const Case cases[] = {
      {"a key", [](LocalizedLabel& label) { label.SetKey("home.title"); }, "خانه", "Home"},
      {"a key with numbers",
       [](LocalizedLabel& label) {
         label.SetKey("progress", {"1"});
         label.SetArguments({"2000", "5"});
       },
       "2000 از 5", "2,000 of 5"},
      {"a text after the key",
       [](LocalizedLabel& label) {
         label.SetKey("home.title");
         label.node.Get<Label>()->SetText("۱ از ۲");
       },
       "1 از 2", "1 of 2"},
      {"with a companion",
       [](LocalizedLabel& label) {
         label.node.Add<Companion>();
         label.SetKey("home.title");
       },
       "fa<خانه", "en>Home"},
      {"nothing", [](LocalizedLabel&) {}, "بازی", "Play"},
      {"a name", [&](LocalizedLabel& label) { ignore(label.node, false); }, "بازی", "بازی"},
      {"among names", [&](LocalizedLabel& label) { ignore(*label.node.Parent(), true); }, "بازی", "بازی"},
      {"beside a name", [&](LocalizedLabel& label) { ignore(*label.node.Parent(), false); }, "بازی", "Play"},
  };
  Node& screen = Scenes::Root().AddChild("Screen");
  std::vector<Ref<Label>> labels;
  for (auto& one : cases) {
    Node& node = screen.AddChild("Place").AddChild("Label");
    labels.push_back(node.Add<Label>([](Label& label) { label.SetText("بازی"); }));
    one.tell(node.Add<LocalizedLabel>());
  }
  screen.SetActive(true);
  StringTables::Load();
  Advance(0.1);
  EXPECT_EQ(labels[0]->Text(), "خانه") << "without a profile";
  Open();
  for (const char* language : {"fa", "en", "fa"}) {
    Localization::SetLanguage(language);
    Advance(0);
    for (size_t i = 0; i < labels.size(); ++i)
      EXPECT_EQ(labels[i]->Text(), *language == 'f' ? cases[i].persian : cases[i].english) << cases[i].what;
  }
}

TEST_F(LocalizationTest, ALanguageHasItsFontsAndDigits) {
  auto profile = LocalizationProfile::Parse(R"({"languages": [
      {"code": "fa", "rightToLeft": true, "digits": 1},
      {"code": "en", "font": "Serif", "fontReplacements": [
          {"source": "Round", "replacement": ""}, {"source": "Wide", "replacement": "Flat"}]}]})");
  for (auto [source, code, font] : {std::tuple{"Wide", "fa", "Wide"},
                                    {"Wide", "en", "Flat"},
                                    {"Round", "en", "Serif"},
                                    {"Wide", "de", "Wide"}})
    EXPECT_EQ(profile->ResolveFont(source, code), font) << source << code;

  Localization::Start(profile);
  StringTables::Load();
  Node& node = Scenes::Root().AddChild("Label");
  auto& label = node.Add<Label>([](Label& made) {
    made.style.font = "Wide";
    made.style.persianDigits = true;
    made.SetText("۱ از ۲");
  });
  node.Add<LocalizedLabel>();
  node.Add<LocalizedFont>();
  node.SetActive(true);
  for (auto [language, font] : {std::pair{"en", "Flat"}, {"fa", "Wide"}}) {
    Localization::SetLanguage(language);
    Advance(0.1);
    EXPECT_EQ(label.style.font, font);
    EXPECT_FALSE(label.style.persianDigits);
  }
}

TEST_F(LocalizationTest, ScreensFollowTheLanguage) {
  Open();
  LocalizeScreens();
  Node& row = Row(Scenes::Root());
  Label &play = Body(row, "بازی"), &name = Body(row, "سارا");
  name.style.align = TextAlign::Right;
  Node& end = Row(Scenes::Root());
  Sign& arrow = AddSign(end, Sign::Kind::Forward);
  Node& grid = Grid(Scenes::Root(), {.columns = 2});
  float size = play.style.size;
  for (Node* part : {&row, &end, &grid}) part->SetActive(true);
  Advance(0);
  for (const char* language : {"en", "fa", "en"}) Localization::SetLanguage(language);
  EXPECT_EQ(play.Text(), "Play");
  EXPECT_EQ(name.Text(), "سارا");
  EXPECT_FLOAT_EQ(play.style.size, size * 0.9f);
  EXPECT_EQ(name.node.SiblingIndex(), 0);
  EXPECT_EQ(row.Get<LinearGroup>()->along, Align::End);
  EXPECT_EQ(name.style.align, TextAlign::Left);
  EXPECT_LT(arrow.node.Scale().x, 0);
  EXPECT_TRUE(grid.Get<GridGroup>()->leftToRight);
  play.SetText("۲۰۰۰ از ۵");
  Advance(0);
  EXPECT_EQ(play.Text(), "2,000 of 5");
  Localization::SetLanguage("fa");
  EXPECT_EQ(play.Text(), "2000 از 5");
  EXPECT_EQ(play.node.SiblingIndex(), 0);
  EXPECT_EQ(name.style.align, TextAlign::Right);
  EXPECT_GT(arrow.node.Scale().x, 0);
  play.SetText("بازی");  // in the very frame in which the language changes
  Localization::SetLanguage("en");
  EXPECT_EQ(play.Text(), "Play");
  Theme::onText = nullptr;
  Theme::onRow = nullptr;
}

}  // namespace
}  // namespace ui_kit
