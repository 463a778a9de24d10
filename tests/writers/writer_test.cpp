#include "writers/writer.h"

#include <gmock/gmock.h>

#include "core/time/clock.h"
#include "support/fake_clock.h"
#include "support/temp_folder.h"
#include "writers/pump.h"
#include "writers/writer_exchange.h"

namespace quorvex {
namespace {

StrokeTime At(int hour, int minute, int second, int hundredths = 0) {
  return {static_cast<std::uint8_t>(hour), static_cast<std::uint8_t>(minute),
          static_cast<std::uint8_t>(second), static_cast<std::uint8_t>(hundredths)};
}

TEST(RisingTime, KeepsTheOrderOfStrokes) {
  const struct {
    const char* what;
    StrokeTime before, given, stored;
  } cases[] = {
      {"later", At(10, 0, 0), At(10, 0, 1), At(10, 0, 1)},
      {"a burst", At(10, 0, 0), At(10, 0, 0), At(10, 0, 0, 10)},
      {"clock set back an hour", At(2, 59, 59), At(2, 0, 0), At(2, 59, 59, 10)},
      {"just before eleven", At(22, 59, 59, 95), At(22, 59, 59, 95), At(23, 0, 0, 5)},
      {"late at night", At(23, 30, 0), At(23, 30, 0), At(23, 30, 0, 10)},
      {"midnight", At(23, 59, 59, 99), At(0, 0, 0), At(0, 0, 0)},
      {"a burst at midnight", At(23, 59, 59, 95), At(23, 59, 59, 95), At(0, 0, 0, 5)},
      {"still yesterday's time", At(0, 0, 0, 5), At(23, 59, 59, 99), At(0, 0, 0, 15)},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    FakeClock clock;
    RisingTime times;
    times.Next(c.before);
    EXPECT_EQ(times.Next(c.given), c.stored);
  }
}

TEST(RisingTime, TakesTheNextMorningAsItIs) {
  FakeClock clock;
  RisingTime times;
  times.Next(At(17, 30, 0));
  clock.Advance(std::chrono::hours(15));
  EXPECT_EQ(times.Next(At(8, 30, 0)), At(8, 30, 0));
}

TEST(RisingTime, GoesOnWhenTheClockIsSetOrTheComputerSleeps) {
  using namespace std::chrono_literals;
  for (const auto set_by : {-10h, -1h, 0h, 1h, 14h}) {
    SCOPED_TRACE(set_by.count());
    FakeClock clock;
    const OngoingTime session;
    RisingTime times;
    std::int32_t last = TimeBytesToMs(times.Now());
    clock.SetNow(clock.Now() + set_by);
    last += static_cast<std::int32_t>(std::max<std::chrono::milliseconds>(set_by, 0ms).count());
    for (const auto pause : {2s, 40s, 600s}) {
      clock.Advance(pause);
      const std::int32_t time = TimeBytesToMs(times.Now());
      EXPECT_EQ(time, (last + pause / 1ms) % kDayMs);
      EXPECT_EQ(time, GetTimeOfDayMs()) << "the recording and viewers go by the same time";
      last = time;
    }
  }
}

TEST(RisingTime, GoesOnBehindAnInterruptedSessionUnlessItIsLongOver) {
  using namespace std::chrono_literals;
  for (const auto& [pause, goes_on] : {std::pair(40s, true), {3600s, false}, {17h, false}}) {
    SCOPED_TRACE(pause.count());
    FakeClock clock;
    const StrokeTime last = RisingTime().Now();
    clock.Advance(pause);
    RisingTime times;
    times.GoOnBehind(last);
    const std::int32_t first = TimeBytesToMs(times.Missed(99));
    EXPECT_EQ(first, goes_on ? TimeBytesToMs(last) + 100 : GetTimeOfDayMs() - 9900);
    EXPECT_EQ(TimeBytesToMs(times.Now()), GetTimeOfDayMs());
  }
}

/// After an outage four hundred strokes arrive at once. None may get a time later than that at
/// which it was written, within the hundredths of a second that the clock has.
TEST(RisingTime, SpreadsMissedStrokesUpToThePresent) {
  for (const int seconds : {2, 20, 600}) {
    SCOPED_TRACE(seconds);
    FakeClock clock;
    RisingTime times;
    const std::int32_t before = TimeBytesToMs(times.Now());
    clock.Advance(std::chrono::seconds(seconds));
    std::int32_t last = before;
    for (int following = 399; following >= 0; --following) {
      const std::int32_t time = TimeBytesToMs(times.Missed(following));
      EXPECT_GT(time, last);
      EXPECT_LE(time, last + 100);
      last = time;
    }
    EXPECT_LE(last, before + std::max(seconds * 1000, 400 * 10));
    if (seconds == 600) {
      EXPECT_EQ(last, before + 400 * 100);
    }
    clock.Advance(std::chrono::seconds(3));
    EXPECT_EQ(TimeBytesToMs(times.Now()), GetTimeOfDayMs()) << "a live stroke doesn't wait";
  }
}

/// Writing the strokes took no longer than the pause after them. Only a reporter who then goes on
/// shows that they weren't held by the machine before.
TEST(FirstStrokes, OutliveAPauseForBreath) {
  using namespace std::chrono_literals;
  FakeClock clock;
  for (const int held : {1, 7, 300}) {
    for (const int written : {1, 2, 6, 15, 25}) {
      SCOPED_TRACE(testing::Message() << written << " strokes behind " << held);
      const std::optional<std::int64_t> known(0);
      const FirstLook look{
          .end = held + written, .since_command = 700ms + written * 200ms, .at = clock.Steady()};
      const std::chrono::milliseconds pause = LongestPause(known, look);
      EXPECT_GE(pause, written * 200ms);
      clock.Advance(pause);
      EXPECT_LE(FindFirstNew(known, look, look.end + 1), held);
      EXPECT_LE(FindFirstNew(known, look, look.end), held) << "also in silence";
    }
  }
}

/// A machine that is awake answers before the reporter's hands can have reached it from the
/// computer.
TEST(FirstStrokes, AreNotThoseFromBetweenTheJobs) {
  using namespace std::chrono_literals;
  FakeClock clock;
  for (const int held : {1, 3, 12}) {
    SCOPED_TRACE(held);
    const FirstLook look{.end = held, .since_command = 500ms, .at = clock.Steady()};
    EXPECT_TRUE(IsStartDoubtful(0, look));
    EXPECT_LE(look.since_command + LongestPause(0, look), 800ms) << "then she may begin";
    EXPECT_EQ(FindFirstNew(0, look, held), held);
    EXPECT_LE(FindFirstNew(0, look, held + 1), std::max(held - 2, 0)) << "somebody was writing";
    FirstLook other{.end = held, .since_command = 300ms, .is_of_interrupted = true};
    other.at = clock.Steady();
    EXPECT_EQ(FindFirstNew(0, other, held + 1), held) << "an interrupted job's";
    other.end += 2;
    other.since_command = 600ms;
    EXPECT_LE(FindFirstNew(0, other, held + 3), held) << "the first words of this one";
  }
}

TEST(Writer, QueuesStrokesForTheEngine) {
  WriterOptions options;
  options.layout = kExtendedLayout;
  CWriter writer(options);
  int told = 0;
  writer.SetOnStroke([&] { ++told; });
  const StenoKeys keys{{1, 2, 3, 4, 5, 6}};
  for (int i = 0; i < 5; ++i) writer.AddStroke(keys, At(10, 0, 0), i);
  PumpUntil([&] { return told > 0; });
  EXPECT_EQ(told, 1) << "once for several";

  TimedStroke stroke;
  for (int i = 0; i < 5; ++i) {
    ASSERT_TRUE(writer.GetStroke(stroke));
    EXPECT_EQ(stroke, (TimedStroke{{0, kExtendedLayout, keys}, At(10, 0, 0, 10 * i), i}));
  }
  const TimedStroke before = stroke;
  EXPECT_FALSE(writer.GetStroke(stroke));
  EXPECT_EQ(stroke, before);

  writer.AddStroke(keys);
  writer.Close();
  EXPECT_TRUE(writer.GetStroke(stroke)) << "closing loses no stroke";
}

TEST(Writer, StampsWhatIsWrittenRightBehindABreak) {
  struct Keeper : CWriter {
    using CWriter::AddKeptStrokes;
    using CWriter::SetHeld;
  } writer;
  FakeClock clock;
  writer.AddKeptStrokes({StenoKeys()}, 0);
  const std::int32_t before = GetTimeOfDayMs();
  clock.Advance(std::chrono::minutes(10));
  writer.SetHeld(4);
  writer.AddKeptStrokes(std::vector<StenoKeys>(4), 1);
  std::vector<std::int32_t> times;
  for (TimedStroke stroke; writer.GetStroke(stroke);) {
    times.push_back(TimeBytesToMs(stroke.time) - before);
  }
  EXPECT_THAT(times, testing::ElementsAre(0, 100, 200, 300, 600'000));
}

TEST(Writer, ListsStoredNotes) {
  TempFolder folder;
  const auto file = folder.Write("JOB1.NOT", std::string(2560, '\0'));
  folder.Write("LIST a name that is longer than the column.not", "");
  folder.Write("JOB1.txt", "an exported transcript");
  std::tm written{.tm_min = 5, .tm_hour = 9, .tm_mday = 3, .tm_year = 115, .tm_isdst = -1};
  std::filesystem::last_write_time(
      file, std::chrono::file_clock::from_sys(
                std::chrono::system_clock::from_time_t(std::mktime(&written))));
  WriterOptions options;
  options.mode = WriterMode::kFolder;
  options.folder = folder.path();
  CWriter writer(options);
  writer.Open();
  const auto notes = writer.stored_notes();
  ASSERT_EQ(notes.size(), 2u);
  EXPECT_EQ(notes[0].line, "JOB1.NOT                   2K   1/3/2015  9:05");
  EXPECT_THAT(notes[1].line,
              testing::StartsWith("LIST a name that is longer than the column.not 0K "));
  EXPECT_TRUE(writer.OpenStoredFile(1));
  EXPECT_FALSE(writer.OpenStoredFile(2));
}

/// Notes with three bytes for each stroke, which some machines leave in a file after they have sent
/// them.
TEST(Writer, DecodesPlainStoredStrokes) {
  struct Downloaded : CWriter {
    using CWriter::CWriter;
    using CWriter::SetStoredNotes;
  };
  TempFolder folder;
  const auto file = folder.Write("notes", "abcdefgh");
  WriterOptions options;
  options.mode = WriterMode::kMemory;
  Downloaded writer(options);
  writer.SetStoredNotes({{.line = "notes", .path = file}});
  ASSERT_TRUE(writer.OpenStoredFile(0));
  writer.ReadStoredStrokes(1, 128);
  TimedStroke stroke;
  ASSERT_TRUE(writer.GetStroke(stroke));
  EXPECT_EQ(stroke.stroke.keys, (StenoKeys{{'d', 'e', 'f'}}));
  EXPECT_FALSE(writer.GetStroke(stroke)) << "two bytes are no stroke";
}

}  // namespace
}  // namespace quorvex
