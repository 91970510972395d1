#include <gtest/gtest.h>

#include <random>

#include "framework/data/BinaryUtil.h"
#include "framework/data/BinaryWriterUtil.h"
#include "framework/util/Util.h"

using namespace framework;

// Kinds that the wire has no form for must not slip through as another.
static_assert(!std::constructible_from<Argument, double>);
static_assert(!std::constructible_from<Argument, size_t>);
static_assert(!std::constructible_from<Argument, int16_t>);
static_assert(!std::constructible_from<Argument, const void*>);
static_assert(std::constructible_from<Argument, int64_t>);

namespace {

std::string List(const Arguments& arguments) {
  ByteWriter out;
  BinaryUtil::WriteParams(out, arguments);
  return Util::BytesToHex(out.data);
}

std::string One(const Value& value) {
  ByteWriter out;
  BinaryWriterUtil::Write(out, value);
  return Util::BytesToHex(out.data);
}

std::optional<std::vector<Value>> ReadList(const Bytes& bytes) {
  ByteReader in(bytes);
  return BinaryUtil::ReadParams(in);
}

TEST(ArgumentLists, LiteralBytes) {
  EXPECT_EQ(List({5, "hi", true}),
            "0105000000040200000068690301"
            "00");
  EXPECT_EQ(List({}), "00");
  EXPECT_EQ(List({Argument(), {}}), "00");
  EXPECT_EQ(List({1.5f, int64_t{-2}, uint8_t{9}}),
            "020000c03f"
            "07feffffffffffffff"
            "0809"
            "00");
  EXPECT_EQ(List({Vec3{1, 2, 3}, Vec2{1, 2}}),
            "050000803f0000004000004040"
            "060000803f00000040"
            "00");
  EXPECT_EQ(List({FlexData(), JsonObject(), JsonArray()}),
            "09020000007b7d"
            "0a020000007b7d"
            "0b020000005b5d"
            "00");
}

TEST(ArgumentLists, ReadEveryTagAndStepOverUnknownOnes) {
  ByteWriter out;
  BinaryUtil::WriteParams(
      out, {5, 1.5f, true, "س", Vec3{1, 2, 3}, Vec2{1, 2}, int64_t{7}, uint8_t{8},
            FlexData::Parse(R"({"a":{"b":1}})"), ParseJsonObject(R"({"x":[1]})"), JsonArray{1, 2}});
  Bytes bytes = out.data;
  bytes.insert(bytes.begin(), 14);
  auto values = ReadList(bytes).value();
  ASSERT_EQ(values.size(), 11u);
  EXPECT_EQ(std::get<std::string>(values[3]), "س");
  EXPECT_EQ(std::get<Vec2>(values[5]), (Vec2{1, 2}));
  EXPECT_EQ(std::get<FlexData>(values[8])["a"]["b"].asInt(), 1);
  EXPECT_EQ(WriteJson(std::get<JsonObject>(values[9])), R"({"x":[1]})");
  EXPECT_EQ(std::get<JsonArray>(values[10]).size(), 2u);

  EXPECT_EQ(std::get<double>(ReadList({12, 0, 0, 0, 0, 0, 0, 0xf8, 0x3f, 0})->at(0)), 1.5);
  EXPECT_EQ(std::get<int16_t>(ReadList({13, 0xfe, 0xff, 0})->at(0)), -2);
  EXPECT_TRUE(ReadList({14, 0})->empty());
  // No end, half a number, a text longer than the data, JSON that isn't.
  for (const Bytes& bad : {Bytes{}, Bytes{3, 1}, Bytes{1, 5, 0, 0}, Bytes{4, 9, 0, 0, 0, 'a', 0},
                           Bytes{9, 1, 0, 0, 0, '{', 0}, Bytes{11, 2, 0, 0, 0, '{', '}', 0}})
    EXPECT_FALSE(ReadList(bad));
}

TEST(SingleValues, LiteralBytes) {
  const std::pair<Value, const char*> cases[] = {
      {{}, "64"},
      {true, "0101"},
      {5, "0205000000"},
      {1.5f, "030000c03f"},
      {std::string("hi"), "04020000006869"},
      {uint8_t{9}, "0509"},
      {u'س', "06d8b3"},
      {char16_t{0xd83d}, "06efbfbd"},  // half a pair
      {1.5, "07000000000000f83f"},
      {int64_t{-2}, "08feffffffffffffff"},
      {int16_t{-2}, "09feff"},
      {Vec3{1, 2, 3}, "0a0000803f0000004000004040"},
      {Quaternion{1, 2, 3, 4}, "0b0000803f000000400000404000008040"},
      {Vec2{1, 2}, "c8"},
  };
  for (const auto& [value, hex] : cases) {
    EXPECT_EQ(One(value), hex);
    ByteWriter out;
    BinaryWriterUtil::Write(out, value);
    ByteReader in(out.data);
    Value read = BinaryWriterUtil::ReadObject(in);
    if (hex != std::string("c8") && hex != std::string("06efbfbd"))
      EXPECT_EQ(read.index(), value.index()) << hex;
    EXPECT_TRUE(in.AtEnd() && !in.Failed()) << hex;
  }
}

TEST(SingleValues, AnUnknownTagLeavesTheRestUnread) {
  const Bytes bytes = {200, 2, 5, 0, 0, 0, 77, 1};
  ByteReader in(bytes);
  EXPECT_EQ(BinaryWriterUtil::ReadObject(in).index(), 0u);
  EXPECT_EQ(std::get<int32_t>(BinaryWriterUtil::ReadObject(in)), 5);
  EXPECT_EQ(BinaryWriterUtil::ReadObject(in).index(), 0u);
  EXPECT_EQ(in.Rest().size(), 1u);
}

// What comes from outside may be anything; the sanitizers watch. Nothing is read that didn't come in, and
// what was read is written as it was.
TEST(Values, RandomAndDamagedInput) {
  std::mt19937 random(4);
  auto below = [&random](size_t limit) { return limit ? random() % limit : 0; };
  ByteWriter good;
  BinaryUtil::WriteParams(good, {5, "text", FlexData::Parse(R"({"a":{"b":[1,2]},"c":true})"), Vec3{1, 2, 3},
                                 ParseJsonObject(R"({"x":[1.5,null]})"), int64_t{7}});
  int sound = 0;
  for (int round = 0; round < 20'000; ++round) {
    Bytes bytes = good.data;
    if (round % 2 == 0) {
      bytes.resize(below(40));
      for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(below(4) ? below(16) : random());
    } else {
      for (size_t i = 0; i <= below(4); ++i) bytes[below(bytes.size())] = static_cast<uint8_t>(random());
      bytes.resize(bytes.size() - below(2) * below(bytes.size()));
    }
    if (auto list = ReadList(bytes)) {
      ++sound;
      size_t texts = 0;
      for (const Value& value : *list)
        if (auto text = std::get_if<std::string>(&value)) texts += text->size() + 5;
      ASSERT_LE(std::max(texts, list->size()), bytes.size());
    }
    ByteReader in(bytes);
    while (!in.AtEnd()) {
      ByteWriter first, second;
      BinaryWriterUtil::Write(first, BinaryWriterUtil::ReadObject(in));
      ByteReader back(first.data);
      BinaryWriterUtil::Write(second, BinaryWriterUtil::ReadObject(back));
      ASSERT_EQ(second.data, first.data);
    }
  }
  EXPECT_GT(sound, 1000);
  EXPECT_LT(sound, 19'000);
}

}  // namespace
