#include "session/net/server_connection.h"

#include <random>
#include <thread>

#include <gmock/gmock.h>
#include <unistd.h>

#include "session/net/net_string.h"
#include "session/peer/hub_server.h"
#include "session/shared/session_message.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

TEST(Frames, AreCutOutOfAnyPieces) {
  const struct {
    std::string bytes;
    std::vector<std::string> payloads;
    bool is_sound = true;
  } cases[] = {
      {"2:ab,1:c,", {"ab", "c"}},
      {"12x:twelve bytes,", {"twelve bytes"}},
      {"0:,:,1:a;1:b,", {"a", "b"}},
      {std::string("3:a\0b,", 6), {"a"}},
      {"65536:" + std::string(65536, 'x') + ",", {std::string(65536, 'x')}},
      {"1:a,65537:", {"a"}, false},
  };
  for (const auto& c : cases) {
    for (const std::size_t piece : {1, 3, 100'000}) {
      FrameReader reader;
      std::deque<std::string> payloads;
      bool is_sound = true;
      for (std::size_t at = 0; is_sound && at < c.bytes.size(); at += piece) {
        is_sound = reader.Read(std::string_view(c.bytes).substr(at, piece), payloads);
      }
      EXPECT_EQ(is_sound, c.is_sound) << c.bytes.substr(0, 20);
      EXPECT_TRUE(std::ranges::equal(payloads, c.payloads)) << c.bytes.substr(0, 20);
    }
  }
}

TEST(Frames, SurviveDamage) {
  std::string sound;
  WriteFrame(sound, R"({"func":"session_cmd","status":0,"data":{"n":1e99,"t":"\ud800é"}})");
  std::mt19937 random;
  for (int i = 0; i < 300; ++i) {
    std::string bytes = sound + sound;
    bytes[random() % sound.size()] = static_cast<char>(random());
    std::deque<std::string> payloads;
    FrameReader().Read(bytes, payloads);
    for (const std::string& payload : payloads) {
      EXPECT_LT(payload.size(), bytes.size());
      ParseReply(payload);
    }
  }
}

TEST(Requests, AreWhatTheServerExpects) {
  ServerConnection connection;
  EXPECT_FALSE(connection.SessionCheck(u"A"));
  connection.channel().connected = true;
  connection.SessionOpen(u"A", u"Zo\u00EB", u"p", 12);
  connection.SessionCmd(u"", u"list");
  std::string frames;
  for (std::string request; connection.channel().requests.Pop(request);)
    WriteFrame(frames, request);
  EXPECT_EQ(frames, R"(101:{"data":{"password":"p","sessionflags":"12","username":"Zoë"},)"
                    R"("func":"session_open","sessionid":"A"},)"
                    R"(50:{"cmd":"list","func":"session_cmd","sessionid":""},)");
  for (int i = 0; i < 127; ++i) ASSERT_TRUE(connection.SessionCheck(u"A"));
  EXPECT_FALSE(connection.SessionCheck(u"A"));

  EXPECT_FALSE(ParseReply(R"({"func":"session_check"})"));
  EXPECT_EQ(ParseReply(R"({"func":"f","status":0,"data":{"n":2.9,"m":-2.9}})")->data,
            (SessionMessage{{u"n", u"2"}, {u"m", u"-2"}}));
}

struct Connection : testing::Test {
  Connection() {
    connection.SetStatusCallback([this](bool connected) { states.push_back(connected); });
    connection.SetSessionCallback([this](const ServiceReply& reply) { replies.push_back(reply); });
  }

  void Start(const std::string& host) {
    options.server = host + ':' + std::to_string(server->port());
    connection.Start(options, [] {});
  }
  bool WaitUntil(const std::function<bool()>& is_done) {
    for (int i = 0; i < 60'000 && !is_done(); ++i) {
      std::this_thread::sleep_for(1ms);
      connection.ProcessReplies();
    }
    return is_done();
  }
  bool WaitForState(bool connected) {
    return WaitUntil([&] { return !states.empty() && states.back() == connected; });
  }

  TempFolder folder;
  const std::filesystem::path certificate = MakeCertificate(folder / "server", "localhost");
  std::optional<HubServer> server{certificate};
  ServiceOptions options{.certificate = certificate,
                         .user_id = u"me",
                         .discovery_port = 20'000 + getpid() % 10'000,
                         .retry = 20ms,
                         .lag = 0ms};
  std::vector<bool> states;
  std::vector<ServiceReply> replies;
  ServerConnection connection;
};

TEST_F(Connection, IsBackAfterTheServerAndLosesNoReplyOfAFlood) {
  Start("localhost");
  ASSERT_TRUE(WaitForState(true));
  const int port = server->port();
  server.reset();
  ASSERT_TRUE(WaitForState(false));
  server.emplace(certificate, port);
  ASSERT_TRUE(WaitForState(true));
  EXPECT_THAT(states, ElementsAre(true, false, true));

  constexpr std::size_t kFlood = 1000;
  for (std::size_t i = 0; i < kFlood; ++i) {
    while (connection.IsSendRingFull()) std::this_thread::sleep_for(1ms);
    ASSERT_TRUE(connection.SessionCheck(u"A"));
  }
  EXPECT_TRUE(WaitUntil([&] { return replies.size() == kFlood; }));
}

TEST_F(Connection, RefusesAnotherName) {
  Start("127.0.0.1");
  ASSERT_TRUE(WaitUntil([&] { return !states.empty(); }));
  EXPECT_THAT(states, ElementsAre(false));
}

TEST_F(Connection, RefusesAnotherAuthorityButFindsTheAnnouncedServer) {
  options.certificate = MakeCertificate(folder / "other", "localhost");
  options.lan_certificate = certificate;
  Start("localhost");
  ASSERT_TRUE(WaitUntil([&] { return !states.empty(); }));
  EXPECT_THAT(states, ElementsAre(false));
  AnnounceServer("127.0.0.1", options.discovery_port);
  EXPECT_TRUE(WaitForState(true));
}

TEST_F(Connection, AFalseAnnouncementDoesNotKeepItFromItsServer) {
  const int port = server->port();
  options.lan_certificate = MakeCertificate(folder / "other", "localhost");
  Start("localhost");
  ASSERT_TRUE(WaitForState(true));
  AnnounceServer("127.0.0.1", options.discovery_port);
  server.reset();
  ASSERT_TRUE(WaitForState(false));
  std::this_thread::sleep_for(100ms);
  server.emplace(certificate, port);
  EXPECT_TRUE(WaitForState(true));
}

TEST_F(Connection, AServerThatHangsIsMuteUntilItGoesOn) {
  Start("localhost");
  ASSERT_TRUE(WaitForState(true));
  server->Stall(true);
  const std::string padding(60'000, ' ');
  ASSERT_TRUE(WaitUntil([&] {
    if (!connection.IsSendRingFull()) connection.QueueMessage(padding);
    return connection.IsMute();
  }));
  // Its computer goes on answering.
  for (const auto end = std::chrono::steady_clock::now() + 3s;
       std::chrono::steady_clock::now() < end; std::this_thread::sleep_for(10ms)) {
    ASSERT_TRUE(connection.IsMute());
  }
  server->Stall(false);
  EXPECT_TRUE(WaitUntil([&] { return !connection.IsMute(); }));
  EXPECT_THAT(states, ElementsAre(true));
}

TEST_F(Connection, GuestsHearOfABacklogAndOfItsEnd) {
  Start("https://localhost");  // as some users write it
  ASSERT_TRUE(WaitForState(true));
  connection.SessionOpen(u"A", u"Mary", u"", 0);
  ASSERT_TRUE(WaitUntil([&] { return !replies.empty(); }));
  std::vector<std::u16string> heard;
  server->WithHub([&](SessionHub& hub) {
    const int guest = hub.Connect([&](const std::string& reply) {
      const std::u16string text = TextIn(ParseReply(reply)->data, u"message");
      if (!text.empty()) heard.push_back(text);
    });
    hub.Receive(guest, R"({"func":"session_open","sessionid":"A","data":{"sessionflags":"2"}})");
  });
  server->Stall(true);
  const std::string padding(60'000, ' ');
  for (int full = 0; full < 50;) {
    full = connection.IsSendRingFull() || !connection.QueueMessage(padding) ? full + 1 : 0;
    if (full > 0) std::this_thread::sleep_for(1ms);
  }
  server->Stall(false);
  EXPECT_TRUE(WaitUntil([&] {
    bool is_over = false;
    server->WithHub(
        [&](SessionHub&) { is_over = !heard.empty() && heard.back() == u"HOST_NORMAL"; });
    return is_over;
  }));
  server.reset();
  EXPECT_EQ(heard.at(0), u"HOST_LAGGING");
}

}  // namespace
}  // namespace quorvex
