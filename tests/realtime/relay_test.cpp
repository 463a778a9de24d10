#include <thread>

#include "core/post.h"
#include "realtime/output_fixture.h"
#include "support/temp_folder.h"
#include "writers/links/packet_link.h"

namespace quorvex {
namespace {

using E = OutputEvent;
using Relay = Outputs;

TEST_F(Relay, KeyboardPlaysTheUsersMacrosBetweenTheWords) {
  std::string typed;
  outputs.host().type_elsewhere = [&typed](std::string_view macro, std::string_view text) {
    typed += macro.empty() ? std::string(text) : "<" + std::string(macro.substr(2, 1)) + ">";
  };
  Add(kOutKey);
  Text("cats");
  Say(E::kBackspace);
  Say(E::kEndOfLine);
  EXPECT_EQ(std::exchange(typed, {}), "cats\b") << "without macros";

  for (const char* name : {"K:BACKSPACE", "K:LINEFEED", "K:PARAGRAPH"}) {
    user.settings.keyboard.macros.emplace_back().name = name;
  }
  Text("Caf\xE9");
  Say(E::kEndOfLine);
  Say(E::kParagraph, "A.");
  Say(E::kTakeBackParagraph, "A.");
  Say(E::kTakeBackLineEnd);
  EXPECT_EQ(typed, "Caf\xE9<L><P>A.<B><B><B><B>");
}

/// The station at the other end, which keeps what it is sent.
struct Station {
  explicit Station(int port = 0) {
    EXPECT_TRUE(socket.Listen("", port));
    socket.SetHandler([this](int command, std::string_view payload) {
      if (command == CEdSocket::kStroke) return strokes.emplace_back(payload), void();
      std::size_t offset = 0;
      for (int i = 3; i >= 0; --i) offset = offset << 8 | static_cast<unsigned char>(payload[i]);
      audio.resize(std::max(audio.size(), offset + payload.size() - 4));
      audio.replace(offset, payload.size() - 4, payload.substr(4));
    });
  }

  CEdSocket socket;
  std::vector<std::string> strokes;
  std::string audio;
};

TEST_F(Relay, StrokeLinkBringsStrokesAndTheWholeRecording) {
  const TempFolder folder;
  std::string sound;
  for (int i = 0; sound.size() < 600'000; ++i) sound += std::to_string(i);
  std::filesystem::path recording = folder.Write("first.wav", sound);
  outputs.host().get_recording = [&recording] { return recording; };
  const auto wait_until = [this](const std::function<bool()>& done) {
    for (int i = 0; i < 30'000 && !done(); ++i) {
      std::this_thread::sleep_for(1ms);
      Post::Get().Run();
      clock.Advance(2ms);
      outputs.Pump();
    }
    return done();
  };

  auto station = std::make_unique<Station>();
  const int port = station->socket.port();
  Add(kOutRS, [port](auto& s) {
    s.connection_type = kTcp, s.address = "127.0.0.1", s.port = port, s.audio = 1;
  });
  const std::string stroke = "~123456789abcdef";
  Say(E::kStroke, stroke + stroke);
  Text("no text");
  ASSERT_TRUE(wait_until([&] { return station->audio == sound; }));
  EXPECT_THAT(station->strokes, testing::ElementsAre(stroke, stroke));

  station.reset();
  station = std::make_unique<Station>(port);
  ASSERT_TRUE(wait_until([&] { return station->audio == sound; })) << "a new peer has nothing";

  station->audio.clear();
  recording = folder.Write("second.wav", "head and the rest");
  ASSERT_TRUE(wait_until([&] { return station->audio == "head and the rest"; }));
  outputs.Close();
  folder.Write("second.wav", "HEAD and the rest, to its end");
  ASSERT_TRUE(wait_until([&] { return outputs.IsClosed(); }));
  EXPECT_EQ(station->audio, "HEAD and the rest, to its end");
}

}  // namespace
}  // namespace quorvex
