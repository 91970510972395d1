#include "platform/Json.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace platform {
namespace {

TEST(Json, KeepsOrderAndWritesBothForms) {
  auto value = ParseJson(R"({"z":1,"a":[1.5,true,null,"پ\"\n\u0001"],"e":{},"l":[]})");
  ASSERT_TRUE(value);
  EXPECT_EQ(WriteJson(*value), "{\"z\":1,\"a\":[1.5,true,null,\"پ\\\"\\n\\u0001\"],\"e\":{},\"l\":[]}");
  EXPECT_EQ(WriteJsonIndented(*value),
            "{\n  \"z\": 1,\n  \"a\": [\n    1.5,\n    true,\n    null,\n    \"پ\\\"\\n\\u0001\"\n  ],\n"
            "  \"e\": {},\n  \"l\": []\n}");
  for (std::string bad : {std::string(), std::string("{"), std::string("[1,]"), std::string("\"\xff\""),
                          std::string(1000, '[')})
    EXPECT_FALSE(ParseJson(bad));
  EXPECT_TRUE(ParseJsonObject("[1]").empty());
}

TEST(Json, HalfAnEmojiSpoilsNothingAroundIt) {
  for (auto [text, read] :
       {std::pair{R"({"a":"Sara \ud83d","b":"\ud83d\ude00"})", "{\"a\":\"Sara \uFFFD\",\"b\":\"😀\"}"},
        {R"(["\ude00\ud83d\ud83d\ude00"])", "[\"\uFFFD\uFFFD😀\"]"},
        {R"(["\\ud83d\\\ud83dx"])", "[\"\\\\ud83d\\\\\uFFFDx\"]"}}) {
    auto value = ParseJson(text);
    ASSERT_TRUE(value) << text;
    EXPECT_EQ(WriteJson(*value), read);
  }
  EXPECT_FALSE(ParseJson(R"(["\ud83d)"));
}

TEST(Json, ReadsTolerantly) {
  JsonObject o = ParseJsonObject(
      R"({"text":" 12.5 ","number":13.5,"whole":9007199254740993,"yes":"True","no":0,"null":null,"word":"x",
          "inf":"inf","huge":1e30,"object":{"a":1}})");
  EXPECT_EQ(IntOf(Find(o, "text")), 12);
  EXPECT_EQ(IntOf(Find(o, "number")), 14);  // half to even
  EXPECT_EQ(IntOf(Find(o, "whole")), 9007199254740993);
  EXPECT_EQ(Int32Of(Find(o, "whole"), 7), 7);
  EXPECT_EQ(Int32Of(Find(o, "number"), 7), 14);
  EXPECT_EQ(TextOf(Find(o, "number")), "13.5");
  EXPECT_EQ(TextOf(Find(o, "object")), "{\"a\":1}");
  EXPECT_TRUE(BoolOf(Find(o, "yes")));
  EXPECT_FALSE(BoolOf(Find(o, "no"), true));
  for (const char* key : {"null", "word", "inf", "missing"}) EXPECT_FALSE(TryNumber(Find(o, key))) << key;
  EXPECT_EQ(IntOf(Find(o, "huge"), -1), -1);
  EXPECT_EQ(TextOf(Find(o, "null"), "none"), "none");
}

TEST(Json, NumbersAreShortPlainAndReadBackAsTheSame) {
  EXPECT_EQ(PlainNumber(0.1), "0.1");
  EXPECT_EQ(PlainNumber(1500), "1500");
  EXPECT_EQ(PlainNumber(1e21), "1000000000000000000000");
  EXPECT_EQ(WriteJson(Json(2.0)), "2.0");  // stays a fraction
  EXPECT_EQ(WriteJson(Json(std::nan(""))), "null");
  std::mt19937_64 random(7);
  for (int i = 0; i < 20000; ++i) {
    double number = std::ldexp(static_cast<double>(random()), static_cast<int>(random() % 128) - 96);
    auto read = ParseJson(PlainNumber(number) + (i % 2 ? "e0" : ""));
    ASSERT_TRUE(read);
    ASSERT_EQ(NumberOf(&*read), number) << PlainNumber(number);
  }
}

}  // namespace
}  // namespace platform
