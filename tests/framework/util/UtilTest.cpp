#include "framework/util/Util.h"

#include <gmock/gmock.h>

#include "framework/data/Records.h"
#include "framework/util/Numbers.h"
#include "platform/motion/AnimationCurve.h"

using namespace framework;

namespace {

std::string Hex(ByteView bytes) { return Util::BytesToHex(bytes); }

TEST(Bytes, LiteralForm) {
  ByteWriter out;
  out.Byte(7).Bool(true).Int16(-2).Int32(0x01020304).Int64(-1).Float(1.5f).Text("hé").ShortText("ab");
  EXPECT_EQ(Hex(out.data), "0701feff04030201ffffffffffffffff0000c03f0300000068c3a9026162");
  ByteWriter longer;
  longer.ShortText(std::string(300, 'x'));
  EXPECT_EQ(Hex(ByteView(longer.data).first(3)), "ac0278");
  ByteReader in(longer.data);
  EXPECT_EQ(in.ShortText(), std::string(300, 'x'));
  EXPECT_TRUE(in.AtEnd() && !in.Failed());
}

TEST(Bytes, BadCountsFailBeforeAnythingIsMade) {
  const Bytes cases[] = {
      {0xff, 0xff, 0xff, 0xff, 'a'},  // -1
      {0xff, 0xff, 0xff, 0x7f, 'a'},  // two gigabytes
      {0x02, 0x00, 0x00, 0x00, 'a'},  // one more than there are
      {0x02, 0x00},                   // half a count
  };
  for (const Bytes& bytes : cases) {
    ByteReader in(bytes);
    EXPECT_EQ(in.Text(), "");
    EXPECT_TRUE(in.Failed());
    EXPECT_EQ(in.Byte(), 0);  // nothing after it is read by accident
  }
  for (Bytes bytes :
       {Bytes{0xff, 0xff, 0xff, 0xff, 0xff, 0x01}, Bytes{0xff, 0xff, 0xff, 0xff, 0x0f}, Bytes{0x80}}) {
    ByteReader in(bytes);
    EXPECT_EQ(in.ShortText(), "");
    EXPECT_TRUE(in.Failed());
  }
}

TEST(Util, HashesThatTravel) {
  EXPECT_EQ(Util::CalculateMD5Hash("abc"), "900150983CD24FB0D6963F7D28E17F72");
  EXPECT_EQ(Util::CalculateHash("abc"), -1739587184);
  EXPECT_EQ(Util::CalculateHashLong("abc"), -5742139842178842224);
  // One "?" for a letter, however many bytes it has; a sign outside the first plane counts as two letters.
  EXPECT_EQ(Util::CalculateMD5Hash("aسb€"), Util::CalculateMD5Hash("a?b?"));
  EXPECT_EQ(Util::CalculateHash("😀"), Util::CalculateHash("??"));
  EXPECT_EQ(Util::CalculateMD5Hash(AsBytes("س")), "7BFB0205B614D623E2921B347A36802F");  // bytes as they are
}

TEST(Util, GuidsAreRandomAndWellFormed) {
  std::string guid = Util::NewGuid();
  EXPECT_THAT(guid,
              testing::MatchesRegex("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}"));
  EXPECT_NE(guid, Util::NewGuid());
}

TEST(Util, Gzip) {
  // "hello" by another program, and an empty member.
  const Bytes hello = {0x1f, 0x8b, 0x08, 0,    0,    0,    0,    0,    0x02, 0x03, 0xcb, 0x48, 0xcd,
                       0xc9, 0xc9, 0x07, 0x00, 0x86, 0xa6, 0x10, 0x36, 0x05, 0,    0,    0};
  const Bytes empty = {0x1f, 0x8b, 0x08, 0, 0, 0, 0, 0, 0x02, 0x03, 0x03, 0, 0, 0, 0, 0, 0, 0, 0, 0};
  EXPECT_EQ(AsText(Util::Decompress(hello).value()), "hello");
  EXPECT_EQ(Util::Decompress(empty).value().size(), 0u);

  Bytes large(200'000);
  for (size_t i = 0; i < large.size(); ++i) large[i] = static_cast<uint8_t>(i * i >> 7);
  Bytes gzip = Util::Compress(large);
  EXPECT_EQ(Util::Decompress(gzip), large);
  EXPECT_EQ(Util::Decompress(gzip, large.size()), large);
  EXPECT_FALSE(Util::Decompress(gzip, large.size() - 1));
  EXPECT_FALSE(Util::Decompress({}));
  EXPECT_FALSE(Util::Decompress(AsBytes("not gzip")));
  EXPECT_FALSE(Util::Decompress(ByteView(gzip).first(gzip.size() - 1)));
  gzip[gzip.size() / 2] ^= 1;
  EXPECT_FALSE(Util::Decompress(gzip));
}

TEST(Util, CombineJsonUnitesArraysAndKeepsValuesFromNull) {
  JsonObject first = ParseJsonObject(R"({"a":[1,2],"b":{"c":1},"d":5})");
  Util::CombineJson(first, ParseJsonObject(R"({"a":[2,3],"b":{"e":2},"d":null,"f":1})"));
  EXPECT_EQ(WriteJson(first), R"({"a":[1,2,3],"b":{"c":1,"e":2},"d":5,"f":1})");
}

TEST(Util, TolerantMembers) {
  JsonObject object =
      ParseJsonObject(R"({"x":7,"bad":"abc","none":null,"huge":5000000000,"list":[1],"yes":"True"})");
  EXPECT_EQ(Util::AsIntDef(object, "x", 3), 7);
  EXPECT_EQ(Util::AsIntDef(object, "bad", 3), 3);
  EXPECT_EQ(Util::AsIntDef(object, "missing", 3), 3);
  EXPECT_EQ(Util::AsIntDef(object, "huge", 3), 3);
  EXPECT_EQ(Util::AsStringDef(object, "none", "d"), "");
  EXPECT_EQ(Util::AsStringDef(object, "list", "d"), "d");
  EXPECT_EQ(Util::AsStringDef(object, "missing", "d"), "d");
  EXPECT_TRUE(Util::AsBoolDef(object, "yes", false));
}

TEST(Util, ListsOfRecords) {
  auto list = Util::JsonToListOfOvjects<KeyEntityData>(
      R"([{"Key":"k","EntityGroup":"g","EntityName":"n"},{"Key":null}])");
  ASSERT_EQ(list.value().size(), 2u);
  EXPECT_EQ(list->at(0).EntityName, "n");
  EXPECT_EQ(list->at(1).Key, "");
  for (const char* bad : {"", "{}", "[1]", "[{}"})
    EXPECT_FALSE(Util::JsonToListOfOvjects<KeyEntityData>(bad));
}

TEST(Util, DeviceId) {
  EXPECT_EQ(Util::GetQuarnId(), "None");
  Util::SetDeviceIdSource([] { return std::string("device"); });
  EXPECT_EQ(Util::GetQuarnId(), Util::CalculateMD5Hash("QUARNdevice"));
  Util::SetDeviceIdSource(nullptr);
}

TEST(Util, SizesAsText) {
  const std::pair<int64_t, const char*> cases[] = {
      {-5, "-5 Bytes"},           {512, "512 Bytes"},       {1023, "1023 Bytes"}, {1024, "1 KB"},
      {1536, "1.5 KB"},           {1048575, "1023.999 KB"}, {1048576, "1 MB"},    {1572864, "1.5 MB"},
      {int64_t{3} << 40, "3 TB"}, {INT64_MAX, "7.999 EB"},
  };
  for (auto [bytes, text] : cases) EXPECT_EQ(Util::FormatBytes(bytes), text);
}

TEST(Util, ACurveEasesFromKeyToKeyUntilItIsMadeOfStraightLines) {
  AnimationCurve curve{{{0, 0}, {1, 2}, {3, 2}, {4, 0}}};
  struct Case {
    float time, eased, linear;
  };
  const Case cases[] = {{-1, 0, 0}, {0.25f, 0.3125f, 0.5f}, {0.5f, 1, 1}, {1, 2, 2},
                        {2, 2, 2},  {3.75f, 0.3125f, 0.5f}, {9, 0, 0}};
  for (auto& [time, eased, linear] : cases) EXPECT_FLOAT_EQ(curve.At(time), eased) << time;
  Util::SetCurveLinear(curve);
  for (auto& [time, eased, linear] : cases) EXPECT_FLOAT_EQ(curve.At(time), linear) << time;
  AnimationCurve none;
  Util::SetCurveLinear(none);
  EXPECT_EQ(none.At(1), 0);
}

TEST(Numbers, Parse) {
  EXPECT_EQ(ParseInt(" -12 "), -12);
  EXPECT_EQ(ParseInt("+5"), 5);
  for (const char* bad : {"", " ", "1.5", "5x", "+-5", "2147483648", "۵", "0x10"})
    EXPECT_FALSE(ParseInt(bad)) << bad;
  EXPECT_EQ(ParseLong("9223372036854775807"), INT64_MAX);
  EXPECT_EQ(ParseFloat("-1,234.5"), -1234.5f);
  EXPECT_EQ(ParseDouble("1e3"), 1000);
  for (const char* bad : {"", "abc", "nan", "inf", "1.2,3", ",5", "1e99"})
    EXPECT_FALSE(ParseFloat(bad)) << bad;
  EXPECT_EQ(ParseBool(" TRUE "), true);
  EXPECT_FALSE(ParseBool("1"));
  EXPECT_EQ(FloatText(0.1f), "0.1");
  EXPECT_EQ(FloatText(1e7f), "10000000");
}

}  // namespace
