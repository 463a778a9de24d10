// Tests of notes that machines leave as files in a folder.

#include <gmock/gmock.h>

#include "core/time/clock.h"
#include "support/machines/machine.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "writers/machines/passport_notes.h"
#include "writers/writer_factory.h"

namespace quorvex {
namespace {

using namespace std::string_literals;

constexpr int kStenoram = 7, kEz = 21, kPalantype = 24, kFoniks = 28, kElan = 30, kPassport = 34;

std::string Little(std::uint64_t number, int size) {
  std::string bytes;
  for (int i = 0; i < size; ++i) bytes += LineBytes(number >> 8 * i);
  return bytes;
}

std::string Wide(std::string_view text) {
  std::string wide = "\xFF\xFE";
  for (const char character : text) wide += LineBytes(character, 0);
  return wide;
}

std::string Stop(std::uint64_t moment) { return std::to_string(moment | std::uint64_t{1} << 63); }

struct NotesFiles : testing::Test {
  /// Reads the first notes file of the folder, one stroke at a time.
  std::vector<TimedStroke> Read(int type, const std::string& target = {}, bool shadows = true) {
    std::filesystem::create_directory(folder / "jobs");
    options.type = type;
    options.mode = WriterMode::kFolder;
    options.folder = folder / "card";
    options.job_folder = folder / "jobs";
    writer = CreateWriter(options);
    writer->SetTargetNotesName(target);
    writer->SetReadShadows(shadows);
    std::vector<TimedStroke> strokes;
    EXPECT_TRUE(writer->OpenStoredFile(0));
    writer->ReadStoredStrokes(0, 1);
    for (TimedStroke next; writer->GetStroke(next);) {
      strokes.push_back(next);
      writer->ReadStoredStrokes(static_cast<int>(strokes.size()), 1);
    }
    return strokes;
  }

  static std::string Steno(const std::vector<TimedStroke>& strokes) {
    std::string run;
    for (const TimedStroke& stroke : strokes) AppendKeys(run, stroke.stroke.keys);
    return KeysToStenoText(kStandardLayout, run);
  }

  TempFolder folder;
  ScriptedPrompts user;
  WriterOptions options;
  std::unique_ptr<CWriter> writer;
};

TEST_F(NotesFiles, GiveTheirStrokes) {
  const std::string header(1024, 'x');
  const struct {
    int type;
    std::string content;
    const char* steno;
  } cases[] = {
      {kEz, header + "?\x20\x00\x01?\x08\x40\x08?\x20"s, "S-Z/KAT"},
      {kEz, "short", ""},
      {kStenoram, header + "\x81\x02\x00\x01\xC1\x1E\x02"s, "STPH-FPLT/#H/KWAT"},
      {kStenoram, "short", ""},
      {kPalantype, "\x01\x02STKPWHRAO*EUFRPBLGTS\x02\x0D\x82/T\x02K", "STKPWHRAO*EUFRPBLGTS/-T/K"},
      {kPalantype,
       "\x08"
       "12",
       "1/2"},
      {kFoniks, "note {S/T} } {KAT}\r\n{cut\r\n{PW}", "S/T/KAT/PW"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.steno);
    folder.Write("card/JOB.001", c.content);
    std::string expected = EncodeStenoText(kStandardLayout, c.steno);
    EXPECT_EQ(Steno(Read(c.type)), KeysToStenoText(kStandardLayout, expected));
  }
  EXPECT_THAT(writer->stored_notes()[0].line, testing::StartsWith("JOB            0K "));
}

TEST_F(NotesFiles, AStenoramsTimeRecordsAreNoStrokes) {
  const std::string marker = "\x00\x00\x01"s;
  folder.Write("card/JOB.001", std::string(1024, 0) + "\x81" + marker + "\x00\x03\x48\x82"s +
                                   marker + "\x00\x03\x4A\x83"s);
  const auto strokes = Read(kStenoram);
  ASSERT_EQ(strokes.size(), 3u);
  EXPECT_EQ(strokes[0].time, (StrokeTime{14, 0}));
  EXPECT_EQ(strokes[2].time, (StrokeTime{14, 2}));
  EXPECT_EQ(strokes[2].milliseconds, 120'000);
}

TEST_F(NotesFiles, TimedNotesFollowTheirMapAndAskBeforeOverwritingARecording) {
  std::string notes(640, 0);
  for (const int time : {4'499'050, 4'500'050, 4'600'100})
    notes += "\x80\x00\x06?"s + Little(time, 4);
  folder.Write("card/Day.sgstn", notes + "cut");
  auto strokes = Read(kElan);
  EXPECT_EQ(Steno(strokes), Steno(std::vector(3, TimedStroke{{0, 0, {{0x60, 0, 1}}}})));
  EXPECT_EQ(strokes[1].time, (StrokeTime{12, 30, 0, 50}));
  EXPECT_EQ(strokes[1].milliseconds, 10'000);

  folder.Write("card/Day.SGAPR", "????" + Little(4'500'000, 4) + Little(0, 4) + "????" +
                                     Little(4'600'000, 4) + Little(700, 4));
  folder.Write("card/Day.WAV", "sound");
  strokes = Read(kElan, "Smith");
  EXPECT_EQ(strokes[0].milliseconds, 0) << "before the recorder ran";
  EXPECT_EQ(strokes[1].milliseconds, 500);
  EXPECT_EQ(strokes[2].milliseconds, 8000);
  EXPECT_EQ(folder.Read("jobs/Smith.wav"), "sound");

  folder.Write("jobs/Smith.wav", "the morning");
  Read(kElan, "Smith");
  EXPECT_EQ(user.Asked().size(), 1u);
  EXPECT_EQ(folder.Read("jobs/Smith.wav"), "the morning");
}

TEST_F(NotesFiles, PassportNotesBringTimesSoundAndShadows) {
  constexpr std::uint64_t kNine = (150'000ull * 24 + 9) * 3'600'000;
  std::string keys(16, 0);
  keys[2] = '\x87';   // S is down, C only touched
  keys[13] = '\x0F';  // Z
  const std::string notes =
      keys + Little((kNine + 1500) * 10'000, 8) + keys + Little((kNine + 30'000) * 10'000, 8);
  folder.Write("card/day.pnt", notes);
  folder.Write("card/day.wav", "sound");
  folder.Write("card/day.pnf", Wide("[wavlog]\r\n" + std::to_string(kNine) + "\r\n" +
                                    Stop(kNine + 60'000) + "\r\n[wavsize]\r\n195000"));
  const auto strokes = Read(kPassport, "Smith", false);
  EXPECT_EQ(Steno(strokes), "S-Z/S-Z");
  EXPECT_EQ(strokes[0].time, (StrokeTime{9, 0, 1, 50}));
  EXPECT_EQ(strokes[1].milliseconds, 60'000);
  EXPECT_EQ(folder.Read("jobs/Smith.wav"), "sound");
  EXPECT_EQ(folder.Read("jobs/Smith.pnt"), "");
  Read(kPassport, "Jones");
  EXPECT_EQ(folder.Read("jobs/Jones.pnt"), notes);

  // Notes in another folder look for them there.
  std::filesystem::create_directory(folder / "notes");
  Read(kPassport, (folder / "notes/Adams").string());
  EXPECT_EQ(folder.Read("notes/Adams.pnt"), notes);
  EXPECT_EQ(folder.Read("jobs/Adams.wav"), "sound");
}

TEST(PassportAudioLog, CountsOnlyTheTimeThatWasRecorded) {
  const std::string once = "[wavlog]\r\n1000\r\n" + Stop(61'000) + "\r\n";
  const std::string twice =
      "[wavlog]\r\n1000\r\n" + Stop(11'000) + "\r\n21000\r\n" + Stop(31'000) + "\r\n";
  const struct {
    std::string log;
    int moment, position;
  } cases[] = {
      {once + "[wavsize]\r\n97500", 31'000, 30'000},
      {once + "[wavsize]\r\n97500", 70'000, 60'000},
      {once + "[wavsize]\r\n97500", 500, 0},
      {"[wavsize]\r\n32500\r\n" + twice + "[other]\r\n24000", 25'000, 14'000},
      {once, 31'000, 30'000},                            // without a size
      {"[wavlog]\r\n" + Stop(5) + "\r\nx", 2000, 2000},  // nothing was recorded before the stop
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.log);
    EXPECT_EQ(PassportAudioLog(Wide(c.log)).GetAudioPosition(c.moment), c.position);
  }
}

}  // namespace
}  // namespace quorvex
