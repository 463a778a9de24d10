#include "writers/links/packet.h"

#include <chrono>
#include <random>
#include <vector>

#include <gtest/gtest.h>

namespace quorvex {
namespace {

using namespace std::string_literals;
using Found = PacketParser::Found;

TEST(Packet, LooksAsPeersExpect) {
  EXPECT_EQ(EncodePacket(1, "AB"), "\x04\x00\x01"s + "AB" + "\x84");
  EXPECT_EQ(EncodePacket(3, "").size(), 4u);
  const std::string packet = EncodePacket(1, std::string(16, '\x10'));
  EXPECT_EQ(packet.substr(0, 3), "\x12\x00\x01"s);
  EXPECT_EQ(packet.size(), 20u);
}

TEST(PacketParser, FindsPacketsHoweverTheyArrive) {
  const std::string longest(Packet::kMostPayload, 'x');
  const std::string stream = EncodePacket(1, "first\0one"s) + EncodePacket(250, "") +
                             EncodePacket(3, longest) + EncodePacket(2, "last");
  for (const std::size_t piece :
       {std::size_t{1}, std::size_t{7}, std::size_t{1000}, stream.size()}) {
    SCOPED_TRACE(piece);
    PacketParser parser;
    std::vector<Packet> found;
    for (std::size_t i = 0; i < stream.size(); i += piece) {
      parser.Add(std::string_view(stream).substr(i, piece));
      for (Packet packet; parser.Next(packet) == Found::kPacket;) found.push_back(packet);
    }
    ASSERT_EQ(found.size(), 4u);
    EXPECT_EQ(found[0].payload, "first\0one"s);
    EXPECT_EQ(found[1].command, 250);
    EXPECT_EQ(found[2].payload, longest);
    EXPECT_EQ(found[3].payload, "last");
    EXPECT_EQ(parser.waiting(), 0u);
  }
}

TEST(PacketParser, SaysWhenTheBordersAreLost) {
  std::string wrong_sum = EncodePacket(1, "text");
  wrong_sum.back() ^= 1;
  for (const std::string& bytes : {wrong_sum, "\x00\x00"s, "\x01\x00\x01"s}) {
    PacketParser parser;
    parser.Add(bytes);
    Packet packet;
    EXPECT_EQ(parser.Next(packet), Found::kDamaged);
  }
}

TEST(PacketParser, SurvivesAnything) {
  std::mt19937 random(1);
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(300);
  while (std::chrono::steady_clock::now() < end) {
    PacketParser parser;
    std::size_t given = 0, taken = 0;
    for (int i = 0; i < 20; ++i) {
      std::string bytes = random() % 2
                              ? EncodePacket(random() % 256, std::string(random() % 300, 'a'))
                              : std::string(random() % 40, '\0');
      for (int changes = random() % 4; changes > 0 && !bytes.empty(); --changes) {
        bytes[random() % bytes.size()] = static_cast<char>(random() % 4 ? random() % 5 : random());
      }
      given += bytes.size();
      parser.Add(bytes);
      Packet packet;
      for (Found found; (found = parser.Next(packet)) != Found::kNothing;) {
        if (found == Found::kPacket) taken += packet.payload.size() + 4;
      }
    }
    ASSERT_LE(taken + parser.waiting(), given);
  }
}

}  // namespace
}  // namespace quorvex
