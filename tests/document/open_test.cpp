#include <fstream>
#include <thread>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "document/files/backup_copies.h"
#include "document/files/case_files.h"
#include "document/files/change_log.h"
#include "document/files/close_transcript.h"
#include "document/files/earlier_jobs.h"
#include "document/files/job_files.h"
#include "document/files/named_recordings.h"
#include "document/files/notes_owner.h"
#include "document/files/texts_elsewhere.h"
#include "document/files/transcript_file.h"
#include "document/job/edit_time.h"
#include "document/job/job_dictionaries.h"
#include "document/job/live_job.h"
#include "document/job/pending_globals.h"
#include "document/job/statistics.h"
#include "document/transcript_fixture.h"
#include "string_ids/core.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Opening : public TranscriptFiles {
 protected:
  /// Damages a transcript by cutting off its second half.
  void Damage(const fs::path& file) { fs::resize_file(file, fs::file_size(file) / 2); }
  std::string LastText() const { return prompts.questions().back().text; }
  /// The recording that a copy names for what was said before it was copied.
  fs::path EarlierSoundOf(const fs::path& text) {
    Lease document = registry.transcripts.Open(text);
    const std::u16string name = document->GetUserData(u"WAVBEFORE");
    EXPECT_TRUE(registry.transcripts.Close(document));
    return StoredPath(WStringToStdString(name));
  }
};

TEST_F(Opening, ANewTranscriptIsTheUsersOwn) {
  user.settings.general.user_name = "Ann";
  user.settings.document.default_pgh = kAnswerFormat;
  user.List(SettingsList::kSpellAux) = {"!THERE", "COMMON", "!THEIR"};
  Lease document = Open("new.qvx");
  EXPECT_EQ(document->GetUserData(u"WATCH"), u"THERE,THEIR");
  EXPECT_EQ(document->GetFirstParagraph().GetFormat(), kAnswerFormat);
  EXPECT_EQ(document->header().dictionaries[0].name, "new");
  EXPECT_EQ(Open("new.qvx"), document) << "one document for a file";
  ASSERT_TRUE(registry.transcripts.Close(document));

  user.settings.general.user_name = "Bob";
  user.settings.edit.edit_station = true;
  user.settings.document.pgh_formats.clear();
  document = Open("new.qvx");
  EXPECT_EQ(document->GetInfoString(DocInfoKey::kUser), u"Ann");
  EXPECT_EQ(document->GetInfoString(DocInfoKey::kEditor), u"Bob");
  EXPECT_EQ(document->GetInfoString(DocInfoKey::kState), u"scope");
  EXPECT_EQ(document->header().formats.size(), std::size_t{kStandardFormatCount});
  EXPECT_THAT(prompts.Asked(), IsEmpty());
}

TEST_F(Opening, WhatIsNoTranscriptStaysAsItIs) {
  std::string good;
  ASSERT_TRUE(ReadWholeFile(Make("good.qvx", u"text"), good));
  const std::string signature(kTranscriptSignature);
  const std::string older(kOlderTranscriptSignature);
  const struct {
    std::string name;
    std::string content;
    int alert;
  } cases[] = {
      {"letter.txt", "Dear Sir or Madam", str::kNotOurFile},
      {"letter.qvx", "Dear Sir or Madam", str::kNotOurFile},
      {"cut.qvx", good.substr(0, good.size() - 30), 0},
      {"bare.qvx", signature, 0},
      {"foreign.qvx", signature + CompressBlock("<Other/>"), 0},
      {"hostile.qvx",
       signature + CompressBlock("<!DOCTYPE QuorvexDoc SYSTEM \"/etc/passwd\"><QuorvexDoc/>"), 0},
      {"empty.qvx", signature + CompressBlock(""), 0},
      {"old.qvx", older, str::kNotOurFile},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    prompts.Forget();
    folder.Write(c.name, c.content);
    EXPECT_EQ(Open(c.name), nullptr);
    EXPECT_THAT(prompts.Asked(), ElementsAre(c.alert));
    const auto& told = prompts.questions().back();
    EXPECT_THAT(told.text + told.extra, HasSubstr(c.name)) << "several may be opened";
    EXPECT_EQ(folder.Read(c.name), c.content);
  }
}

TEST_F(Opening, OffersTheBackupOfADamagedFile) {
  Lease document = Open("job.qvx");
  Type(*document, u"safe");
  WriteFile(*document, true, true);
  document->Get<Saving>().Wait();
  ASSERT_TRUE(registry.transcripts.Close(document));
  const fs::path job = folder / "job.qvx";
  for (const bool empty : {false, true}) {
    SCOPED_TRACE(empty);
    if (empty) {
      fs::resize_file(job, 0);
    } else {
      Damage(job);
    }
    const std::string damaged = folder.Read("job.qvx");
    prompts.Answer(0, Answer::kClosed);
    EXPECT_EQ(Open("job.qvx"), nullptr);
    EXPECT_EQ(folder.Read("job.qvx"), damaged);
    EXPECT_THAT(LastText(), HasSubstr("backup copy"));

    prompts.Answer(0, Answer::kYes);
    document = Open("job.qvx");
    ASSERT_NE(document, nullptr);
    EXPECT_EQ(TextOf(*document), u"safe");
    ASSERT_TRUE(registry.transcripts.Close(document));
    EXPECT_EQ(TextOf(*Open("job.qvx")), u"safe");
    Crash(document);
    if (!empty) {
      EXPECT_EQ(folder.Read("job (damaged 1).qvx"), damaged);
    }
  }
}

TEST_F(Opening, OffersWhatTheLogHoldsOfAFileThatIsEmptyOrGone) {
  for (const std::string name : {"empty.qvx", "gone.qvx"}) {
    clock.Advance(std::chrono::hours(1));
    const fs::path job = Make(name, u"");
    Lease document = Open(name);
    Type(*document, u"all that is left");
    LogChanges(*document);
    Crash(document);
    name == "gone.qvx" ? void(fs::remove(job)) : fs::resize_file(job, 0);
    prompts.Answer(0, Answer::kYes);
    EXPECT_EQ(TextOf(*Open(name)), u"all that is left");
  }
}

TEST_F(Opening, AReadOnlyTranscriptIsNeverWritten) {
  const fs::path job = Make("job.qvx", u"fixed");
  fs::permissions(job, fs::perms::owner_read);
  const std::string before = folder.Read("job.qvx");
  Lease document = Open("job.qvx");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kReadOnlyFile, str::kReadOnlyNotSaved));
  Type(*document, u" not");
  LogChanges(*document);
  prompts.Answer(str::kSaveChangesElsewhere, Answer::kNo);
  EXPECT_TRUE(registry.transcripts.Close(document));
  EXPECT_THAT(prompts.Asked(),
              ElementsAre(str::kReadOnlyFile, str::kReadOnlyNotSaved, str::kSaveChangesElsewhere));
  EXPECT_EQ(folder.Read("job.qvx"), before);
  EXPECT_FALSE(fs::exists(ChangeLog::PathFor(job)));
}

TEST_F(Opening, TakesAJobOutOfTheTemporaryFolder) {
  const fs::path job = Make("mail.qvx", u"attached");
  std::string name = (fs::temp_directory_path() / "quorvex-test-XXXXXX").native();
  const fs::path temporary = mkdtemp(name.data());
  fs::rename(job, temporary / "mail.qvx");
  prompts.Answer(str::kCopyFromTemporaryFolder, Answer::kYes);
  const Lease document = registry.transcripts.Open(temporary / "mail.qvx");
  EXPECT_EQ(document->GetPath(), UserFolder("JOB") / "mail.qvx");
  EXPECT_EQ(TextOf(*document), u"attached");
  fs::remove_all(temporary);
}

// Closing -----------------------------------------------------------------------------------------

struct Translation : TranslationSink {
  explicit Translation(CEngDoc& document) : document(document) { document.SetTranslation(this); }
  bool IsRunning() const override { return true; }
  bool HasStopped() const override { return stopped; }
  void Finish() override { document.SetTranslation(nullptr); }
  bool IsSendingOutput() const override { return false; }
  const CDocHandle* GetWritingPosition() const override { return nullptr; }
  void ResendParagraph(const CDocHandle&) override {}

  CEngDoc& document;
  bool stopped = false;
};

struct Replacements : GlobalTask {
  bool Step() override { return --left > 0; }
  int GetLine() const override { return 0; }
  int left = 3;
};

class Closing : public TranscriptFiles {};

TEST_F(Closing, WaitsForWhatStillRuns) {
  Lease document = Open("job.qvx");
  document->Get<PendingGlobals>().task = std::make_unique<Replacements>();
  EXPECT_FALSE(registry.transcripts.Close(document)) << "they have just been made";
  EXPECT_FALSE(HasGlobalTask(*document));

  Translation translation(*document);
  prompts.Answer(str::kStopTranslation, {Answer::kNo, Answer::kYes});
  EXPECT_FALSE(registry.transcripts.Close(document));
  EXPECT_NE(document->translation(), nullptr);
  ResetStatistics(*document, false);
  Lease window = document;
  EXPECT_TRUE(registry.transcripts.Close(window)) << "somebody else still needs the document";
  EXPECT_NE(document->translation(), nullptr);
  EXPECT_TRUE(registry.transcripts.Close(document));
  EXPECT_THAT(registry.transcripts.all(), IsEmpty());
}

TEST_F(Closing, ATranslationThatNobodyEditsIsCountedAndBilled) {
  Lease document = Open("job.qvx");
  Type(*document, u"Good morning.");
  Translation translation(*document);
  ASSERT_TRUE(document->Get<Saving>().Finish(false));
  DetachRealtime(*document);
  EXPECT_TRUE(registry.transcripts.Close(document));
  document = Open("job.qvx");
  EXPECT_EQ(document->GetInfoInt(DocInfoKey::kWords), 2);
  EXPECT_EQ(document->GetInfoInt(DocInfoKey::kFolios), 1);
}

TEST_F(Closing, ForgottenDocumentsAreSaved) {
  Lease document = Open("job.qvx");
  Type(*document, u"kept");
  document.reset();
  registry.transcripts.CloseForgotten();
  EXPECT_THAT(registry.transcripts.all(), IsEmpty());
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"kept");
}

TEST_F(Closing, LeavesTheDocumentToWhoComesMeanwhile) {
  Lease document = Open("job.qvx");
  Lease other;
  registry.hooks.stop_playback = [&](const fs::path& path) {
    other = registry.transcripts.FindOpen(path);
  };
  EXPECT_TRUE(registry.transcripts.Close(document));
  registry.hooks.stop_playback = {};
  EXPECT_THAT(registry.transcripts.all(), ElementsAre(other));
  Type(*other, u"kept");
  EXPECT_TRUE(registry.transcripts.Close(other));
  EXPECT_EQ(TextOf(*Open("job.qvx")), u"kept");
}

TEST_F(Closing, ANewNameLosesNeitherTextNorDictionary) {
  user.settings.translation.auto_rename = true;
  Lease document = Open("RT5.qvx");
  Type(*document, u"said");
  folder.Write("RT5.dix", "");
  folder.Write("Jones.qvx", "");
  BusyUser busy(5034, [&] {
    Type(*document, u" and sent by a peer");
    OpenJobDictionary(*document, 0, 0);  // somebody looks a word up
  });
  busy.Enter(6009, {"Jones", "Smith"});
  ASSERT_TRUE(CloseWindow(document));
  EXPECT_TRUE(busy.has_worked());
  folder.Write("RT5.dix", "");  // of the next job
  document = Open("Smith.qvx");
  EXPECT_EQ(TextOf(*document), u"said and sent by a peer");
  EXPECT_EQ(GetJobDictionaryPath(*document, 0, 0), folder / "Smith.dix");
}

TEST_F(Closing, GivesARealtimeJobItsName) {
  user.settings.translation.auto_rename = true;
  user.settings.general.last_job = PathText(folder / "RT5.qvx");
  KeepLiveJob(folder / "RT5.qvx");
  Lease document = Open("RT5.qvx");
  Type(*document, u"said");
  for (const char* name : {"RT5.not", "RT5.DIX", "RT5_2.wav", "RT5x.txt", "Jones.wav"}) {
    folder.Write(name, name);
  }
  user.SetNamedFolder("JOB", folder.path());
  user.SetNamedFolder("WAV", folder / "audio");
  user.SetNamedFolder("NOT", folder / "notes");
  folder.Write("audio/RT5.wav", "recorded");
  folder.Write("notes/RT5.not", "strokes");
  ASSERT_TRUE(registry.transcripts.Close(document)) << "only read, it keeps its name";
  document = Open("RT5.qvx");
  prompts.Enter(6009, {"../Smith", "Jones", "Smith"});
  ASSERT_TRUE(CloseWindow(document));
  EXPECT_THAT(prompts.Asked(),
              ElementsAre(str::kEnterFileName, str::kInvalidCharacters, str::kEnterFileName,
                          str::kNameIsUsed, str::kEnterFileName));
  EXPECT_EQ(folder.Read("Smith.not"), "RT5.not");
  EXPECT_EQ(folder.Read("Smith.DIX"), "RT5.DIX");
  EXPECT_EQ(folder.Read("Smith_2.wav"), "RT5_2.wav");
  EXPECT_EQ(folder.Read("audio/Smith.wav") + folder.Read("notes/Smith.not"), "recordedstrokes");
  EXPECT_EQ(folder.Read("RT5x.txt"), "RT5x.txt");
  EXPECT_EQ(folder.Read("Jones.wav"), "Jones.wav");
  EXPECT_EQ(user.settings.general.last_job, PathText(folder / "Smith.qvx"));
  EXPECT_EQ(FindLiveJob(), folder / "Smith.qvx");
  EXPECT_EQ(TextOf(*Open("Smith.qvx")), u"said");

  for (const char* name : {"RTX1.qvx", "rt5.qvx", "RT.qvx"}) {
    prompts.Forget();
    document = Open(name);
    EXPECT_TRUE(CloseWindow(document));
    EXPECT_THAT(prompts.Asked(), IsEmpty()) << name;
  }
}

TEST_F(Opening, CasesWithOneJobNameShareNoFiles) {
  user.SetNamedFolder("JOB", folder / "jobs");
  user.SetNamedFolder("NOT", folder / "notes");
  user.SetNamedFolder("WAVREC", folder / "sound");
  for (const char* const name :
       {"jobs/day.not", "notes/day.not", "case/day.not", "jobs/a/old.qvx", "notes/old.not",
        "jobs/b/back.not", "jobs/Lee.qvx", "jobs/day.dix", "jobs/b/day.dix"}) {
    folder.Write(name, "");
  }
  const std::pair<const char*, const char*> cases[] = {
      {"jobs/day", "notes/day"},     {"jobs/a/day", "notes/a/day"}, {"jobs/a/new", "notes/a/new"},
      {"jobs/a/Lee", "notes/a/Lee"}, {"jobs/a/old", "notes/a/old"}, {"jobs/b/back", "jobs/b/back"},
      {"case/day", "case/day"},      {"case/new", "notes/new"},     {"case/Lee", "case/Lee"},
  };
  for (const auto& [text, notes] : cases) {
    EXPECT_EQ(GetNotesOfJob(folder / (std::string(text) + ".qvx")),
              folder / (std::string(notes) + ".not"))
        << text;
  }
  folder.Write("notes/a/day.not", "");
  EXPECT_EQ(FindPlaceForNotes(folder / "jobs/a/day.qvx"), folder / "notes/a/day.not");
  folder.Write("notes/new.not", "");
  EXPECT_EQ(FindPlaceForNotes(folder / "case/new.qvx"), folder / "case/new.not");
  fs::remove(folder / "notes/new.not");
  EXPECT_THAT(FindDistantFiles(folder / "jobs/a/day.qvx"), ElementsAre(folder / "notes/a/day.not"));
  EXPECT_THAT(FindDistantFiles(folder / "jobs/b/back.qvx"), IsEmpty());
  EXPECT_EQ(FindPlaceForText(folder / "notes/a/day.not"), folder / "jobs/a/day.qvx");
  EXPECT_EQ(FindPlaceForText(folder / "jobs/b/back.not"), folder / "jobs/b/back.qvx");
  EXPECT_EQ(FindPlaceForText(folder / "stick/day.not"), folder / "jobs/day.qvx");

  EXPECT_EQ(FindDictionaryFile(folder / "jobs/a/day.qvx", 0, "a/day"), "");
  EXPECT_EQ(FindDictionaryFile(folder / "jobs/b/day.qvx", 0, "a/day"), folder / "jobs/b/day.dix");
  user.SetNamedFolder("NOT", folder / "jobs");
  EXPECT_EQ(GetNotesOfJob(folder / "jobs/a/new.qvx"), folder / "jobs/a/new.not");
  fs::create_symlink(folder / "jobs", folder / "link");
  user.SetNamedFolder("JOB", folder / "link");
  EXPECT_EQ(GetFolderFor(folder / "jobs/a/new.qvx", "WAVREC"), folder / "sound/a");
}

TEST_F(Opening, AJobKeepsItsFilesWhenTheFolderOfItsCaseIsRenamed) {
  user.SetNamedFolder("JOB", folder / "jobs");
  user.SetNamedFolder("NOT", folder / "notes");
  user.SetNamedFolder("DIXJOB", folder / "words");
  folder.Write("jobs/Lee/day.txt", "");
  Make("jobs/Lee/day.qvx", u"text");
  user.SetNamedFolder("WAVREC", folder / "sound");
  folder.Write("sound/Lee/day_2.wav", "the judge");
  for (const char* const name :
       {"notes/Lee/day.not", "words/Lee/day.dix", "notes/day.not", "sound/Lee/day.wav"}) {
    folder.Write(name, "");
  }
  fs::copy(folder / "jobs/Lee", folder / "jobs/copy");
  const Lease copy = Open("jobs/copy/day.qvx");
  EXPECT_TRUE(PathExists(folder / "notes/Lee/day.not"));
  EXPECT_EQ(GetJobDictionaryPath(*copy, 0, 0), folder / "words/copy/day.dix") << "its own words";
  EXPECT_EQ(copy->header().dictionaries.front().name, "copy/day");
  EXPECT_THAT(FindFiles(folder / "sound/copy", "*"), IsEmpty()) << "it records into its own";
  EXPECT_EQ(EarlierSoundOf(copy->GetPath()), folder / "sound/Lee/day.wav")
      << "what both have heard";
  fs::rename(folder / "jobs/Lee", folder / "jobs/Lee closed");
  const Lease document = Open("jobs/Lee closed/day.qvx");
  EXPECT_EQ(GetNotesOfJob(document->GetPath()), folder / "notes/Lee closed/day.not");
  EXPECT_TRUE(PathExists(folder / "notes/Lee closed/day.not"));
  EXPECT_EQ(GetJobDictionaryPath(*document, 0, 0), folder / "words/Lee closed/day.dix");
  EXPECT_EQ(document->header().dictionaries.size(), 1u);
}

TEST_F(Opening, TheWordsOfADayOnWhichTheDiskWasAwayCountWithTheOthers) {
  user.SetNamedFolder("JOB", folder / "jobs");
  user.SetNamedFolder("DIXJOB", folder / "words");
  folder.Write("words/Lee/day.dix", "");
  folder.Write("jobs/Lee/day.dix", "");
  for (int i = 0; i < 2; ++i) {
    Lease document = Open("jobs/Lee/day.qvx");
    ASSERT_EQ(document->header().dictionaries.size(), 2u);
    EXPECT_EQ(GetJobDictionaryPath(*document, 0, 0), folder / "jobs/Lee/day.dix");
    EXPECT_EQ(GetJobDictionaryPath(*document, 1, 0), folder / "words/Lee/day.dix");
    ASSERT_TRUE(registry.transcripts.Close(document));
  }
}

TEST_F(Opening, ACopiedTextHasItsOwnExhibits) {
  user.SetNamedFolder("JOB", folder / "jobs");
  for (const char* const name : {"jobs/Smith/day.qvx", "jobs/Smith/1.pdf", "jobs/Smith/maps/2.pdf",
                                 "jobs/Smith/3.pdf", "jobs/Lee/day.qvx", "jobs/Lee/1.pdf",
                                 "jobs/Lee/maps/2.pdf", "seals/seal.png", "jobs/Lee/seal.png"}) {
    folder.Write(name, "");
  }
  const std::pair<std::string, const char*> cases[] = {
      {"{JOB}Smith\\1.pdf", "jobs/Lee/1.pdf"},
      {"{JOB}Smith/maps/2.pdf", "jobs/Lee/maps/2.pdf"},
      {"{JOB}Smith/3.pdf", "jobs/Smith/3.pdf"},
      {"D:\\Jobs\\Smith\\maps\\2.pdf", "jobs/Lee/maps/2.pdf"},
      {PathText(folder / "seals/seal.png"), "seals/seal.png"},
      {"1.pdf", "jobs/Lee/1.pdf"},
  };
  for (const auto& [name, found] : cases) {
    EXPECT_EQ(FindNamedFile(folder / "jobs/Lee/day.qvx", name), folder / found) << name;
  }
}

/// Jobs by the hour in which they were written. Their strokes tell whose notes and sound a file
/// has.
class FilesOfJobs : public Opening {
 protected:
  FilesOfJobs() { KeepFilesIn("jobs"); }

  void KeepFilesIn(const char* name) {
    user.SetNamedFolder("JOB", folder / "jobs");
    for (const char* const type : {"NOT", "DIXJOB", "WAVREC"}) {
      user.SetNamedFolder(type, folder / name);
    }
  }
  static TimedStroke StrokeAt(std::uint8_t hour) {
    const StenoKeys keys = KeysAt(EncodeStenoText(kStandardLayout, "KAT"), 0);
    return {{0, kStandardLayout, keys}, {hour}, 0};
  }
  void WriteText(const fs::path& text, std::uint8_t hour) {
    clock.Advance(std::chrono::hours(1));
    Lease document = registry.transcripts.Open(text);
    Type(*document, u"text");
    CDocHandle(*document).GetParagraph().AppendUnit(ParagraphUnit(StrokeAt(hour)));
    ASSERT_TRUE(registry.transcripts.Close(document));
  }
  void WriteJob(const fs::path& text, std::uint8_t hour) {
    WriteText(text, hour);
    auto notes = registry.notes.Open(GetNotesOfJob(text));
    notes->AppendStroke(StrokeAt(hour));
    registry.notes.Close(notes);
    std::ofstream(FindFileOfJob(text, "WAVREC", ".wav")) << static_cast<int>(hour);
  }
  void Rename(const fs::path& from, const fs::path& to) {
    fs::create_directories(to.parent_path());
    fs::rename(from, to);
  }
  /// What its dictionary holds, here no more than an hour.
  std::string WordsOf(const fs::path& text) {
    Lease document = registry.transcripts.Open(text);
    std::string words;
    (void)ReadWholeFile(GetJobDictionaryPath(*document, 0, 0), words);
    EXPECT_TRUE(registry.transcripts.Close(document));
    return words;
  }
  /// Opens a transcript and tells in which hour its notes were written and its sound recorded.
  std::string FindHours(const fs::path& text) {
    Lease document = registry.transcripts.Open(text);
    EXPECT_TRUE(registry.transcripts.Close(document));
    std::string sound;
    if (!ReadWholeFile(FindFileOfJob(text, "WAVREC", ".wav"), sound)) sound = "none";
    if (!PathExists(GetNotesOfJob(text))) return "none " + sound;
    auto notes = registry.notes.Open(GetNotesOfJob(text));
    TimedStroke first;
    notes->ReadStroke(0, first);
    registry.notes.Close(notes);
    return std::to_string(first.time.hour) + ' ' + sound;
  }
};

/// A job was deleted, but not the sound that a copy of it still hears.
TEST_F(FilesOfJobs, AreNotRecordedInto) {
  KeepFilesIn("jobs");
  const fs::path text = folder / "jobs/day.qvx", sound = folder / "jobs/day.wav";
  fs::create_directory(folder / "jobs");
  folder.Write("jobs/day.wav", "just begun");
  EXPECT_EQ(PutFilesAside(text), "");
  fs::last_write_time(sound, fs::file_time_type::clock::now() - std::chrono::hours(2));
  EXPECT_EQ(PutFilesAside(text), folder / "jobs/Earlier jobs");
  EXPECT_FALSE(fs::exists(sound));
  EXPECT_EQ(FindAmongEarlierJobs(sound, CEngDoc()), folder / "jobs/Earlier jobs/day.wav");

  folder.Write("jobs/day.wav", "still heard");
  EXPECT_EQ(PutFilesAside(text), "");
  Lease copy = Open("jobs/copy.qvx");
  copy->SetUserData(kEarlierRecordings, StdStringToWString(PathText(sound)));
  ASSERT_TRUE(registry.transcripts.Close(copy));
  EXPECT_EQ(PutFilesAside(text), folder / "jobs/Earlier jobs 2");
  EXPECT_EQ(folder.Read("jobs/Earlier jobs/day.wav"), "just begun");
}

/// A volume outlives the job from which it was separated.
TEST_F(FilesOfJobs, StayWithAVolumeWhenAnotherJobGetsTheNameOfItsOwn) {
  const fs::path text = folder / "jobs/day.qvx", volume = folder / "jobs/witness.qvx";
  folder.Write("jobs/day.dix", "");
  WriteJob(text, 1);
  Lease document = registry.transcripts.Open(text);
  document->SetUserData(kOthersRecording, u"day.wav");
  ASSERT_TRUE(registry.transcripts.Close(document));
  fs::rename(text, volume);
  for (const auto& [words, notes] : {std::pair("jobs/day.dix", "jobs/day.not"),
                                     {"jobs/witness.dix", "jobs/Earlier jobs/day.not"}}) {
    document = registry.transcripts.Open(volume);
    EXPECT_EQ(GetJobDictionaryPath(*document, 0, 0), folder / words);
    EXPECT_EQ(FindNotes(*document), folder / notes);
    ASSERT_TRUE(registry.transcripts.Close(document));
    PutFilesAside(text);
    WriteJob(text, 2);
  }
}

/// Their job was deleted or renamed, and a new one gets its name.
TEST_F(FilesOfJobs, LeaveTheirWordsToVolumesWhenANewJobBegins) {
  const struct {
    std::u16string recording;
    const char* anothers;
    bool stay;
  } cases[] = {{u"day.wav", "", false},
               {u"day.wav", "day", true},  // another job has them besides its own
               {u"", "", true}};           // the user has chosen them
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.anothers << c.stay);
    fs::remove_all(folder / "jobs");
    fs::create_directory(folder / "jobs");
    folder.Write("jobs/day.dix", "1");
    Lease volume = Open("jobs/witness.qvx"), other = Open("jobs/other.qvx");
    volume->EditHeader().dictionaries = {{1, "day"}};
    volume->SetUserData(kOthersRecording, c.recording);
    other->EditHeader().dictionaries = {{1, "other"}, {1, c.anothers}};
    ASSERT_TRUE(registry.transcripts.Close(volume) && registry.transcripts.Close(other));
    Lease job = Open("jobs/day.qvx");
    ASSERT_TRUE(registry.transcripts.Close(job));
    EXPECT_EQ(PathExists(folder / "jobs/day.dix"), c.stay);
    EXPECT_EQ(WordsOf(folder / "jobs/witness.qvx"), "1");
    EXPECT_TRUE(fs::exists(folder / "jobs/witness.dix"));
  }
}

/// Its text was deleted or taken elsewhere where folders are shown.
TEST_F(FilesOfJobs, MakeRoomForANewJobOfTheirName) {
  const struct {
    const char* text;
    const char* moved;
    const char* files;
  } cases[] = {
      {"jobs/day.qvx", "sent/day.qvx", "jobs"},
      {"jobs/day.qvx", "sent/day.qvx", "apart"},
      {"jobs/Lee/day.qvx", "sent/day.qvx", "jobs"},
      {"jobs/Lee/1/day.qvx", "jobs/Lee closed/1/day.qvx", "apart"},
      {"stick/day.qvx", "stick/final.qvx", "jobs"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.text) + " in " + c.files);
    for (const char* const name : {"jobs", "sent", "apart", "stick"}) {
      fs::remove_all(folder / name);
      fs::create_directory(folder / name);
    }
    KeepFilesIn(c.files);
    const fs::path text = folder / c.text;
    fs::create_directories(text.parent_path());
    if (!IsJob(text)) {
      for (const char* const name : {"stick/day.not", "stick/day.wav"}) folder.Write(name, "");
    }
    WriteJob(text, 1);
    EXPECT_EQ(PutFilesAside(text), "") << "it's there";
    Rename(text, folder / c.moved);
    EXPECT_NE(PutFilesAside(text), "");
    EXPECT_EQ(PutFilesAside(text), "") << "nothing is left";
    WriteJob(text, 2);
    EXPECT_EQ(FindHours(folder / c.moved), "1 1");
    EXPECT_EQ(FindHours(text), "2 2");
  }
}

/// Cases lie in a folder that is shared with colleagues.
TEST_F(FilesOfJobs, AreNotThoseOfAColleaguesTextWithTheirName) {
  const fs::path own = folder / "cloud/Lee/day.qvx", colleagues = folder / "cloud/Kim/day.qvx";
  for (const fs::path& text : {own, colleagues}) fs::create_directories(text.parent_path());
  WriteJob(own, 1);
  WriteText(colleagues, 2);
  EXPECT_EQ(FindHours(colleagues), "none none");
  EXPECT_EQ(GetNotesOfJob(colleagues), folder / "cloud/Kim/day.not");
  EXPECT_EQ(FindHours(own), "1 1");
}

TEST_F(FilesOfJobs, StayWithTheTextWhenACopyIsOpenedFirst) {
  WriteJob(folder / "jobs/day.qvx", 1);
  fs::rename(folder / "jobs/day.qvx", folder / "jobs/final.qvx");
  fs::copy(folder / "jobs/final.qvx", folder / "jobs/copy.qvx");
  EXPECT_EQ(FindHours(folder / "jobs/copy.qvx"), "1 none") << "it records into a file of its own";
  EXPECT_EQ(EarlierSoundOf(folder / "jobs/copy.qvx"), folder / "jobs/day.wav");
  EXPECT_EQ(FindHours(folder / "jobs/final.qvx"), "1 1");
}

/// Volumes are moved up by one, a settled case is renamed and its name given to another.
TEST_F(FilesOfJobs, StayWithTheTextThoughItsNamePassesToAnother) {
  const struct {
    const char* files;
    std::vector<std::string> jobs;  // in the hours 1, 2..
    std::vector<std::pair<std::string, std::string>> renamed;
    std::vector<std::string> now;
  } cases[] = {
      {"jobs",
       {"Lee/1", "Lee/2", "Lee/3"},
       {{"Lee/3.qvx", "Lee/4.qvx"}, {"Lee/2.qvx", "Lee/3.qvx"}, {"Lee/1.qvx", "Lee/2.qvx"}},
       {"Lee/2", "Lee/3", "Lee/4"}},
      {"apart",
       {"Lee/1", "Lee/2", "Lee/3"},
       {{"Lee/1.qvx", "Lee/0.qvx"}, {"Lee/2.qvx", "Lee/1.qvx"}, {"Lee/3.qvx", "Lee/2.qvx"}},
       {"Lee/0", "Lee/1", "Lee/2"}},
      {"apart", {"Lee/1", "Kim/1"}, {{"Lee", "Lee 2025"}, {"Kim", "Lee"}}, {"Lee 2025/1", "Lee/1"}},
      {"jobs",
       {"Lee/1", "Lee/2"},
       {{"Lee/1.qvx", "x"}, {"Lee/2.qvx", "Lee/1.qvx"}, {"x", "Lee/2.qvx"}},
       {"Lee/2", "Lee/1"}},
      {"jobs", {"a", "b"}, {{"b.qvx", "c.qvx"}, {"a.qvx", "b.qvx"}}, {"b", "c"}},
  };
  for (const auto& c : cases) {
    for (const bool backwards : {false, true}) {
      SCOPED_TRACE(c.now.back() + " in " + c.files + (backwards ? " backwards" : ""));
      for (const char* const name : {"jobs", "apart"}) {
        fs::remove_all(folder / name);
        fs::create_directory(folder / name);
      }
      KeepFilesIn(c.files);
      for (std::size_t i = 0; i < c.jobs.size(); ++i) {
        const fs::path text = folder / "jobs" / (c.jobs[i] + ".qvx");
        fs::create_directories(text.parent_path());
        WriteJob(text, static_cast<std::uint8_t>(i + 1));
        std::ofstream(FindFileOfJob(text, "DIXJOB", ".dix")) << i + 1;
      }
      for (const auto& [from, to] : c.renamed) {
        fs::rename(folder / "jobs" / from, folder / "jobs" / to);
      }
      for (std::size_t i = 0; i < 2 * c.now.size(); ++i) {  // each is opened twice
        const std::size_t at = i % c.now.size();
        const std::size_t job = backwards ? c.now.size() - 1 - at : at;
        const fs::path text = folder / "jobs" / (c.now[job] + ".qvx");
        const std::string hour = std::to_string(job + 1);
        EXPECT_EQ(FindHours(text) + ' ' + WordsOf(text), hour + ' ' + hour + ' ' + hour) << text;
      }
    }
  }
}

TEST_F(FilesOfJobs, ArePutAsideWhenACopyReplacesTheText) {
  const fs::path text = folder / "jobs/Lee/day.qvx", other = folder / "jobs/Kim/day.qvx";
  std::uint8_t hour = 0;
  for (const fs::path& job : {text, other}) {
    fs::create_directories(job.parent_path());
    WriteJob(job, ++hour);
    std::ofstream(FindFileOfJob(job, "DIXJOB", ".dix")) << static_cast<int>(hour);
  }
  fs::copy_file(text, other, fs::copy_options::overwrite_existing);
  EXPECT_EQ(FindHours(other) + ' ' + WordsOf(other), "none none 1");
  EXPECT_EQ(EarlierSoundOf(other), folder / "jobs/Lee/day.wav");
  EXPECT_EQ(folder.Read("jobs/Kim/Earlier jobs/day.wav"), "2");
  EXPECT_EQ(FindHours(text) + ' ' + WordsOf(text), "1 1 1");
}

TEST_F(FilesOfJobs, HaveBackupsThatStayWithTheText) {
  const fs::path text = folder / "jobs/Lee/day.qvx", renamed = folder / "jobs/Lee 2025/day.qvx";
  const auto backups_of = [&](const fs::path& transcript) {
    return BackupCopies(UserFolder("BACKUP"), transcript, ReadCreation(transcript).value());
  };
  const auto write = [&](std::uint8_t hour) {
    fs::create_directories(text.parent_path());
    WriteText(text, hour);
    ASSERT_TRUE(KeepPresentVersion(UserFolder("BACKUP"), text));
  };
  write(1);
  fs::rename(text.parent_path(), renamed.parent_path());
  write(2);
  const fs::path first = UserFolder("BACKUP") / "day.bk0",
                 second = UserFolder("BACKUP") / "day.bkb0";
  EXPECT_NE(backups_of(text).FindOther(first), "") << "the name has passed to another job";
  EXPECT_EQ(backups_of(text).FindOther(second), "");
  EXPECT_EQ(backups_of(renamed).FindOther(first), "");
  EXPECT_EQ(backups_of(renamed).FindOther(second), text);
  ASSERT_EQ(backups_of(renamed).Find().size(), 1u);
  EXPECT_EQ(backups_of(renamed).Find().front().file, first);
}

/// The case was renamed, so nothing but the copy's age tells whose recording it is.
TEST_F(FilesOfJobs, StayWithARenamedCaseWhenItsCopyIsOpenedFirst) {
  for (const bool copy_first : {true, false}) {
    for (const char* const name : {"jobs", "apart"}) fs::remove_all(folder / name);
    KeepFilesIn("apart");
    const fs::path text = folder / "jobs/Lee/day.qvx", renamed = folder / "jobs/Lee 2025/day.qvx",
                   copy = folder / "jobs/New/day.qvx";
    fs::create_directories(text.parent_path());
    fs::create_directories(copy.parent_path());
    WriteJob(text, 1);
    std::ofstream(FindFileOfJob(text, "DIXJOB", ".dix")) << 1;
    fs::rename(folder / "jobs/Lee", folder / "jobs/Lee 2025");
    std::this_thread::sleep_for(std::chrono::milliseconds(20));  // disks count time in such steps
    fs::copy(renamed, copy);
    if (copy_first) FindHours(copy);
    EXPECT_EQ(FindHours(renamed) + ' ' + WordsOf(renamed), "1 1 1");
    EXPECT_EQ(WordsOf(copy), "1");
    EXPECT_EQ(EarlierSoundOf(copy),
              folder / (copy_first ? "apart/Lee/day.wav" : "apart/Lee 2025/day.wav"));
    EXPECT_FALSE(PathExists(folder / "apart/New/day.wav"));
  }
}

/// Each day of a trial begins with the text until then.
TEST_F(FilesOfJobs, LetACopyOfACopyHearAllThatWasRecorded) {
  const fs::path days[] = {folder / "jobs/1/trial.qvx", folder / "jobs/2/trial.qvx",
                           folder / "jobs/3/trial.qvx"};
  for (const fs::path& day : days) fs::create_directories(day.parent_path());
  WriteJob(days[0], 1);
  fs::copy_file(days[0], days[1]);
  WriteJob(days[1], 2);
  fs::copy_file(days[1], days[2]);
  const Lease last = registry.transcripts.Open(days[2]);
  EXPECT_THAT(ListNamedRecordings(last->header()),
              ElementsAre(StdStringToWString(PathText(folder / "jobs/2/trial.wav")),
                          StdStringToWString(PathText(folder / "jobs/1/trial.wav"))));
}

/// A scopist's computer knows nothing of the case.
TEST_F(FilesOfJobs, AreFoundByAReturnedTextThatTakesTheOldOnesPlace) {
  const fs::path text = folder / "jobs/Lee/day.qvx", returned = folder / "jobs/Lee/day (1).qvx";
  fs::create_directories(text.parent_path());
  WriteJob(text, 1);
  Lease document = registry.transcripts.Open(text);
  document->EditHeader().dictionaries.front().name = "day";
  ASSERT_TRUE(registry.transcripts.Close(document));
  fs::rename(text, returned);
  EXPECT_EQ(FindHours(returned), "1 1");
}

/// It lies beside the one that was sent out, or where the mail program has put it.
TEST_F(FilesOfJobs, AreFoundByATextThatComesBackUnderAnotherName) {
  constexpr struct {
    const char* text;
    const char* words;  // as the scopist's program lists them
    const char* sound;  // that the header names; a part of the job finds it by its name
    int hour = 1;
  } kCases[] = {
      {"jobs/day final.qvx", "day", "jobs/day.wav"},
      {"jobs/day final.qvx", "day final", "jobs/day.wav"},
      {"jobs/day_final.qvx", "day", ""},
      {"jobs/day_final.qvx", "day_final", ""},
      {"jobs/Lee/final.qvx", "day", "jobs/day.wav"},
      {"jobs/Lee/final.qvx", "Lee/final", "jobs/day.wav"},
      {"mail/final.qvx", "day", "jobs/day.wav"},
      {"mail/final.qvx", "final", "jobs/day.wav"},
      {"jobs/final.qvx", "day", "", 2},  // another job's text
  };
  for (const auto& [name, words, sound, hour] : kCases) {
    SCOPED_TRACE(std::string(name) + " with " + words);
    const fs::path job = folder / "jobs/day.qvx", text = folder / name;
    for (const char* const each : {"jobs", "mail"}) fs::remove_all(folder / each);
    fs::create_directory(folder / "jobs");
    fs::create_directories(text.parent_path());
    WriteText(job, hour);
    Lease document = registry.transcripts.Open(job);
    document->EditHeader().dictionaries = {{1, words}};
    ASSERT_TRUE(registry.transcripts.Close(document));
    fs::rename(job, text);
    if (hour == 1) fs::copy_file(text, job);
    WriteJob(job, 1);
    folder.Write("jobs/day.dix", "1");

    document = registry.transcripts.Open(text);
    EXPECT_EQ(FindNotes(*document) == folder / "jobs/day.not", hour == 1);
    const auto named = ListNamedRecordings(document->header());
    EXPECT_EQ(named.empty() ? "" : WStringToStdString(named[0]),
              *sound ? PathText(folder / sound) : "");
    ASSERT_TRUE(registry.transcripts.Close(document));
    if (hour == 1) {
      EXPECT_EQ(WordsOf(text), "1");
    }
    EXPECT_EQ(FindHours(job) + ' ' + WordsOf(job), "1 1 1");
  }
}

/// A transcript comes back from the scopist by mail, and another one from a colleague.
TEST_F(Opening, ATextFromElsewhereUsesTheFilesOfItsOwnJob) {
  for (const char* const name : {"JOB", "WAVPLAY", "DIXJOB"}) {
    user.SetNamedFolder(name, folder / "jobs");
  }
  folder.Write("jobs/day.dix", "");
  folder.Write("mail/other.txt", "");
  const fs::path job = Make("jobs/day.qvx", u"text");
  clock.Advance(std::chrono::hours(1));
  const fs::path copy = folder / "day.qvx";
  const fs::path anothers = Make("mail/day.qvx", u"text");
  fs::copy_file(job, copy);
  EXPECT_EQ(GetFolderFor(copy, "WAVPLAY"), folder / "jobs");
  EXPECT_EQ(FindDictionaryFile(copy, 0, "day"), folder / "jobs/day.dix");
  EXPECT_EQ(GetFolderFor(anothers, "WAVPLAY"), folder / "mail");
  EXPECT_EQ(FindDictionaryFile(anothers, 0, "day"), "");
  const Lease document = Open("mail/day.qvx");
  EXPECT_EQ(document->header().dictionaries[0].name, PathText(folder / "mail/day"));

  folder.Write("jobs/Lee/volume.dix", "");
  const fs::path volume = Make("jobs/Lee/volume.qvx", u"text");
  fs::copy_file(volume, folder / "mail/volume.qvx");
  EXPECT_EQ(GetFolderFor(folder / "mail/volume.qvx", "WAVPLAY"), folder / "jobs/Lee");
  folder.Write("jobs/Lee/volume.not", "");
  fs::rename(volume, folder / "jobs/moved.qvx");
  EXPECT_EQ(GetFolderFor(folder / "mail/volume.qvx", "WAVPLAY"), folder / "jobs/Lee") << "moved";
  fs::rename(folder / "jobs/moved.qvx", volume);
  fs::remove(folder / "jobs/Lee/volume.not");
  Lease returned = Open("mail/volume.qvx");  // the scopist's computer has no such case
  returned->EditHeader().dictionaries[0].name = "volume";
  ASSERT_TRUE(registry.transcripts.Close(returned));
  returned = Open("mail/volume.qvx");
  EXPECT_EQ(GetNotesOfJob(returned->GetPath()), folder / "jobs/Lee/volume.not");
  EXPECT_EQ(GetJobDictionaryPath(*returned, 0, 0), folder / "jobs/Lee/volume.dix");
}

TEST_F(Opening, TextsMadeOfTranscriptsFromTwoPeopleStandApart) {
  user.SetNamedFolder("JOB", folder / "jobs");
  for (const char* const name : {"jobs", "Anna", "Beth"}) fs::create_directory(folder / name);
  const fs::path annas = Make("Anna/day.qvx", u"text"), beths = Make("Beth/day.qvx", u"text");
  for (int i = 0; i < 2; ++i) {
    const fs::path place = FindPlaceOfOutput(annas, "day.txt");
    EXPECT_EQ(place, folder / "jobs/day.txt");
    folder.Write("jobs/day.txt", "");
    EXPECT_EQ(FindPlaceOfOutput(beths, "day.txt"), folder / "Beth/day.txt");
  }
}

}  // namespace
}  // namespace quorvex
