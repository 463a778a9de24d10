#include <gtest/gtest.h>

#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "support/fake_clock.h"

namespace quorvex {
namespace {

TEST(Time, TimeOfDayInStepsOfTenMilliseconds) {
  FakeClock clock;
  clock.SetTimeOfDay(23, 59, 58, 987);
  EXPECT_EQ(GetLocalTimeBytes(), (StrokeTime{23, 59, 58, 98}));
  EXPECT_EQ(GetTimeOfDayMs(), 86'398'980);
  EXPECT_EQ(MsToTimeBytes(GetTimeOfDayMs()), GetLocalTimeBytes());
  clock.Advance(std::chrono::milliseconds(1'020));
  EXPECT_EQ(GetTimeOfDayMs(), 0);
}

TEST(Time, FramesCoverTheirHundredths) {
  for (int frame = 0; frame < 30; ++frame) {
    const int last = FramesToHundredths(frame);
    EXPECT_EQ(HundredthsToFrames(last), frame);
    EXPECT_EQ(HundredthsToFrames(last + 1), std::min(frame + 1, 29));
  }
  EXPECT_EQ(FramesToHundredths(HundredthsToFrames(10)), 13);
  EXPECT_EQ(HundredthsToFrames(255), 29);
  EXPECT_EQ(FramesToHundredths(30), 99);
}

TEST(Time, Timecodes) {
  struct {
    std::int64_t milliseconds;
    const char* text;
  } cases[] = {{0, "00:00:00:00"},
               {3'723'966, "01:02:03:28"},
               {-61'000, "-00:01:01:00"},
               {360'000'000, "100:00:00:00"}};
  for (const auto& c : cases) {
    EXPECT_EQ(FormatTimecode(c.milliseconds), c.text);
    EXPECT_EQ(FormatTimecode(ParseTimecodeMs(c.text)), c.text);
  }
  for (int ms = 0; ms < 1'000; ++ms) {
    const std::string text = FormatTimecode(ms);
    EXPECT_EQ(FormatTimecode(ParseTimecodeMs(text)), text);
  }
  EXPECT_EQ(FormatTimecode(3'723'966, true), "01:02:03.28");
  EXPECT_EQ(ParseTimecodeMs(""), 0);
  EXPECT_EQ(ParseTimecodeMs("2:30"), 9'000'000);
}

TEST(Time, SpinningAFrameNeverSkipsOne) {
  std::int64_t up = 0, down = 1'000;
  for (int frame = 1; frame < 10; ++frame) {
    up = SpinTimeField(10, up, 1);
    EXPECT_EQ(up * 30 / 1000, frame);
  }
  for (int frame = 29; frame > 20; --frame) {
    down = SpinTimeField(10, down, -1);
    EXPECT_EQ(down * 30 / 1000, frame);
  }
  EXPECT_EQ(SpinTimeField(3, -60'000, 1), 3'540'000);  // behind the sign are the hours
  EXPECT_EQ(SpinTimeField(3, 60'000, -1), 0);
  EXPECT_EQ(SpinTimeField(0, 60'000, 5), 60'000);
}

TEST(Time, ClockStyles) {
  struct {
    HourRange hours;
    StrokeTime time;
    int fields;
    const char* text;
  } cases[] = {
      {HourRange::kTwentyFour, {8, 5, 9, 99}, 8, "08:05:09:29"},
      {HourRange::kTwentyFour, {20, 5, 9, 99}, 2, "20:05"},
      {HourRange::kTwelve, {20, 30, 0, 0}, 2, " 8:30 PM"},
      {HourRange::kTwelve, {0, 30, 0, 0}, 3, "12:30:00 AM"},
      {HourRange::kTwelve, {12, 0, 0, 0}, 2, "12:00 PM"},
      {HourRange::kTwelveWithoutMark, {13, 0, 0, 0}, 2, " 1:00"},
  };
  for (const auto& c : cases) {
    SetClockStyle(c.hours);
    EXPECT_EQ(FormatClockTime(c.time, c.fields), c.text);
  }
  SetClockStyle(HourRange::kTwentyFour);
}

TEST(Time, DateFormats) {
  std::tm time{};
  time.tm_year = 105;
  time.tm_mon = 2;
  time.tm_mday = 4;
  time.tm_hour = 0;
  time.tm_min = 7;
  time.tm_sec = 9;
  time.tm_wday = 5;
  time.tm_yday = 62;
  struct {
    const char* format;
    const char* text;
  } cases[] = {
      {"%#d %B %Y", "4 March 2005"},
      {"%d.%m.%y", "04.03.05"},
      {"%#H:%#M %#I%p", "0:7 12AM"},
      {"%#c", "Friday, March 04, 2005, 00:07:09"},
      {"%c", "03/04/05 00:07:09"},
      {"%#x|%x", "Friday, March 04, 2005|03/04/05"},
      {"%#y %#j %j", "5 63 063"},
      {"%N of %T1 %F2 %G-%E", "%N of %T1 %F2 %G-%E"},
      {"100%% %q %#", "100% %q %#"},
      {"%", "%"},
      {"", ""},
  };
  for (const auto& c : cases) EXPECT_EQ(FormatDateTimeText(c.format, time), c.text) << c.format;
}

}  // namespace
}  // namespace quorvex
