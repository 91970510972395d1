#include "framework/data/LString.h"

#include <gtest/gtest.h>

using namespace framework;

namespace {

Language language;

struct LStringTest : testing::Test {
  void SetUp() override {
    language = Language::Farsi;
    LString::CurrentLanguage = [] { return language; };
    LString::Nickname = [] { return std::string("Ali 7"); };
  }
  void TearDown() override {
    LString::CurrentLanguage = nullptr;
    LString::Nickname = nullptr;
  }
};

TEST_F(LStringTest, ParametersDigitsAndNickname) {
  LString text;
  text.English = "Win [P0] coins, [NICKNAME]";
  text.SetParam(std::vector<std::string>{"250"});
  EXPECT_EQ(text.Value(), "Win ۲۵۰ coins, Ali 7");
  language = Language::English;
  EXPECT_EQ(text.Value(), "Win 250 coins, Ali 7");
  LString::Nickname = nullptr;
  EXPECT_EQ(text.Value(), "Win 250 coins, ");
}

TEST_F(LStringTest, MarkersAreExactAndWhatIsPutInIsNoMarker) {
  language = Language::English;
  LString text("[P1][P10] [P01][P11][P[NICK");
  text.SetParam(std::vector<std::string>{"0", "[P0][NICKNAME]", "", "", "", "", "", "", "", "", "ten"});
  EXPECT_EQ(text.Value(), "[P0][NICKNAME]ten [P01][P11][P[NICK");
}

TEST_F(LStringTest, OneValueForAllLanguages) {
  for (int i = 0; i < 7; ++i) {
    language = static_cast<Language>(i);
    EXPECT_EQ(LString("x").Value(), "x");
  }
  language = static_cast<Language>(7);
  EXPECT_EQ(LString("x").Value(), "NONE");
}

TEST_F(LStringTest, ParseTakesNullAndMissingAsEmpty) {
  auto text = LString::Parse(R"({"Fa":null,"En":"hello","Ar":"مرحبا"})");
  ASSERT_TRUE(text);
  EXPECT_EQ(text->Value(), "hello");
  language = Language::Arabic;
  EXPECT_EQ(text->Value(), "مرحبا");
  for (const char* bad : {"", "[]", "text"}) EXPECT_FALSE(LString::Parse(bad));
}

TEST_F(LStringTest, TableFindsExactKeys) {
  auto table = TranslatorConfig::Parse(*ParseJson(R"([{"key":"Win","text":{"Fa":"برد"}},{"key":"odd"},7])"));
  ASSERT_TRUE(table.Get("Win"));
  EXPECT_EQ(table.Get("Win")->Farsi, "برد");
  EXPECT_FALSE(table.Get("win"));
}

}  // namespace
