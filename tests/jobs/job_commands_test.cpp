#include <gmock/gmock.h>

#include "audio/files/recording_names.h"
#include "audio/files/wave_appender.h"
#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/zip_archive.h"
#include "core/text/code_page.h"
#include "document/editing/text_edit.h"
#include "document/files/backup_copies.h"
#include "document/files/notes_owner.h"
#include "document/files/open_transcript.h"
#include "document/files/transcript_file.h"
#include "document/model/print_command.h"
#include "document/model/text_codes.h"
#include "job_desk.h"
#include "jobs/backup/restore.h"
#include "jobs/backup/restore_targets.h"
#include "jobs/disc/disc_burner.h"
#include "jobs/manager/archives.h"
#include "jobs/manager/delete_rename.h"
#include "jobs/manager/reverting.h"
#include "jobs/manager/sending.h"
#include "string_ids/core.h"
#include "string_ids/interchange.h"
#include "string_ids/jobs.h"
#include "string_ids/translation.h"
#include "support/fake_clock.h"
#include "support/full_disk.h"
#include "translation/blocks/redacted_replacement.h"
#include "translation/session/later_version.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using Answer::kCancel;
using Answer::kClosed;
using Answer::kNo;
using Answer::kYes;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

struct JobCommands : JobDesk {
  JobCommands() { setenv("XDG_DATA_HOME", (home / "data").c_str(), 1); }
  ~JobCommands() override { unsetenv("XDG_DATA_HOME"); }

  std::vector<fs::path> Fresh(std::initializer_list<std::string> names) {
    fs::remove_all(jobs);
    user.Forget();
    Make(names);
    SelectAll();
    return folder.GetSelectedPaths();
  }
  ZippedJobs ZipAll() {
    folder.ScanJobs();
    SelectAll();
    return ZipSelectedJobs(folder, excluded, *this);
  }
  void Send(const std::vector<fs::path>& files, bool move, const Destination& destination) {
    CopyMoveFiles(files, move, destination, *this, [this](const std::vector<fs::path>& attached) {
      mailed = Names(attached);
      return true;
    });
  }

  /// Notes with the strokes that `MakeTranscript` gives a text of one paragraph.
  void WriteNotes(const char* name) {
    auto notes = registry.notes.Open(jobs / name);
    for (const ParagraphUnit& unit : MakeParagraphs(1).front().units) {
      notes->AppendStroke(unit.ToStroke());
    }
    registry.notes.Close(notes);
  }

  std::string excluded;
  std::string mailed;
};

TEST_F(JobCommands, TextsFromBeforeTheLastChangeAreMailedOnlyIfTheUserWants) {
  for (const fs::path& file : Fresh({"Oak_1.pdf", "Oak_1_FULL-IX.pdf", "Oak_2.txt"})) {
    fs::last_write_time(file, fs::file_time_type::clock::now() - std::chrono::hours(1));
  }
  MakeTranscript("Oak_1.qvx", 1);
  const Destination mail{Destination::kEmail, {}, 99};
  user.Answer(str::kTextsAreOutdated, kNo);
  Send({jobs / "Oak_1_FULL-IX.pdf", jobs / "Oak_2.txt"}, false, mail);
  EXPECT_EQ(user.questions().at(0).extra, "Oak_1_FULL-IX.pdf");
  EXPECT_EQ(mailed, "");
  Send({jobs / "Oak_1.pdf", jobs / "Oak_1.qvx"}, false, mail);
  EXPECT_EQ(mailed, "Oak_1.pdf Oak_1.qvx") << "who gets the transcript has its last change";
}

TEST_F(JobCommands, AJobWithRedactedWordsIsMailedOnlyIfTheUserWants) {
  Fresh({"Oak.not", "Oak.pdf"});
  MakeTranscript("Oak.qvx", 1, [](CEngDoc& document) {
    document.EditHeader().layout.redact = 1;
    CDocHandle end(document);
    end.MoveToDocumentEnd();
    RedactText(CDocHandle(document), end);
  });
  const std::vector<fs::path> files{jobs / "Oak.not", jobs / "Oak.pdf", jobs / "Oak.qvx"};
  const Destination mail{Destination::kEmail, {}, 99};
  user.Answer(str::kFilesHoldRedacted, {Answer::kNo, Answer::kYes});
  Send(files, false, mail);
  EXPECT_EQ(mailed, "");
  EXPECT_THAT(user.questions().back().extra,
              testing::AllOf(testing::HasSubstr("Oak.not"), testing::HasSubstr("Oak.qvx")));
  Send(files, false, mail);
  EXPECT_EQ(mailed, "Oak.not Oak.pdf Oak.qvx");

  Shell("cd jobs; zip -q Oak.zip Oak.qvx; zip -q Elm.zip Oak.pdf; rm Oak.qvx");
  user.Answer(str::kFilesHoldRedacted, Answer::kNo);
  Send({jobs / "Oak.zip"}, false, mail);
  Send({jobs / "Elm.zip"}, false, mail);
  EXPECT_EQ(mailed, "Elm.zip");
}

TEST_F(JobCommands, DeleteAsksAsTheWarningLevelSays) {
  const struct {
    int level;
    std::vector<int> answers;
    const char* asked;
    const char* left;
  } cases[] = {
      {kWarnNever, {kNo}, "", ""},
      {kWarnOnce, {kNo}, "the selected files;", "Li.qvx Oak_1.wav oak.not"},
      {kWarnForEachJob,
       {kYes, kNo},
       "selected parts of Li;selected parts of oak;",
       "Oak_1.wav oak.not"},
      {kWarnForEachFile, {kNo, kYes}, "Li.qvx;oak.not;Oak_1.wav;", "Li.qvx"},
      {kWarnForEachFile, {kYes, kClosed}, "Li.qvx;oak.not;", "Li.qvx Oak_1.wav oak.not"},
  };
  for (const auto& c : cases) {
    user.Answer(str::kMoveToRecycleBin, c.answers);
    DeleteJobFiles(Fresh({"Li.qvx", "oak.not", "Oak_1.wav"}), c.level, *this);
    std::string asked;
    for (const auto& question : user.questions()) asked += question.extra + ';';
    EXPECT_EQ(asked, c.asked);
    EXPECT_EQ(Listing(), c.left);
  }
  EXPECT_EQ(home.Read("data/Trash/files/Oak_1.wav"), "Oak_1.wav");
  DeleteJobFiles(Fresh({"Li.qvx", "Li.zip"}), kWarnForEachJob, *this);
  EXPECT_THAT(user.questions()[0].extra, HasSubstr("Li.zip"));
  held = "oak.not";
  DeleteJobFiles(Fresh({"Li.qvx", "oak.not"}), kWarnNever, *this);
  EXPECT_EQ(Listing(), "Li.qvx oak.not");
}

TEST_F(JobCommands, NothingTouchesWhatTheUserNeedsForAllJobs) {
  settings.SetNamedFolder("DIX", jobs);
  settings.SetNamedFolder("DIXMAIN", jobs);
  settings.SetNamedFolder("SPELL", jobs);
  for (const std::string name : {"Anne", "Mary"}) {
    settings.settings.general.main_dictionary = name + ".dix";
    settings.settings.general.user_speller = name + ".esp";
    ASSERT_TRUE(settings.SaveAs(name + ".ini"));
  }
  constexpr const char* kAll = "Anne.dix KEYMODE.DIX Mary.dix Mary.esd Mary.esp TempDic.esp";
  const auto files =
      Fresh({"Anne.dix", "KEYMODE.DIX", "Mary.dix", "Mary.esd", "Mary.esp", "TempDic.esp"});
  DeleteJobFiles(files, kWarnNever, *this);
  EXPECT_EQ(RenameJobFiles(files, *this), fs::path());
  fs::create_directory(home / "to");
  Send(files, true, {Destination::kFolder, home / "to", 99});
  EXPECT_EQ(Listing(), kAll);
  EXPECT_THAT(user.Asked(),
              ElementsAre(str::kSharedFilesStay, str::kSharedFilesStay, str::kSharedFilesStay));
  EXPECT_THAT(user.questions()[0].extra, AllOf(HasSubstr("Mary.dix (your main dictionary)"),
                                               HasSubstr("Anne.dix (another user's")));
  Send(files, false, {Destination::kFolder, home / "to", 99});
  EXPECT_EQ(Listing("to"), kAll) << "copies harm nobody";

  // Jobs and the list for new ones know a dictionary by its name.
  settings.settings.edit.dictionaries[1].name = "Medical";
  home.Write("jobs/Medical.dix", "");
  EXPECT_EQ(RenameJobFiles({jobs / "Medical.dix"}, *this), fs::path());
  EXPECT_THAT(user.questions().back().extra, HasSubstr("Medical.dix"));
}

TEST_F(JobCommands, AWholeJobIsAllItsFilesWhereverTheyLie) {
  const auto prepare = [&] {
    const auto files = Fresh({"Elm.qvx", "Elm_2.txt"});
    settings.SetNamedFolder("NOT", home / "notes");
    settings.SetNamedFolder("WAVREC", home / "audio");
    settings.SetNamedFolder("DIXJOB", home / "words");
    home.Write("notes/Elm.not", "strokes");
    home.Write("audio/Elm_2.wav", "recorded");
    home.Write("words/Elm.dix", "entries");
    home.Write("notes/Elmer.not", "of another job");
    return files;
  };
  prepare();
  user.Answer(str::kZipMediaFiles, kYes);
  ZipAll();
  EXPECT_EQ(Shell("unzip -Z1 jobs/Elm.zip"), "Elm.qvx\nElm_2.txt\nElm_2.wav\nElm.not\nElm.dix\n");

  // When a job is unpacked or copied back, each file must return to the folder in which the program
  // looks for it.
  const auto content = [&] {
    return home.Read("jobs/Elm.qvx") + home.Read("notes/Elm.not") + home.Read("audio/Elm_2.wav") +
           home.Read("words/Elm.dix");
  };
  const std::string before = content();
  for (const char* part : {"notes/Elm.not", "audio/Elm_2.wav", "words/Elm.dix"}) {
    fs::remove(home / part);
  }
  user.Answer(str::kOverwriteFile, kYes);
  home.Write("jobs/Elm_2.txt", "changed since");
  user.Forget();
  EXPECT_TRUE(UnzipArchives({jobs / "Elm.zip"}, jobs, cmd::kUnzipJobs, *this).is_complete);
  EXPECT_EQ(content(), before);
  EXPECT_EQ(user.Asked().size(), 1U) << "nobody need choose between equal files";
  std::vector<fs::path> files = prepare();
  fs::create_directory(home / "stick");
  Send(files, true, {Destination::kFolder, home / "stick", 99});
  EXPECT_EQ(Listing("stick"), "Elm.dix Elm.not Elm.qvx Elm_2.txt Elm_2.wav");
  EXPECT_EQ(Listing() + Listing("notes") + Listing("audio"), "Elmer.not");
  Send(FindFiles(home / "stick", "*"), false, {Destination::kFolder, jobs, 99});
  EXPECT_EQ(content(), before);

  files = prepare();
  Send(files, false, {Destination::kFolder, home / "notes", 99});
  EXPECT_EQ(Listing("notes"), "Elm.dix Elm.not Elm.qvx Elm_2.txt Elm_2.wav Elmer.not");
  fs::remove_all(home / "notes");

  files = prepare();
  DeleteJobFiles({files[0]}, kWarnNever, *this);
  EXPECT_EQ(Listing("notes"), "Elm.not Elmer.not") << "a part of the job stays";
  home.Write("jobs/Elm.zip", "packed");
  DeleteJobFiles({jobs / "Elm.zip"}, kWarnNever, *this);
  EXPECT_EQ(Listing("notes"), "Elm.not Elmer.not") << "the archive isn't the job";
  files = prepare();
  home.Write("jobs/Elm.zip", "packed");
  DeleteJobFiles(files, kWarnNever, *this);
  EXPECT_EQ(Listing() + Listing("notes"), "Elm.zipElmer.not") << "all but the archive";

  files = prepare();
  MakeTranscript("Oak.qvx", 1, [](CEngDoc& oak) { oak.EditHeader().dictionaries = {{1, "Elm"}}; });
  user.Answer(str::kMoveToRecycleBin, kYes);
  DeleteJobFiles({files[0], files[1]}, kWarnForEachJob, *this);
  EXPECT_EQ(Listing() + Listing("notes") + Listing("audio"), "Oak.qvxElmer.not");
  EXPECT_EQ(Listing("words"), "Elm.dix") << "Oak lists it";
  EXPECT_THAT(user.questions()[0].extra, HasSubstr("Elm.dix"));
  EXPECT_THAT(user.questions()[1].extra, HasSubstr((home / "audio/Elm_2.wav").native()));
}

/// Two cases have a text of one name, and files apart from it.
TEST_F(JobCommands, ATextThatStaysGetsNothingOfTheOneThatCame) {
  for (const char* const folder : {"NOT", "DIXJOB", "WAVREC"}) {
    settings.SetNamedFolder(folder, home / folder);
  }
  for (const auto answer : {kNo, kYes}) {
    for (const bool is_zipped : {false, true}) {
      SCOPED_TRACE(IntToString(answer) + (is_zipped ? " zipped" : ""));
      for (const char* const folder : {"NOT", "DIXJOB", "WAVREC"}) fs::remove_all(home / folder);
      Fresh({"other.txt", "lee/day.qvx", "kim/day.qvx"});
      home.Write("NOT/lee/day.not", "Lee's");
      home.Write("NOT/kim/day.not", "Kim's");
      home.Write("DIXJOB/lee/day.dix", "Lee's");
      home.Write("WAVREC/lee/day.wav", "Lee's");
      folder.ScanJobs(jobs / "lee");
      SelectAll();
      user.Answer(str::kOverwriteFile, answer);
      user.Answer(str::kZipMediaFiles, kYes);
      if (is_zipped) {
        const std::vector<fs::path> archives = ZipSelectedJobs(folder, excluded, *this).archives;
        UnzipArchives(archives, jobs / "kim", cmd::kUnzipJobs, *this);
      } else {
        Send(folder.GetSelectedPaths(), false, {Destination::kFolder, jobs / "kim", 99});
      }
      const bool is_lees = answer == kYes;
      EXPECT_EQ(Listing("jobs/kim"), "day.qvx");
      EXPECT_EQ(home.Read("jobs/kim/day.qvx"), is_lees ? "lee/day.qvx" : "kim/day.qvx");
      EXPECT_EQ(home.Read("NOT/kim/day.not"), is_lees ? "Lee's" : "Kim's");
      EXPECT_EQ(PathExists(home / "DIXJOB/kim/day.dix"), is_lees);
      EXPECT_EQ(PathExists(home / "WAVREC/kim/day.wav"), is_lees);
    }
  }
}

/// The reporter keeps her later text, and takes the sound from the scopist's stick.
TEST_F(JobCommands, ATextThatStaysGetsWhatItsOwnJobBrings) {
  Make({});
  MakeTranscript("day.qvx", 1);
  fs::copy(jobs, home / "stick");
  home.Write("stick/day.wav", "recorded");
  MakeTranscript("day.qvx", 2);
  user.Answer(str::kOverwriteFile, kNo);
  Send(FindFiles(home / "stick", "*"), false, {Destination::kFolder, jobs, 99});
  EXPECT_EQ(home.Read("jobs/day.wav"), "recorded");
}

/// The proofreader has got the morning. Whatever road it comes back, the afternoon stays.
TEST_F(JobCommands, NotesAndSoundThatOnlyBeginWhatIsHereAreLeftOutUnasked) {
  Make({});
  const auto write = [&](std::size_t strokes) {
    auto notes = registry.notes.Open(jobs / "day.not");
    for (ParagraphUnit unit : MakeParagraphs(strokes).back().units) {
      notes->AppendStroke(unit.ToStroke());
    }
    registry.notes.Close(notes);
    WaveAppender sound(jobs / "day.wav", WaveFormat::Plain(WaveFormat::kPcm, 8, 1, 8000));
    sound.Add(std::string(1001 * strokes, static_cast<char>('a' + strokes)));
    ASSERT_TRUE(sound.Finish());
  };
  write(1);
  fs::copy(jobs, home / "stick");
  folder.ScanJobs(jobs);
  const std::vector<fs::path> archives = ZipAll().archives;
  write(2);
  const auto read = [&] { return home.Read("jobs/day.not") + home.Read("jobs/day.wav"); };
  const std::string day = read();
  user.Forget();
  Send(FindFiles(home / "stick", "*"), false, {Destination::kFolder, jobs, 1 << 20});
  EXPECT_TRUE(UnzipArchives(archives, jobs, cmd::kUnzipJobs, *this).is_complete);
  EXPECT_TRUE(user.Asked().empty());
  EXPECT_EQ(read(), day);

  // Those of another day may be shorter, too.
  home.Write("stick/day.not", home.Read("stick/day.not").replace(20, 1, "?"));
  home.Write("stick/day.wav", home.Read("stick/day.wav").replace(500, 1, "?"));
  user.Answer(str::kOverwriteFile, kNo);
  Send(FindFiles(home / "stick", "*"), false, {Destination::kFolder, jobs, 1 << 20});
  EXPECT_EQ(user.Asked().size(), 2);
}

TEST_F(JobCommands, AnExcerptHasItsSoundWhateverBecomesOfItsJob) {
  const auto make = [&](const char* name, const char16_t* created, const fs::path& recording) {
    MakeTranscript(name, 1, [&](CEngDoc& transcript) {
      transcript.SetInfoString(DocInfoKey::kDateTime, created);
      transcript.SetUserData(kOthersRecording, StdStringToWString(PathText(recording)));
    });
  };
  const auto sound_of_excerpt = [&] {
    const auto excerpt = registry.transcripts.Open(jobs / "case/Fir.qvx");
    std::string content;
    EXPECT_TRUE(ReadWholeFile(FindRecording(*excerpt), content));
    return content;
  };
  Fresh({"Elm.wav", "Elm_2.wav"});
  fs::create_directory(jobs / "case");
  make("Elm.qvx", u"100", {});
  make("case/Fir.qvx", u"100", jobs / "Elm.wav");
  user.Enter(str::kEnterFileName, {"Oak"});
  RenameJobFiles({jobs / "Elm.qvx", jobs / "Elm.wav", jobs / "Elm_2.wav"}, *this);
  EXPECT_EQ(sound_of_excerpt(), "Elm.wav");
  make("Elm.qvx", u"200", {});
  home.Write("jobs/Elm.wav", "of another job");
  EXPECT_EQ(sound_of_excerpt(), "Elm.wav");

  const std::vector<fs::path> job{jobs / "Oak.qvx", jobs / "Oak.wav", jobs / "Oak_2.wav"};
  fs::create_directory(home / "stick");
  Send(job, true, {Destination::kFolder, home / "stick", 99});
  EXPECT_EQ(Listing("stick"), "Oak.qvx");
  fs::rename(home / "stick/Oak.qvx", job[0]);
  DeleteJobFiles(job, kWarnNever, *this);
  EXPECT_FALSE(fs::exists(job[0]));
  EXPECT_EQ(sound_of_excerpt(), "Elm.wav");
  EXPECT_THAT(user.questions().back().extra, HasSubstr("Oak_2.wav"));
  DeleteJobFiles({job[1]}, kWarnNever, *this);
  EXPECT_FALSE(fs::exists(job[1])) << "who deletes a recording alone wants that";
}

TEST_F(JobCommands, ASeparatedVolumeKeepsWhatItHasOfItsJob) {
  const auto make = [&](const char* name) {
    MakeTranscript(name, 1, [&](CEngDoc& transcript) {
      transcript.EditHeader().dictionaries = {{1, "Elm"}};
      transcript.SetInfoString(DocInfoKey::kDateTime, u"100");
      if (name == std::string("Fir.qvx")) transcript.SetUserData(kOthersRecording, u"Elm.wav");
    });
  };
  for (const bool has_own_notes : {false, true}) {
    Fresh({"Elm.dix", "Elm.wav"});
    make("Elm.qvx");
    make("Fir.qvx");
    WriteNotes("Elm.not");
    if (has_own_notes) WriteNotes("Fir.not");
    user.Enter(str::kEnterFileName, {"Oak"});
    RenameJobFiles({jobs / "Elm.dix", jobs / "Elm.not", jobs / "Elm.qvx", jobs / "Elm.wav"}, *this);
    TranscriptData oak;
    ASSERT_TRUE(ReadTranscriptHeader(jobs / "Oak.qvx", oak));
    EXPECT_EQ(oak.header.dictionaries.front().name, "Oak");
    EXPECT_EQ(home.Read("jobs/Oak.dix") + home.Read("jobs/Elm.dix"), "Elm.dixElm.dix");
    DeleteJobFiles({jobs / "Oak.dix", jobs / "Oak.not", jobs / "Oak.qvx", jobs / "Oak.wav"},
                   kWarnNever, *this);
    EXPECT_EQ(Listing(), has_own_notes ? "Elm.dix Fir.not Fir.qvx Oak.wav"
                                       : "Elm.dix Fir.qvx Oak.not Oak.wav");
  }
}

/// A copy has come back under another name.
TEST_F(JobCommands, NotesAndSoundOfADeletedJobStayWithItsCopy) {
  Make({"Elm.wav"});
  MakeTranscript("Elm.qvx", 1);
  fs::copy_file(jobs / "Elm.qvx", jobs / "Fir.qvx");
  WriteNotes("Elm.not");
  DeleteJobFiles({jobs / "Elm.not", jobs / "Elm.qvx", jobs / "Elm.wav"}, kWarnNever, *this);
  EXPECT_EQ(Listing(), "Elm.not Elm.wav Fir.qvx");
  ASSERT_TRUE(registry.transcripts.Open(jobs / "Fir.qvx"));
  EXPECT_TRUE(fs::exists(jobs / "Fir.not")) << "they are its own now";
}

TEST_F(JobCommands, ASeparatedVolumeGoesOutWithTheFilesOfItsJobIfTheUserWants) {
  const std::string own = "Fir.qvx", all = "Elm.not Elm.wav Elm_2.wav Fir.qvx";
  for (const bool move : {false, true}) {
    for (const auto answer : {kNo, kYes}) {
      SCOPED_TRACE(testing::Message() << move << answer);
      Fresh({"Elm.wav", "Elm_2.wav"});
      WriteNotes("Elm.not");
      MakeTranscript("Fir.qvx", 1, [&](CEngDoc& volume) {
        volume.SetUserData(kOthersRecording, StdStringToWString(PathText(jobs / "Elm.wav")));
      });
      fs::remove_all(home / "stick");
      fs::create_directory(home / "stick");
      user.Answer(str::kTakeFilesOfOthers, answer);
      Send({jobs / "Fir.qvx"}, move, {Destination::kFolder, home / "stick", 999});
      EXPECT_EQ(Listing("stick"), answer == kYes ? all : own);
      EXPECT_EQ(Listing(), move ? "Elm.not Elm.wav Elm_2.wav" : all);
    }
  }
  fs::remove_all(jobs);
  const auto volume = registry.transcripts.Open(home / "stick/Fir.qvx");
  EXPECT_EQ(FindRecording(*volume), home / "stick/Elm.wav") << "on the partner's computer";
  EXPECT_EQ(FindNotes(*volume), home / "stick/Elm.not");
  fs::remove(home / "stick/Elm.wav");
  EXPECT_EQ(FindRecording(*volume).filename(), "Elm.wav") << "what she is told to look for";
}

TEST_F(JobCommands, ASeparatedVolumeIsPackedWithTheFilesOfItsJobIfTheUserWants) {
  const struct {
    bool with_job;
    const char* excluded;
    std::vector<int> asked;
    const char* packed;
  } cases[] = {
      {false, "", {str::kTakeFilesOfOthers, str::kZipMediaFiles}, "Elm.not Elm.wav Fir.qvx"},
      {false, "WAV,NOT", {}, "Fir.qvx"},
      {true, "WAV", {}, "Fir.qvx"},  // the job has an archive of its own
  };
  user.Answer(str::kZipMediaFiles, kYes);
  user.Answer(str::kTakeFilesOfOthers, kYes);
  for (const auto& c : cases) {
    SCOPED_TRACE(c.excluded);
    Fresh({"Elm.wav"});
    WriteNotes("Elm.not");
    MakeTranscript("Fir.qvx", 1, [&](CEngDoc& volume) {
      volume.SetUserData(kOthersRecording, StdStringToWString(PathText(jobs / "Elm.wav")));
    });
    folder.ScanJobs();
    folder.SetCurrent({c.with_job ? 0 : 1});
    if (c.with_job) SelectAll();
    folder.EnsureSelection();
    excluded = c.excluded;
    EXPECT_EQ(Names(ZipWithFilesOfOthers(folder, excluded, *this).archives),
              c.with_job ? "Elm.zip Fir.zip" : "Fir.zip");
    EXPECT_THAT(user.Asked(), testing::ElementsAreArray(c.asked));
    EXPECT_EQ(Shell("unzip -Z1 jobs/Fir.zip | sort | tr '\\n' ' '"), c.packed + std::string(" "));
  }
}

TEST_F(JobCommands, RenameKeepsSuffixesOrIsUndone) {
  constexpr const char* kUnchanged = "Li.QVX Oak_1.wav Oak_2.wav oak.not";
  const struct {
    std::vector<std::optional<std::string>> names;
    const char* after;
  } cases[] = {
      {{"Lee", "../x", " Elm "}, "Elm.not Elm_1.wav Elm_2.wav Lee.QVX"},
      {{"Lee", std::nullopt}, kUnchanged},
      {{"Lee", ""}, kUnchanged},
      {{"Lee", "Elm_1"}, kUnchanged},
  };
  for (const auto& c : cases) {
    user.Enter(str::kEnterFileName, c.names);
    RenameJobFiles(Fresh({"Li.QVX", "oak.not", "Oak_1.wav", "Oak_2.wav"}), *this);
    EXPECT_EQ(Listing(), c.after);
  }
}

TEST_F(JobCommands, ATranscriptWithANewNameHasItsOwnDictionaryAndBackups) {
  const std::vector<fs::path> files{jobs / "Elm.dix", jobs / "Elm.qvx"};
  const auto dictionary_of = [&](const char* name) {
    TranscriptData data;
    EXPECT_TRUE(ReadTranscriptHeader(jobs / name, data) && data.header.dictionaries.size() == 2);
    return data.header.dictionaries.front().name;
  };
  Fresh({"Elm.dix"});
  MakeTranscript("Elm.qvx", 1, [](CEngDoc& transcript) {
    transcript.EditHeader().dictionaries = {{1, "Elm"}, {1, "words"}};
  });
  user.Enter(str::kEnterFileName, {"Ash", "Fir"});
  Send(files, false, {Destination::kFolder, jobs, 99});
  EXPECT_EQ(dictionary_of("Ash.qvx"), "Ash");
  Send({files[1]}, false, {Destination::kFolder, jobs, 99});
  EXPECT_EQ(dictionary_of("Fir.qvx"), "Elm") << "it came without one";
  fs::remove(jobs / "Fir.qvx");  // it would keep that name to the dictionary
  const fs::path backups = settings.ResolveFolder("BACKUP");
  fs::copy(files[1], backups / "Elm.bk0");
  settings.SetNamedFolder("WAV", home / "audio");
  settings.SetNamedFolder("NOT", home / "notes");
  home.Write("audio/Elm_2.wav", "recorded");
  home.Write("notes/Elm.not", "strokes");
  home.Write("notes/Yew.not", "of another job");
  settings.settings.general.last_job = PathText(files[1]);
  user.Enter(str::kEnterFileName, {"Yew", "Oak"});
  RenameJobFiles(files, *this);
  EXPECT_TRUE(fs::exists(files[1]) && fs::exists(home / "audio/Elm_2.wav"));
  RenameJobFiles(files, *this);
  EXPECT_EQ(dictionary_of("Oak.qvx"), "Oak");
  EXPECT_TRUE(fs::exists(backups / "Oak.bk0"));
  EXPECT_EQ(settings.settings.general.last_job, PathText(jobs / "Oak.qvx"));
  EXPECT_EQ(home.Read("audio/Oak_2.wav") + home.Read("notes/Oak.not"), "recordedstrokes");
}

TEST_F(JobCommands, ARenamedTranscriptFindsItsExhibits) {
  Fresh({"Elm_A.pdf", "Elm_A.png", "Elm_B.pdf"});
  MakeTranscript("Elm.qvx", 1, [&](CEngDoc& transcript) {
    const auto add = [&](int command, const std::string& text) {
      CDocHandle top(transcript);
      CDocHandle place = InsertPrintCommand(top, command, 0);
      InsertText(place, text);
    };
    add(kAttachmentCommand, "{JOB}Elm_A.pdf");
    add(kGraphicCommand, "Elm_A.png,1,2,100,0");
    add(kAttachmentCommand, "Elm_B.pdf");
    add(kCommentCommand, "Elm_A.pdf");
  });
  user.Enter(str::kEnterFileName, {"Oak"});
  RenameJobFiles({jobs / "Elm.qvx", jobs / "Elm_A.pdf", jobs / "Elm_A.png"}, *this);
  CEngDoc renamed;
  ASSERT_TRUE(OnOpenDocument(renamed, jobs / "Oak.qvx"));
  std::vector<std::string> named;
  for (const CParagraph* at = &renamed.GetFirstParagraph(); at; at = at->Next()) {
    if (at->IsPrintCommand()) named.push_back(WideToUtf8(at->GetPlainText()));
  }
  EXPECT_THAT(named,
              ElementsAre("Elm_A.pdf", "Elm_B.pdf", "Oak_A.png,1,2,100,0", "{JOB}Oak_A.pdf"));
}

/// Without them, a copy that is made from the archive one day isn't the first one.
TEST_F(JobCommands, ATranscriptIsPackedWithItsExhibitsIfTheUserWants) {
  for (const auto answer : {kNo, kYes}) {
    Fresh({"Elm.txt"});
    home.Write("exhibits/Map.pdf", "a map");
    home.Write("exhibits/Seal, red.png", "a seal");
    MakeTranscript("Elm.qvx", 1, [&](CEngDoc& transcript) {
      CDocHandle top(transcript);
      CDocHandle map = InsertPrintCommand(top, kAttachmentCommand, 0);
      InsertText(map, PathText(home / "exhibits/Map.pdf"));
      CDocHandle seal = InsertPrintCommand(top, kGraphicCommand, 0);
      InsertText(seal, PathText(home / "exhibits/Seal, red.png") + ",1,2,100,0");
    });
    folder.ScanJobs();
    SelectAll();
    user.Answer(str::kTakeFilesOfOthers, answer);
    std::string excluded;
    ZipWithFilesOfOthers(folder, excluded, *this);
    EXPECT_EQ(Shell("unzip -Z1 jobs/Elm.zip | sort | tr '\\n' ' '"),
              answer == kYes ? "Elm.qvx Elm.txt Map.pdf Seal, red.png " : "Elm.qvx Elm.txt ");
  }
}

TEST_F(JobCommands, FilesThatStillHoldAJobsEarlierNameAreNamed) {
  const auto files = Fresh({"Lee.htm", "Lee.pdf", "Lee.txt", "Lee_2.pdf"});
  home.Write("jobs/Lee.htm", "<html><head><title>Lee</title></head></html>");
  for (const char* title : {"Lee", "Exhibit"}) {
    home.Write(title == std::string("Lee") ? "jobs/Lee.pdf" : "jobs/Lee_2.pdf",
               "%PDF-1.4\n1 0 obj\n<</Title(" + std::string(title) +
                   ")>>\nendobj\n2 0 obj\n<</Type/Catalog/Pages 3 0 R>>\nendobj\n3 0 obj\n"
                   "<</Type/Pages/Kids[]/Count 0>>\nendobj\ntrailer\n<</Root 2 0 R/Info 1 0 R>>\n");
  }
  user.Enter(str::kEnterFileName, {"JV-18", "JV-18_2", "JV-17"});
  Send(files, false, {Destination::kFolder, jobs, 99});
  RenameJobFiles(files, *this);
  std::vector<std::string> told;
  for (const auto& question : user.questions()) {
    if (question.id == str::kFilesHoldOldName) told.push_back(question.extra);
  }
  EXPECT_THAT(told, ElementsAre("JV-18.htm\nJV-18.pdf", "JV-17.htm\nJV-17.pdf"));
}

/// Earlier versions kept the notes and the sound of cases with those of all jobs.
TEST_F(JobCommands, AnOlderCaseTakesItsFilesAlong) {
  const auto make_case = [this] {
    Fresh({"Lee/other.txt", "Oak.wav"});
    MakeTranscript("Lee/Oak.qvx", 1);
    WriteNotes("Oak.not");
    folder.ScanJobs(jobs / "Lee");
    SelectAll();
    return folder.GetSelectedPaths();
  };
  user.Enter(str::kEnterFileName, {"Elm", "Ash"});
  RenameJobFiles(make_case(), *this);
  EXPECT_EQ(Listing("jobs/Lee"), "Ash.txt Elm.not Elm.qvx Elm.wav");
  for (const bool move : {false, true}) {
    const fs::path stick = home.Write("stick" + IntToString(move) + "/other", "").parent_path();
    Send(make_case(), move, {Destination::kFolder, stick, 99999});
    EXPECT_EQ(Names(FindFiles(stick, "Oak.*")), "Oak.not Oak.qvx Oak.wav");
    EXPECT_EQ(PathExists(jobs / "Lee/Oak.not"), !move);
  }
}

TEST_F(JobCommands, RevertingKeepsWhatTheTranscriptHeld) {
  const fs::path backups = settings.ResolveFolder("BACKUP");
  const auto read = [](const fs::path& file) {
    std::string content;
    (void)ReadWholeFile(file, content);
    return content;
  };
  Fresh({"Oak.not"});
  MakeTranscript("Oak.qvx", 1);
  for (const char* copy : {"Oak.bk8", "Oak.bk9"}) fs::copy(jobs / "Oak.qvx", backups / copy);
  const std::string first = read(jobs / "Oak.qvx");
  MakeTranscript("Oak.qvx", 2, [](CEngDoc& oak) {
    oak.EditHeader().layout.redact = 1;
    CDocHandle start(oak);
    InsertRedactedText(start, u"marmot");
  });
  const std::string last = read(jobs / "Oak.qvx");
  fs::resize_file(backups / "Oak.bk8", 9);
  EXPECT_FALSE(RevertTranscript(jobs / "Oak.qvx", backups / "Oak.bk8", *this));
  for (const auto answer : {kNo, kYes}) {
    EXPECT_EQ(read(jobs / "Oak.qvx"), last);
    user.Answer(str::kReplacementOpensRedacted, answer);
    EXPECT_EQ(RevertTranscript(jobs / "Oak.qvx", backups / "Oak.bk9", *this), answer == kYes);
  }
  auto reverted = registry.transcripts.Open(jobs / "Oak.qvx");
  EXPECT_EQ(reverted->GetParagraphCount(), 1);
  EXPECT_FALSE(ReadReplacedVersion(*reverted)) << "she is asked about what she wants to be rid of";
  registry.transcripts.Close(reverted);
  EXPECT_EQ(read(backups / "Oak.bk0"), last);

  fs::copy(backups / "Oak.bk0", home / "Oak.bk0");
  user.Forget();
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(RevertTranscript(jobs / "Oak.qvx", home / "Oak.bk0", *this));
  }
  EXPECT_TRUE(user.Asked().empty()) << "nothing is shown that was hidden";

  // A case that has a text of this name, too.
  home.Write("jobs/lee/Oak.qvx", first);
  ASSERT_TRUE(BackupCopies(backups, home / "jobs/lee/Oak.qvx", u"1").Add(first));
  user.Answer(str::kCopyOfAnother, kNo);
  EXPECT_FALSE(RevertTranscript(jobs / "Oak.qvx", backups / "Oak.bkb0", *this));
  EXPECT_EQ(read(jobs / "Oak.qvx"), last);
}

TEST_F(JobCommands, AScopistMayEditWhatIsHidden) {
  const auto make = [this](const std::string& name, const std::u16string& answer) {
    ParagraphContent paragraph;
    paragraph.attributes.strokes = 1;
    paragraph.text = u"Yes, " + EncodeCode(kStrokesCode, 0) + answer;
    for (const std::uint8_t second : {1, 2}) {
      paragraph.units.emplace_back().time = {.hour = 9, .second = second};
    }
    MakeTranscript(name, 1, [&](CEngDoc& document) {
      document.SetParagraphs({paragraph});
      document.EditHeader().layout.redact = 1;
    });
  };
  const std::u16string sealed = EncodeCode(kTypeCode, kRedactedText);
  make("Oak.qvx", sealed + u"marmott");
  make("corrected.qvx", sealed + u"marmot");
  make("open.qvx", u"marmott");
  make("typed.qvx", EncodeCode(kTypeCode, kTypedText) + u"marmot");
  user.Answer(str::kReplacementOpensRedacted, kYes);
  EXPECT_TRUE(MayReplaceRedacted(jobs / "Oak.qvx", jobs / "corrected.qvx"));
  EXPECT_THAT(user.Asked(), ElementsAre());
  for (const char* const name : {"open.qvx", "typed.qvx"}) {
    user.Forget();
    EXPECT_TRUE(MayReplaceRedacted(jobs / "Oak.qvx", jobs / name));
    EXPECT_THAT(user.Asked(), ElementsAre(str::kReplacementOpensRedacted));
  }
}

TEST_F(JobCommands, AnArchiveMayHideAsMuchAsTheJob) {
  const auto make = [this](bool hides) {
    MakeTranscript("Oak.qvx", 1, [hides](CEngDoc& oak) {
      oak.EditHeader().layout.redact = hides ? 1 : 0;
      CDocHandle start(oak);
      InsertRedactedText(start, u"marmot");
    });
  };
  user.Answer(str::kOverwriteFile, kYes);
  user.Answer(str::kReplacementOpensRedacted, kNo);
  for (const bool hides : {false, true}) {
    make(hides);
    ZipWriter archive(home / "Oak.zip");
    ASSERT_TRUE(archive.AddFile(jobs / "Oak.qvx", "Oak.qvx"));
    ASSERT_TRUE(archive.Close());
    make(true);
    user.Forget();
    EXPECT_TRUE(UnzipArchives({home / "Oak.zip"}, jobs, cmd::kUnzipJobs, *this).is_complete);
    EXPECT_EQ(user.Asked().size(), hides ? 1U : 2U);
  }
}

/// What is hidden in the backup is so in the job, unless the user has opened it there.
TEST_F(JobCommands, ABackupIsRenewedWhateverItHides) {
  MakeTranscript("Oak.qvx", 1, [](CEngDoc& oak) {
    oak.EditHeader().layout.redact = 1;
    CDocHandle start(oak);
    InsertRedactedText(start, u"marmot");
  });
  const fs::path copy = home / "Oak.qvx";
  fs::copy(jobs / "Oak.qvx", copy);
  MakeTranscript("Oak.qvx", 2);
  user.Answer(str::kOverwriteFile, kYes);
  for (const bool renews : {false, true}) {
    user.Forget();
    TransferFiles({{jobs / "Oak.qvx", copy}}, {.renews_backup = renews});
    EXPECT_EQ(user.Asked().size(), renews ? 0U : 2U);
    EXPECT_EQ(home.Read("Oak.qvx") == home.Read("jobs/Oak.qvx"), renews);
  }
}

TEST_F(JobCommands, ZipLeavesOutWhatIsExcludedAndKeepsAFullerArchive) {
  Make({"Li.qvx", "Li.bak", "Li.ba", "oak.not", "Oak.qvx", "Oak_1.wav", "Oak_2.wav"});
  excluded = "mp3, BAK";
  user.Answer(str::kZipMediaFiles, kNo);
  for (const bool is_asked : {true, false}) {
    const ZippedJobs zipped = ZipAll();
    EXPECT_EQ(Names(zipped.archives), "Li.zip Oak.zip");
    EXPECT_EQ(user.Asked().size(), is_asked ? 1u : 0u);
    // A user who has answered No, and isn't asked again, must be told each time what is missing
    // from the archive.
    zipped.missing.Tell(str::kNotInArchive);
    EXPECT_THAT(user.questions().back().extra,
                AllOf(HasSubstr("Li.bak"), HasSubstr("Oak_1.wav"), HasSubstr("Oak_2.wav")));
    user.Forget();
  }
  EXPECT_EQ(Shell("unzip -tqq jobs/Oak.zip && unzip -Z1 jobs/Oak.zip && unzip -Z1 jobs/Li.zip"),
            "oak.not\nOak.qvx\nLi.qvx\nLi.ba\n");

  fs::remove(jobs / "oak.not");
  user.Answer(str::kArchiveLosesFiles, kNo);
  EXPECT_EQ(Names(ZipAll().archives), "Li.zip");
  EXPECT_THAT(user.questions().back().extra, HasSubstr("oak.not"));

  // Somebody has replaced the job's archive by a newer one, for example by a scopist's.
  user.Forget();
  home.Write("jobs/Li.qvx", "older");
  fs::last_write_time(jobs / "Li.qvx", fs::last_write_time(jobs / "Li.ba") - std::chrono::hours(1));
  EXPECT_EQ(Names(ZipAll().archives), "");
  EXPECT_THAT(user.questions().front().extra,
              testing::ContainsRegex("Li.qvx [0-9]"));  // with its time

  user.Answer(str::kArchiveLosesFiles, kYes);
  user.Answer(str::kGoOnWithOtherFiles, kYes);
  {
    const FullDisk full(20);
    const ZippedJobs zipped = ZipAll();
    EXPECT_TRUE(zipped.has_failed && zipped.archives.empty());
  }
  EXPECT_EQ(Shell("unzip -p jobs/Oak.zip oak.not"), "oak.not");
}

TEST_F(JobCommands, UnpackingAsksStaysInsideAndSendsSettingsHome) {
  Make({"old.qvx", "OPEN.QVX", "torn.zip"});
  ZipWriter writer(jobs / "a.zip");
  for (const char* name : {"../out.qvx", "old.qvx", "open.qvx", "new.qvx", "Li.ini", "Oak.ini"}) {
    ASSERT_TRUE(writer.AddContent("packed", name));
  }
  ASSERT_TRUE(writer.Close());
  home.Write("main/oak.ini", "mine");
  held = "OPEN.QVX";
  user.Answer(str::kGoOnWithOtherFiles, kYes);
  user.Answer(str::kOverwriteFile, {kNo, kYes});
  UnpackRestoredFiles({jobs / "torn.zip", jobs / "a.zip", jobs / "old.qvx"}, jobs, home / "main",
                      *this);
  EXPECT_EQ(Listing(), "OPEN.QVX Oak.ini a.zip new.qvx old.qvx torn.zip");
  EXPECT_EQ(home.Read("jobs/old.qvx") + home.Read("jobs/OPEN.QVX"), "old.qvxOPEN.QVX");
  EXPECT_EQ(home.Read("main/Li.ini") + home.Read("main/oak.ini"), "packedmine");
  EXPECT_FALSE(fs::exists(home / "out.qvx"));
  EXPECT_FALSE(UnzipArchives({jobs / "torn.zip"}, jobs, cmd::kUnzipJobs, *this).is_complete);
}

TEST_F(JobCommands, WhatBothHaveDefinedIsInADictionaryThatComesBack) {
  FakeClock clock;
  const auto define = [&](const char* steno, const char* text) {
    clock.Advance(std::chrono::minutes(1));
    DixRegistry::Lease words = registry.dictionaries.Open(jobs / "Elm.dix");
    DixEntry entry{.key = EncodeStenoText(kStandardLayout, steno), .text = text};
    words->StoreEntry(entry, CDixDoc::kNewEntry);
    registry.dictionaries.Close(words);
  };
  const auto words_here = [&] {
    std::vector<std::string> words;
    DixRegistry::Lease dictionary = registry.dictionaries.Open(jobs / "Elm.dix");
    for (const DixEntry& entry : dictionary->store().Snapshot()) words.push_back(entry.text);
    registry.dictionaries.Close(dictionary);
    std::ranges::sort(words);
    return JoinStrings(words, ' ');
  };
  Make({});
  MakeTranscript("Elm.qvx", 1);
  define("KAT", "cat");
  define("TKOG", "dig");
  fs::copy(jobs, home / "scopist");
  define("PWAPBLG", "badger");  // the reporter goes on
  define("KAT", "Kat");
  fs::rename(jobs, home / "reporter");
  fs::rename(home / "scopist", jobs);
  define("WAOEFL", "weasel");
  define("TKOG", "dog");
  ZipAll();
  fs::rename(jobs, home / "scopist");
  fs::copy(home / "reporter", jobs);
  fs::copy_file(home / "scopist/Elm.zip", jobs / "Elm.zip");
  EXPECT_TRUE(UnzipArchives({jobs / "Elm.zip"}, jobs, cmd::kUnzipJobs, *this).is_complete);
  EXPECT_EQ(words_here(), "Kat badger dog weasel");

  fs::remove_all(jobs);
  fs::copy(home / "reporter", jobs);
  Send({home / "scopist/Elm.dix"}, false, {.folder = jobs, .room = 1000});
  EXPECT_EQ(words_here(), "Kat badger dog weasel");

  // Either clock may have been wrong.
  EXPECT_EQ(user.questions().back().id, str::kImportReport);
  EXPECT_THAT(user.questions().back().extra,
              AllOf(HasSubstr("KAT: cat %u2192 Kat"), HasSubstr("TKOG: dig %u2192 dog")));

  // Of a dictionary that comes alone, only the user knows whose it is.
  fs::create_directory(home / "mail");
  fs::copy_file(home / "scopist/Elm.dix", home / "mail/Elm.dix");
  user.Answer(str::kJoinDictionaries, kYes);
  const std::function<void()> ways[] = {
      [&] { Send({home / "mail/Elm.dix"}, false, {.folder = jobs, .room = 1000}); },
      [&] { RestoreFiles({.folder = home / "mail", .names = {"Elm.dix"}}, {"Elm.dix"}, *this); },
      [&] {
        settings.settings.general.main_dictionary = "Elm.dix";
        settings.SetNamedFolder("DIXMAIN", jobs);
        fs::remove(jobs / "Elm.qvx");
        Send({home / "mail/Elm.dix"}, false, {.folder = jobs, .room = 1000});
        settings.settings.general.main_dictionary.clear();
      }};
  for (const auto& bring : ways) {
    fs::remove_all(jobs);
    fs::copy(home / "reporter", jobs);
    bring();
    EXPECT_EQ(words_here(), "Kat badger dog weasel");
  }

  // A job of this name that is another one asks, as any file does, also where dictionaries are kept
  // apart.
  MakeTranscript("Elm.qvx", 1, [](CEngDoc& other) { other.SetInfoInt(DocInfoKey::kDateTime, 1); });
  user.Forget();
  user.Answer(str::kOverwriteFile, kNo);
  Send({home / "scopist/Elm.dix"}, false, {.folder = jobs, .room = 1000});
  EXPECT_THAT(user.Asked(), testing::Contains(str::kOverwriteFile));
  settings.SetNamedFolder("DIXJOB", home / "words");
  home.Write("words/Lee/Elm.dix", "of another case");
  fs::create_directory(jobs / "Lee");
  fs::copy_file(home / "scopist/Elm.qvx", jobs / "Lee/Elm.qvx");
  fs::copy_file(jobs / "Elm.dix", home / "words/Elm.dix");
  user.Forget();
  Send({home / "words/Lee/Elm.dix"}, false, {.folder = jobs, .room = 1000});
  EXPECT_THAT(user.Asked(), ElementsAre(str::kOverwriteFile));
}

TEST_F(JobCommands, ARestoreUnpacksJobsThatHaveNoLaterTextBesideThem) {
  Make({"Elm.qvx", "Oak.qvx"});
  const std::vector<fs::path> archives = ZipAll().archives;
  fs::last_write_time(archives.front(),
                      fs::last_write_time(jobs / "Elm.qvx") - std::chrono::hours(1));
  ZipWriter exhibits(jobs / "exhibits.zip");
  ASSERT_TRUE(exhibits.AddContent("1", "photo.jpg"));
  ASSERT_TRUE(exhibits.Close());
  home.Write("jobs/Elm.qvx", "later");
  fs::remove(jobs / "Oak.qvx");
  UnpackRestoredFiles({jobs / "Elm.qvx", archives[0], archives[1], jobs / "exhibits.zip"}, jobs,
                      home / "main", *this);
  EXPECT_EQ(Listing(), "Elm.qvx Elm.zip Oak.qvx Oak.zip exhibits.zip");
  EXPECT_THAT(user.Asked(), testing::IsEmpty());
}

TEST_F(JobCommands, ACaseIsRestoredIntoItsOwnFolder) {
  Make({"day.qvx", "Lee/day.qvx", "Lee/day.not"});
  folder.ScanJobs(jobs / "Lee");
  const std::vector<fs::path> archives = ZipAll().archives;
  fs::rename(archives.front(), home / "day.zip");
  fs::remove_all(jobs / "Lee");
  EXPECT_EQ(RestoreTargets({}).Find(home / "day.zip"), jobs / "Lee/day.zip") << "beside others";
  settings.SetNamedFolder("NOT", home / "notes");
  UnpackRestoredFiles({home / "day.zip"}, jobs, home / "main", *this);
  EXPECT_EQ(home.Read("jobs/day.qvx") + home.Read("jobs/Lee/day.qvx"), "day.qvxLee/day.qvx");
  EXPECT_EQ(home.Read("notes/Lee/day.not"), "Lee/day.not");
}

TEST_F(JobCommands, AJobLeavesTheFolderOfItsArchiveForTheList) {
  Make({});
  ZipWriter writer(jobs / "a.zip");
  for (const char* name :
       {"Smith/Smith.qvx", "__MACOSX/Smith/._Smith.qvx", "Smith/.~lock.Smith.rtf#", "day 1/a.qvx",
        "day 1/a.wav", "day 2/a.wav"}) {
    ASSERT_TRUE(writer.AddContent(name, name));
  }
  ASSERT_TRUE(writer.AddContent("", "empty.txt"));
  ASSERT_TRUE(writer.Close());
  EXPECT_TRUE(UnzipArchives({jobs / "a.zip"}, jobs, cmd::kUnzipJobs, *this).is_complete);
  EXPECT_EQ(home.Read("jobs/Smith.qvx"), "Smith/Smith.qvx");
  EXPECT_EQ(Listing(), "Smith.qvx a.zip day 1 day 2 empty.txt");
  EXPECT_EQ(home.Read("jobs/day 1/a.qvx") + home.Read("jobs/day 2/a.wav"), "day 1/a.qvxday 2/a.wav")
      << "two jobs have this name";
  EXPECT_THAT(user.questions().back().extra, HasSubstr("day 1/a.qvx"));
}

TEST_F(JobCommands, AudioStaysBehindWhereRoomIsShort) {
  const std::vector<fs::path> files = Fresh({"Oak.qvx", "Oak.wav"});
  fs::resize_file(jobs / "Oak.wav", 50 * 1024);
  fs::create_directory(home / "to");
  Send(files, true, {Destination::kEmail, {}, 40});
  EXPECT_EQ(mailed, "Oak.qvx");
  Send(files, false, {Destination::kFolder, home / "to", 40});
  EXPECT_EQ(Listing("to"), "Oak.qvx");
  EXPECT_EQ(user.questions().back().extra, "Oak.wav");
  Send({jobs / "Oak.wav"}, false, {Destination::kEmail, {}, 40});
  EXPECT_THAT(user.Asked(),
              ElementsAre(str::kMediaFilesNotSent, str::kMediaFilesNotSent, str::kNotEnoughSpace));
  // A file can be moved within the same disk even if that is full.
  Send({jobs / "Oak.wav"}, true, {Destination::kFolder, home / "to", 1});
  EXPECT_EQ(Listing() + ' ' + Listing("to"), "Oak.qvx Oak.qvx Oak.wav");
}

TEST_F(JobCommands, ACopyIntoTheSameFolderGetsANewName) {
  const std::vector<fs::path> files = Fresh({"oak.not", "Oak.qvx", "Oak.txt", "Oak_1.wav"});
  Send(files, true, {Destination::kFolder, jobs, 99});
  EXPECT_THAT(user.Asked(), ElementsAre());
  user.Enter(str::kEnterFileName, {"OAK", "Elm", std::nullopt});
  Send(files, false, {Destination::kFolder, jobs / ".", 99});
  EXPECT_EQ(Listing(), "Elm.not Elm.qvx Elm.txt Oak.qvx Oak.txt Oak_1.wav oak.not");
}

TEST_F(JobCommands, ADiscKeepsWhatItHoldsUnlessItIsErased) {
  const std::string device = "stdio:" + (home / "disc.iso").native();
  (void)settings.profile.WriteText("User Info", "DiscRecorder", device);
  user.Answer(str::kWhichBurner, 0);
  const auto burn = [&](const std::string& name, int erase) {
    user.Answer(str::kEraseRewritableDisk, erase);
    Send(Fresh({name}), true, {Destination::kDisc, {}, 0});
    Shell("rm -rf back && xorriso -osirrox on -indev " + device + " -extract / back");
    return Listing("back");
  };
  EXPECT_EQ(burn("-Li's *.qvx", kCancel), "-Li's *.qvx");
  EXPECT_EQ(burn("Oak.not", kNo), "-Li's *.qvx Oak.not");
  EXPECT_EQ(burn("Elm.not", kClosed), "-Li's *.qvx Oak.not");
  EXPECT_EQ(burn("Ash.not", kYes), "Ash.not");
  EXPECT_EQ(home.Read("back/Ash.not") + Listing(), "Ash.notAsh.not");

  Send({jobs / "Gone.qvx"}, false, {Destination::kDisc, {}, 0});
  EXPECT_EQ(user.Asked().back(), str::kBurnFailed);
}

TEST(DiscBurner, ReadsWhatRealRecordersSay) {
  const auto recorders = DiscBurner::ReadRecorders(
      {"Full drive scan done", "0  -dev '/dev/sr0' rwrw-- :  'MAKER   ' 'DVDRAM 24 ' "});
  ASSERT_EQ(recorders.size(), 1u);
  EXPECT_EQ(recorders[0].name + recorders[0].device, "DVDRAM 24/dev/sr0");

  const auto read = [](const std::string& kind, const std::string& status) -> std::string {
    const auto media = DiscBurner::ReadMedia(
        {"Drive type   : vendor 'MAKER' product 'CD-RW 52'", "Media current: " + kind,
         "Media status : " + status, "Media blocks : 10 readable , 2 writable , 12 overall"});
    if (!media) return "none";
    return std::string(media->writable ? "w" : "") + (media->rewritable ? "r" : "") +
           (media->blank ? "b" : "") + std::to_string(media->free_bytes);
  };
  EXPECT_EQ(read("is not recognizable", "is not present"), "none");
  EXPECT_EQ(read("CD-R", "is blank"), "wb4096");
  EXPECT_EQ(read("CD-R", "is written , is closed"), "0");
  EXPECT_EQ(read("CD-RW", "is written , is closed"), "wr0");
}

}  // namespace
}  // namespace quorvex
