// Tests of single bytes on the line: odd frames, MIDI, the map of 48 keys, and downloads that break
// off.

#include <thread>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <termios.h>

#include "settings/user_set.h"
#include "string_ids/writers.h"
#include "support/machines/machine_line.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "writers/pseudo_port.h"
#include "writers/pump.h"
#include "writers/writer_exchange.h"
#include "writers/writer_factory.h"

namespace quorvex {
namespace {

using namespace std::string_literals;
using namespace std::chrono_literals;
using State = CWriter::State;

constexpr int kFlash = 12, kTranscriptor = 14, kAccuwriter = 23, kMichela = 27, kFoniks = 28,
              kGemini = 33, kPassport = 34, kSecondMichela = 37;

/// Makes the line raw, since a MIDI device changes no bytes. The file stays open so that the
/// setting holds.
int MakeRaw(const std::string& device) {
  const int line = open(device.c_str(), O_RDWR | O_NOCTTY | O_CLOEXEC);
  termios modes;
  tcgetattr(line, &modes);
  cfmakeraw(&modes);
  tcsetattr(line, TCSANOW, &modes);
  return line;
}

Recording Receive(WriterOptions options, const std::string& bytes, std::size_t count) {
  PseudoPort port;
  options.serial = "COM7:9600,n,8,1";
  options.midi_device = SerialDevice("COM7");
  options.ask_where_to_start = false;
  const int raw = MakeRaw(options.midi_device);
  const auto writer = CreateWriter(options);
  EXPECT_TRUE(PumpUntil([&] { return writer->state() == State::kReady; }));
  port.Write(bytes);
  Recording strokes;
  PumpUntil([&] {
    for (TimedStroke next; writer->GetStroke(next);) strokes.push_back(next.stroke.keys);
    return strokes.size() >= count;
  });
  close(raw);
  return strokes;
}

TEST(MachineLines, OddFramesGiveTheRightStrokes) {
  const std::string chord = "\x90\x30\x40\x37\xF8\x40";  // with running status and a clock byte
  const struct {
    const char* what;
    int type;
    std::string bytes;
    Recording strokes;
  } cases[] = {
      {"special keys",
       kGemini,
       "\xC0\0\0\0\0\0\x80\0\0\0\0\0\xA0\0\0\0\0\0"s,
       {{{0x80, 0, 0, 0x80}}, {{0x40, 0, 0, 0x40}}}},
      {"a lost byte",
       kFlash,
       "\x20\x01\xFF\x10\0\0\xFF\x08\0\0\xFF"s,
       {{{0x20, 0x01, 0xFF}}, {{0x10}}, {{0x08}}}},
      {"a lost and a damaged end",
       kFlash,
       "\x20\0\x01\x10\0\0\xFF\x08\0\0\x7F\x04\0\0\xFF"s,
       {{{0x20, 0, 0x01}}, {{0x10}}, {{0x08}}, {{0x04}}}},
      {"lost ends of lines", kAccuwriter, "/S/T\r/K\r\n", {{{0x20}}, {{0x10}}, {{0x08}}}},
      {"a lost brace", kFoniks, "{ S{ T}", {{{0x20}}, {{0x10}}}},
      {"an end before a beginning",
       kPassport,
       "1/T8><1/S8><2/K8<2/C9~f/x><3/S7T>",
       {{{0x20}}, {{0x20, 0x10}}, {}}},
      {"a group without keys",
       kTranscriptor,
       "\x01\x01\x40\xD0",
       {{{0x20}}, {{0x20}}, {{0xC0}}, {{0x40}}}},
      {"the last release",
       kMichela,
       chord + "\x30\0\x48\x40\x80\x37\x40\x48\x40"s,
       {{{0x20, 0x40, 0x04}}}},
      {"the first release",
       kSecondMichela,
       chord + "\x30\0\x48\x40\x80\x37\x40\x48\x40"s,
       {{{0x20, 0x40}}, {{0, 0, 0x04}}}},
      {"other messages and notes",
       kMichela,
       "\xF0\x30\x40\xF7\xB0\x30\x40\x91\x3C\x40\x3C\0\x31\x40\x31\0\x32\x40\x32\0"s,
       {{{0x10}}, {{0x08}}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    EXPECT_EQ(Receive({.type = c.type}, c.bytes, c.strokes.size()), c.strokes);
  }
}

TEST(MachineLines, ALateByteCostsNoStroke) {
  PseudoPort port;
  const auto writer = CreateWriter({.type = kGemini, .serial = "COM7:9600,n,8,1"});
  ASSERT_TRUE(PumpUntil([&] { return writer->state() == State::kReady; }));
  port.Write("\x80\x40\0"s);
  PumpFor(150ms);
  port.Write("\0\0\0"s);
  TimedStroke stroke;
  ASSERT_TRUE(PumpUntil([&] { return writer->GetStroke(stroke); }));
  EXPECT_EQ(stroke.stroke.keys, (StenoKeys{{0x20}}));
}

TEST(MachineLines, TheMapOf48KeysHolds) {
  CUserSet user;
  user.settings.translation.writer_language = kExtendedLayout;
  auto& map = user.settings.translation.steno_bit;
  map[7] = 47;    // the upper S
  map[10] = -1;   // T
  map[46] = 200;  // Z
  WriterOptions options = ReadWriterOptions(user, WriterMode::kRealtime);
  const Recording expected = {{{0, 0x80, 0, 0, 0, 0x01}}};
  options.type = kGemini;
  EXPECT_EQ(Receive(options, "\x80\x70\0\0\0\x01"s, 1), expected);
  options.type = kPassport;
  EXPECT_EQ(Receive(options, "<1/S8C8T8Z8>", 1), expected);

  map[10] = 0;
  ApplyPortSettings(user);
  EXPECT_EQ(Receive(options, "<1/T8>", 1), (Recording{{{0x80}}})) << "also in an open writer";
}

TEST(MachineLines, APassportsNewFileIsFollowedFromItsBeginning) {
  PseudoPort port;
  const auto writer = CreateWriter(
      {.type = kPassport, .serial = "COM7:9600,n,8,1", .ask_where_to_start = false, .speed = 50});
  ASSERT_TRUE(PumpUntil([&] { return writer->state() == State::kReady; }));
  const auto expect_request = [&](const std::string& request) {
    std::string sent;
    EXPECT_TRUE(PumpUntil([&] {
      sent += port.Read(1);
      return sent.ends_with(request);
    })) << sent;
  };
  port.Write("<40/S8>");
  expect_request("<s41/100><s40/1><s41/100><s40/1>");
  // These strokes are from a new file whose beginning was missed, so nobody can tell where they
  // belong.
  port.Write("<7/S8><8/S8><9/S8>");
  EXPECT_TRUE(PumpUntil([&] { return writer->state() == State::kLost; }));

  port.Write("<41/T8>");
  EXPECT_TRUE(PumpUntil([&] { return writer->state() == State::kReady; }));
  expect_request("<s42/100><s41/1><s42/100><s41/1>");
  port.Write("<0/K8><1/P8><2/W8>");
  expect_request("<s0/100>");
  port.Write("<0/K8><1/P8><2/W8><3/H8>");
  Recording strokes;
  PumpUntil([&] {
    for (TimedStroke next; writer->GetStroke(next);) strokes.push_back(next.stroke.keys);
    return strokes.size() >= 6;
  });
  EXPECT_EQ(strokes, (Recording{{{0x20}}, {{0x10}}, {{0x08}}, {{0x04}}, {{0x02}}, {{0x01}}}));
  EXPECT_TRUE(writer->has_gap());
}

/// The machine gives each answer when its request has come whole.
void Answer(PseudoPort& port, const std::vector<std::pair<std::string, std::string>>& talk) {
  for (const auto& [request, answer] : talk) {
    std::string sent;
    EXPECT_TRUE(PumpUntil([&] {
      sent += port.Read(1);
      return sent.ends_with(request);
    })) << sent;
    port.Write(answer);
  }
}

/// The next job's first stroke comes while the writer asks whether the machine holds it already.
TEST(MachineLines, APassportsFirstStrokeIsHeardOverASlowLine) {
  PseudoPort port;
  GivePlace("slow", {.next_stroke = 3, .is_of_job = false});
  const auto writer = CreateWriter({.type = kPassport,
                                    .name = "slow",
                                    .serial = "COM7:9600,n,8,1",
                                    .ask_where_to_start = false,
                                    .speed = 5});
  Answer(port, {{"<s2/1><s0/1>", "<2/T8><0/S8>"}, {"<s3/1><s2/1>", "<3/K8><3/K8><2/T8>"}});
  TimedStroke first;
  EXPECT_TRUE(PumpUntil([&] { return writer->GetStroke(first); }));
  EXPECT_EQ(first.stroke.keys, (StenoKeys{{0x08}}));
}

/// A job goes on, and the end of the machine's first answer is late.
TEST(MachineLines, APassportsStrokesComeOnceThoughAnAnswerIsCut) {
  PseudoPort port;
  GivePlace("slow", {.next_stroke = 4, .last_strokes = {{{0x20}}, {{0x10}}, {{0x08}}, {{0x04}}}});
  const auto writer = CreateWriter({.type = kPassport,
                                    .name = "slow",
                                    .serial = "COM7:9600,n,8,1",
                                    .ask_where_to_start = false,
                                    .speed = 5});
  const std::string old = "<0/S8><1/T8><2/K8><3/P8>";
  Answer(port, {{"<s0/12>", "<0/S8><1/T8>"}, {"<s0/12>", old}, {"<s0/4>", old + "<4/W8><5/H8>"}});
  Recording strokes;
  PumpUntil([&] {
    for (TimedStroke next; writer->GetStroke(next);) strokes.push_back(next.stroke.keys);
    return !strokes.empty() && strokes.back() == StenoKeys{{0x01}};
  });
  EXPECT_EQ(strokes, (Recording{{{0x02}}, {{0x01}}}));
}

/// The machine keeps only a limited number of strokes, or counts from another number than the user.
TEST(MachineLines, APassportGoesOnWithoutWhatItNoLongerHas) {
  const struct {
    const char* what;
    int start;  ///< the answer to "Start from which stroke"
    std::string frames;
    Recording strokes;
    int missing;
  } cases[] = {
      {"a long break",
       0,
       "<40/S8><61/T8><62/K8><63/P8>",
       {{{0x20}}, {{0x10}}, {{0x08}}, {{0x04}}},
       20},
      {"from the first", 1, "<1/S8><2/T8>", {{{0x20}}, {{0x10}}}, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    PseudoPort port;
    ScriptedPrompts user;
    user.Answer(str::kStartFromWhichStroke, c.start);
    const auto writer = CreateWriter({.type = kPassport, .serial = "COM7:9600,n,8,1", .speed = 50});
    ASSERT_TRUE(PumpUntil([&] { return writer->state() == State::kReady; }));
    port.Write(c.frames);
    Recording strokes;
    PumpUntil([&] {
      for (TimedStroke next; writer->GetStroke(next);) strokes.push_back(next.stroke.keys);
      return strokes.size() >= c.strokes.size();
    });
    EXPECT_EQ(strokes, c.strokes);
    EXPECT_EQ(writer->missing(), c.missing);
  }
}

TEST(MachineLines, APassportsStrokesOutliveACableThatIsPulledWhileTheUserIsAsked) {
  PseudoPort port;
  struct : ScriptedPrompts {
    int ShowAlert(int id, Buttons buttons, std::string_view extra) override {
      port->Write("<40/S8>");
      std::this_thread::sleep_for(200ms);
      port->Unplug();
      port->PlugIn();
      return ScriptedPrompts::ShowAlert(id, buttons, extra);
    }
    PseudoPort* port = nullptr;
  } hesitating;
  hesitating.port = &port;
  hesitating.Answer(str::kStartFromWhichStroke, 0);  // from the last stroke
  const auto writer = CreateWriter({.type = kPassport, .serial = "COM7:9600,n,8,1", .speed = 50});
  ASSERT_TRUE(PumpUntil([&] { return writer->state() == State::kReady; }));
  std::string sent;
  EXPECT_TRUE(PumpUntil([&] {
    sent += port.Read(1);
    return sent.find("<s41/100>") != std::string::npos;
  })) << sent;
  TimedStroke first;
  EXPECT_TRUE(writer->GetStroke(first));
}

/// Does something in the middle of a download, once the progress window shows that strokes have
/// arrived.
class Meddler : public ScriptedPrompts {
 public:
  /// `act` returns false to cancel the download.
  explicit Meddler(std::function<bool()> act) : act_(std::move(act)) {}

  std::unique_ptr<Progress> StartProgress(int, int, bool) override {
    struct Window : Progress {
      explicit Window(const std::function<bool()>& act) : act(act) {}
      void SetRange(std::int64_t, std::int64_t) override {}
      bool Advance(std::int64_t strokes, std::string_view) override {
        return strokes == 0 || act();
      }
      std::function<bool()> act;
    };
    return std::make_unique<Window>(act_);
  }

 private:
  std::function<bool()> act_;
};

using BrokenDownload = testing::TestWithParam<std::tuple<int, bool>>;

TEST_P(BrokenDownload, KeepsWhatHasComeAndSaysSo) {
  const auto [type, cancels] = GetParam();
  Recording stored;
  for (int i = 0; i < 200'000; ++i) stored.push_back({{0x21, 0x41, std::uint8_t(i % 250 + 1)}});
  auto machine = MakeSimulatedMachine(type);
  machine->Store(stored);
  TempFolder folder;
  MachineLine line(std::move(machine), folder / "port", 200ms);
  Meddler user([&line, cancels = cancels] {
    if (!cancels) line.Unplug();
    return !cancels;
  });
  user.Answer(str::kWriterDoesNotAnswer, 0);
  // These two types make their whole answer at once. That takes the simulator a while, so the clock
  // must not run too fast.
  const int speed = type == 12 || type == 21 ? 4 : 50;
  auto writer = CreateWriter({.type = type,
                              .mode = WriterMode::kMemory,
                              .reading_device = WriterDevice::kSerial,
                              .serial = (folder / "port").native() + ":9600,n,8,1",
                              .speed = speed});
  ASSERT_TRUE(PumpUntil([&] { return std::ranges::count(user.Asked(), str::kDownloadBrokenOff); }));
  ASSERT_TRUE(PumpUntil([&] { return writer->state() == State::kReady; }));
  EXPECT_EQ(writer->trouble().find("cancelled") != std::string::npos, cancels);

  const StoredNotes notes = writer->stored_notes().at(0);
  EXPECT_THAT(notes.line, testing::EndsWith("(incomplete)"));
  EXPECT_THAT(user.questions().back().extra,
              testing::StartsWith(std::to_string(*notes.strokes) + " strokes came"));
  EXPECT_TRUE(notes.path.empty()) << "no testimony lies in a temporary folder";
}
INSTANTIATE_TEST_SUITE_P(, BrokenDownload,
                         testing::Combine(testing::Values(6, 7, 12, 14, 15, 19, 21, 22),
                                          testing::Bool()));

}  // namespace
}  // namespace quorvex
