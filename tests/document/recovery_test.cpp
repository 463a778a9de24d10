// What is recovered after a crash or from a damaged file, and what the user is told about it.

#include <random>

#include "core/files/files.h"
#include "core/text/strings.h"
#include "document/editing/split_join.h"
#include "document/files/backup_copies.h"
#include "document/files/change_log.h"
#include "document/files/logged_work.h"
#include "document/files/transcript_file.h"
#include "document/transcript_fixture.h"
#include "document/xml/stored_text.h"
#include "string_ids/core.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class Recovering : public TranscriptFiles {
 protected:
  void MakeWithBackup(std::string_view name, std::u16string_view text) {
    clock.Advance(std::chrono::hours(1));
    fs::create_directories((folder / name).parent_path());
    Lease document = Open(name);
    Type(*document, text);
    BackUp(*document);
    ASSERT_TRUE(registry.transcripts.Close(document));
  }
  void Zero(std::string_view name) { folder.Write(name, std::string(500, '\0')); }
  void TypeAndCrash(std::string_view name, std::u16string_view text) {
    Lease document = Open(name);
    Type(*document, text);
    LogChanges(*document);
    Crash(document);
  }
  std::string LastText() const { return prompts.questions().back().text; }
  fs::path LogOf(std::string_view name) const { return ChangeLog::PathFor(folder / name); }
};

TEST_F(Recovering, AnotherJobsBackupIsNeverPassedOffAsThisOnes) {
  MakeWithBackup("a/Smith.qvx", u"the other case");
  Zero("b/Smith.qvx");
  prompts.Answer(0, Answer::kYes);
  EXPECT_EQ(Open("b/Smith.qvx"), nullptr);
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kNotOurFile));

  fs::remove(folder / "a/Smith.qvx");  // the job may have been moved from there to here
  prompts.Answer(0, Answer::kNo);
  EXPECT_EQ(Open("b/Smith.qvx"), nullptr);
  EXPECT_THAT(LastText(), HasSubstr("a/Smith.qvx. It may hold ANOTHER job"));

  clock.Advance(std::chrono::hours(1));
  Make("a/Smith.qvx", u"a new case at the old place");
  fs::remove(UserFolder("BACKUP") / "Smith.bkb0");  // the backup of this job itself
  Zero("a/Smith.qvx");
  EXPECT_EQ(Open("a/Smith.qvx"), nullptr);
  EXPECT_THAT(LastText(), HasSubstr("ANOTHER job"));
}

TEST_F(Recovering, BackupsFollowAJobToItsName) {
  user.settings.translation.auto_rename = true;
  prompts.Enter(6009, {"Jones"});
  MakeWithBackup("RT1.qvx", u"said");
  Lease document = Open("RT1.qvx");
  ASSERT_TRUE(CloseWindow(document));
  Zero("Jones.qvx");
  prompts.Answer(0, Answer::kYes);
  document = Open("Jones.qvx");
  ASSERT_NE(document, nullptr);
  EXPECT_EQ(TextOf(*document), u"said");
  EXPECT_THAT(LastText(), Not(HasSubstr("ANOTHER job")));
}

TEST_F(Recovering, WorkThatAnOlderBackupCannotTakeIsRescued) {
  MakeWithBackup("job.qvx", u"backed up");
  Make("job.qvx", u", saved");
  fs::remove(UserFolder("BACKUP") / "job.bk0");
  TypeAndCrash("job.qvx", u", logged");
  Zero("job.qvx");
  prompts.Answer(0, Answer::kYes);
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"backed up");
  EXPECT_THAT(prompts.Asked(), ElementsAre(0, str::kLoggedWorkRescued));
  EXPECT_EQ(TextOf(*Open("job (recovered 1).qvx")), u"backed up, saved, logged");
}

/// The scopist has saved her copy as often as the reporter, whose program has crashed since.
TEST_F(Recovering, ACopyThatComesBackTakesNoLoggedWorkOfTheOther) {
  folder.Write("hers/mail.txt", "");
  fs::copy_file(Make("job.qvx", u"Said"), folder / "hers/job.qvx");
  Make("hers/job.qvx", u", corrected");
  Make("job.qvx", u", saved");
  TypeAndCrash("job.qvx", u", logged");
  fs::copy_file(folder / "hers/job.qvx", folder / "job.qvx", fs::copy_options::overwrite_existing);
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"Said, corrected");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kLoggedWorkRescued));
}

TEST_F(Recovering, AVersionThatIsReplacedIsKeptWithItsLoggedWork) {
  Make("job.qvx", u"saved");
  TypeAndCrash("job.qvx", u" and typed");
  const fs::path backups = UserFolder("BACKUP");
  EXPECT_TRUE(KeepPresentVersion(backups, folder / "job.qvx"));
  const auto newest = BackupCopies(backups, folder / "job.qvx", {}).Find().front();
  fs::copy_file(newest.file, folder / "kept.qvx");
  EXPECT_EQ(TextOf(*Open("kept.qvx")), u"saved and typed");
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"saved and typed");
}

TEST_F(Recovering, AMovedJobFindsItsLogAndACopyLeavesIt) {
  Make("RT1.qvx", u"saved");
  TypeAndCrash("RT1.qvx", u" and logged");
  fs::copy_file(folder / "RT1.qvx", folder / "copy.qvx");
  EXPECT_EQ(TextOf(*Open("copy.qvx")), u"saved");

  fs::rename(folder / "RT1.qvx", folder / "Smith.qvx");
  clock.Advance(std::chrono::hours(1));
  TypeAndCrash("RT1.qvx", u"the next job");
  TranscriptData only_read;
  std::string file;
  ASSERT_TRUE(ReadWholeFile(folder / "Smith.qvx", file) && ReadTranscript(file, only_read));
  ReadLoggedWork(folder / "Smith.qvx", only_read);
  EXPECT_EQ(only_read.paragraphs.front().content.text, u"saved and logged");
  EXPECT_THAT(prompts.Asked(), IsEmpty());
  prompts.Answer(str::kPutLoggedWorkBack, Answer::kYes);
  EXPECT_EQ(TextOf(*Open("Smith.qvx")), u"saved and logged");
  EXPECT_EQ(TextOf(*Open("RT1.qvx")), u"the next job");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kPutLoggedWorkBack));
}

/// A service keeps the folders of several computers alike, which have other paths.
TEST_F(Recovering, AnotherComputersLogIsReadAndStays) {
  for (const std::string home : {"", "stick/"}) {  // the stick is back in the first computer
    SCOPED_TRACE(home);
    const auto job_at = [&](const char* computer) { return home + computer + "/job.qvx"; };
    const auto sit_at = [&](const char* computer) {
      fs::create_directories(folder / (home + computer));
      user.SetNamedFolder("LOG", folder / (home + computer));
    };
    const auto carry = [&](const char* from, const char* to) {
      fs::copy(folder / (home + from), folder / (home + to),
               fs::copy_options::overwrite_existing | fs::copy_options::recursive);
    };
    sit_at("laptop");
    Make(job_at("laptop"), u"saved");
    clock.Advance(std::chrono::hours(1));
    TypeAndCrash(job_at("laptop"), u" and typed");
    const std::string name = LogOf(job_at("laptop")).filename();
    carry("laptop", "desk");
    const std::string written_there = home + "desk/" + name;
    const std::string log = folder.Read(written_there);
    if (home.empty()) fs::rename(folder / "laptop", folder / "away");

    sit_at("desk");
    TypeAndCrash(job_at("desk"), u" and mended");
    EXPECT_EQ(folder.Read(written_there), log) << "somebody may still be writing";
    sit_at("office");
    carry("desk", "office");
    const fs::path earlier = folder / (home + "office") / name;
    fs::last_write_time(earlier, fs::last_write_time(earlier) - std::chrono::hours(1));
    fs::create_directories(folder / (home + "another"));
    TypeAndCrash(job_at("another"), u"of the same name");
    EXPECT_EQ(TextOf(*Open(job_at("office"))), u"saved and typed and mended") << "the latest";
    sit_at("desk");
    Make(job_at("desk"), u" and closed");
    EXPECT_EQ(TextOf(*Open(job_at("desk"))), u"saved and typed and mended and closed");
    EXPECT_EQ(folder.Read(written_there), log);
    EXPECT_THAT(prompts.Asked(), IsEmpty());
  }
}

TEST_F(Recovering, WhatWasTypedUnderAnotherUserComesBack) {
  fs::create_directory(folder / "Beth");
  fs::create_directory(folder / "Dora");
  Make("job.qvx", u"saved");
  user.SetNamedFolder("LOG", folder / "Beth");
  TypeAndCrash("job.qvx", u" and typed");
  user.SetNamedFolder("LOG", folder / "Dora");
  ChangeLog::SetOtherFolders({folder / "Beth"});
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"saved and typed");
  ChangeLog::SetOtherFolders({});
}

TEST_F(Recovering, ADamagedRecordEndsTheReplay) {
  constexpr struct {
    const char* name;
    int byte;
  } kDamages[] = {{"size", 1}, {"text", 40}};
  for (const auto& damage : kDamages) {
    SCOPED_TRACE(damage.name);
    const std::string job = damage.name + std::string(".qvx");
    Lease document = Open(job);
    Type(*document, u"first second");
    LogChanges(*document);
    const auto sound = fs::file_size(LogOf(job));
    {
      CDocHandle at(*document, document->GetFirstParagraph(), 6);
      SplitParagraph(at);
    }
    LogChanges(*document);
    Type(*document, u" third");
    LogChanges(*document);
    Crash(document);
    std::string log;
    ASSERT_TRUE(ReadWholeFile(LogOf(job), log));
    log[sound + damage.byte] ^= 0x55;
    ASSERT_TRUE(ReplaceFile(LogOf(job), log));

    prompts.Forget();
    TypeAndCrash(job, u" anew");
    EXPECT_EQ(TextOf(*Open(job)), u"first second anew");
    EXPECT_THAT(prompts.Asked(), ElementsAre(str::kLoggedWorkRescued));
    EXPECT_EQ(TextOf(*Open(damage.name + std::string(" (recovered 1).qvx"))), u"second third");
  }
}

TEST_F(Recovering, TheLogOfAnEndlessParagraphGrowsEvenly) {
  Lease document = Open("job.qvx");
  const auto write = [&](int strokes) {
    for (int i = 0; i < strokes; ++i) {
      Type(*document, EncodeCode(kStrokesCode, 0) + IntToWideText(i * 7919) + u" ");
      document->GetFirstParagraph().AppendUnit({});
      LogChanges(*document);
    }
    return fs::file_size(LogOf("job.qvx"));
  };
  const auto first_half = write(100);
  EXPECT_LT(write(100), first_half * 21 / 10);
  const auto paragraphs = document->GetParagraphs();
  Crash(document);
  fs::resize_file(folder / "job.qvx", 0);
  prompts.Answer(0, Answer::kYes);
  EXPECT_TRUE(Open("job.qvx")->GetParagraphs() == paragraphs) << "from the log alone";
}

/// Typing and deleting leave codes in the text that aren't saved in files, and a long paragraph is
/// logged in several pieces.
TEST_F(Recovering, TextMarkerAndCursorComeBackWhereTheyWere) {
  std::mt19937 random(11);
  const auto text_behind = [](const CDocHandle& at) {
    return at.GetParagraph().GetPlainText(at.GetCharIndex());
  };
  Make("job.qvx", u"");
  for (int round = 0; round < 20; ++round) {
    SCOPED_TRACE(round);
    Lease document = Open("job.qvx");
    Type(*document, u"so it went on and on, and then it went on \U0001F600 for a while longer. ");
    auto cursor = std::make_unique<CDocHandle>(*document);
    document->SetCursor(cursor.get());
    const auto move_somewhere = [&] {
      cursor->MoveToDocumentStart();
      cursor->MoveChars(random() % cursor->GetParagraphLength());
    };
    move_somewhere();
    document->EditMarkers() = {{"here", StayingPosition(*cursor)}};
    for (int edit = 0; edit < 12; ++edit) {
      move_somewhere();
      const int kind = random() % 5;
      if (kind < 2) InsertTypedText(*cursor, kind == 0 ? u"x" : u"\U0001F601", kTypedText);
      if (kind == 2) DeleteChars(*cursor, 2);
      if (kind == 3) InsertTypeCode(*cursor, kPlainText);
      if (kind == 4) InsertStrokeCountCode(*cursor, 1 + random() % 20);
      if (random() % 2 == 0) LogChanges(*document);
    }
    const std::u16string text = xml::StoredText(TextOf(*document));
    const std::u16string marked = text_behind(document->markers()[0].position);
    const std::u16string edited = text_behind(*cursor);
    const bool is_saved = round % 3 == 0;
    is_saved ? BackUp(*document) : LogChanges(*document);
    cursor.reset();
    Crash(document);

    document = Open("job.qvx");
    ASSERT_EQ(TextOf(*document), text);
    ASSERT_EQ(text_behind(document->markers()[0].position), marked);
    ASSERT_TRUE(!is_saved || text_behind(document->edit_position()) == edited);
    Crash(document);
  }
}

}  // namespace
}  // namespace quorvex
