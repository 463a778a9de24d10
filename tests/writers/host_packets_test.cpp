#include "writers/host_packets.h"

#include <cstring>

#include <gmock/gmock.h>

#include "support/fake_clock.h"
#include "support/temp_folder.h"
#include "writers/links/packet_link.h"

namespace quorvex {
namespace {

using namespace std::string_literals;

struct Session : HostPacketTarget {
  explicit Session(std::filesystem::path transcript = "none.qvx") : audio(std::move(transcript)) {}

  CWriter* StrokeWriter() override { return &writer; }
  void DefineSessionEntry(const HostEntry& entry) override { entries.push_back(entry); }
  HostAudio* AudioFile() override { return records ? nullptr : &audio; }

  CWriter writer;
  std::vector<HostEntry> entries;
  HostAudio audio;
  bool records = false;
};

std::string AudioBlock(std::uint32_t offset, std::string_view bytes) {
  std::string payload(4, '\0');
  std::memcpy(payload.data(), &offset, 4);
  return payload += bytes;
}

TEST(HostPackets, QueueStrokesWithTheirTimes) {
  Session session;
  std::string payload(40, '\0');
  const std::string record = "\x7E\x05\x20\x00\x01\x00\x00\x00\x0A\x1E\x00\x00\x0C\x00\x00\x00"s;
  payload.replace(0, 16, record).replace(16, 16, record);
  HandleHostPacket(CEdSocket::kStroke, payload, session);
  TimedStroke stroke;
  ASSERT_TRUE(session.writer.GetStroke(stroke));
  EXPECT_EQ(stroke, (TimedStroke{{0, 0, {{0x20, 0, 1}}}, {10, 30, 0, 0}, 12}));
  ASSERT_TRUE(session.writer.GetStroke(stroke));
  EXPECT_EQ(stroke.time, (StrokeTime{10, 30, 0, 10}));
  EXPECT_FALSE(session.writer.GetStroke(stroke)) << "the rest is no stroke";
}

TEST(HostPackets, TakeEntriesThatOnlyWriteText) {
  const std::string keys(12, '\x20');
  const struct {
    const char* text;
    bool taken;
  } cases[] = {
      {"the court", true},       {"{^}ing", true},
      {"\\{<^s}\\his", true},    {"{M:Delete all}", false},
      {"{=STROEK}{M:x}", false}, {"{=PHABG/ROE}", false},
      {"\\one\\{<M:x}", false},  {"\x0B\x13rm -rf", false},
      {"{SCRIPT}", false},       {"{/\"..\\secret/?INC}", false},
      {"{<secret}", false},      {"\\one\\{<<secret}", false},
      {"{/?I{NC}", false},       {"{POS:1,2}", false},
      {"_\\{<secret}", false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    Session session;
    const auto payload = PackHostEntry({3, keys, c.text});
    ASSERT_TRUE(payload);
    HandleHostPacket(CEdSocket::kEntry, *payload, session);
    ASSERT_EQ(session.entries.size(), c.taken ? 1u : 0u);
    if (!c.taken) continue;
    EXPECT_EQ(session.entries[0].kind, 3);
    EXPECT_EQ(session.entries[0].keys, keys);
    EXPECT_EQ(session.entries[0].text, c.text);
  }
}

TEST(HostPackets, DropWhatIsCutShortOrImpossible) {
  const std::string keys(6, '\x20');
  Session session;
  for (const std::string& payload :
       {""s, "\x01"s, "\x01\x06"s, "\x01\x06"s + keys, "\x01\x06"s + keys + "\x05text",
        "\x01\x00\x01x"s, "\x01\x05"s + keys.substr(1) + "\x01x",
        "\x01\xF0"s + std::string(300, 'x'), "\x01\x06"s + keys + "\xFF" + std::string(300, 'x')}) {
    HandleHostPacket(CEdSocket::kEntry, payload, session);
  }
  EXPECT_THAT(session.entries, testing::IsEmpty());
  EXPECT_FALSE(PackHostEntry({1, keys, std::string(128, 'x')}));
  HandleHostPacket(99, "anything", session);
  HandleHostPacket(CEdSocket::kAudio, "abc", session);
}

TEST(HostPackets, KeepAudioApartFromTheTranscriptsOwn) {
  TempFolder folder;
  folder.Write("Smith.wav", "recorded here");
  Session session(folder / "Smith.qvx");
  const auto receive = [&](std::uint32_t offset, std::string_view bytes) {
    HandleHostPacket(CEdSocket::kAudio, AudioBlock(offset, bytes), session);
  };
  receive(0, "RIFF0000");
  receive(8, "samples");
  receive(0, "RIFF1234");
  receive(1'000'000'000, "a hole of a gigabyte");
  EXPECT_EQ(folder.Read("Smith (2).wav"), "RIFF1234samples");
  EXPECT_EQ(folder.Read("Smith.wav"), "recorded here");
  session.records = true;
  receive(0, "xxxx");
  EXPECT_EQ(folder.Read("Smith (2).wav"), "RIFF1234samples");

  Session other(folder / "Jones.qvx");
  HandleHostPacket(CEdSocket::kAudio, AudioBlock(0, "RIFF"), other);
  EXPECT_EQ(folder.Read("Jones.wav"), "RIFF");
}

}  // namespace
}  // namespace quorvex
