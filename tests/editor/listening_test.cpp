#include "editor/listening/listening.h"

#include <gmock/gmock.h>

#include "audio/files/recording_names.h"
#include "audio/transcript/timecodes.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "document/editing/paragraph_style.h"
#include "document/files/saving_job.h"
#include "document/files/transcript_data.h"
#include "document/model/word_moves.h"
#include "editor/blocks/block_files.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/keyboard.h"
#include "editor/typing/typing_modes.h"
#include "support/fake_sound.h"
#include "support/temp_folder.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

TEST(Timecodes, APlaceInTheTextHasOneInTheRecording) {
  constexpr int kTen = 36'000'000;
  const struct {
    int stamp, time_of_day, start, clock_rate, position;
  } cases[] = {
      {10000, kTen, kTen, 1000, 7000},
      {10000, kTen, 0, 0, 7000},
      {25'200'000, 0, 0, 2000, 12'597'000},
      {0, kTen + 60000, kTen, 2000, 57000},
      {0, 60000, 86'340'000, 1000, 117000},
      {0, kTen, 0, 1000, 1000},
      {0, 0, kTen, 1000, 1000},
  };
  for (const auto& c : cases) {
    MarkedTranscript text = FromMarkup("<1>one\n<1>two <1>th|ree");
    text.document->GetFirstParagraph().SetTimeStamp({{}, 4000});
    text.document->GetLastParagraph().SetTimeStamp({});
    SetTime(*text.at, {MsToTimeBytes(c.time_of_day), c.stamp});
    text.document->EditHeader().layout.time_start = c.start;
    text.document->EditHeader().layout.ms_per_second = c.clock_rate;
    EXPECT_EQ(GetAudioPosition(*text.at), c.position);
  }
}

TEST(Timecodes, ABlockIsShiftedOrZeroed) {
  const struct {
    const char *from, *to;
    TimeShift shift;
    const char* strokes;
  } cases[] = {
      {"<1>a <1>|b\n<1>c <1>d <1>e\n<1>f",
       "<1>a <1>b\n<1>c <1>d <1>|e\n<1>f",
       {.relative = 100},
       "1 102|103 104 5|6"},
      {"<1>a <1>|b\n<1>c", "<1>a <1>b\n<1>c|", {.zero_relative = true}, "1 0|0"},
      {"<1>|a <1>b\n<1>c", "<1>a |<1>b\n<1>c", {.relative = 10}, "11 2|3"},
      {"<1>|a <1>b\n<1>c", "<1>a| <1>b\n<1>c", {.relative = 10}, "11 2|3"},
      {"<1>a <1>|b <1>c", "<1>a <1>b| <1>c", {.relative = 10}, "1 12 3"},
      {"<1>|a <1>b\n<1>c", "<1>a <1>b\n|<1>c", {.relative = 10}, "11 12|3"},
      {"<1>a <1>b|\n<1>c", "<1>a <1>b\n<1>c|", {.relative = 10}, "1 2|13"},
      {"<1>a| <1>b\n<1>c", "<1>a <1>b|\n<1>c", {.relative = 10}, "1 12|3"},
  };
  for (const auto& c : cases) {
    const MarkedTranscript text = FromMarkup(c.from);
    const MarkedTranscript marked_end = FromMarkup(c.to);
    CDocHandle end(*text.at);
    end.SetParagraphId(marked_end.at->GetParagraphId());
    end.SetCharIndex(marked_end.at->GetCharIndex());
    ShiftTimes(*text.at, end, c.shift);
    EXPECT_EQ(StrokesOf(*text.document), c.strokes);
  }
  EXPECT_EQ(TimeShift{.absolute = -2000}.Apply({{0, 0, 1, 0}}).time, (StrokeTime{23, 59, 59, 0}));
}

TEST(Timecodes, WordsWithoutSoundAreLaidBesideARecording) {
  MarkedTranscript joined = FromMarkup("|<1>one <1>two\n<1>three");
  const auto take_over = [&](std::initializer_list<int> places) {
    const int* place = places.begin();
    for (int next = 0; const int time : {1000, 1700, 4000}) {
      CParagraph& paragraph =
          next < 2 ? joined.document->GetFirstParagraph() : joined.document->GetLastParagraph();
      ParagraphUnit unit = paragraph.GetUnit(next % 2);
      unit.time = MsToTimeBytes(time);
      unit.milliseconds = LeaveSound(*place++);
      paragraph.SetUnit(next++ % 2, unit);
    }
  };
  take_over({0, 0, 0});
  CDocHandle end(*joined.at);
  end.MoveToDocumentEnd();
  const auto silent_since = FindSilentStart(*joined.at, end);
  ShiftTimes(*joined.at, end, {.relative = 500});
  EXPECT_EQ(FindSilentStart(*joined.at, end), silent_since) << "a shift places nothing";
  ShiftTimes(*joined.at, end, {.relative = 500, .silent_since = silent_since});
  EXPECT_EQ(StrokesOf(*joined.document), "500 1200|3500");
  EXPECT_FALSE(FindSilentStart(*joined.at, end));

  take_over({61000, 61700, 62000});  // in that recording, which was paused before the last word
  ShiftTimes(*joined.at, end, {.relative = 500, .silent_since = FindSilentStart(*joined.at, end)});
  EXPECT_EQ(StrokesOf(*joined.document), "500 1200|1500");
}

class ListeningTest : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(WriteWave(folder / "job.wav", Ramp(30000)));
    keyboard.document().SetPath(folder / "job.qvx");
    CParagraph& paragraph = keyboard.document().GetFirstParagraph();
    for (int stroke = 0; stroke < 4; ++stroke) {
      ParagraphUnit unit = paragraph.GetStrokeUnit(stroke);
      unit.milliseconds = 5000 * (stroke + 1);
      paragraph.SetStrokeUnit(stroke, unit);
    }
    room.room = 1000;
  }
  bool HasReached(int position) {
    return Eventually([&] { return audio.GetPlayPosition() == position; });
  }

  TempFolder folder;
  Desk desk;
  FakeRoom room;
  CMMThread audio{[this] { return room.Connect(); }};
  Listening listening{audio};
  Keyboard keyboard{"<1>One <1>|two <1>three <1>four"};
};

TEST_F(ListeningTest, PlaysFromTheCursorWhichFollowsAndASecondPlayStops) {
  GetUserSet().settings.translation.play_progress = true;
  listening.OnPlayRecording(keyboard.edit);
  ASSERT_TRUE(HasReached(8000));
  EXPECT_EQ(room.Heard().front(), 7000);
  room.room = 6000;
  ASSERT_TRUE(HasReached(13000));
  listening.Follow(keyboard.edit);
  EXPECT_EQ(keyboard.Shown(), "One two three |four");
  listening.OnPlayRecording(keyboard.edit);
  EXPECT_FALSE(audio.IsPlaying());
  listening.OnPlayRecording(keyboard.edit);
  EXPECT_TRUE(audio.IsPlaying());
  keyboard.edit.cursor.MoveToDocumentStart();
  ASSERT_TRUE(Eventually([&] { return audio.GetPlayPosition() > 13000; }));
  listening.Follow(keyboard.edit);
  EXPECT_TRUE(keyboard.edit.cursor.IsAtDocumentStart()) << "he corrects something there";
}

TEST_F(ListeningTest, TheFirstWordPlaysFromItsOwnStroke) {
  keyboard.edit.cursor.MoveToDocumentStart();
  EXPECT_EQ(GetAudioStamp(keyboard.edit.cursor), 5000);
}

TEST_F(ListeningTest, AJobGoesOnBehindWhatWasRecordedElsewhere) {
  CEngDoc& document = keyboard.document();
  document.SetPath(folder / "excerpt.qvx");
  document.SetUserData(u"WAV", StdStringToWString(PathText(folder / "job.wav")));
  document.EditHeader().layout.time_start = 1;
  ASSERT_EQ(FindRecording(document), folder / "job.wav");
  keyboard.Mark("three", "four").Press("<Del>");
  EXPECT_EQ(CountRecordedMs(document), 10000) << "another job begins in a copy of this one";
  keyboard.edit.Undo();
  RecordTranscript(audio, document);
  EXPECT_GE(audio.GetRecordedMilliseconds(), 20000);
  EXPECT_EQ(FindRecording(document).filename(), "excerpt.wav");
  listening.Play(keyboard.edit);
  EXPECT_EQ(audio.GetPlayFileName(), folder / "job.wav") << "what was said before";
}

/// Strokes of one second each, from a place in the recording and a time of day on.
void Record(CEngDoc& document, std::int32_t stamp, std::int32_t time) {
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (int i = 0; i < at->GetUnitCount(); ++i, stamp += 1000, time += 1000) {
      ParagraphUnit unit = at->GetUnit(i);
      unit.time = MsToTimeBytes(time);
      unit.milliseconds = stamp;
      at->SetUnit(i, unit);
    }
  }
}

/// Where in the recording each word is, in seconds.
std::string SoundOf(CEngDoc& document) {
  std::string all;
  for (CDocHandle at(document); !at.IsAtDocumentEnd(); MoveWord(at, true)) {
    at.SkipToTextChar();
    if (!at.IsAtParagraphEnd()) all += ' ' + std::to_string(GetAudioStamp(at) / 1000);
  }
  return all;
}

TEST_F(ListeningTest, WordsOfAnotherJobHaveNoSoundHere) {
  constexpr int kTen = 36'000'000;
  CEngDoc& document = keyboard.document();
  document.EditHeader().layout.time_start = kTen - 5000;
  Record(document, 5000, kTen);
  const auto copy = [](Keyboard& from) {
    ClipboardBlock copied;
    CDocHandle end(from.document());
    end.MoveToDocumentEnd();
    from.edit.block.Set(CDocHandle(from.document(), from.document().GetFirstParagraph(), -1), end);
    CopyBlock(from.edit, [&copied](const ClipboardBlock& block) {
      copied = block;
      return true;
    });
    return copied;
  };

  const std::pair<const char*, const char*> cases[] = {
      {"other.qvx", " 5 6 7 8 8 8 8"},
      {"job_pm.qvx", " 5 6 7 8 21 22 23"},  // has the same recording
  };
  for (const auto& [name, sound] : cases) {
    for (const bool is_file : {false, true}) {
      SCOPED_TRACE(name);
      Keyboard source("<1>Yes, <1>sir.\n<1>Thanks.");
      source.document().SetPath(folder / name);
      Record(source.document(), 21000, kTen + 60000);
      const ClipboardBlock copied = copy(source);
      keyboard.Press("<Bottom>");
      if (is_file) {
        ASSERT_TRUE(SavingJob(TakeSnapshot(source.document())).WriteTo(folder / name).file);
        ReadBlock(keyboard.edit, folder / name);
      } else {
        PasteBlock(keyboard.edit, copied);
      }
      EXPECT_EQ(SoundOf(document), sound);

      const ClipboardBlock all = copy(keyboard);
      source.Press("<Top>");
      PasteBlock(source.edit, all);
      EXPECT_THAT(SoundOf(source.document()), testing::EndsWith(" 21 22 23 21 22 23"))
          << "they come home";
      keyboard.edit.Undo();
    }
  }
}

TEST_F(ListeningTest, WordsOfAnotherJobAreNotHeardAsThisOnes) {
  Keyboard morning("<1>Yes, <1>sir.\n<1>Thanks.");
  Record(morning.document(), 21000, 0);
  ASSERT_TRUE(SavingJob(TakeSnapshot(morning.document())).WriteTo(folder / "am.qvx").file);
  keyboard.document().GetFirstParagraph().SetTimeStamp({{}, 40});
  for (const auto& [place, all] : {std::pair("<Bottom>", "++++---"), {"<Top>", "---++++---"}}) {
    keyboard.Press(place);
    ReadBlock(keyboard.edit, folder / "am.qvx");
    std::string heard;
    for (CDocHandle at(keyboard.document()); !at.IsAtDocumentEnd(); MoveWord(at, true)) {
      at.SkipToTextChar();
      if (!at.IsAtParagraphEnd()) heard += HasSoundAt(at) ? '+' : '-';
    }
    EXPECT_EQ(heard, all);
  }
  keyboard.Press("<Top>");
  listening.Play(keyboard.edit);
  EXPECT_FALSE(audio.IsPlaying());
}

/// Each has gone on recording in a copy of the job, and hers lies on her computer.
TEST_F(ListeningTest, WhatAColleagueRecordedInACopyHasNoSoundHere) {
  constexpr int kTen = 36'000'000;
  for (const char* const name : {"JOB", "NOT", "WAVREC", "WAVPLAY"}) {
    GetUserSet().SetNamedFolder(name, folder.path());
  }
  CEngDoc& document = keyboard.document();
  Record(document, 5000, kTen);
  std::string notes(StrokeFile::kMark);
  for (const ParagraphUnit& unit : document.GetFirstParagraph().units().all()) {
    const StrokeRecord record = ToStrokeRecord({{.keys = unit.keys}, unit.time, unit.milliseconds});
    notes.append(record.begin(), record.end());
  }
  folder.Write("job.not", notes);
  Keyboard hers("<1>Yes, <1>sir.\n<1>Thanks <1>a <1>lot.");
  Record(hers.document(), 21000, kTen + 60000);
  for (CEngDoc* const copy : {&document, &hers.document()}) {
    copy->SetInfoString(DocInfoKey::kDateTime, u"100");
  }
  TempFolder stick;
  ASSERT_TRUE(SavingJob(TakeSnapshot(document)).WriteTo(folder / "job.qvx").file);
  ASSERT_TRUE(SavingJob(TakeSnapshot(hers.document())).WriteTo(stick / "job.qvx").file);
  keyboard.Press("<Bottom>");
  ReadBlock(keyboard.edit, stick / "job.qvx");
  EXPECT_EQ(SoundOf(document), " 5 6 7 8 8 8 8 8 8") << "and not 21 to 25";

  document.SetInfoString(DocInfoKey::kDateTime, u"200");
  ASSERT_TRUE(SavingJob(TakeSnapshot(document)).WriteTo(folder / "job.qvx").file);
  for (CEngDoc* const excerpt : {&document, &hers.document()}) {
    excerpt->SetInfoString(DocInfoKey::kDateTime, u"100");
    excerpt->SetUserData(kOthersRecording, StdStringToWString(PathText(folder / "job.wav")));
  }
  hers.document().SetPath(folder / "excerpt.qvx");
  EXPECT_NE(FindRecording(hers.document()), folder / "job.wav") << "another job has that name";
  keyboard.edit.Undo();
  EXPECT_EQ(FindRecording(document), folder / "job.wav") << "the job was translated anew";
}

/// This computer's recording goes on behind that of the morning, which may have been a little
/// longer than its last stroke.
TEST_F(ListeningTest, AnEarlierRecordingIsHeardWhenItIsBrought) {
  Samples afternoon = Ramp(30000);
  std::fill_n(afternoon.begin(), 12000, std::int16_t{0});
  std::filesystem::remove(folder / "job.wav");
  ASSERT_TRUE(WriteWave(folder / "job.wav", afternoon));
  const auto play_each = [this] {
    std::string played;
    for (const char* key : {"<Top>", "<WordRight>", "<WordRight>", "<WordRight>"}) {
      keyboard.Press(key);
      listening.Play(keyboard.edit);
      played += ' ' + audio.GetPlayFileName().stem().string();
    }
    return played;
  };
  EXPECT_EQ(play_each(), " job job job job");
  ASSERT_TRUE(WriteWave(folder / "job (1).wav", Ramp(16000)));
  EXPECT_EQ(play_each(), " job (1) job (1) job job");
}

TEST_F(ListeningTest, TypingPausesAndResumesAsSet) {
  for (const int typing_moves_playback : {0, 1, 2, 3}) {
    GetUserSet().settings.edit.typing_moves_playback = typing_moves_playback;
    listening.Play(keyboard.edit);
    BeginTypeText(keyboard.edit);
    EXPECT_EQ(audio.IsPlaying(), typing_moves_playback < 2) << typing_moves_playback;
    FinishTypeText(keyboard.edit);
    EXPECT_EQ(audio.IsPlaying(), typing_moves_playback != 2) << typing_moves_playback;
  }
}

}  // namespace
}  // namespace quorvex
