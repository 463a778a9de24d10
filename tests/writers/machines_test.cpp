// Tests every make of writer against a simulator that was written independently of its driver.

#include <gmock/gmock.h>

#include "support/machines/machine_line.h"
#include "support/machines/simulated_usb.h"
#include "support/machines/storing_machines.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "writers/notes/stroke_file.h"
#include "writers/pump.h"
#include "writers/writer_factory.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using State = CWriter::State;

constexpr int kNoAnswer = 5017;
constexpr int kWhereToStart = 5018;
constexpr int kUsbWriter = 30;
constexpr auto kPatience = 90s;

/// Strokes with the standard 22 keys. All are different except for two common ones that have short
/// forms.
Recording Strokes(int first, int count) {
  Recording strokes;
  for (int number = first; number < first + count; ++number) {
    int keys = static_cast<int>((number + 1) * 2654435761u & 0x3FFFFF);
    if (number % 50 == 7) keys = 0x3502A8;
    if (number % 50 == 31) keys = 0x0A0280;
    const auto byte = [keys](int shift) { return static_cast<std::uint8_t>(keys >> shift); };
    strokes.push_back({{byte(16), byte(8), byte(0)}});
  }
  return strokes;
}

testing::AssertionResult AreSame(const Recording& got, const Recording& written) {
  const auto differs = std::ranges::mismatch(got, written).in1 - got.begin();
  if (got == written) return testing::AssertionSuccess();
  return testing::AssertionFailure() << got.size() << " strokes came of " << written.size()
                                     << "; they differ from " << differs << " on";
}

struct Make {
  const char* name;
  int type;
  FrameFaults faults = {};
  /// Whether the machine numbers its live strokes, so that those written while the cable was out
  /// arrive later.
  bool remembers = false;
  std::vector<int> recordings = {2000};  ///< the number of strokes of each in memory
  int speed = 50;
};

struct Machines : testing::TestWithParam<Make> {
  void Connect(const Make& make, std::unique_ptr<SimulatedMachine> machine) {
    const bool usb = make.type == kUsbWriter;
    line.emplace(std::move(machine), usb ? "" : folder / "port", 400ms);
    options.type = make.type;
    options.speed = make.speed;
    options.realtime_device = options.reading_device =
        usb ? WriterDevice::kUsb : WriterDevice::kSerial;
    options.serial = (folder / "port").native() + ":9600,n,8,1";
    options.open_usb = [this](std::string&) -> std::unique_ptr<UsbDevice> {
      return line->IsPlugged() ? std::make_unique<SimulatedUsb>(*line) : nullptr;
    };
  }

  /// Until the first stroke has come.
  void BeginLive() {
    const Make& make = GetParam();
    Connect(make, MakeSimulatedMachine(make.type));
    if (make.remembers && make.type != 34) line->Press({{0x20}});  // a stroke of an earlier day
    user.Answer(kWhereToStart, 0);
    ASSERT_TRUE(Open(WriterMode::kRealtime));
    ASSERT_TRUE(PumpUntil([&] { return line->IsLive(); }));
    Write(1);
    ASSERT_TRUE(AllCome());
  }

  bool Reaches(State state) {
    return PumpUntil([&] { return writer->state() == state; }, kPatience);
  }
  bool Open(WriterMode mode, bool resume = false) {
    options.mode = mode;
    writer = CreateWriter(options, resume);
    return writer && PumpUntil([&] { return writer->state() != State::kConnecting; }, kPatience) &&
           writer->state() == State::kReady;
  }

  void Write(int count) {
    for (const StenoKeys& keys : Strokes(static_cast<int>(written.size()), count)) {
      line->Press(keys);
      written.push_back(keys);
    }
  }
  void Take(Recording& strokes) {
    for (TimedStroke stroke; writer->GetStroke(stroke);) strokes.push_back(stroke.stroke.keys);
  }
  testing::AssertionResult AllCome() {
    PumpUntil([&] { return Take(got), got.size() >= written.size(); }, kPatience);
    return AreSame(got, written);
  }

  /// Reads a stored recording, without strokes that only fill its last block or mark its end.
  Recording ReadStored(std::size_t index) {
    const auto wait = [&] { PumpUntil([&] { return !writer->IsBusy(); }); };
    Recording strokes;
    writer->OpenStoredFile(index);
    wait();
    for (int in_vain = 0; in_vain < 5;) {
      const std::size_t before = strokes.size();
      writer->ReadStoredStrokes(static_cast<int>(before), 128);
      wait();
      Take(strokes);
      in_vain = strokes.size() == before ? in_vain + 1 : 0;
    }
    writer->CloseNotesFile();
    wait();
    std::erase(strokes, StenoKeys{});
    std::erase(strokes, FlashMachine::kEndMark);
    return strokes;
  }

  TempFolder folder;
  ScriptedPrompts user;
  std::optional<MachineLine> line;
  WriterOptions options;
  std::unique_ptr<CWriter> writer;
  Recording written, got;
};

std::string NameOf(const testing::TestParamInfo<Make>& make) { return make.param.name; }

// --- Live

using LiveMachine = Machines;

TEST_P(LiveMachine, DeliversEveryStrokeOnceOverABadLine) {
  const Make& make = GetParam();
  ASSERT_NO_FATAL_FAILURE(BeginLive());

  line->SetFaults(make.faults);
  Write(999);
  ASSERT_TRUE(AllCome());

  line->Unplug();
  if (make.remembers) Write(100);
  ASSERT_TRUE(Reaches(State::kLost));
  EXPECT_NE(writer->trouble(), "");
  line->PlugIn();
  ASSERT_TRUE(Reaches(State::kReady));
  Write(2000 - static_cast<int>(written.size()));
  EXPECT_TRUE(AllCome());
}

const Make kLive[] = {
    // the first four remember their strokes
    {"Usb", kUsbWriter, {.cut = 11, .lost = 17}, true},
    {"Stenoram", 7, {.noise = 7, .cut = 29, .damaged = 13, .lost = 37}, true},
    {"ThirdStenoram", 8, {}, true},
    {"Passport", 34, {.noise = 7, .cut = 211, .lost = 307}, true},
    {"Flash", 12, {.noise = 7}},
    {"Transcriptor", 14, {.noise = 7}},
    {"Meritwriter", 15},
    {"Ez", 21, {.noise = 7}},
    {"Accuwriter", 23, {.noise = 7}},
    {"Palantype", 24, {.noise = 7}},
    {"Foniks", 28, {.noise = 7}},
    {"Gemini", 33, {.noise = 7}},
    {"Grandjean", 36, {.noise = 7}},
    {"PalanScribe", 38, {.noise = 7}},
};
INSTANTIATE_TEST_SUITE_P(, LiveMachine, testing::ValuesIn(kLive), NameOf);

using AnsweringMachine = Machines;

/// The plug may be out at either end of the cable. What was written meanwhile has no time of its
/// own, and somebody else may have got a speaker's name since.
TEST_P(AnsweringMachine, SaysWhichStrokesNobodyHasHeard) {
  ASSERT_NO_FATAL_FAILURE(BeginLive());
  for (int i = 0; i < 2; ++i) {
    SCOPED_TRACE(i);
    ASSERT_TRUE(PumpUntil([&] { return writer->GetUnheardTime() < 1s; }));
    line->SetFaults({.lost = 1});
    ASSERT_TRUE(PumpUntil([&] { return writer->GetUnheardTime() > 2s; }));
    Write(5);
    PumpFor(100ms);
    line->SetFaults({});
    TimedStroke stroke;
    for (int missed = 0; missed < 5; ++missed) {
      ASSERT_TRUE(PumpUntil([&] { return writer->GetStroke(stroke); }));
      EXPECT_TRUE(stroke.stroke.flags & kReadIn) << missed;
    }
    ASSERT_TRUE(PumpUntil([&] { return writer->GetUnheardTime() < 1s; }));
    Write(1);
    ASSERT_TRUE(PumpUntil([&] { return writer->GetStroke(stroke); }));
    EXPECT_FALSE(stroke.stroke.flags & kReadIn);
  }
}

using PatientMachine = Machines;

TEST_P(PatientMachine, LosesNothingWhenItsWriterIsExchanged) {
  ASSERT_NO_FATAL_FAILURE(BeginLive());
  PumpFor(30ms);  // until the writer pauses between requests
  Write(1);
  RetireWriter(std::move(writer),
               [this](const TimedStroke& late) { got.push_back(late.stroke.keys); });
  PumpUntil([&] { return got.size() >= written.size(); });
  EXPECT_TRUE(AreSame(got, written));

  Write(3);
  ASSERT_TRUE(Open(WriterMode::kRealtime, true));
  Write(1);
  EXPECT_TRUE(AllCome());
}
INSTANTIATE_TEST_SUITE_P(
    , PatientMachine,
    testing::Values(Make{.name = "Stenoram", .type = 7, .remembers = true, .speed = 1},
                    Make{.name = "Usb", .type = kUsbWriter, .remembers = true, .speed = 1},
                    Make{.name = "Passport", .type = 34}, Make{.name = "Palantype", .type = 24}),
    NameOf);

INSTANTIATE_TEST_SUITE_P(
    , AnsweringMachine,
    testing::Values(Make{.name = "Stenoram", .type = 7, .remembers = true, .speed = 5},
                    Make{.name = "Usb", .type = kUsbWriter, .remembers = true, .speed = 5},
                    Make{.name = "Passport", .type = 34, .speed = 50}),
    NameOf);

using CountingMachine = Machines;

TEST_P(CountingMachine, StartsWhereTheUserSays) {
  constexpr int kFirst = 1, kOther = 2, kWhichStroke = 6028;
  Connect(GetParam(), MakeSimulatedMachine(GetParam().type));
  Write(300);
  user.Answer(kWhereToStart, {kFirst, kOther});
  user.Enter(kWhichStroke, {"121"});
  ASSERT_TRUE(Open(WriterMode::kRealtime));
  EXPECT_TRUE(AllCome());

  writer.reset();
  got.clear();
  written.erase(written.begin(), written.begin() + 120);
  ASSERT_TRUE(Open(WriterMode::kRealtime));
  EXPECT_TRUE(AllCome());
}
INSTANTIATE_TEST_SUITE_P(, CountingMachine, testing::ValuesIn(kLive, kLive + 4), NameOf);

// --- From memory

struct StoringMachine : Machines {
  void SetUp() override {
    auto machine = MakeSimulatedMachine(GetParam().type);
    for (const int count : GetParam().recordings) {
      stored.push_back(Strokes(static_cast<int>(stored.size()) * 50'000, count));
      machine->Store(stored.back());
    }
    Connect(GetParam(), std::move(machine));
  }
  std::vector<Recording> stored;
};

TEST_P(StoringMachine, HandsOverEachRecordingWhole) {
  line->SetFaults(GetParam().faults);
  user.Answer(kNoAnswer, 0);  // a machine that sends unasked may be slow
  ASSERT_TRUE(Open(WriterMode::kMemory));
  EXPECT_EQ(writer->trouble(), "");
  if (GetParam().type != kUsbWriter) {
    ASSERT_EQ(writer->stored_notes().size(), stored.size());
  }
  for (std::size_t i = 0; i < stored.size(); ++i) EXPECT_TRUE(AreSame(ReadStored(i), stored[i]));
  EXPECT_THAT(user.Asked(), testing::Each(kNoAnswer));
}

TEST_P(StoringMachine, IsSaidToBeSilent) {
  line->SetFaults({.lost = 1});
  user.Answer(kNoAnswer, 1);
  EXPECT_FALSE(Open(WriterMode::kMemory));
  EXPECT_THAT(user.Asked(), testing::ElementsAre(kNoAnswer));
}

const Make kStoring[] = {
    {"Usb", kUsbWriter, {.lost = 17}, false, {2000, 128}},
    {"FirstStenoram", 6, {.noise = 3, .cut = 11}, false, {2000}, 2},
    {"Stenoram", 7, {.noise = 7, .cut = 101, .damaged = 13}, false, {30'000}},
    {"Flash", 12, {.noise = 7}, false, {2000, 1, 300}},
    {"Transcriptor", 14, {.gap = 11}, false, {9000}},
    {"Meritwriter", 15},
    {"Cassette", 19, {.gap = 11}, false, {9000, 1, 300}},
    {"Ez", 21, {}, false, {2000}, 2},
    {"Base6", 22, {}, false, {2003}},
};
INSTANTIATE_TEST_SUITE_P(, StoringMachine, testing::ValuesIn(kStoring), NameOf);

TEST_F(Machines, ErasesOrFormatsOnRequest) {
  constexpr int kEraseOrFormat = 5081;
  auto machine = std::make_unique<MeritwriterMachine>();
  const MeritwriterMachine& merit = *machine;
  Connect({"Meritwriter", 15}, std::move(machine));
  user.Answer(kEraseOrFormat, {0, 1});
  ASSERT_TRUE(Open(WriterMode::kFormat));
  writer.reset();
  ASSERT_TRUE(Open(WriterMode::kFormat));
  line->Unplug();
  EXPECT_THAT(merit.chores(), testing::ElementsAre("ERASE\r", "INIT\r", "DSKFMT\r", "INIT\r"));
}

}  // namespace
}  // namespace quorvex
