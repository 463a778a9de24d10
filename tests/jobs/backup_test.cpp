#include "jobs/backup/backup.h"

#include <fstream>
#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "document/document_registry.h"
#include "document/editing/text_edit.h"
#include "document/files/open_transcript.h"
#include "document/files/saving.h"
#include "document/job/user_dictionaries.h"
#include "jobs/backup/disk_set.h"
#include "jobs/backup/restore.h"
#include "jobs/manager/case_backup.h"
#include "spelling/speller.h"
#include "string_ids/backup.h"
#include "string_ids/core.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Files = std::map<std::string, std::string>;

std::string Noise(std::size_t size) {
  std::mt19937 random(static_cast<unsigned>(size));
  std::string bytes(size, '\0');
  for (char& byte : bytes) byte = static_cast<char>(random());
  return bytes;
}

Files ReadFiles(const fs::path& folder) {
  Files files;
  for (const auto& entry : fs::directory_iterator(folder)) {
    if (entry.is_regular_file()) (void)ReadWholeFile(entry, files[entry.path().filename()]);
  }
  return files;
}

void PutFiles(const fs::path& folder, const Files& files) {
  for (const auto& [name, content] : ReadFiles(folder)) fs::remove(folder / name);
  for (const auto& [name, content] : files) std::ofstream(folder / name) << content;
}

/// A user with a pile of disks. When asked for a disk, the user inserts the next one of `order`,
/// and cancels when there are no more.
class DiskChanger : public ScriptedPrompts {
 public:
  int ShowText(std::string_view text, Buttons buttons) override {
    if (buttons != Buttons::kOkCancel) return ScriptedPrompts::ShowText(text, buttons);
    TakeOut();
    if (order.empty()) return Answer::kCancel;
    inserted_ = order.front();
    order.pop_front();
    PutFiles(drive, disks[inserted_]);
    for (const auto& [name, date] : dates[inserted_]) fs::last_write_time(drive / name, date);
    return Answer::kOk;
  }
  void TakeOut() {
    if (const int disk = std::exchange(inserted_, 0)) {
      disks[disk] = ReadFiles(drive);
      dates[disk].clear();
      for (const auto& file : disks[disk]) {
        dates[disk][file.first] = fs::last_write_time(drive / file.first);
      }
    }
    PutFiles(drive, {});
  }

  fs::path drive;
  std::map<int, Files> disks;
  std::map<int, std::map<std::string, fs::file_time_type>> dates;
  std::deque<int> order;

 private:
  int inserted_ = 0;
};

class Backup : public testing::Test, protected FileReleaser {
 protected:
  static constexpr std::size_t kCapacity = 5 * kDiskBlock;

  Backup() {
    user.settings.general.user_name = "Mary Jones";
    user.settings.general.main_dictionary = "Mary.dix";
    EXPECT_TRUE(user.SaveAs("Mary.ini"));
    jobs = user.ResolveFolder("JOB");
    mary.drive = GetBackupFolder(BackupPlace::kFloppy);
    mary.Answer(str::kOverwriteFile, Answer::kYes);
  }
  ~Backup() override {
    SetFileFault({});
    CloseSpeller();
  }

  bool ReleaseOpenFile(const fs::path& file, FileUse) override { return file.filename() != held; }

  bool BackUpJobs(const Files& files, const fs::path& destination) {
    PutFiles(jobs, files);
    const bool is_whole = BackupFiles(ListWorkFiles(), destination, [](const fs::path& folder) {
      std::uint64_t used = 0;
      for (const auto& entry : fs::directory_iterator(folder)) used += entry.file_size();
      return kCapacity - used;
    });
    mary.TakeOut();
    return is_whole;
  }
  void RestoreAll(const fs::path& folder) {
    const BackupSource source = ReadBackupSource(folder);
    RestoreFiles(source, source.names, *this);
  }
  void RestoreDisks(std::deque<int> order) {
    mary.order = std::move(order);
    ASSERT_TRUE(PromptForRestoreDisk(mary.drive, 1));
    RestoreAll(mary.drive);
  }
  std::string LastTold(int message) const {
    const auto& told = mary.questions();
    const auto found =
        std::ranges::find(told.rbegin(), told.rend(), message, &ScriptedPrompts::Question::id);
    return found == told.rend() ? "" : found->extra;
  }

  TempFolder home;
  CUserSet user{{home / "program", home / "docs", home / "desktop", home / "config/profile.ini"}};
  UserSetReplacement use{user};
  DocumentRegistry registry;
  DocumentRegistry::Replacement use_registry{registry};
  DiskChanger mary;
  fs::path jobs;
  std::string held;
  const Files three_disks{{"a.not", "short"}, {"b.wav", Noise(300'000)}, {"c.txt", Noise(40'000)}};
};

TEST_F(Backup, ThreeDisksHaveTheirMarkersAndComeBackWhateverIsPutInBetween) {
  mary.order = {1, 1, 2, 1, 3};
  ASSERT_TRUE(BackUpJobs(three_disks, mary.drive));
  EXPECT_EQ(mary.disks[1]["DISKETTE.1"], "a.not\r\nb.wav\r\nc.txt\r\n");
  EXPECT_EQ(mary.disks[1]["b.wav"].size(), 4 * kDiskBlock);
  EXPECT_EQ(mary.disks[2]["DISKETTE.2"], "M");
  EXPECT_THAT(mary.disks[3], Contains(Files::value_type("DISKETTE.3", "")));

  PutFiles(jobs, {{"b.wav", Noise(400'000)}});
  mary.disks[9] = {{"DISKETTE.2", ""}, {"other.qvx", "of another set"}};
  RestoreDisks({2, 1, 3, 9, 2, 3});
  EXPECT_TRUE(ReadFiles(jobs) == three_disks);
  EXPECT_EQ(mary.Asked().back(), str::kFileOperationComplete);
}

TEST_F(Backup, FilesOfAnySizeComeBackFromDisksThatHeldAnotherSet) {
  std::mt19937 random(7);
  for (int round = 0; round < 12; ++round) {
    Files files;
    for (const char* name : {"a", "b.x", "Łódź.qvx", "d"}) {
      files[name] = Noise(random() % 4 * kDiskBlock + (random() % 2) * (1 + random() % 99));
    }
    // A disk needs room for at least one block, or it is refused.
    for (auto& [number, disk] : mary.disks) {
      for (auto& [name, content] : disk) content.resize(std::min<std::size_t>(content.size(), 50));
    }
    mary.order = {1, 2, 3, 4, 5, 6};
    ASSERT_TRUE(BackUpJobs(files, mary.drive));
    PutFiles(jobs, {});
    RestoreDisks({1, 2, 3, 4, 5, 6});
    ASSERT_TRUE(ReadFiles(jobs) == files) << "round " << round;
  }
}

TEST_F(Backup, PiecesOfAnotherSetAreNotJoinedAndPassForNoFile) {
  mary.order = {1, 2, 3};
  ASSERT_TRUE(BackUpJobs(three_disks, mary.drive));
  constexpr int kLastWeeks = 9;
  mary.disks[kLastWeeks] = {{"DISKETTE.2", "M"}, {"b.wav", Noise(3 * kDiskBlock)}};
  mary.dates[kLastWeeks]["b.wav"] = mary.dates[2]["b.wav"] - std::chrono::weeks(1);
  mary.Answer(str::kDiskSeemsAnother, Answer::kNo);
  PutFiles(jobs, {});
  RestoreDisks({1, kLastWeeks, 2, 3});
  EXPECT_TRUE(ReadFiles(jobs) == three_disks);
  EXPECT_EQ(mary.Asked().back(), str::kFileOperationComplete);

  mary.Answer(str::kDiskIsALaterOne, Answer::kNo);
  EXPECT_FALSE(MayRestoreFrom(mary.drive));
}

TEST_F(Backup, OneDiskHasNoMarker) {
  mary.order = {1};
  ASSERT_TRUE(BackUpJobs({{"a.not", "short"}, {"a.MOD", "journal"}, {"Mary.dix", ""}}, mary.drive));
  EXPECT_EQ(mary.disks[1], (Files{{"a.not", "short"}}));
}

TEST_F(Backup, ASetThatWasBrokenOffGivesNoPieceForAFile) {
  for (const bool disk_fails : {false, true}) {
    mary.disks.clear();
    mary.dates.clear();
    mary.order = {1, 2};
    if (disk_fails) mary.order.push_back(3);
    SetFileFault([&](std::string_view step, const fs::path& file) {
      return step == "write" && file.extension() == ".wav" && PathExists(mary.drive / "DISKETTE.3");
    });
    EXPECT_FALSE(BackUpJobs(three_disks, mary.drive));
    EXPECT_EQ(LastTold(str::kNotBackedUp), "b.wav\nc.txt");
    SetFileFault({});

    PutFiles(jobs, {{"b.wav", "mine"}});
    RestoreDisks({1, 2, 3});
    EXPECT_TRUE(ReadFiles(jobs) == (Files{{"a.not", "short"}, {"b.wav", "mine"}}));
    EXPECT_EQ(LastTold(str::kNotRestored), "b.wav\nc.txt");
  }
  EXPECT_THAT(mary.Asked(), Not(Contains(str::kFileOperationComplete)));
}

TEST_F(Backup, AFullDiskLeavesTheOldFilesOnBothSides) {
  mary.order = {1, 2, 3};
  ASSERT_TRUE(BackUpJobs(three_disks, mary.drive));
  const fs::path stick = home.Write("stick/b.wav", "old").parent_path();
  SetFileFault([](std::string_view step, const fs::path& file) {
    return step == "write" && file.extension() == ".wav";
  });
  EXPECT_FALSE(BackupFiles(ListWorkFiles(), stick));
  EXPECT_EQ(ReadFiles(stick), (Files{{"a.not", "short"}, {"b.wav", "old"}}));
  EXPECT_EQ(LastTold(str::kNotBackedUp), "b.wav\nc.txt");
  RestoreAll(stick);
  EXPECT_EQ(LastTold(str::kNotRestored), "b.wav");
  RestoreDisks({1, 2, 3});
  EXPECT_EQ(LastTold(str::kNotRestored), "b.wav\nc.txt");
  EXPECT_TRUE(ReadFiles(jobs) == three_disks);
}

TEST_F(Backup, NoFileIsCopiedOntoItselfAndWhatIsLeftOutIsNamed) {
  const Files files{{"a.not", "short"}};
  PutFiles(jobs, files);
  EXPECT_FALSE(BackupFiles({jobs / "a.not", jobs / "gone.qvx"}, jobs));
  EXPECT_THAT(LastTold(str::kNotBackedUp), AllOf(HasSubstr("a.not"), HasSubstr("gone.qvx")));
  EXPECT_EQ(ReadFiles(jobs), files);

  const std::string settings = home.Read("docs/Quorvex/Mary.ini");
  RestoreAll(user.user_file().parent_path());
  EXPECT_THAT(LastTold(str::kNotRestored), HasSubstr("Mary.ini"));
  home.Write("stick/a.not", "other");
  held = "a.not";
  RestoreAll(home.Write("stick/Mary.ini", "").parent_path());
  EXPECT_THAT(LastTold(str::kNotRestored), AllOf(HasSubstr("a.not"), HasSubstr("Mary.ini")));
  EXPECT_EQ(home.Read("docs/Quorvex/Mary.ini"), settings);
  held.clear();
  mary.Answer(str::kOverwriteFile, Answer::kNo);
  home.Write("stick/a.not", "longer");
  RestoreAll(home.path() / "stick");
  EXPECT_THAT(LastTold(str::kNotRestored), HasSubstr("a.not (you have kept"));
  EXPECT_EQ(ReadFiles(jobs), files);
}

TEST_F(Backup, CasesAreBackedUpEachInItsFolder) {
  for (const char* file : {"a.qvx", "Smith v. Jones/Day/1.qvx", "Doe/Day/1.QVX", "Pages/a.htm",
                           ".Trash-1/b.qvx", "Saved/a.qvx"}) {
    home.Write((jobs / file).lexically_relative(home.path()).native(), "");
  }
  std::string excluded;
  OfferBackupOfCases(jobs / "Saved", excluded, *this);
  EXPECT_EQ(LastTold(str::kBackUpCases), "Doe/Day\nSmith v. Jones/Day");
  EXPECT_THAT(ReadFiles(jobs / "Saved"), testing::SizeIs(1)) << "nobody has said yes";

  mary.Answer(str::kBackUpCases, Answer::kYes);
  held = "1.QVX";
  OfferBackupOfCases(jobs / "Saved", excluded, *this);
  EXPECT_TRUE(IsRegularFile(jobs / "Saved/Smith v. Jones/Day/1.zip"));
  EXPECT_THAT(LastTold(str::kNotBackedUp), HasSubstr("Doe/Day/1.QVX"));

  fs::remove_all(jobs / "Smith v. Jones");
  home.Write("photos/Rome/1.zip", "");
  fs::rename(jobs / "Saved", home / "photos/Saved");
  OfferRestoreOfCases(home / "photos", *this);
  EXPECT_EQ(LastTold(str::kRestoreCases), "") << "these archives are of no case there";
  mary.Answer(str::kRestoreCases, Answer::kYes);
  OfferRestoreOfCases(home / "photos/Saved", *this);
  EXPECT_EQ(LastTold(str::kRestoreCases), "Smith v. Jones/Day");
  EXPECT_TRUE(IsRegularFile(jobs / "Smith v. Jones/Day/1.qvx"));
}

TEST_F(Backup, ADailyBackupAsksOnlyWhereItMayTakeAnotherJobsCopy) {
  const fs::path stick = home.Write("stick/x", "").parent_path();
  const auto write = [this](const char* name, const char16_t* text) {
    auto transcript = registry.transcripts.Open(jobs / name);
    CDocHandle at(*transcript);
    InsertText(at, text);
    transcript->Get<Saving>().Finish(false);
    registry.transcripts.Close(transcript);
  };
  const auto age = [&stick] {
    for (const auto& entry : fs::directory_iterator(stick)) {
      fs::last_write_time(entry, fs::last_write_time(entry) - std::chrono::hours(24));
    }
  };
  write("Day.qvx", u"Monday");
  home.Write((jobs / "Day_1.wav").lexically_relative(home.path()).native(), "Monday");
  home.Write((jobs / "plan.txt").lexically_relative(home.path()).native(), "as it was");
  ASSERT_TRUE(BackupFiles(ListWorkFiles(), stick));
  ASSERT_TRUE(BackupFiles({jobs / "plan.txt"}, stick));
  EXPECT_THAT(mary.Asked(), Not(Contains(str::kOverwriteFile))) << "nothing has changed";

  age();
  write("Day.qvx", u"Tuesday ");
  std::ofstream(jobs / "Day_1.wav") << "Monday and Tuesday";
  ASSERT_TRUE(BackupFiles({jobs / "Day.qvx", jobs / "Day_1.wav"}, stick));
  EXPECT_THAT(mary.Asked(), Not(Contains(str::kOverwriteFile))) << "the same job a day later";
  EXPECT_EQ(ReadFiles(stick)["Day_1.wav"], "Monday and Tuesday");

  age();
  fs::remove(jobs / "Day.qvx");
  write("Day.qvx", u"Another case");
  auto transcript = registry.transcripts.Open(jobs / "Day.qvx");
  transcript->SetInfoInt(DocInfoKey::kDateTime, 1);
  transcript->Get<Saving>().Finish(false);
  registry.transcripts.Close(transcript);
  mary.Answer(str::kOverwriteFile, Answer::kNo);
  BackupFiles({jobs / "Day.qvx", jobs / "Day_1.wav"}, stick);
  EXPECT_EQ(std::ranges::count(mary.Asked(), int{str::kOverwriteFile}), 2);
}

TEST_F(Backup, OnlyTheProgramsOwnFirstDictionaryGivesWayUnasked) {
  DixOptions options;
  options.built_in = [] {
    return std::vector<DixEntry>{{.key = EncodeStenoText(kStandardLayout, "KAT"), .text = "cat"}};
  };
  registry.dictionaries.SetOptions(std::make_shared<DixOptions>(options));
  const fs::path path = GetMainDictionaryPath(user);
  const fs::path stick = home.Write("stick/Mary.dix", "ten years").parent_path();
  mary.Answer(str::kOverwriteFile, Answer::kNo);
  for (const char* steno : {"TKOG", "KAT"}) {
    fs::remove(path);
    DixRegistry::Lease present = registry.dictionaries.Open(path);
    present->StoreEntry({.key = EncodeStenoText(kStandardLayout, steno), .text = "cat"},
                        CDixDoc::kNewEntry);
    present->SaveDictionary();
    mary.Forget();
    RestoreAll(stick);
    const bool is_first = steno[0] == 'K';
    std::string content;
    ASSERT_TRUE(ReadWholeFile(path, content));
    EXPECT_EQ(content == "ten years", is_first);
    EXPECT_EQ(LastTold(str::kOverwriteFile).empty(), is_first);
  }
}

TEST_F(Backup, DictionariesThatAUsersJobsListGoAlong) {
  SetUserDictionaries(user, {{1, ""}, {1, "medical"}, {1, "Smith v. Jones"}, {1, "lost"}});
  ASSERT_TRUE(user.Save());
  fs::create_directory(home / "stick");
  for (const bool is_apart : {false, true}) {
    if (is_apart) user.SetNamedFolder("DIX", home / "words");
    for (const char* name : {"medical.dix", "Smith v. Jones.dix"}) {
      std::ofstream(user.ResolveFolder("DIX", name)) << name;
    }
    std::vector<fs::path> files = ListWorkFiles();
    std::ranges::copy(ListListedDictionaries({user.user_file()}), back_inserter(files));
    ASSERT_TRUE(BackupFiles(files, home / "stick"));
    PutFiles(jobs, {});
  }
  PutFiles(home / "words", {});
  RestoreAll(home / "stick");
  EXPECT_EQ(home.Read("words/medical.dix") + home.Read("words/Smith v. Jones.dix"),
            "medical.dixSmith v. Jones.dix");
}

TEST_F(Backup, NotesThatAreKeptApartComeBackToTheirFolder) {
  user.SetNamedFolder("NOT", home / "notes");
  home.Write("notes/a.not", "strokes");
  const fs::path stick = home.Write("stick/b.txt", "").parent_path();
  ASSERT_TRUE(BackupFiles(ListWorkFiles(), stick));
  fs::remove(home / "notes/a.not");
  RestoreAll(stick);
  EXPECT_EQ(home.Read("notes/a.not"), "strokes");
}

TEST_F(Backup, AJobsDictionaryIsntCopiedUnderTheNameOfTheMainOne) {
  user.SetNamedFolder("DIXMAIN", home / "dictionaries");
  home.Write("dictionaries/Mary.dix", "years of work");
  PutFiles(jobs, {{"Mary.dix", "a day"}, {"Mary.not", "strokes"}});
  fs::create_directory(home / "stick");
  EXPECT_FALSE(BackupFiles(ListWorkFiles(), home / "stick"));
  EXPECT_THAT(LastTold(str::kNotBackedUp), HasSubstr("Mary.dix"));
  EXPECT_EQ(ReadFiles(home / "stick"), (Files{{"Mary.not", "strokes"}}));
}

TEST_F(Backup, AUserMovesToAComputerWithoutTheOldFolders) {
  constexpr int kSameName = 0;
  for (const int round : {kSameName, 1, 2}) {
    SCOPED_TRACE(round);
    mary.Answer(str::kFoldersAreLost, round == 2 ? Answer::kNo : Answer::kYes);
    mary.Answer(str::kLoadRestoredUser, Answer::kYes);
    const std::string name = "Ann" + std::to_string(round);
    user.settings.general.main_dictionary = name + ".dix";
    for (const char* folder : {"JOB", "NOT", "DIXMAIN"}) {
      user.SetNamedFolder(folder, home / "drive" / folder);
    }
    ASSERT_TRUE(user.SaveAs(name + ".ini"));
    home.Write("drive/DIXMAIN/" + name + ".dix", "entries");
    home.Write("drive/NOT/a.not", "strokes");
    home.Write("drive/JOB/a.qvx", "text");
    const fs::path stick = home / ("stick" + name);
    fs::create_directory(stick);
    std::vector<fs::path> files = ListWorkFiles();
    files.insert(files.end(), {user.user_file(), GetMainDictionaryPath(user)});
    ASSERT_TRUE(BackupFiles(files, stick));
    // On other computers and sticks, names may turn into capitals.
    if (round == 1) fs::rename(stick / (name + ".ini"), stick / (name + ".INI"));

    // Makes the drive's folder impossible to restore: there is a file in its place.
    fs::remove_all(home / "drive");
    home.Write("drive", "");
    fs::remove(user.user_file());
    user.settings = DefaultSettings();
    ASSERT_TRUE(user.SaveAs(round == kSameName ? name + ".ini" : "New.ini"));
    const fs::path new_jobs = user.ResolveFolder("JOB");
    RestoreAll(stick);
    EXPECT_EQ(user.user_file().stem(), name);
    EXPECT_THAT(LastTold(str::kFoldersAreLost),
                AllOf(HasSubstr((home / "drive/NOT").native()), HasSubstr(new_jobs.native())));
    EXPECT_EQ(ReadFiles(new_jobs)["a.not"], "strokes");
    const fs::path expected = round == 2 ? home / "drive/NOT" : new_jobs;
    EXPECT_EQ(user.ResolveFolder("NOT"), expected);
    EXPECT_EQ(IsRegularFile(GetMainDictionaryPath(user)), round != 2);
    fs::remove(home / "drive");
  }
}

TEST_F(Backup, WhoComesToTheNewComputerLaterFindsHisDictionaryToo) {
  const std::string name = "Jos\xE9 N. v. 2";  // in the user's code page
  const fs::path mary_file = user.user_file();
  user.settings.general.main_dictionary = name + ".dix";
  user.SetNamedFolder("DIXMAIN", home / "drive/dictionaries");
  ASSERT_TRUE(user.SaveAs(name + ".ini"));
  const fs::path dictionary = GetMainDictionaryPath(user), file = user.user_file();
  ASSERT_TRUE(ReplaceFile(dictionary, "entries"));
  fs::create_directory(home / "stick");
  ASSERT_TRUE(BackupFiles({file, dictionary}, home / "stick"));

  fs::remove_all(home / "drive");
  home.Write("drive", "");
  fs::remove(file);
  ASSERT_TRUE(user.LoadUser(mary_file));
  mary.Answer(str::kLoadRestoredUser, Answer::kNo);
  mary.Answer(str::kFoldersAreLost, Answer::kYes);
  RestoreAll(home / "stick");
  EXPECT_EQ(user.user_file(), mary_file);
  ASSERT_TRUE(user.LoadUser(file));
  std::string entries;
  EXPECT_TRUE(ReadWholeFile(GetMainDictionaryPath(user), entries));
  EXPECT_EQ(entries, "entries");
}

TEST_F(Backup, AListCannotLeadOutOfItsFolder) {
  home.Write("disk/DISKETTE.1", "../x\r\n..%u002Fy\r\n/etc/passwd\r\n..\r\ngood\r\ngood\r\n");
  EXPECT_THAT(ReadBackupSource(home / "disk").names, ElementsAre("good"));
}

TEST_F(Backup, HoldsWhatIsOpenAsItIsNow) {
  auto transcript = registry.transcripts.Open(jobs / "Smith.qvx");
  CDocHandle at(*transcript);
  InsertText(at, u"not saved yet");
  for (const char* name : {"Jones.qvx", "Brown.qvx"}) {
    CEngDoc crashed;
    ASSERT_TRUE(OnOpenDocument(crashed, jobs / name));
    CDocHandle there(crashed);
    InsertText(there, u"testimony");
    crashed.SetInfoString(DocInfoKey::kLiveSince, u"0 0 0");
    const bool was_read_since = name[0] == 'B';  // otherwise the words are only in its log
    WriteFile(crashed, was_read_since, false);
    crashed.Get<Saving>().Wait();
  }
  registry.hooks.write_last_words = [](CEngDoc& document) {  // these words are only in its notes
    CDocHandle end(document);
    end.MoveToDocumentEnd();
    InsertText(end, u" last words");
  };
  {
    CDixDoc crashed;  // the entry is only in its journal
    ASSERT_TRUE(crashed.OnOpenDocument(jobs / "Smith.dix"));
    crashed.AddTextKeyEntry("btw", "by the way");
  }
  for (const fs::path& file : ListWorkFiles()) EXPECT_NE(file.filename().native()[0], '.') << file;
  fs::create_directory(home / "stick");
  ASSERT_TRUE(
      BackupFiles({jobs / "Smith.qvx", jobs / "Jones.qvx", jobs / "Brown.qvx", jobs / "Smith.dix"},
                  home / "stick"));
  for (const char* name : {"Jones.qvx", "Brown.qvx"}) {
    auto crashed = registry.transcripts.Open(home / "stick" / name);
    EXPECT_EQ(crashed->GetFirstParagraph().GetPlainText(), u"testimony last words") << name;
  }
  EXPECT_EQ(registry.dictionaries.Open(home / "stick/Smith.dix")->GetIndex().GetCount(), 1);
  auto copy = registry.transcripts.Open(home / "stick/Smith.qvx");
  EXPECT_EQ(copy->GetFirstParagraph().GetPlainText(), u"not saved yet");
}

TEST_F(Backup, SettingsComeBackFromTheBackupFolderAndSayWhereTheRestBelongs) {
  user.SetNamedFolder("DIXMAIN", home / "dictionaries");
  user.settings.general.trellis_password = "open sesame";
  home.Write("dictionaries/Mary.dix", "entries");
  const fs::path folder = GetBackupFolder(BackupPlace::kBackupFolder);
  ASSERT_TRUE(BackupFiles({user.user_file(), GetMainDictionaryPath(user)}, folder));
  EXPECT_THAT(mary.Asked(), ElementsAre(str::kBackupIsOnSameDisk));
  EXPECT_THAT(ReadFiles(folder)["Mary.ini"], Not(HasSubstr("open sesame")));

  // A new user of the same name is saved, which renews the copy of the settings in that folder. The
  // older one must be restored all the same.
  user.settings = DefaultSettings();
  ASSERT_TRUE(user.Save());
  fs::remove_all(home / "dictionaries");
  RestoreAll(folder);
  EXPECT_EQ(user.settings.general.user_name, "Mary Jones");
  EXPECT_EQ(GetMainDictionaryPath(user), home / "dictionaries/Mary.dix");
  EXPECT_EQ(home.Read("dictionaries/Mary.dix"), "entries");
  EXPECT_EQ(mary.Asked().back(), str::kPasswordsNotRestored);
}

}  // namespace
}  // namespace quorvex
