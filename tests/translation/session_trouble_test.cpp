#include <gmock/gmock.h>

#include "audio/transcript/timecodes.h"
#include "core/post.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "string_ids/core.h"
#include "support/full_disk.h"
#include "translation/road.h"
#include "translation/session/live_mark.h"
#include "translation/session/stroke_trouble.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

constexpr const char* kDictionary = R"(
    STKPWHR = {Q}
    PRAF = {N}
    RED = red
    KAR = car
    KAT = cat
    KAT/HROG = catalog
    RE = {re^}
    KHROS = {M:Close}
    -FPLT = {.}
    * = {DELETE}
)";

StenoKeys Keys(const std::string& steno) {
  return KeysAt(EncodeStenoText(kStandardLayout, steno), 0);
}

/// Adds strokes to the notes only, as if the program had failed before it translated them.
void AddToNotes(Road& road, const std::filesystem::path& file,
                const std::vector<std::string>& strokes) {
  auto notes = road.registry.notes.Open(file);
  for (const std::string& steno : strokes) {
    road.clock.Advance(200ms);
    notes->AppendStroke({{0, kStandardLayout, Keys(steno)}, GetLocalTimeBytes(), 0});
  }
  road.registry.notes.Close(notes);
}

std::string StrokeOfLastWord(Road& road) {
  const CParagraph& last = road.document().GetLastParagraph();
  const int at = last.text().PreviousText(last.GetTextLength());
  const ParagraphUnit unit = last.GetStrokeUnit(last.GetStrokeNumberAt(at).first);
  return StrokeText(unit.layout, unit.keys);
}

struct MoodyWriter : CWriter {
  MoodyWriter() : CWriter({.name = "Machine on COM1"}) { SetState(State::kReady); }
  using CWriter::SetState;
  using CWriter::SetTrouble;
};

TEST(AfterACrash, EveryWordStandsOnceOnItsOwnStrokes) {
  const struct {
    const char* written;
    std::vector<std::string> only_in_notes;
    const char* text;
  } cases[] = {
      {"RED KAR", {}, "Red car red"},
      {"RED KAT", {"HROG", "KAR", "KAR"}, "Red catalog car car red"},
      {"RED RE KAT", {}, "Red recat red"},
      {"RED -FPLT STKPWHR KAR", {}, "Car red"},
      {"RED -FPLT PRAF KAR", {}, "ar red"},
      {"RED KAR KAT", {"*", "*"}, "Red red"},
      {"RED KAR", {"KHROS", "KAT"}, "Red car cat red"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    Road road(kDictionary);
    CMacro close;
    close.name = "Close";
    road.user.settings.keyboard.macros = {close};
    road.Write(c.written);
    road.Crash();
    AddToNotes(road, road.notes_path(), c.only_in_notes);
    road.Begin();
    road.Crash();  // once more, which brings nothing twice
    road.Write("RED");
    road.End();
    EXPECT_THAT(road.Text(), testing::EndsWith(c.text));
    EXPECT_EQ(StrokeOfLastWord(road), "RED");
    std::string in_transcript = road.StrokesInTranscript();
    std::erase(in_transcript, '!');
    EXPECT_EQ(in_transcript, road.StrokesInNotes());
    EXPECT_THAT(road.host.commands, IsEmpty()) << "old commands are not run";

    const std::string text = road.Text();
    road.StartAgain();
    road.Write(in_transcript);
    road.End();
    EXPECT_EQ(text, road.Text()) << "as if nothing had happened";
  }
}

TEST(AfterACrash, AStrokeTellsWhenItWasWritten) {
  for (const bool still_waits : {false, true}) {
    Road road(kDictionary);
    road.Define("TAOEUPL = {/\"%#d at %H:%M/?TIM}\nTAOEUPL/KAT = timer");
    road.Write("@11:35:00 RED");
    road.Crash();
    AddToNotes(road, road.notes_path(), {"TAOEUPL"});
    if (!still_waits) AddToNotes(road, road.notes_path(), {"KAR"});
    road.clock.Advance(20h);
    road.Begin();
    road.Wait(2s);
    road.Write("TAOEUPL KAT");
    road.clock.Advance(1h);
    road.Write("*");  // what is left of "timer" is as old
    road.End();
    EXPECT_EQ(road.Text(),
              still_waits ? "Red 1 at 11:35 2 at 07:35" : "Red 1 at 11:35 car 2 at 07:35");
  }
}

TEST(AfterACrash, StrokesAreFoundWhereTheirFullDiskHasSentThem) {
  for (const bool is_found : {true, false}) {
    Road road(kDictionary);
    road.user.SetNamedFolder("NOT", road.folder.path());
    const auto other = road.folder / "other disk.not";
    road.Write("RED KAR");
    ASSERT_TRUE(road.session()->notes()->MoveTo(other));
    road.Write("KAT");
    road.Crash();
    AddToNotes(road, other, {"HROG", "RED"});
    if (!is_found) std::filesystem::rename(other, road.folder / "unplugged.not");
    if (is_found) road.Begin(TranslationMode::kQuickTran);  // adds nothing twice
    for (int crash = 0; crash < 2; ++crash) {
      road.Begin();
      road.Crash();
    }
    road.Write("KAR");
    road.End();
    EXPECT_EQ(road.Text(), is_found ? "Red car catalog red car" : "Red car cat car");
    // At an orderly end they come home, when there is room again.
    EXPECT_EQ(road.StrokesInNotes(), is_found ? "RED KAR KAT HROG RED KAR" : "RED KAR KAT KAR");
    const std::size_t told = std::ranges::count_if(road.prompts.questions(), [&](const auto& said) {
      return said.text.find(other.native()) != std::string::npos;
    });
    EXPECT_EQ(told, is_found ? 0u : 1u);
  }
}

/// Only that copy of it exists, while strokes can be translated once more.
TEST(AfterACrash, WhatWasTypedWhilePeopleSpokeIsThere) {
  Road road(kDictionary);
  road.Write("RED KAR");
  road.session()->FlushPending();
  road.document().Get<Saving>().Finish(false);
  for (const char16_t* const typed : {u" (Recess", u" taken.)"}) {
    CDocHandle at(road.document());
    at.MoveToDocumentEnd();
    InsertTypedText(at, typed, kTypedText);
    road.clock.Advance(10ms);
    CheckAutoSave(road.document());
    road.document().Get<Saving>().Wait();
  }
  road.Crash();
  road.OpenAgain();
  EXPECT_EQ(road.Text(), "Red car (Recess taken.)");
}

/// A copy of a job is written on with the job's own notes.
TEST(AfterACrash, StrokesAreFoundInAnotherJobsNotes) {
  for (const bool is_opened : {false, true}) {
    Road road(kDictionary);
    road.user.SetNamedFolder("NOT", road.folder.path());
    const auto day = road.folder / "day.not";
    AddToNotes(road, day, {"RED", "RED"});
    const TranslationRequest request{.mode = TranslationMode::kRealtime, .notes = day};
    ASSERT_TRUE(BeginTranslation(road.document(), request, road.host));
    road.Write("RED KAR");
    road.Crash();
    AddToNotes(road, day, {"KAT", "HROG"});
    if (is_opened) TranslateInterrupted(road.document(), road.notes_path(), road.host);
    if (is_opened) {
      EXPECT_EQ(road.Text(), "Red car catalog");
    }
    road.Write("KAR");
    road.End();
    EXPECT_EQ(road.Text(), "Red car catalog car");
    EXPECT_EQ(road.StrokesInNotes(day), "RED RED RED KAR KAT HROG KAR");
    EXPECT_FALSE(WasInterrupted(road.document()));
  }
}

/// A full disk has not taken their end when the program died, or an older copy of them is back. The
/// machine keeps nothing.
TEST(NotesThatAreTooShort, GetWhatOnlyTheTextHas) {
  enum End { kCrash, kLogOut, kOrderly };
  for (const End end : {kCrash, kLogOut, kOrderly}) {
    for (const int left : {0, 2, 5}) {
      for (const bool is_still_full : {false, true}) {
        for (const bool is_looked_at : {false, true}) {
          SCOPED_TRACE(testing::Message() << end << left << is_still_full << is_looked_at);
          Road road(kDictionary);
          road.user.SetNamedFolder("NOT", road.folder.path());
          road.prompts.Answer(0, Answer::kClosed);
          road.Write("RED KAR");
          road.End();
          road.Write("KAT * KAR -FPLT RED KAT");
          if (end == kLogOut) road.session()->AwaitReturn();
          end == kCrash ? road.Crash() : road.End();
          std::filesystem::resize_file(road.notes_path(), 16 + 16 * left);
          if (left == 0) std::filesystem::remove(road.notes_path());
          const auto look = [&] {
            if (is_looked_at) TranslateInterrupted(road.document(), road.notes_path(), road.host);
          };
          if (is_still_full) {
            const FullDisk disk(16 + 16 * (left + 1));
            look();
            road.Write("HROG RED");
            CNoteDoc& notes = *road.session()->notes();
            notes.TruncateStrokes(notes.GetStrokeCount() - notes.waiting());
            road.Crash();
          }
          look();
          road.Write("KAR");
          road.End();
          const std::string after = is_still_full ? "HROG RED KAR" : "KAR";
          EXPECT_EQ(road.StrokesInNotes(), "RED KAR KAT * KAR -FPLT RED KAT " + after);
          std::string in_transcript = road.StrokesInTranscript();
          std::erase(in_transcript, '!');
          EXPECT_EQ(in_transcript, road.StrokesInNotes());
        }
      }
    }
  }
}

/// The program dies before the transcript is saved, as on a full disk.
TEST(AfterAnOrderlyEnd, TheTextKnowsItsNotesWhateverComesNext) {
  Road road(kDictionary);
  road.user.SetNamedFolder("NOT", road.folder.path());
  road.document().Get<Saving>().Finish(false);
  road.Write("RED KAR -FPLT");
  road.End();
  road.document().Get<Saving>().Wait();
  road.OpenAgain();
  road.Write("KAT");
  road.End();
  EXPECT_EQ(road.Text(), "Red car.  Cat");
  EXPECT_EQ(road.StrokesInNotes(), "RED KAR -FPLT KAT");
}

TEST(AfterAnOrderlyEnd, NotesWithoutRoomAtHomeGoOnWhereTheyAre) {
  Road road(kDictionary);
  road.Write("RED KAR");
  const auto other = road.folder / "other disk.not";
  ASSERT_TRUE(road.session()->notes()->MoveTo(other));
  road.Write("KAT -FPLT");
  const auto full = road.folder / "full.not";
  std::filesystem::rename(road.notes_path(), full);
  road.End();
  std::filesystem::rename(full, road.notes_path());
  road.Write("RED");
  road.End();
  EXPECT_EQ(road.Text(), "Red car cat.  Red");
  EXPECT_EQ(road.StrokesInNotes(), "RED KAR KAT -FPLT RED");
}

/// Somebody renames the folder of a case while its job is written, and goes on there.
TEST(AfterAnOrderlyEnd, NothingOfNotesThatHaveGoneMeanwhileIsAdded) {
  Road road(kDictionary);
  road.user.SetNamedFolder("NOT", road.folder.path());
  road.Write("RED KAR -FPLT");
  road.End();
  road.Write("KAT KAR -FPLT");
  const auto moved = road.folder / "moved.not";
  std::filesystem::rename(road.notes_path(), moved);
  road.End();
  std::filesystem::rename(moved, road.notes_path());
  road.prompts.Forget();
  TranslateReadIn(road.document(), road.host, true);
  EXPECT_THAT(road.prompts.Asked(), testing::IsEmpty());
  EXPECT_EQ(road.Text(), "Red car.  Cat car.");
}

TEST(AfterACrash, StrokesOfAnUnmarkedTranscriptAreAtLeastCounted) {
  Road road(kDictionary);
  road.Write("KAT KAR");
  road.Crash();
  road.document().SetInfoString(DocInfoKey::kLiveSince, u"");
  road.Write("RED");
  road.End();
  EXPECT_EQ(StrokeOfLastWord(road), "RED");
}

TEST(AfterAnOrderlyEnd, WhatOnlyTheNotesHoldStaysOut) {
  Road road(kDictionary);
  road.Write("RED KAR -FPLT PRAF KAT");
  road.End();
  CDocHandle passage(road.document(), road.document().GetLastParagraph());
  DeleteChars(passage, passage.GetParagraphLength());
  road.Write("RED");
  road.End();
  EXPECT_THAT(road.Text(), testing::Not(HasSubstr("at")));
}

TEST(SessionStart, PutsStrokesOnRecordUnderAMessageAndShowsItWhenTextFlows) {
  struct Recorder : SessionRecorder {
    bool IsRecording() const override { return false; }
    bool IsPaused() const override { return false; }
    void StartRecording(const std::filesystem::path&, std::int64_t) override { under_message(); }
    void PauseRecording(bool) override {}
    void StopRecording() override {}
    void StopPlayback() override {}
    std::int32_t GetRecordedMilliseconds() const override { return 0; }
    std::filesystem::path GetRecordingName() const override { return {}; }
    std::function<void()> under_message;
  } recorder;
  Road road(kDictionary);
  road.user.settings.translation.record_audio = true;
  road.host.microphone = &recorder;
  recorder.under_message = [&] {
    for (const char* steno : {"RED", "KAT"}) road.host.writer->AddStroke(Keys(steno));
    Post::Get().Run();
    EXPECT_EQ(road.StrokesInNotes(), "RED KAT");
    Prompts::Get().ShowText("There is no microphone.", Buttons::kOk);
  };
  road.user.settings.edit.speakers = {{.master = "MR. SMITH"}};
  road.host.on_speakers = [&](CEngDoc&) {
    ASSERT_NE(road.host.writer, nullptr);
    road.host.writer->AddStroke(Keys("HROG"));
    Post::Get().Run();
    EXPECT_EQ(road.StrokesInNotes(), "RED KAT HROG");
    Prompts::Get().ShowText("This window wants a name.", Buttons::kOk);
  };
  road.Write("KAR");
  const auto& shown = road.prompts.questions();
  ASSERT_EQ(shown.size(), 2u);
  EXPECT_EQ(shown[0].text, "This window wants a name.");
  EXPECT_EQ(shown[1].text, "There is no microphone.");
  road.End();
  EXPECT_EQ(road.Text(), "Red catalog car");
  EXPECT_EQ(road.StrokesInNotes(), "RED KAT HROG KAR");
}

TEST(SessionWriter, IsLookedForAgainAndNamedWhenLost) {
  Road road(kDictionary);
  road.host.make_writer = [] { return std::make_unique<MoodyWriter>(); };
  const auto writer = [&] { return static_cast<MoodyWriter*>(road.host.writer); };
  road.Begin();
  writer()->SetState(CWriter::State::kFailed);
  road.Wait(1s);
  road.Wait(1s);
  ASSERT_EQ(road.prompts.questions().size(), 1u);
  EXPECT_EQ(road.prompts.questions().back().text, "Couldn't find writer.");
  EXPECT_THAT(DescribeWriterTrouble(*road.session()), HasSubstr("not connected"));

  road.session()->ReopenWriter();
  road.Write("RED");
  EXPECT_EQ(DescribeWriterTrouble(*road.session()), "");
  EXPECT_FALSE(road.session()->HasStopped());

  writer()->SetTrouble("no answer");
  EXPECT_EQ(DescribeWriterTrouble(*road.session()), "Machine on COM1: no answer");
  road.End();
  EXPECT_THAT(road.prompts.questions().back().text,
              StartsWith("The writer was lost (Machine on COM1: no answer)"));
  EXPECT_EQ(road.Text(), "Red");
}

/// A machine whose last stroke arrives while the program is closing the connection.
class LateWriter : public CWriter {
 public:
  LateWriter() { StartReaderThread(); }
  ~LateWriter() override { StopReaderThread(); }

 private:
  void TakeLeave() override { AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "KAT"), 0)); }
};

TEST(SessionWriter, IsExchangedWithoutLosingAStroke) {
  Road road(kDictionary);
  road.host.make_writer = [] { return std::make_unique<LateWriter>(); };
  road.Begin();
  road.host.writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "RED"), 0));
  road.host.make_writer = [] { return std::make_unique<MoodyWriter>(); };
  road.session()->ReopenWriter();
  const auto end = std::chrono::steady_clock::now() + 30s;
  while (road.StrokesInNotes() != "RED KAT" && std::chrono::steady_clock::now() < end) {
    Post::Get().Run();
  }
  road.Write("HROG");
  road.End();
  EXPECT_EQ(road.Text(), "Red catalog");
}

TEST(SessionNotes, KeepTheProgramUntilTheirStrokesAreWritten) {
  Road road(kDictionary);
  road.prompts.Answer(0, Answer::kClosed);
  road.Write("RED");
  {
    const FullDisk disk(16 + 16);
    road.Write("KAR KAT");
    EXPECT_THAT(DescribeNotesTrouble(), StartsWith("Notes: 2 strokes"));
    road.End();
    EXPECT_TRUE(HasUnwrittenStrokes());
    EXPECT_FALSE(CloseLeftNotes());
  }
  EXPECT_TRUE(CloseLeftNotes());
  EXPECT_FALSE(HasUnwrittenStrokes());
  EXPECT_EQ(road.StrokesInNotes(), "RED KAR KAT");
}

/// Their own job has another recording. Strokes that only a machine has kept were written here.
TEST(SessionNotes, OfAnotherJobBringNoSound) {
  for (const bool have_transcript : {true, false}) {
    Road road(kDictionary);
    road.Write("RED");
    road.End();
    const auto other = road.folder / "other.not";
    AddToNotes(road, other, {"KAR", "KAT"});
    if (have_transcript) road.folder.Write("other.qvx", "");
    ASSERT_TRUE(BeginTranslation(road.document(),
                                 {.mode = TranslationMode::kQuickTran, .notes = other}, road.host));
    // Who spoke last in one job doesn't go on in the other.
    const std::string text = have_transcript ? "Red | Car cat" : "Red car cat";
    ASSERT_EQ(road.Text(), text);
    auto notes = road.registry.notes.Open(road.notes_path());
    const auto added = notes->ReadStrokes(1, 2);
    road.registry.notes.Close(notes);
    for (int i = 0; i < 2; ++i) {
      EXPECT_EQ(added[i].milliseconds, have_transcript ? kNoSound : 0);
      const CParagraph& last = road.document().GetLastParagraph();
      EXPECT_EQ(last.GetUnit(last.GetUnitCount() - 2 + i).milliseconds, added[i].milliseconds);
    }
  }
}

/// A colleague without a microphone goes on in a copy of the job, or the reporter has forgotten
/// hers.
TEST(SessionNotes, OfAnUnrecordedSittingHaveNoPlaceInTheSoundOfTheLastOne) {
  constexpr int kHour = 3'600'000;
  for (const bool was_recorded : {true, false}) {
    Road road(kDictionary);
    road.Write("RED");
    road.End();
    CEngDoc& document = road.document();
    ParagraphUnit heard = document.GetLastParagraph().GetUnit(0);
    heard.milliseconds = kHour;
    document.GetLastParagraph().SetUnit(0, heard);
    if (was_recorded) SetRecordingStart(document, kHour);
    road.Write("KAR KAT");
    road.End();
    const std::int32_t first = document.GetLastParagraph().GetUnit(1).milliseconds;
    EXPECT_GE(first, kHour) << "somebody else's recorder may have run on";
    EXPECT_GT(document.GetLastParagraph().GetUnit(2).milliseconds, first);
  }
}

/// Whoever goes on in a job from an archive is asked at the first stroke, and loses none.
TEST(SessionNotes, GoOnWhereTheyWereWriteProtected) {
  for (const bool is_lifted : {true, false}) {
    Road road(kDictionary);
    road.Write("RED");
    road.End();
    const auto other = road.folder / "other.not";
    std::filesystem::permissions(road.notes_path(), std::filesystem::perms::owner_read);
    road.prompts.Forget();
    road.prompts.Answer(0, is_lifted ? Answer::kClosed : 1);
    road.prompts.Enter(str::kEnterFileName, {other.native()});
    road.Write("KAR");
    road.Wait(1s);
    EXPECT_EQ(road.prompts.questions().size(), is_lifted ? 1u : 2u);
    if (is_lifted) {
      std::filesystem::permissions(road.notes_path(), std::filesystem::perms::owner_all);
    }
    road.Write("KAT");
    road.Crash();
    road.Write("RED");
    road.End();
    EXPECT_EQ(road.Text(), "Red car cat red");
    EXPECT_EQ(road.StrokesInNotes(is_lifted ? road.notes_path() : other), "RED KAR KAT RED");
  }
}

}  // namespace
}  // namespace quorvex
