#include <fstream>
#include <thread>

#include "core/post.h"
#include "realtime/output_fixture.h"
#include "support/temp_folder.h"
#include "writers/links/packet_link.h"

namespace quorvex {
namespace {

using E = OutputEvent;

class Relay : public Outputs {
 protected:
  bool WaitUntil(const std::function<bool()>& done) {
    for (int i = 0; i < 30'000 && !done(); ++i) {
      std::this_thread::sleep_for(1ms);
      Post::Get().Run();
      clock.Advance(2ms);
      outputs.Pump();
    }
    return done();
  }
  void AddStrokeLink(int port) {
    Add(kOutRS, [port](auto& s) {
      s.connection_type = kTcp, s.address = "127.0.0.1", s.port = port, s.audio = 1;
    });
  }
};

TEST_F(Relay, KeyboardPlaysTheUsersMacrosBetweenTheWords) {
  std::u16string typed;
  outputs.host().type_elsewhere = [&typed](std::string_view macro, std::u16string_view text) {
    typed += macro.empty() ? text : StdStringToWString("<" + std::string(macro.substr(2, 1)) + ">");
  };
  Add(kOutKey);
  Text("cats");
  Say(E::kBackspace);
  Say(E::kEndOfLine);
  EXPECT_EQ(std::exchange(typed, {}), u"cats\b") << "without macros";

  for (const char* name : {"K:BACKSPACE", "K:LINEFEED", "K:PARAGRAPH"}) {
    user.settings.keyboard.macros.emplace_back().name = name;
  }
  Text(u"Café \u2265 π");
  Say(E::kEndOfLine);
  Say(E::kParagraph, "A.");
  Say(E::kTakeBackParagraph, "A.");
  Say(E::kTakeBackLineEnd);
  EXPECT_EQ(typed, u"Café \u2265 π<L><P>A.<B><B><B><B>");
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
  auto station = std::make_unique<Station>();
  const int port = station->socket.port();
  AddStrokeLink(port);
  const std::string stroke = "~123456789abcdef";
  outputs.BroadcastStroke(stroke + stroke, true, false);
  Text("no text");
  ASSERT_TRUE(WaitUntil([&] { return station->audio == sound; }));
  EXPECT_THAT(station->strokes, testing::ElementsAre(stroke, stroke));

  station.reset();
  station = std::make_unique<Station>(port);
  ASSERT_TRUE(WaitUntil([&] { return station->audio == sound; })) << "a new peer has nothing";

  station->audio.clear();
  recording = folder.Write("second.wav", "head and the rest");
  ASSERT_TRUE(WaitUntil([&] { return station->audio == "head and the rest"; }));
  outputs.Close();
  folder.Write("second.wav", "HEAD and the rest, to its end");
  ASSERT_TRUE(WaitUntil([&] { return outputs.IsClosed(); }));
  EXPECT_EQ(station->audio, "HEAD and the rest, to its end");
}

TEST_F(Relay, SoundOfASidebarStaysInTheHouse) {
  const TempFolder folder;
  const std::filesystem::path recording = folder / "job.wav";
  const auto record = [&](char sound) {
    PassTime(10ms);
    std::ofstream(recording, std::ios::app) << std::string(5000, sound);
    PassTime(1s);
  };
  const auto listen = [&](RealtimeOutputs& reporter) {
    reporter.host().get_recording = [&recording] { return recording; };
    reporter.host().get_silence = [](const auto&) { return '_'; };
  };
  listen(outputs);
  record('a');
  outputs.host().is_on_air = false;
  record('b');  // before there is a link
  outputs.host().is_on_air = true;
  PassTime(1s);
  record('c');

  Station station;
  AddStrokeLink(station.socket.port());
  const auto hears = [&](const std::string& sounds) {
    std::string expected;
    for (const char sound : sounds) expected += std::string(5000, sound);
    return WaitUntil([&] { return station.audio == expected; });
  };
  EXPECT_TRUE(hears("a_c"));
  outputs[0].SetEnabled(false);
  record('d');
  EXPECT_TRUE(hears("a_c_"));
  outputs[0].SetEnabled(true);
  PassTime(1s);
  record('e');
  EXPECT_TRUE(hears("a_c_e"));

  // The program starts again and sends the whole file.
  const OutputSettings settings = outputs[0].settings();
  outputs.Load({});
  ASSERT_TRUE(WaitUntil([&] { return outputs.IsClosed(); }));
  station.audio.clear();
  outputs.host().sound_off_air = {};
  outputs.CreateOutput(settings).Output(OutputEvent::kOpen, "job");
  EXPECT_TRUE(hears("a_c_e"));
}

}  // namespace
}  // namespace quorvex
