#include <algorithm>
#include <chrono>
#include <numeric>
#include <thread>

#include <gmock/gmock.h>

#include "core/post.h"
#include "core/time/clock.h"
#include "string_ids/writers.h"
#include "support/scripted_prompts.h"
#include "support/serial_writer_simulator.h"
#include "support/temp_folder.h"
#include "writers/notes/stored_notes_reader.h"
#include "writers/pump.h"
#include "writers/stenograph/writer_sg.h"

namespace quorvex {
namespace {

using std::chrono::milliseconds;
using State = CWriter::State;
using Machine = CWriterSG;

/// The test's clock runs this many times as fast, so that nobody has to wait for a machine's
/// pauses.
constexpr int kSpeed = 5;
constexpr int kStart = 5018;
constexpr int kLast = 0;
constexpr int kFirst = 1;
constexpr int kOther = 2;

/// A stroke that stands for a number below four million.
StenoKeys Numbered(int number) {
  return {{static_cast<std::uint8_t>(number >> 16 & 0x7F), static_cast<std::uint8_t>(number >> 8),
           static_cast<std::uint8_t>(number), 0x80}};
}
int NumberOf(const StenoKeys& keys) {
  return keys.bytes[0] << 16 | keys.bytes[1] << 8 | keys.bytes[2];
}

struct StenographWriter : testing::Test {
  WriterOptions Options(WriterMode mode) {
    WriterOptions options;
    options.type = 3;
    options.mode = mode;
    options.speed = kSpeed;
    options.reading_device = WriterDevice::kSerial;
    options.serial = port.native() + ":9600,n,8,1";
    return options;
  }

  /// The numbers of the strokes that are in the queue now.
  std::vector<int> Take(CWriter& writer) {
    std::vector<int> numbers;
    for (TimedStroke stroke; writer.GetStroke(stroke);) {
      numbers.push_back(NumberOf(stroke.stroke.keys));
      times.push_back(TimeBytesToMs(stroke.time));
    }
    return numbers;
  }

  std::vector<int> Await(CWriter& writer, std::size_t count) {
    std::vector<int> got;
    PumpUntil([&] {
      std::ranges::copy(Take(writer), std::back_inserter(got));
      return got.size() >= count;
    });
    return got;
  }

  /// Writes strokes with these numbers and returns the numbers.
  std::vector<int> Press(int first, int count) {
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), first);
    for (const int number : numbers) machine.Press(Numbered(number));
    return numbers;
  }

  bool Connects(CWriter& writer) {
    return PumpUntil([&] { return writer.state() != State::kConnecting; }) &&
           writer.state() == State::kReady;
  }

  TempFolder folder;
  std::filesystem::path port = folder / "port";
  SerialWriterSimulator machine{port};
  ScriptedPrompts user;
  std::vector<int> times;
};

TEST_F(StenographWriter, GetsEveryStrokeOnceOverABadLine) {
  constexpr int kStrokes = 10'000;
  for (int i = 0; i < 30; ++i) machine.Press(Numbered(900'000 + i));  // before the session
  user.Answer(kStart, kLast);
  auto writer = std::make_unique<Machine>(Options(WriterMode::kRealtime));
  writer->Open();
  ASSERT_TRUE(Connects(*writer));

  machine.SetFaults({.wrong_checksum = 13, .silence = 61, .noise = 5, .cut_off = 83});
  std::vector<int> got;
  for (int i = 0; i < kStrokes; ++i) {
    machine.Press(Numbered(i));
    if (i % 20 == 19) std::this_thread::sleep_for(milliseconds(5));
    if (i == kStrokes / 2) machine.Unplug();
    if (i == kStrokes * 3 / 5) machine.PlugIn();
    if (i % 100 == 0) {
      const auto more = Take(*writer);
      got.insert(got.end(), more.begin(), more.end());
    }
  }
  PumpUntil(
      [&] {
        const auto more = Take(*writer);
        got.insert(got.end(), more.begin(), more.end());
        return got.size() >= kStrokes;
      },
      std::chrono::seconds(60));
  PumpFor(milliseconds(200));
  EXPECT_THAT(Take(*writer), testing::IsEmpty());
  ASSERT_EQ(got.size(), std::size_t{kStrokes});
  for (int i = 0; i < kStrokes; ++i) ASSERT_EQ(got[i], i);
  const auto step_back = std::ranges::adjacent_find(times, std::greater_equal<>());
  EXPECT_TRUE(step_back == times.end() || times.back() < times.front()) << "but for midnight";

  const auto leaves = std::chrono::steady_clock::now();
  RetireWriter(std::move(writer));
  EXPECT_LT(std::chrono::steady_clock::now() - leaves, milliseconds(50)) << "nobody waits for it";
  EXPECT_TRUE(PumpUntil([&] { return machine.last_action() == 0x19; })) << "it is told goodbye";
}

TEST_F(StenographWriter, TellsOfSilenceThatBeganJustBeforeTheEnd) {
  for (const bool silent : {false, true}) {
    Press(1, 1);
    WriterOptions options = Options(WriterMode::kRealtime);
    options.ask_where_to_start = false;
    Machine writer(options);
    writer.Open();
    ASSERT_TRUE(Connects(writer));
    machine.SetFaults({.silence = silent});
    writer.Close();
    Post::Get().Run();
    EXPECT_EQ(user.questions().size(), silent ? 1U : 0U);
  }
}

TEST_F(StenographWriter, StartsWhereTheUserSays) {
  machine.SetFaults({.late_list = true});
  for (int i = 0; i < 300; ++i) machine.Press(Numbered(i));
  const struct {
    bool ask;
    std::vector<int> answers;
    const char* number;
    int first;
  } cases[] = {{true, {kFirst}, "", 0}, {true, {kOther}, "291", 290}, {false, {}, "", 302}};
  int next = 300;
  for (const auto& c : cases) {
    SCOPED_TRACE(c.first);
    user.Forget();
    if (c.ask) user.Answer(kStart, c.answers);
    user.Enter(6028, {c.number});
    WriterOptions options = Options(WriterMode::kRealtime);
    options.ask_where_to_start = c.ask;
    Machine writer(options);
    writer.Open();
    ASSERT_TRUE(Connects(writer));
    EXPECT_EQ(user.Asked().empty(), !c.ask);
    machine.Press(Numbered(next));
    std::vector<int> got;
    PumpUntil([&] {
      const auto more = Take(writer);
      got.insert(got.end(), more.begin(), more.end());
      return !got.empty() && got.back() == next;
    });
    ASSERT_EQ(got.size(), static_cast<std::size_t>(next + 1 - c.first));
    for (std::size_t i = 0; i < got.size(); ++i) ASSERT_EQ(got[i], c.first + static_cast<int>(i));
    ++next;
  }
}

TEST_F(StenographWriter, GoesOnWhereTheOneBeforeLeftOff) {
  Press(0, 50);
  user.Answer(kStart, kLast);
  auto before = std::make_unique<Machine>(Options(WriterMode::kRealtime));
  before->Open();
  ASSERT_TRUE(Connects(*before));
  std::vector<int> written = Press(50, 20);
  EXPECT_EQ(Await(*before, 20), written);
  std::vector<int> got;
  RetireWriter(std::move(before),
               [&](const TimedStroke& late) { got.push_back(NumberOf(late.stroke.keys)); });
  Machine writer(Options(WriterMode::kRealtime));
  writer.Open(true);
  written = Press(70, 30);
  ASSERT_TRUE(Connects(writer));
  std::ranges::copy(Await(writer, 30 - got.size()), std::back_inserter(got));
  EXPECT_EQ(got, written);
}

TEST_F(StenographWriter, TakesWhatIsWrittenWhileTheUserIsAsked) {
  struct : ScriptedPrompts {
    int ShowAlert(int id, Buttons buttons, std::string_view extra) override {
      if (id == kStart) on_question();
      return ScriptedPrompts::ShowAlert(id, buttons, extra);
    }
    std::function<void()> on_question;
  } hesitating;
  hesitating.Answer(kStart, kLast);
  hesitating.on_question = [this] { Press(20, 5); };
  Press(0, 20);
  Machine writer(Options(WriterMode::kRealtime));
  writer.Open();
  ASSERT_TRUE(Connects(writer));
  EXPECT_THAT(Await(writer, 5), testing::ElementsAre(20, 21, 22, 23, 24));
}

/// Nobody may see the message that an empty machine needs a stroke: she is writing already.
TEST_F(StenographWriter, TakesWhatIsWrittenUnderAMessage) {
  constexpr int kNeedsAStroke = 5044;
  struct : ScriptedPrompts {
    int ShowAlert(int id, Buttons buttons, std::string_view extra) override {
      if (id == kNeedsAStroke) under_message();
      return ScriptedPrompts::ShowAlert(id, buttons, extra);
    }
    std::function<void()> under_message;
  } absent;
  Machine writer(Options(WriterMode::kRealtime));
  std::vector<int> got;
  absent.under_message = [&] {
    Press(0, 3);
    got = Await(writer, 3);
  };
  writer.Open();
  ASSERT_TRUE(Connects(writer));
  EXPECT_THAT(got, testing::ElementsAre(0, 1, 2));
  EXPECT_THAT(absent.Asked(), testing::ElementsAre(kNeedsAStroke));
}

TEST_F(StenographWriter, GoesOnAfterAPause) {
  const struct {
    int answer;
    std::vector<int> expected;
  } cases[] = {{kOther, {1, 2, 3, 4, 5}}, {kFirst, {0, 1, 2, 3, 4, 5}}, {kLast, {5}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.answer);
    machine.Restart();
    Press(0, 1);
    Machine writer(Options(WriterMode::kRealtime));
    writer.Open(true);
    ASSERT_TRUE(Connects(writer));
    writer.SuspendLink();
    Press(1, 4);
    PumpFor(milliseconds(100));
    EXPECT_THAT(Take(writer), testing::IsEmpty());
    const std::int64_t older = writer.older();
    user.Answer(kStart, c.answer);
    writer.ResumeLink();
    ASSERT_TRUE(PumpUntil([&] { return writer.state() == State::kReady; }));
    PumpFor(milliseconds(300));
    Press(5, 1);
    EXPECT_EQ(Await(writer, c.expected.size()), c.expected);
    EXPECT_EQ(writer.older() - older, c.answer == kFirst) << "nobody is sent a stroke again";
  }
}

TEST_F(StenographWriter, ShowsABreakAndGoesOnBehindIt) {
  const struct {
    const char* what;
    bool unplugged;
    bool restarted;
    int before;
    int meanwhile;
    const char* trouble;
  } cases[] = {
      {"mute", false, false, 20, 50, "no answer"},
      {"cable out", true, false, 20, 50, "is missing"},
      {"mute before the first stroke", false, false, 0, 5, "no answer"},
      {"a shorter new file", false, true, 20, 5, "no answer"},
      {"a longer new file", true, true, 5, 20, "is missing"},
  };
  int next = 1000;
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    machine.Restart();
    Press(0, 3);
    Machine writer(Options(WriterMode::kRealtime));
    writer.Open(true);
    ASSERT_TRUE(Connects(writer));
    const std::vector<int> before = Press(next += 1000, c.before);
    ASSERT_EQ(Await(writer, c.before), before);

    c.unplugged ? machine.Unplug() : machine.SetFaults({.silence = 1});
    ASSERT_TRUE(PumpUntil([&] { return writer.trouble().ends_with(c.trouble); }));
    EXPECT_EQ(writer.state(), State::kLost);
    if (c.restarted) machine.Restart();
    const std::vector<int> meanwhile = Press(next += 1000, c.meanwhile);
    if (c.unplugged) PumpFor(milliseconds(1100));  // what comes sooner is live
    c.unplugged ? machine.PlugIn() : machine.SetFaults({});

    ASSERT_TRUE(PumpUntil([&] { return writer.HasStroke(); }));
    if (c.unplugged) {
      EXPECT_EQ(writer.IsNextKept(), true);
    }
    EXPECT_EQ(Await(writer, c.meanwhile), meanwhile);
    EXPECT_TRUE(PumpUntil([&] { return writer.state() == State::kReady; }));
    EXPECT_EQ(writer.has_gap(), c.restarted);
    EXPECT_THAT(user.Asked(), testing::IsEmpty()) << "nothing takes the keys from who is editing";
  }
}

TEST_F(StenographWriter, GoesOnWhereItWasLeftForASpareOne) {
  Press(0, 1);
  Machine writer(Options(WriterMode::kRealtime));
  writer.Open(true);
  ASSERT_TRUE(Connects(writer));
  for (const int first : {100, 200, 300}) {
    const std::vector<int> before = Press(first, 30);
    ASSERT_EQ(Await(writer, 30), before);
    machine.Unplug();
    ASSERT_TRUE(PumpUntil([&] { return writer.state() == State::kLost; }));
    {
      SerialWriterSimulator spare(port);
      for (int i = 0; i < 20; ++i) spare.Press(Numbered(first + 50 + i));
      EXPECT_EQ(Await(writer, 20).front(), first + 50);
    }
    ASSERT_TRUE(PumpUntil([&] { return writer.state() == State::kLost; }));
    const std::vector<int> meanwhile = Press(first + 80, 5);
    machine.PlugIn();
    EXPECT_EQ(Await(writer, 5), meanwhile);
  }
}

TEST_F(StenographWriter, GivesTheMachineItsPauses) {
  machine.SetFaults({.deaf = milliseconds(30) / kSpeed, .sleepy = milliseconds(100) / kSpeed});
  const std::vector<int> stored = Press(0, 400);
  machine.AddStoredFile(1, std::vector(400, Numbered(7)));
  {
    user.Answer(kStart, kFirst);
    Machine writer(Options(WriterMode::kRealtime));
    writer.Open();
    ASSERT_TRUE(Connects(writer));
    EXPECT_EQ(Await(writer, stored.size()), stored);
  }
  Machine writer(Options(WriterMode::kMemory));
  writer.Open();
  ASSERT_TRUE(Connects(writer));
  ASSERT_TRUE(writer.OpenStoredFile(0));
  for (int first = 0; first < 400; first += 100) {
    ASSERT_TRUE(PumpUntil([&] { return !writer.IsBusy(); }));
    ASSERT_FALSE(writer.HasRequestFailed());
    writer.ReadStoredStrokes(first, 100);
  }
  EXPECT_EQ(Await(writer, 400).size(), 400u);
}

TEST_F(StenographWriter, TellsWhenNobodyAnswers) {
  for (const bool is_there : {false, true}) {
    SCOPED_TRACE(is_there);
    is_there ? machine.PlugIn() : machine.Unplug();
    machine.SetFaults({.silence = 1});
    user.Forget();
    user.Answer(str::kWriterDoesNotAnswer, {0, 1});  // Retry, Cancel
    Machine writer(Options(WriterMode::kRealtime));
    writer.Open();
    ASSERT_TRUE(PumpUntil([&] { return writer.state() == State::kFailed; }));
    EXPECT_THAT(user.Asked(),
                testing::ElementsAre(str::kWriterDoesNotAnswer, str::kWriterDoesNotAnswer));
    EXPECT_THAT(user.questions().front().extra,
                testing::EndsWith(is_there ? "no answer" : port.native() + " is missing"));
  }
}

TEST_F(StenographWriter, WaitsForTheFirstStroke) {
  constexpr int kNeedsStroke = 5044;
  Machine writer(Options(WriterMode::kRealtime));
  writer.Open();
  ASSERT_TRUE(PumpUntil([&] { return !user.Asked().empty(); }));
  EXPECT_EQ(user.Asked().front(), kNeedsStroke);
  machine.Press(Numbered(1));
  EXPECT_TRUE(Connects(writer));
}

TEST_F(StenographWriter, ReadsTheNotesInItsMemory) {
  std::vector<StenoKeys> strokes;
  for (int i = 0; i < 700; ++i) strokes.push_back(Numbered(i));
  for (int number = 1; number <= 25; ++number) machine.AddStoredFile(number, {Numbered(number)});
  machine.AddStoredFile(24, strokes);
  machine.SetFaults({.wrong_checksum = 6, .noise = 4});
  Machine writer(Options(WriterMode::kMemory));
  writer.Open();
  ASSERT_TRUE(Connects(writer));
  const auto stored = writer.stored_notes();
  ASSERT_EQ(stored.size(), 25u);
  EXPECT_EQ(stored[23].line, "024");
  EXPECT_EQ(stored[23].strokes, 701);

  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  StoredNotesReader reader(writer, 23, notes);
  const auto ended = [&] { return reader.Step() != StoredNotesReader::State::kReading; };
  ASSERT_TRUE(PumpUntil(ended));
  EXPECT_EQ(reader.Step(), StoredNotesReader::State::kDone);
  EXPECT_EQ(notes.GetStrokeCount(), 701);
  TimedStroke stroke;
  notes.ReadStroke(700, stroke);
  EXPECT_EQ(NumberOf(stroke.stroke.keys), 699);
}

TEST_F(StenographWriter, SaysWhenAReadingWasInterrupted) {
  std::vector<StenoKeys> strokes;
  for (int i = 0; i < 700; ++i) strokes.push_back(Numbered(i));
  machine.AddStoredFile(1, strokes);
  Machine writer(Options(WriterMode::kMemory));
  writer.Open();
  ASSERT_TRUE(Connects(writer));
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  StoredNotesReader reader(writer, 0, notes);
  PumpUntil([&] {
    reader.Step();
    return reader.strokes() > 200;
  });
  machine.Unplug();
  const auto ended = [&] { return reader.Step() != StoredNotesReader::State::kReading; };
  ASSERT_TRUE(PumpUntil(ended, std::chrono::seconds(40)));
  EXPECT_EQ(reader.Step(), StoredNotesReader::State::kInterrupted);
  EXPECT_EQ(reader.expected(), 700);
  EXPECT_GT(notes.GetStrokeCount(), 200);
}

}  // namespace
}  // namespace quorvex
