#include "document/files/saving.h"

#include <fstream>
#include <random>
#include <thread>
#include <tuple>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/strings.h"
#include "document/editing/split_join.h"
#include "document/editing/undo.h"
#include "document/files/change_log.h"
#include "document/files/transcript_file.h"
#include "document/job/source_entries.h"
#include "document/made_transcript.h"
#include "document/model/print_command.h"
#include "document/pages/header_text.h"
#include "document/session_stub.h"
#include "document/transcript_fixture.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class SavingFiles : public TranscriptFiles {
 protected:
  /// Makes every write fail whose path contains this text.
  static void FillDisk(std::string part) {
    SetFileFault([part = std::move(part)](std::string_view, const fs::path& path) {
      return path.native().find(part) != std::string::npos;
    });
  }
  ~SavingFiles() override { SetFileFault({}); }
};

TEST_F(SavingFiles, ADayComesBackAsItWas) {
  Lease document = Open("day.qvx");
  document->SetParagraphs(MakeParagraphs(8000, 13));
  document->SetUserData(u"CASE", u"Smith \u201Cv.\u201D \u0416");
  document->EditMarkers().push_back({"here", StayingPosition(CDocHandle(*document))});
  document->EditMarkers().back().position.SetParagraphId(17);
  document->SetIndexBit(9);
  const auto paragraphs = document->GetParagraphs();
  const TranscriptHeader header = document->header();
  ASSERT_TRUE(registry.transcripts.Close(document));

  std::string xml;
  ASSERT_TRUE(DecompressBlock(folder.Read("day.qvx").substr(kTranscriptSignature.size()), xml));
  const fs::path xml_file = folder.Write("day.xml", xml);
  EXPECT_EQ(std::system(("xmllint --noout " + xml_file.native()).c_str()), 0);

  document = Open("day.qvx");
  EXPECT_TRUE(document->GetParagraphs() == paragraphs);
  EXPECT_EQ(document->header(), header);
  ASSERT_EQ(document->markers().size(), 1u);
  EXPECT_EQ(document->markers()[0].position.GetParagraphId(), 17);
  EXPECT_TRUE(document->TestIndexBit(9));
  EXPECT_FALSE(document->Get<Saving>().IsUnsaved());
  EXPECT_THAT(prompts.Asked(), IsEmpty());
}

TEST_F(SavingFiles, ACrashLosesNothingThatWasLogged) {
  Make("job.qvx", u"The truth");
  Lease document = Open("job.qvx");
  Type(*document, u", the whole truth");
  LogChanges(*document);
  CDocHandle end(*document);
  end.MoveToDocumentEnd();
  SplitParagraph(end);
  Type(*document, u"So help me.");
  LogChanges(*document);
  CDocHandle at(*document);
  const int label = FindOrAddLabel(*document, u"THE WITNESS:");
  at.GetParagraph().SetLabel(label);
  LogChanges(*document);
  const auto paragraphs = document->GetParagraphs();
  Type(*document, u" too late");
  Crash(document);

  document = Open("job.qvx");
  EXPECT_EQ(document->GetParagraphs(), paragraphs);
  EXPECT_EQ(document->GetPghLabel(label), u"THE WITNESS:");
  ASSERT_TRUE(registry.transcripts.Close(document));
  EXPECT_FALSE(fs::exists(ChangeLog::PathFor(folder / "job.qvx"))) << "the file holds it all";
  EXPECT_EQ(Open("job.qvx")->GetParagraphs(), paragraphs);
}

TEST_F(SavingFiles, ATranscriptKeepsTheEntriesThatHaveWrittenIt) {
  const auto entry = [](const char* steno, const char* text) {
    return SourceEntry{kStandardLayout, EncodeStenoText(kStandardLayout, steno), text};
  };
  const auto write = [](CEngDoc& document, const SourceEntry& written) {
    document.Get<SourceEntries>().Add(written);
    for (std::size_t i = 0; i < StrokeCount(written.key); ++i) {
      ParagraphUnit unit;
      unit.keys = KeysAt(written.key, i);
      document.GetLastParagraph().AppendUnit(unit);
    }
  };
  SourceEntry conflict = entry("THR", "\\their\\there");
  conflict.conflict_data = std::string("\x01\x00\xFF", 3);
  SourceEntry guess = entry("TPHOU", "now");
  guess.is_guess = true;
  const SourceEntry number = entry("THRAO/THOU", "three\x11<thousand>");
  Lease document = Open("job.qvx");
  for (const SourceEntry& each : {number, conflict, guess}) write(*document, each);
  document->Get<SourceEntries>().Add(entry("TKOE", "Doe"));  // what has been deleted tells nothing
  ASSERT_TRUE(registry.transcripts.Close(document));

  document = Open("job.qvx");
  EXPECT_THAT(GetSourceEntries(*document), ElementsAre(number, conflict, guess));
  const SourceEntry later = entry("-G", "{^ing}");
  write(*document, later);
  LogChanges(*document);
  Crash(document);
  EXPECT_THAT(GetSourceEntries(*Open("job.qvx")), ElementsAre(number, conflict, guess, later));
}

/// Paragraphs are added and deleted, the file is saved or fails to be, and then the program dies.
/// The next program must find everything.
TEST_F(SavingFiles, WhateverWasEditedComesBackAfterACrash) {
  std::mt19937 random(5);
  const auto below = [&random](std::size_t limit) { return static_cast<int>(random() % limit); };
  const auto read = [](const CEngDoc& document) {
    std::vector<std::tuple<int, std::u16string, std::vector<ParagraphUnit>>> paragraphs;
    for (const CParagraph* at = &document.GetFirstParagraph(); at != nullptr; at = at->Next()) {
      paragraphs.emplace_back(at->GetId(), at->GetPlainText(), at->units().all());
    }
    return paragraphs;
  };
  prompts.Answer(str::kRetrySaving, Answer::kNo);
  Make("job.qvx", u"The truth");
  for (int round = 0; round < 30; ++round) {
    SCOPED_TRACE(round);
    Lease document = Open("job.qvx");
    std::vector<CUndo> steps;
    for (int i = 0; i < 25; ++i) {
      const auto paragraphs = document->GetParagraphs();
      CDocHandle at(*document);
      at.SetParagraphId(paragraphs[below(paragraphs.size())].id);
      at.SetCharIndex(below(at.GetParagraphLength() + 1));
      at.SkipToTextChar();
      const int edit = below(12);
      if (edit < 8) {
        CUndo& step = steps.emplace_back(at);
        const auto recording = step.Record();
        if (edit < 3) SplitParagraph(at);
        if (edit == 3 || edit == 4) JoinWithPreviousParagraph(at);
        if (edit == 5) InsertPrintCommand(at, kPageBreak, 0);
        if (edit > 5) InsertTypedText(at, IntToWideText(i), edit == 6 ? kTypedText : kRedactedText);
        if (edit == 7) at.GetParagraph().AppendUnit({});
      } else if (edit < 10 && !steps.empty()) {
        steps.back().Undo();
        steps.pop_back();
      } else if (edit == 10) {
        LogChanges(*document);
      } else {
        const bool fails = below(2) == 0;
        if (fails) FillDisk("/job.qvx");
        WriteFile(*document, true, false);
        if (fails || below(2) == 0) document->Get<Saving>().Wait();
        if (fails) SetFileFault({});
      }
    }
    LogChanges(*document);
    const auto expected = read(*document);
    steps.clear();
    Crash(document);
    document = Open("job.qvx");
    ASSERT_TRUE(read(*document) == expected);
    Crash(document);
  }
}

TEST_F(SavingFiles, ATornRecordHidesNoLaterOnes) {
  Make("job.qvx", u"one");
  Lease document = Open("job.qvx");
  Type(*document, u" two");
  LogChanges(*document);
  Crash(document);
  const fs::path log = ChangeLog::PathFor(folder / "job.qvx");
  std::ofstream(log, std::ios::app | std::ios::binary) << std::string("\x40\0\0\0torn", 8);

  document = Open("job.qvx");
  Type(*document, u" three");
  LogChanges(*document);
  Crash(document);
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"one two three");
}

TEST_F(SavingFiles, JobsWithEqualNamesStayApart) {
  fs::create_directory(folder / "monday");
  fs::create_directory(folder / "friday");
  Lease monday = Open("monday/SMITH.qvx");
  clock.Advance(std::chrono::hours(96));
  Lease friday = Open("friday/SMITH.qvx");
  Type(*monday, u"red");
  Type(*friday, u"green");
  for (const Lease& document : {monday, friday}) {
    LogChanges(*document);
    WriteFile(*document, true, true);
    document->Get<Saving>().Wait();
    Type(*document, u" light");
    LogChanges(*document);
  }
  Crash(monday);
  friday.reset();
  EXPECT_EQ(TextOf(*Open("monday/SMITH.qvx")), u"red light");
  EXPECT_EQ(TextOf(*Open("friday/SMITH.qvx")), u"green light");
  const fs::path backups = UserFolder("BACKUP");
  EXPECT_TRUE(fs::exists(backups / "SMITH.bk0"));
  EXPECT_TRUE(fs::exists(backups / "SMITH.bkb0"));
  EXPECT_FALSE(fs::exists(backups / "SMITH.bk1"));
}

TEST_F(SavingFiles, RecordsOfAnotherStateAreIgnored) {
  const fs::path job = Make("job.qvx", u"first");
  const std::string older = folder.Read("job.qvx");
  Make("job.qvx", u" second");
  Lease document = Open("job.qvx");
  Type(*document, u" third");
  document->EditHeaderKeepingLayout().labels = {u"", u"WRONG"};
  LogChanges(*document);
  Crash(document);
  ASSERT_TRUE(ReplaceFile(job, older));  // as if somebody had put an older copy there

  document = Open("job.qvx");
  EXPECT_EQ(TextOf(*document), u"first");
  EXPECT_NE(document->GetPghLabel(1), u"WRONG");
  Type(*document, u" again");
  LogChanges(*document);
  Crash(document);
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"first again");
}

TEST_F(SavingFiles, AFullDiskKeepsTheOldFileAndTheWorkGoesElsewhere) {
  const fs::path job = Make("job.qvx", u"old");
  const std::string before = folder.Read("job.qvx");
  Lease document = Open("job.qvx");
  Type(*document, u" and new");
  FillDisk("/job.qvx");
  prompts.Answer(str::kRetrySaving, {Answer::kYes, Answer::kNo});
  EXPECT_TRUE(registry.transcripts.Close(document));
  SetFileFault({});
  EXPECT_THAT(prompts.Asked(),
              ElementsAre(0, str::kRetrySaving, 0, str::kRetrySaving, str::kEmergencyBackupSaved));
  EXPECT_EQ(folder.Read("job.qvx"), before);
  const fs::path rescued = user.documents_folder() / "EMERGENCY BACKUP 0 of job.qvx";
  EXPECT_EQ(TextOf(*registry.transcripts.Open(rescued)), u"old and new");
}

/// A stick is pulled and its mount point stays, or somebody renames the folder of the jobs. The
/// right one comes back, from another stick perhaps.
TEST_F(SavingFiles, AFolderOfTheSameNameIsNotThatOfTheJob) {
  const fs::path jobs = UserFolder("JOB");
  const fs::path away = folder / "away";
  for (const bool is_copy : {false, true}) {
    const fs::path job = Make((jobs / (is_copy ? "b.qvx" : "a.qvx")).native(), u"old");
    Lease document = Open(job.native());
    fs::rename(jobs, away);
    fs::create_directory(jobs);
    Type(*document, u" and new");
    LogChanges(*document);
    prompts.Answer(str::kRetrySaving, Answer::kNo);
    EXPECT_TRUE(document->Get<Saving>().Finish(false));
    EXPECT_THAT(prompts.Asked(), Contains(str::kEmergencyBackupSaved));
    EXPECT_TRUE(fs::is_empty(jobs));

    fs::remove_all(jobs);
    is_copy ? fs::copy(away, jobs, fs::copy_options::recursive) : fs::rename(away, jobs);
    Type(*document, u"er");
    LogChanges(*document);
    Crash(document);
    document = Open(job.native());
    EXPECT_EQ(TextOf(*document), u"old and newer");
    EXPECT_TRUE(registry.transcripts.Close(document));
  }
}

TEST_F(SavingFiles, TheLongestNamesAreAsSafe) {
  const std::string name = std::string(251, 'x') + ".qvx";
  Make(name, u"old");
  Lease document = Open(name);
  Type(*document, u" and new");
  LogChanges(*document);
  Crash(document);
  document = Open(name);
  EXPECT_EQ(TextOf(*document), u"old and new");
  FillDisk((folder / "xx").native());
  prompts.Answer(str::kRetrySaving, Answer::kNo);
  EXPECT_TRUE(registry.transcripts.Close(document));
  EXPECT_THAT(prompts.Asked(), ElementsAre(0, str::kRetrySaving, str::kEmergencyBackupSaved));
}

TEST_F(SavingFiles, AFailedSaveIsMadeUpForLater) {
  Make("job.qvx", u"old");
  Lease document = Open("job.qvx");
  Type(*document, u" and new");
  FillDisk("job");  // neither the file nor the log can be written
  prompts.Answer(str::kRetrySaving, Answer::kNo);
  LogChanges(*document);
  WriteFile(*document, true, true);
  document->Get<Saving>().Wait();
  EXPECT_THAT(prompts.Asked(), Not(Contains(str::kEmergencyBackupSaved)));
  EXPECT_FALSE(registry.transcripts.Close(document)) << "nothing on the disk holds the text";
  ASSERT_NE(document, nullptr);
  SetFileFault({});
  EXPECT_TRUE(registry.transcripts.Close(document));
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"old and new");
}

TEST_F(SavingFiles, WhatFailsInTheBackgroundTakesNoKeysFromWhoeverTypes) {
  Make("job.qvx", u"old");
  std::vector<std::string> notices;
  registry.hooks.show_saving_notice = [&](SavingNotice, const std::string& text) {
    notices.push_back(text);
  };
  Lease document = Open("job.qvx");
  FillDisk("job");
  for (int i = 0; i < 2; ++i) {
    Type(*document, u" and new");
    LogChanges(*document);
  }
  EXPECT_THAT(notices, ElementsAre(HasSubstr("Log changes error: "))) << "once is enough";
  EXPECT_THAT(prompts.Asked(), IsEmpty());
  SetFileFault({});
}

TEST_F(SavingFiles, NothingIsLeftInTheLogThatTheFileHolds) {
  Make("job.qvx", u"old");
  Lease document = Open("job.qvx");
  Type(*document, u" and new");
  // Frees space on the disk while the question is open.
  BusyUser busy(5193, [] { SetFileFault({}); });
  busy.Answer(str::kRetrySaving, Answer::kYes);
  FillDisk("job");
  EXPECT_TRUE(registry.transcripts.Close(document));
  EXPECT_FALSE(fs::exists(ChangeLog::PathFor(folder / "job.qvx")));
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"old and new");
}

TEST_F(SavingFiles, WhatIsLoggedAfterAFullDiskSurvivesACrash) {
  Make("job.qvx", u"old");
  Lease document = Open("job.qvx");
  Type(*document, u" and new");
  FillDisk("job");
  prompts.Answer(str::kRetrySaving, Answer::kNo);
  LogChanges(*document);
  EXPECT_TRUE(document->Get<Saving>().IsAtRisk());
  WriteFile(*document, true, true);
  document->Get<Saving>().Wait();
  SetFileFault({});
  Type(*document, u" and more");
  LogChanges(*document);
  EXPECT_FALSE(document->Get<Saving>().IsAtRisk());
  Crash(document);
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"old and new and more");
}

TEST_F(SavingFiles, TheLogGoesOnWhileAQuestionStands) {
  Make("job.qvx", u"old");
  Lease document = Open("job.qvx");
  BusyUser busy(5193, [&] {
    for (const char16_t* said : {u" one", u" two", u" three"}) {
      Type(*document, said);
      clock.Advance(std::chrono::minutes(11));
      for (int i = 0; i < 500 && !document->changes().empty(); ++i) {
        CheckAutoSave(*document);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
    }
  });
  FillDisk("/job.qvx");
  Type(*document, u".");
  WriteFile(*document, true, true);
  while (!busy.has_worked()) document->Get<Saving>().Collect();
  Crash(document);
  SetFileFault({});
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"old. one two three");
}

TEST_F(SavingFiles, AGuestsLogIsNoReasonToClose) {
  Make("job.qvx", u"old");
  Lease document = Open("job.qvx");
  {
    SessionStub session(*document);
    session.host = false;
    Type(*document, u" and new");
    FillDisk(".qvx");
    prompts.Answer(str::kRetrySaving, Answer::kNo);
    EXPECT_FALSE(registry.transcripts.Close(document)) << "it holds no paragraphs";
    ASSERT_NE(document, nullptr);
  }
  SetFileFault({});
  EXPECT_TRUE(registry.transcripts.Close(document));
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"old and new");
}

TEST_F(SavingFiles, SavesWhenTheUserHasAskedFor) {
  user.settings.edit.autobackup = 10;
  Lease document = Open("job.qvx");
  const auto saves = [&] { return document->GetInfoInt(DocInfoKey::kSaveId); };
  const auto log = ChangeLog::PathFor(folder / "job.qvx");
  const auto check = [&](bool force) {
    CheckAutoSave(*document, force);
    document->Get<Saving>().Wait();
  };
  const int begun = saves();
  Type(*document, u"a");
  clock.Advance(std::chrono::seconds(5));
  check(false);
  EXPECT_FALSE(fs::exists(log)) << "not before five seconds have passed";
  check(true);
  EXPECT_TRUE(fs::exists(log));
  clock.Advance(std::chrono::minutes(10));
  check(false);
  const int last = saves();
  EXPECT_GT(last, begun);
  EXPECT_FALSE(fs::exists(log));
  EXPECT_TRUE(fs::exists(UserFolder("BACKUP") / "job.bk0"));
  clock.Advance(std::chrono::minutes(11));
  check(false);
  EXPECT_EQ(saves(), last) << "nothing has changed";
  user.settings.edit.autobackup = 0;
  Type(*document, u"b");
  clock.Advance(std::chrono::hours(3));
  check(false);
  EXPECT_EQ(saves(), last);
  EXPECT_TRUE(fs::exists(log));
}

/// Whoever copies or mails the file with another program gets nothing of the log.
TEST_F(SavingFiles, TheFileIsCurrentWhenOthersMayReadIt) {
  bool is_elsewhere = false;
  registry.hooks.user_is_elsewhere = [&] { return is_elsewhere; };
  Lease document = Open("job.qvx");
  const auto is_current = [&](std::chrono::seconds later) {
    clock.Advance(later);
    CheckAutoSave(*document);
    document->Get<Saving>().Wait();
    return !document->Get<Saving>().IsUnsaved();
  };
  const auto type_and_wait = [&](std::chrono::seconds later) {
    Type(*document, u"a");
    is_current(std::chrono::seconds(0));
    return is_current(later);
  };
  constexpr std::chrono::seconds kSecond(1);
  EXPECT_FALSE(type_and_wait(59 * kSecond));
  EXPECT_FALSE(type_and_wait(59 * kSecond)) << "the text hasn't rested";
  EXPECT_TRUE(is_current(kSecond));
  type_and_wait(kSecond);
  is_elsewhere = true;
  EXPECT_TRUE(is_current(kSecond)) << "at once";
  EXPECT_FALSE(type_and_wait(4 * kSecond));
  EXPECT_TRUE(is_current(kSecond)) << "after a short rest";
  int seconds = 0;
  while (seconds < 99 && !type_and_wait(kSecond)) ++seconds;
  EXPECT_EQ(seconds, 59) << "while people go on speaking";

  EXPECT_FALSE(fs::exists(UserFolder("BACKUP") / "job.bk0"));
  const auto written = fs::last_write_time(folder / "job.qvx");
  is_current(std::chrono::minutes(10));
  std::string copy;
  ASSERT_TRUE(ReadWholeFile(UserFolder("BACKUP") / "job.bk0", copy));
  EXPECT_EQ(copy, folder.Read("job.qvx"));
  EXPECT_EQ(fs::last_write_time(folder / "job.qvx"), written) << "exported texts stay current";

  FillDisk("/job.qvx");
  EXPECT_FALSE(type_and_wait(5 * kSecond));
  EXPECT_THAT(prompts.Asked(), IsEmpty());
}

}  // namespace
}  // namespace quorvex
