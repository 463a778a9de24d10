#include "writers/links/packet_link.h"

#include <random>
#include <vector>

#include <gmock/gmock.h>

#include "support/fake_clock.h"
#include "support/scripted_prompts.h"
#include "writers/links/packet.h"
#include "writers/links/tcp_listener.h"
#include "writers/pump.h"

namespace quorvex {
namespace {

using std::chrono::milliseconds;

/// A bad network. It passes bytes on between a caller and a port, and breaks the connection again
/// and again in the middle of a message.
class BadNetwork {
 public:
  explicit BadNetwork(int port, std::size_t bytes_between_cuts)
      : port_(port), bytes_between_cuts_(bytes_between_cuts) {
    EXPECT_TRUE(listener_.Listen("", 0, [this](std::shared_ptr<TcpConnection> caller) {
      here_.Take(std::move(caller));
      there_.Connect("127.0.0.1", port_);
    }));
  }

  int port() const { return listener_.port(); }
  int cuts() const { return cuts_; }

 private:
  void Pass(const std::string& bytes, TcpLink& to) {
    left_ -= bytes.size();
    if (left_ > 0) {
      if (!to.Send(bytes)) held_ += bytes;
      return;
    }
    left_ = random_() % (2 * bytes_between_cuts_);
    ++cuts_;
    to.Send(bytes.substr(0, random_() % bytes.size()));
    held_.clear();
    here_.Close();
    there_.Close();
  }

  const int port_;
  const std::size_t bytes_between_cuts_;
  std::mt19937 random_{7};
  std::ptrdiff_t left_ = 1000;
  int cuts_ = 0;
  std::string held_;  ///< bytes kept until the far end is reached
  TcpLink here_{{.received = [this](const std::string& bytes) { Pass(bytes, there_); },
                 .disconnected = [this] { there_.Close(); }}};
  TcpLink there_{{.connected = [this] { there_.Send(std::exchange(held_, {})); },
                  .received = [this](const std::string& bytes) { Pass(bytes, here_); },
                  .disconnected = [this] { here_.Close(); }}};
  TcpListener listener_;
};

struct Station {
  CEdSocket link;
  std::vector<std::string> strokes, entries;
  std::string audio;

  Station() {
    link.SetHandler([this](int command, const std::string& payload) {
      if (command == CEdSocket::kStroke) strokes.push_back(payload);
      if (command == CEdSocket::kEntry) entries.push_back(payload);
      if (command == CEdSocket::kAudio) audio += payload;
    });
  }
};

TEST(PacketLink, LosesNothingOverABadNetwork) {
  Station writer, reader;
  ASSERT_TRUE(reader.link.Listen("", 0));
  BadNetwork network(reader.link.port(), 40'000);
  writer.link.Connect("127.0.0.1", network.port());

  std::vector<std::string> strokes, entries;
  std::string audio;
  std::mt19937 random(3);
  for (int i = 0; i < 2000; ++i) {
    strokes.push_back("stroke " + std::to_string(i));
    ASSERT_TRUE(writer.link.SendCommand(CEdSocket::kStroke, strokes.back()));
    if (i % 40 == 0) {
      entries.push_back("entry " + std::to_string(i));
      ASSERT_TRUE(reader.link.SendCommand(CEdSocket::kEntry, entries.back()));
      std::string block(random() % 10'000, static_cast<char>(i));
      if (writer.link.SendCommand(CEdSocket::kAudio, block)) audio += block;
    }
    if (i % 10 == 0) Post::Get().Run();
  }
  PumpUntil([&] {
    return reader.strokes.size() >= strokes.size() && writer.entries.size() >= entries.size() &&
           reader.audio.size() >= audio.size();
  });
  EXPECT_EQ(reader.strokes, strokes);
  EXPECT_EQ(writer.entries, entries);
  EXPECT_TRUE(reader.audio == audio) << reader.audio.size() << " of " << audio.size();
  EXPECT_GT(network.cuts(), 3);
}

TEST(PacketLink, TellsWhenThePeerWasStartedAgain) {
  CEdSocket writer;
  int new_peers = 0;
  writer.SetOnNewPeer([&] { ++new_peers; });
  auto reader = std::make_unique<Station>();
  ASSERT_TRUE(reader->link.Listen("", 0));
  const int port = reader->link.port();
  writer.Connect("127.0.0.1", port);
  writer.SendCommand(CEdSocket::kStroke, "one");
  ASSERT_TRUE(PumpUntil([&] { return reader->strokes.size() == 1; }));
  PumpFor(milliseconds(50));  // leaves time for the confirmation
  reader = nullptr;
  writer.SendCommand(CEdSocket::kStroke, "two");

  Station after;
  ASSERT_TRUE(after.link.Listen("", port));
  ASSERT_TRUE(PumpUntil([&] { return !after.strokes.empty(); }));
  EXPECT_THAT(after.strokes, testing::ElementsAre("two"));
  EXPECT_EQ(new_peers, 2);
}

/// Stations of an older version only know plain packets and never say hello. Others are just too
/// busy to do so at once.
TEST(PacketLink, SpeaksWithStationsThatSayNoHello) {
  Station reader;
  ASSERT_TRUE(reader.link.Listen("", 0));
  TcpLink older;
  older.Connect("127.0.0.1", reader.link.port(), EncodePacket(CEdSocket::kStroke, "hello"));
  ASSERT_TRUE(PumpUntil([&] { return reader.strokes.size() == 1; }));

  std::string got;
  TcpLink older_reader({.received = [&](const std::string& bytes) { got += bytes; }});
  TcpListener listener;
  ASSERT_TRUE(listener.Listen("", 0, [&](auto caller) { older_reader.Take(std::move(caller)); }));
  CEdSocket writer;
  writer.Connect("127.0.0.1", listener.port());
  writer.SendCommand(CEdSocket::kStroke, "one");
  EXPECT_TRUE(PumpUntil([&] { return got.ends_with(EncodePacket(CEdSocket::kStroke, "one")); }));
  EXPECT_TRUE(writer.IsConnected());

  // This station says hello late. What it doesn't confirm from then on is sent again.
  constexpr int kHello = 16;
  const std::string reader_id = "reader_1", writer_id = got.substr(3, 8);
  older_reader.Send(EncodePacket(kHello, reader_id + std::string(12, '\0')));
  PumpFor(milliseconds(50));
  writer.SendCommand(CEdSocket::kStroke, "two");
  const std::string two = EncodePacket(CEdSocket::kStroke, "two");
  ASSERT_TRUE(PumpUntil([&] { return got.ends_with(two); }));
  older_reader.Close();
  got.clear();
  ASSERT_TRUE(PumpUntil([&] { return !got.empty(); }));
  older_reader.Send(EncodePacket(kHello, reader_id + writer_id + std::string("\1\0\0\0", 4)));
  EXPECT_TRUE(PumpUntil([&] { return got.ends_with(two); }, std::chrono::seconds(5)));
}

TEST(PacketLink, TakesTheSoundPacketsAroundADamagedOne) {
  Station reader;
  ASSERT_TRUE(reader.link.Listen("", 0));
  std::string damaged = EncodePacket(CEdSocket::kStroke, "two");
  ++damaged.back();
  TcpLink older({.disconnected = [&] { older.Close(); }});
  older.Connect("127.0.0.1", reader.link.port(),
                EncodePacket(CEdSocket::kStroke, "one") + damaged +
                    EncodePacket(CEdSocket::kStroke, "three"));
  ASSERT_TRUE(PumpUntil([&] { return older.state() == LinkState::kClosed; }));
  EXPECT_THAT(reader.strokes, testing::ElementsAre("one", "three"));
}

TEST(PacketLink, IsNotBlockedByAMuteCaller) {
  FakeClock clock;
  Station reader;
  ASSERT_TRUE(reader.link.Listen("", 0));
  TcpLink mute({.disconnected = [&] { mute.Close(); }});
  mute.Connect("127.0.0.1", reader.link.port());
  ASSERT_TRUE(PumpUntil([&] { return reader.link.state() != LinkState::kListening; }));
  clock.Advance(std::chrono::seconds(6));
  CEdSocket writer;
  writer.Connect("127.0.0.1", reader.link.port());
  writer.SendCommand(CEdSocket::kStroke, "one");
  EXPECT_TRUE(PumpUntil([&] { return reader.strokes.size() == 1; }));
}

TEST(PacketLink, KeepsPacketsUntilSomebodyTakesThem) {
  CEdSocket writer, reader;
  ASSERT_TRUE(reader.Listen("", 0));
  writer.Connect("127.0.0.1", reader.port());
  writer.SendCommand(CEdSocket::kStroke, "early");
  ASSERT_TRUE(PumpUntil([&] { return writer.IsConnected(); }));
  PumpFor(milliseconds(50));
  std::string got;
  reader.SetHandler([&](int, const std::string& payload) { got = payload; });
  EXPECT_TRUE(PumpUntil([&] { return got == "early"; }));
}

TEST(PacketLink, KeepsToOnePeer) {
  Station reader;
  ASSERT_TRUE(reader.link.Listen("", 0));
  CEdSocket first, second;
  first.Connect("127.0.0.1", reader.link.port());
  ASSERT_TRUE(PumpUntil([&] { return first.IsConnected(); }));
  second.Connect("127.0.0.1", reader.link.port());
  PumpFor(milliseconds(400));
  EXPECT_FALSE(second.IsConnected());
  EXPECT_TRUE(first.IsConnected());
  first.Close();
  EXPECT_TRUE(PumpUntil([&] { return second.IsConnected(); }));
}

/// A page in a browser can make the browser speak to any port of this computer.
TEST(PacketLink, HangsUpOnOtherPrograms) {
  Station reader;
  ASSERT_TRUE(reader.link.Listen("", 0));
  // The first two letters, "PO", are read as a packet's length. The request has a valid checksum
  // and a stroke behind it, as an attacker would make it.
  std::string request = "POST / HTTP/1.1\r\n\r\n";
  request.resize(2 + ('P' | 'O' << 8), ' ');
  unsigned char sum = 0;
  for (std::size_t i = 2; i + 1 < request.size(); ++i) sum += request[i];
  request.back() = static_cast<char>(sum);
  request += EncodePacket(CEdSocket::kStroke, std::string(16, 'x'));

  bool gone = false;
  TcpLink browser(
      {.connected = [&] { browser.Send(request); }, .disconnected = [&] { gone = true; }});
  browser.Connect("127.0.0.1", reader.link.port());
  EXPECT_TRUE(PumpUntil([&] { return gone; }));
  EXPECT_THAT(reader.strokes, testing::IsEmpty());
}

}  // namespace
}  // namespace quorvex
