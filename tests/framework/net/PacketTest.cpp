#include "framework/net/Packet.h"

#include <gtest/gtest.h>

#include <random>

#include "framework/net/AppPacket.h"
#include "framework/net/ReliableMessages.h"
#include "framework/util/Util.h"
#include "tests/framework/net/RawPeer.h"

namespace framework {
namespace {

TEST(PacketTest, ComesOutOfAStreamHoweverItIsCut) {
  const Octets stream = FromHex(
      "02 01 07 05 00 00 00 03 00 00 00 aa bb cc"
      "08 00 00 00 00 00 00 00 00 00 00"
      "07 00 00 ff ff ff ff 01 00 00 00 dd");
  for (size_t piece : {size_t{1}, size_t{4}, size_t{11}, stream.size()}) {
    std::vector<std::string> seen;
    size_t at = 0;
    PacketParser parser([&](const Packet& packet) {
      seen.push_back(fmt::format("{} {} {} {} {} [{}]", packet.type, packet.meta1, packet.meta2,
                                 packet.packetNumber, packet.payloadLength, ToHex(packet.payload)));
      const size_t lastBytes[] = {14, 25, 37};
      if (piece == 1) EXPECT_EQ(at, lastBytes[seen.size() - 1]) << "as soon as it is whole";
    });
    while (at < stream.size()) {
      size_t count = std::min(piece, stream.size() - at);
      at += count;
      EXPECT_TRUE(parser.NextParse({stream.data() + at - count, count}));
    }
    EXPECT_EQ(seen, (std::vector<std::string>{"2 1 7 5 3 [aa bb cc]", "8 0 0 0 0 []", "7 0 0 -1 1 [dd]"}));
  }
}

TEST(PacketTest, AnnouncedLengthsOutsideTheBoundsEndTheStream) {
  for (auto length : {"ff ff ff ff", "00 00 00 80", "01 00 00 04"}) {
    PacketParser parser([](const Packet&) { ADD_FAILURE(); });
    EXPECT_FALSE(parser.NextParse(FromHex(fmt::format("02 00 00 00 00 00 00 {} 01 02", length)))) << length;
    EXPECT_FALSE(parser.NextParse(FromHex("08 00 00 00 00 00 00 00 00 00 00")));
  }
}

TEST(PacketTest, GroupsAreUnpackedAndDamageIsNoticed) {
  auto unpack = [](ByteView bytes) {
    std::string seen;
    bool sound = AppPacket::Unpack(bytes, [&](AppPacket::MType type, Bytes message) {
      seen += fmt::format("{}{} ", type == AppPacket::MType::Bytes ? "b:" : "t:", AsText(message));
    });
    return seen + (sound ? "sound" : "damaged");
  };
  const std::string one = "01 00 00 01 00 00 00 02 00 00 00 68 69",
                    record = "00 00 00 02 00 00 00 01 00 00 00 21";
  const std::string group =
      "02 00 00 03 00 00 00 25 00 00 00 02 00 00 00 0d 00 00 00" + one + "0c 00 00 00" + record;
  EXPECT_EQ(unpack(FromHex(group)), "t:hi b:! sound");
  EXPECT_EQ(unpack(FromHex("02 00 00 04 00 00 00 38 00 00 00 01 00 00 00 30 00 00 00" + group)),
            "t:hi b:! sound");
  EXPECT_EQ(unpack(FromHex("02 00 00 01 00 00 00 04 00 00 00 00 00 00 00")), "sound");
  EXPECT_EQ(unpack(FromHex("02 00 00 01 00 00 00 15 00 00 00 02 00 00 00 0d 00 00 00" + one)),
            "t:hi damaged");
  EXPECT_EQ(unpack(FromHex("01 01 00 01 00 00 00 02 00 00 00 68 69")), "damaged") << "no gzip";
  EXPECT_EQ(unpack(AppPacket::Make(AppPacket::MType::String, 1, AsBytes("packed"), true)), "t:packed sound");
}

// Random bytes, and sound ones with damage, against every parser that the network feeds.
TEST(PacketTest, DamagedInputDoesNoHarm) {
  std::mt19937 random(20240607);
  auto below = [&](size_t limit) { return random() % limit; };
  AppPacket::Group group;
  for (int i = 0; i < 4; ++i)
    group.Add(
        AppPacket::Make(i % 2 ? AppPacket::MType::String : AppPacket::MType::Bytes, i, Bytes(i * 9), i > 1));
  const Bytes app = group.Take(5);
  ReliableMessages writer;
  const Bytes single = writer.Add(app, false), several = writer.AddGroup(std::array{app, app}, true);
  const Bytes seeds[] = {app, single, several, Packet(2, single).ToBytes()};

  size_t sound = 0, delivered = 0;
  for (int round = 0; round < 40000; ++round) {
    Bytes input = seeds[below(4)];
    if (round % 8 == 0) input.resize(below(64));
    for (size_t i = below(6); i > 0 && !input.empty(); --i) {
      size_t at = below(input.size());
      switch (below(4)) {
        case 0: input[at] = static_cast<uint8_t>(random()); break;
        case 1: input[at] = below(2) ? 0xff : 0x7f; break;
        case 2: input.resize(at); break;
        default:
          input.insert(input.begin() + static_cast<long>(at), below(9), static_cast<uint8_t>(random()));
      }
    }
    auto count = [&](AppPacket::MType, const Bytes&) { ++delivered; };
    sound += AppPacket::Unpack(input, count);
    ReliableMessages reader;
    ByteReader bytes(input);
    uint8_t type = bytes.Byte();
    for (ByteView payload : reader.Receive(type, bytes).payloads) AppPacket::Unpack(payload, count);
    PacketParser parser([&](const Packet& packet) { AppPacket::Unpack(packet.payload, count); });
    for (size_t at = 0, step; at < input.size(); at += step) {
      step = std::min(input.size() - at, 1 + below(40));
      if (!parser.NextParse({input.data() + at, step})) break;
    }
  }
  EXPECT_GT(sound, 1000u);
  EXPECT_GT(delivered, 1000u);
}

}  // namespace
}  // namespace framework
