// A colleague's station that translates the reporter's strokes itself. Its viewers are to read what
// the reporter's own viewers do: every word on the record, and none off it.

#include <cstring>
#include <random>

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "realtime/output_fixture.h"
#include "realtime/viewer_screen.h"
#include "support/random_runs.h"
#include "translation/road.h"
#include "writers/host_packets.h"
#include "writers/links/packet_link.h"

namespace quorvex {
namespace {

constexpr std::string_view kDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    KAT = cat
    KAT/HROG = catalog
    HROG = log
    TKOG = dog
    PWEUR = bird
    TPEURB = fish
    -FPLT = {.}
    * = {DELETE}
)";

/// A road whose text goes to outputs of these types.
struct StationOnAir {
  explicit StationOnAir(const std::vector<int>& types) : road(kDictionary) {
    outputs.host().open_modem = [this](const OutputSettings& settings) {
      return std::make_unique<TestLink>(receivers.at(settings.device_id));
    };
    for (const int type : types) {
      outputs.CreateOutput({.output_type = type,
                            .connection_type = kFirstModem,
                            .device_id = static_cast<int>(receivers.size())});
      receivers.push_back(std::make_shared<TestReceiver>());
    }
    road.host.live_outputs = &outputs;
  }
  ~StationOnAir() { road.End(); }

  void Pass(std::chrono::milliseconds time) {
    road.Wait(time);
    outputs.Pump();
  }
  void Switch(bool on) {
    if (!road.session()) road.Begin();
    road.session()->SetSendingOutput(on);
  }
  /// Translates the records of strokes that another station has sent.
  void Take(std::string_view records) {
    if (!road.session()) road.Begin();
    for (int last = -1; records.size() >= sizeof(TimedStroke);
         records.remove_prefix(sizeof(TimedStroke))) {
      TimedStroke stroke;
      std::memcpy(&stroke, records.data(), sizeof stroke);
      const int time = TimeBytesToMs(stroke.time);
      Pass(std::chrono::milliseconds(last < 0 ? 0 : std::clamp(time - last, 0, 5000)));
      last = time;
      HandleHostPacket(CEdSocket::kStroke, records.substr(0, sizeof stroke), *road.session());
      Pass(0ms);
    }
    Pass(5s);
  }
  std::vector<std::string> ReadViewer(int viewer) {
    ViewerScreen screen;
    screen.Take(receivers[viewer]->received);
    return screen.Text();
  }

  Road road;
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs{road.user};
};

/// The words without what stands between them: a sidebar may have ended a paragraph.
std::vector<std::string> FindWords(const std::vector<std::string>& lines) {
  std::vector<std::string> words;
  for (const std::string& line : lines) {
    for (std::string word : SplitString(line, ' ')) {
      std::erase_if(word, [](char c) { return !IsWordChar(c); });
      if (word.size() > 1) words.push_back(ToLowerCase(word));
    }
  }
  return words;
}

/// What the viewer of a station reads that has got these strokes.
std::vector<std::string> ReadAtStation(const std::string& strokes) {
  StationOnAir colleague({kOutLaw});
  colleague.Take(strokes);
  colleague.road.End();
  colleague.Pass(5s);
  return colleague.ReadViewer(0);
}

TEST(Station, GetsWhatIsOnTheRecordAndDeletesNothingElse) {
  struct Case {
    std::string day, expected;
  };
  for (const auto& [day, expected] : std::vector<Case>{
           {"STKPWHR KAT off -FRPBLGTS TKOG on KAT", "cat cat"},
           {"KAT KAT off TKOG * on * TKOG", "cat dog"},
           {"KAT off TKOG TKOG on * * PWEUR", "cat bird"},
           {"KAT off * on PWEUR", "bird"},
           {"KAT off TKOG on HROG", "cat log"},
           {"KAT linkoff TKOG linkon * PWEUR", "cat bird"},
       }) {
    SCOPED_TRACE(day);
    StationOnAir reporter({kOutRS});
    for (const std::string& step : SplitString(day, ' ')) {
      if (step == "on" || step == "off") {
        reporter.Switch(step == "on");
      } else if (step.starts_with("link")) {
        reporter.road.session()->SwitchOutput(reporter.outputs[0], step == "linkon");
      } else {
        reporter.road.Write(step);
      }
    }
    reporter.Pass(5s);
    EXPECT_EQ(FindWords(ReadAtStation(reporter.receivers[0]->received)),
              SplitString(expected, ' '));
  }
}

/// No endings or longer outlines here: what was begun off the record is for nobody at the
/// reporter's own viewers, and a station can't know that there was a beginning.
TEST(Station, ShowsItsViewersTheWordsOfTheReportersOwn) {
  for (const unsigned seed : RandomSeeds(20)) {
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    StationOnAir reporter({kOutRS, kOutLaw});
    std::string day;
    bool is_on = true;
    // As behind any gap, no delete stroke reaches over that at the station.
    std::vector<bool> is_sent;
    std::size_t gap = 0;
    for (int step = 0; step < 60; ++step) {
      static constexpr std::array<std::string_view, 9> kStrokes = {
          "*", "*", "STKPWHR", "-FRPBLGTS", "KAT", "TKOG", "PWEUR", "TPEURB", "-FPLT"};
      const unsigned choice = random() % (kStrokes.size() + 2);
      if (choice >= kStrokes.size()) {
        reporter.Switch(is_on = !is_on);
        day += is_on ? " on" : " off";
        continue;
      }
      if (kStrokes[choice] == "*") {
        if (is_sent.size() <= gap) continue;
        is_sent.pop_back();
      } else {
        if (is_on && !is_sent.empty() && !is_sent.back()) gap = is_sent.size();
        is_sent.push_back(is_on);
      }
      reporter.road.Write(kStrokes[choice]);
      (day += ' ') += kStrokes[choice];
      if (random() % 3 != 0) continue;
      reporter.Pass(3s);
      day += " ...";
    }
    reporter.road.End();
    reporter.Pass(5s);
    const std::vector<std::string> own = reporter.ReadViewer(1);
    const std::vector<std::string> theirs = ReadAtStation(reporter.receivers[0]->received);
    EXPECT_EQ(FindWords(theirs), FindWords(own)) << day << '\n'
                                                 << testing::PrintToString(theirs) << '\n'
                                                 << testing::PrintToString(own);
  }
}

}  // namespace
}  // namespace quorvex
