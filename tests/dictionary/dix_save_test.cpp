#include <csignal>
#include <map>
#include <random>
#include <thread>

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/post.h"
#include "core/time/clock.h"
#include "dictionary/dix_copying.h"
#include "dictionary/dix_registry.h"
#include "dictionary/files/dix_text_lines.h"
#include "made_entries.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "support/random_runs.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
namespace fs = std::filesystem;

using Texts = std::map<std::string, std::string>;

Texts AllOf(CDixDoc& dictionary) {
  Texts texts;
  for (int i = 0; i < dictionary.GetIndex().GetCount(); ++i) {
    DixEntry entry;
    dictionary.GetIndex().GetEntryAt(i, entry);
    texts[DixEntryStenoText(entry)] = entry.text;
  }
  return texts;
}

/// The entries that another program finds when it opens the dictionary now.
Texts Reopened(const fs::path& path) {
  CDixDoc dictionary;
  EXPECT_TRUE(dictionary.OnOpenDocument(path));
  return AllOf(dictionary);
}

std::vector<std::string> FilesIn(const TempFolder& folder) {
  std::vector<std::string> names;
  for (const auto& file : fs::directory_iterator(folder.path())) {
    names.push_back(file.path().filename());
  }
  std::ranges::sort(names);
  return names;
}

class Saving : public testing::Test {
 protected:
  ~Saving() override { SetFileFault({}); }

  ScriptedPrompts user;
  TempFolder folder;
  fs::path path = folder / "main.dix";
};

TEST_F(Saving, FoldsTheJournalIntoTheFile) {
  CDixDoc dictionary;
  ASSERT_TRUE(dictionary.OnOpenDocument(path));
  EXPECT_THAT(FilesIn(folder), ElementsAre("main.dix"));
  dictionary.SetBackupFolder(folder / "backup");
  fs::create_directory(folder / "backup");

  dictionary.StoreEntry(Entry("KAT", "cat"));
  EXPECT_THAT(FilesIn(folder), ElementsAre("backup", "main.MOD", "main.dix"));
  EXPECT_TRUE(dictionary.SaveDictionary());
  EXPECT_THAT(FilesIn(folder), ElementsAre("backup", "main.dix"));
  EXPECT_FALSE(dictionary.IsModified());
  EXPECT_EQ(folder.Read("backup/main.db0"), folder.Read("main.dix"));

  // A change that is made while a save is running must be saved by the next one.
  dictionary.StoreEntry(Entry("TKOG", "dog"));
  SetFileFault([&](std::string_view step, const fs::path&) {
    if (step == "rename") dictionary.store().MarkSaved(0);
    return false;
  });
  dictionary.SaveInBackground();
  dictionary.StoreEntry(Entry("TPEURB", "fish"));
  while (dictionary.IsSaving()) std::this_thread::yield();
  EXPECT_TRUE(dictionary.IsModified());
  EXPECT_EQ(Reopened(path), AllOf(dictionary));
  EXPECT_THAT(user.questions(), IsEmpty());
}

TEST_F(Saving, BacksUpUnderItsOwnName) {
  fs::create_directory(folder / "backup");
  CDixDoc dictionary;
  ASSERT_TRUE(dictionary.OnOpenDocument(folder / "Peña.dix"));
  dictionary.SetBackupFolder(folder / "backup");
  dictionary.StoreEntry(Entry("KAT", "cat"));
  EXPECT_TRUE(dictionary.SaveDictionary());
  EXPECT_EQ(folder.Read("backup/Peña.db0"), folder.Read("Peña.dix"));
}

/// Every step of a save (write, flush, rename, delete) fails once, as on a full disk, and the
/// program ends there. Afterwards the dictionary must still have every change.
/// Whoever mails the file knows nothing of the journal.
TEST_F(Saving, GivesOtherProgramsAFileWithAllChanges) {
  DixRegistry registry;
  DixRegistry::Lease dictionary = registry.Open(path);
  dictionary->SetBackupFolder(folder / "backup");
  fs::create_directory(folder / "backup");
  dictionary->StoreEntry(Entry("KAT", "cat"));
  registry.SaveForOthers();
  while (dictionary->IsSaving()) std::this_thread::yield();
  fs::copy_file(path, folder / "mailed.dix");
  EXPECT_THAT(Reopened(folder / "mailed.dix"), ElementsAre(std::pair("KAT", "cat")));
  EXPECT_TRUE(fs::is_empty(folder / "backup")) << "it keeps ten whole evenings";
  registry.Close(dictionary);
  EXPECT_TRUE(fs::exists(folder / "backup/main.db0"));
}

TEST_F(Saving, SurvivesEveryFailure) {
  int failing_step = 0;
  for (bool failed = true; failed; ++failing_step) {
    SCOPED_TRACE(failing_step);
    failed = false;
    const std::string steno = MadeSteno(failing_step);
    Texts before;
    {
      CDixDoc dictionary;
      ASSERT_TRUE(dictionary.OnOpenDocument(path));
      before = AllOf(dictionary);
      dictionary.StoreEntry(Entry(steno, "new"));
      user.Forget();
      int steps = 0;
      SetFileFault([&](std::string_view, const fs::path&) {
        return steps++ == failing_step ? (failed = true) : false;
      });
      const bool saved = dictionary.SaveDictionary();
      SetFileFault({});
      EXPECT_EQ(saved, user.questions().empty()) << "a failure is told, once";
      EXPECT_EQ(dictionary.IsModified(), !saved);
    }
    Texts after = before;
    after[steno] = "new";
    EXPECT_EQ(Reopened(path), after);
    fs::remove(folder / "main.MOD");
    const Texts in_file = Reopened(path);
    EXPECT_TRUE(in_file == before || in_file == after) << "the old or the new file, whole";
    folder.Write("main.dix", "");
  }
  EXPECT_GT(failing_step, 3);
}

/// The program is killed without a chance to clean up.
TEST_F(Saving, KeepsAThousandChangesThroughAKill) {
  Texts expected;
  for (int i = 0; i < 1000; ++i) {
    if (i % 10 != 9) expected[MadeSteno(i)] = MadeText(i) + "|\xFF";
  }
  const pid_t child = fork();
  if (child == 0) {
    CDixDoc dictionary;
    if (!dictionary.OnOpenDocument(path)) _exit(1);
    for (int i = 0; i < 1000; ++i) {
      dictionary.StoreEntry(Entry(MadeSteno(i), "first"));
      dictionary.StoreEntry(Entry(MadeSteno(i), MadeText(i) + "|\xFF"));
      // A window deletes an entry through its row in the index, not through the document.
      if (i % 10 == 9) {
        DixSortIndex& index = dictionary.GetIndex();
        index.DeleteAt(index.Find(Entry(MadeSteno(i))));
      }
    }
    kill(getpid(), SIGKILL);
  }
  int status = 0;
  ASSERT_EQ(waitpid(child, &status, 0), child);
  ASSERT_TRUE(WIFSIGNALED(status));
  EXPECT_EQ(Reopened(path), expected);

  const auto journal_size = fs::file_size(folder / "main.MOD");
  EXPECT_EQ(Reopened(path), expected);
  EXPECT_EQ(fs::file_size(folder / "main.MOD"), journal_size) << "read, not written again";
  DixRegistry registry;
  auto lease = registry.Open(path);
  registry.Close(lease);
  EXPECT_THAT(FilesIn(folder), ElementsAre("main.dix"));
  EXPECT_EQ(Reopened(path), expected);
}

/// Several programs have the dictionary open, change it, save it, and end with or without saving,
/// in any order. In the end, every entry must be as it was last changed.
TEST_F(Saving, KeepsTheWorkOfAllRunningPrograms) {
  std::mt19937 random(11);
  Texts expected;
  std::vector<std::unique_ptr<CDixDoc>> programs(3);
  for (int round = 0; round < 1500; ++round) {
    auto& program = programs[random() % programs.size()];
    if (!program) {
      program = std::make_unique<CDixDoc>();
      ASSERT_TRUE(program->OnOpenDocument(path));
      ASSERT_EQ(AllOf(*program), expected);
    }
    const std::string steno = MadeSteno(static_cast<int>(random() % 60));
    switch (random() % 13) {
      case 0:
        program.reset();
        break;
      case 1:
        ASSERT_TRUE(program->SaveDictionary());
        break;
      case 12:
        program->TakeInOthers();
        Post::Get().Run();
        ASSERT_EQ(AllOf(*program), expected);
        break;
      case 2:
      case 3:
      case 4:
        program->DeleteEntry(Entry(steno));
        expected.erase(steno);
        break;
      default:
        expected[steno] = MadeText(round);
        program->StoreEntry(Entry(steno, expected[steno]));
    }
  }
  EXPECT_EQ(Reopened(path), expected);
}

/// A service that keeps the folders of two computers alike puts the other one's files in place of
/// these while the program is open.
class ReplacedDictionary : public Saving {
 protected:
  ReplacedDictionary() {
    fs::create_directories(other.parent_path());
    CDixDoc dictionary;
    EXPECT_TRUE(dictionary.OnOpenDocument(path));
    for (const char* steno : {"KAT", "TKOG"}) dictionary.StoreEntry(Made(steno, "old", -5000));
    EXPECT_TRUE(dictionary.SaveDictionary());
    Carry(path, other);
  }

  static DixEntry Made(std::string_view steno, std::string_view text, int seconds_from_now) {
    DixEntry entry = Entry(steno, text);
    entry.created = GetUnixTime() + seconds_from_now;
    return entry;
  }
  /// Such a service keeps the time at which a file was written.
  static void Carry(const fs::path& from, const fs::path& to) {
    const fs::path coming = to.parent_path() / "coming";
    fs::copy_file(from, coming);
    fs::last_write_time(coming, fs::last_write_time(from) - std::chrono::minutes(1));
    fs::rename(coming, to);
  }

  fs::path other = folder / "other/main.dix";
};

TEST_F(ReplacedDictionary, GetsWhatThisProgramHasChangedAndWhatHasCome) {
  const fs::path journal = folder / "main.MOD";
  const fs::path other_journal = folder / "other/main.MOD";
  const struct {
    const char* what;
    const char* text;  ///< "walrus" is defined here
    bool saved;        ///< on the other computer, so there's no journal
    bool more;         ///< something is defined here after that, too
  } cases[] = {
      {"another journal", "otter", false, false},
      {"another journal of the same length", "badger", false, false},
      {"another journal, which has grown here", "badger", false, true},
      {"another file", "badger", true, false},
      {"another file, and a new journal", "badger", true, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const std::string before = folder.Read("main.dix");
    DixRegistry registry;
    auto here = registry.Open(path);
    auto there = registry.Open(other);
    here->StoreEntry(Made("SKWUF", "walrus", 0));
    here->DeleteEntry(Entry("KAT"));
    there->StoreEntry(Made("SKWAF", c.text, 0));
    there->DeleteEntry(Entry("KAT"));
    if (c.saved) {
      registry.Close(there);
      Carry(other, path);
      fs::remove(journal);
    } else {
      Carry(other_journal, journal);
    }
    Texts expected = {{"SKWUF", "walrus"}, {"SKWAF", c.text}, {"TKOG", "old"}};
    if (c.more) here->StoreEntry(Made("SKWEF", expected["SKWEF"] = "heron", 0));
    registry.Close(here);
    EXPECT_EQ(Reopened(path), expected);
    EXPECT_FALSE(fs::exists(journal));
    EXPECT_THAT(user.questions(), IsEmpty());

    there.reset();
    fs::remove(other_journal);
    folder.Write("main.dix", before);
    folder.Write("other/main.dix", before);
  }
}

/// Whatever the service replaces and whenever, all that was defined and deleted here is in the file
/// at the end.
TEST_F(ReplacedDictionary, NeverLacksWhatWasChangedHere) {
  const auto own_entries = [](Texts all) {
    std::erase_if(all, [](const auto& entry) { return entry.second == "there"; });
    return all;
  };
  for (const unsigned seed : RandomSeeds(20)) {
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    fs::remove(path);
    fs::remove(other);
    Texts expected;
    DixRegistry registry;
    auto here = registry.Open(path);
    auto there = registry.Open(other);
    for (int round = 0; round < 40; ++round) {
      const int number = static_cast<int>(random() % 10);
      const std::string steno = MadeSteno(number);
      switch (random() % 9) {
        case 0:
          ASSERT_TRUE(here->SaveDictionary());
          break;
        case 8:
          here->TakeInOthers();
          while (here->IsSaving()) std::this_thread::yield();
          Post::Get().Run();
          ASSERT_EQ(own_entries(AllOf(*here)), expected);
          break;
        case 1:
          ASSERT_TRUE(there->SaveDictionary());
          break;
        case 2:
          Carry(other, path);
          break;
        case 3:
          fs::remove(folder / "main.MOD");
          if (fs::exists(folder / "other/main.MOD")) {
            Carry(folder / "other/main.MOD", folder / "main.MOD");
          }
          break;
        case 4:
          here->DeleteEntry(Entry(steno));
          expected.erase(steno);
          break;
        case 5:
          there->StoreEntry(Made(MadeSteno(100 + number), "there", 0));
          break;
        default:
          expected[steno] = MadeText(round);
          here->StoreEntry(Made(steno, expected[steno], 0));
      }
    }
    here->StoreEntry(Made("KAT", expected["KAT"] = "cat", 0));
    registry.Close(here);
    ASSERT_EQ(own_entries(Reopened(path)), expected);
    there.reset();
    fs::remove(folder / "other/main.MOD");
  }
}

TEST_F(ReplacedDictionary, KeepsTheLaterTextAndTellsWhatGaveWay) {
  const struct {
    int seconds;  ///< from the change here to that on the other computer
    const char* stays;
    const char16_t* told;
  } cases[] = {{100, "tomcat", u"KAT: wildcat → tomcat"},
               {-100, "wildcat", u"KAT: tomcat → wildcat"}};
  const std::string before = folder.Read("main.dix");
  for (const auto& c : cases) {
    for (const bool crashes : {false, true}) {
      SCOPED_TRACE(std::string(c.stays) + (crashes ? " after a crash" : " at the end"));
      DixRegistry registry;
      auto here = registry.Open(path);
      here->StoreEntry(Entry("KAT", "wildcat"));
      here->StoreEntry(Entry("TKOG", "hound"));
      {
        CDixDoc there;
        ASSERT_TRUE(there.OnOpenDocument(other));
        there.DeleteEntry(Entry("KAT"));
        there.StoreEntry(Made("KAT", "tomcat", c.seconds));
        ASSERT_TRUE(there.SaveDictionary());
      }
      if (crashes) here.reset();
      Carry(other, path);
      if (crashes) here = registry.Open(path);
      registry.Close(here);
      EXPECT_THAT(user.Asked(), ElementsAre(str::kDictionaryChangedElsewhere));
      EXPECT_THAT(user.questions()[0].extra, HasSubstr(EscapedText(c.told)));
      EXPECT_EQ(Reopened(path), (Texts{{"KAT", c.stays}, {"TKOG", "hound"}}));
      EXPECT_FALSE(fs::exists(folder / "main.MOD")) << "told once";
      user.Forget();
      folder.Write("main.dix", before);
      folder.Write("other/main.dix", before);
    }
  }
}

/// The program was left open overnight.
TEST_F(ReplacedDictionary, IsTakenInWhenWorkBegins) {
  DixRegistry registry;
  auto here = registry.Open(path);
  here->StoreEntry(Made("KAT", "wildcat", 0));
  here->StoreEntry(Made("SKWUF", "walrus", 0));
  {
    CDixDoc there;
    ASSERT_TRUE(there.OnOpenDocument(other));
    there.StoreEntry(Made("SKWAF", "heron", 0));
    there.DeleteEntry(Entry("TKOG"));
    there.DeleteEntry(Entry("KAT"));
    there.StoreEntry(Made("KAT", "tomcat", 100));
    ASSERT_TRUE(there.SaveDictionary());
  }
  Carry(other, path);
  const Texts joined = {{"SKWAF", "heron"}, {"SKWUF", "walrus"}, {"KAT", "tomcat"}};
  registry.TakeInOthers();
  Post::Get().Run();
  EXPECT_EQ(AllOf(*here), joined);
  EXPECT_THAT(user.Asked(), ElementsAre(str::kDictionaryChangedElsewhere));
  here->StoreEntry(Made("PWEU", "by", 0), CDixDoc::kNewEntry);
  registry.TakeInOthers();
  EXPECT_TRUE(here->store().CanUndo()) << "there was nothing new";
  here->Undo();
  registry.Close(here);
  EXPECT_EQ(Reopened(path), joined);
  EXPECT_THAT(user.Asked(), ElementsAre(str::kDictionaryChangedElsewhere)) << "told once";
}

TEST_F(ReplacedDictionary, TellsOnceOfAVersionThatWasPutAside) {
  fs::copy_file(other, folder / "main (conflicted copy 2027-01-02).dix");
  fs::copy_file(other, folder / "main (1).dix");
  folder.Write("main (1).qvx", "another job");
  for (int i = 0; i < 2; ++i) Reopened(path);
  EXPECT_THAT(user.Asked(), ElementsAre(str::kDictionaryPutAside));
  EXPECT_EQ(user.questions()[0].extra, "\nmain (conflicted copy 2027-01-02).dix");
}

/// The clock was a day ahead when the dictionary was saved.
TEST_F(ReplacedDictionary, NeedsNoRightClockForItsOwnJournal) {
  {
    CDixDoc dictionary;
    ASSERT_TRUE(dictionary.OnOpenDocument(path));
    dictionary.StoreEntry(Made("PWEU", "by", 90000));
    ASSERT_TRUE(dictionary.SaveDictionary());
    dictionary.StoreEntry(Entry("PWEU", "buy"));
  }
  EXPECT_EQ(Reopened(path).at("PWEU"), "buy");
  EXPECT_THAT(user.questions(), IsEmpty());
}

TEST_F(Saving, TakesUpWhatAnInterruptedSaveLeft) {
  {
    CDixDoc dictionary;
    ASSERT_TRUE(dictionary.OnOpenDocument(path));
    dictionary.StoreEntry(Entry("KAT", "cat"));
    ASSERT_TRUE(dictionary.SaveDictionary());
    dictionary.StoreEntry(Entry("TKOG", "dog"));
  }
  // Earlier versions saved by two renames, between which there was no file of the dictionary's
  // name. A crash there left these two files.
  folder.Write("$$TEMP$$.TCX", "half a fi");
  fs::rename(path, folder / "$$TEMP$$.TOX");
  EXPECT_EQ(Reopened(path), (Texts{{"KAT", "cat"}, {"TKOG", "dog"}}));
  EXPECT_THAT(Reopened(folder / "other.dix"), IsEmpty()) << "a new dictionary in that folder";
}

TEST_F(Saving, LeavesSharedAndReadOnlyFilesAlone) {
  folder.Write("main.dix", "");
  fs::permissions(path, fs::perms::owner_read);
  {
    CDixDoc dictionary;
    ASSERT_TRUE(dictionary.OnOpenDocument(path));
    EXPECT_THAT(user.Asked(), ElementsAre(str::kReadOnlyFile));
    dictionary.StoreEntry(Entry("KAT", "cat"));
    EXPECT_TRUE(dictionary.SaveDictionary());
    EXPECT_FALSE(SaveForCopy(dictionary));
  }
  DixRegistry registry;
  EXPECT_FALSE(SaveForCopy(path, registry));
  EXPECT_EQ(std::ranges::count(user.Asked(), str::kCopyLacksEntries), 2);
  EXPECT_EQ(folder.Read("main.dix"), "");
  EXPECT_EQ(Reopened(path).size(), 1u) << "the change waits in the journal";
}

TEST_F(Saving, HasOneJournalForEveryWayToTheFile) {
  folder.Write("main.dix", "");
  const fs::perms shared = fs::perms::owner_read | fs::perms::owner_write | fs::perms::group_read |
                           fs::perms::group_write;
  fs::permissions(path, shared);
  fs::create_symlink("main.dix", folder / "link.dix");
  CDixDoc dictionary;
  ASSERT_TRUE(dictionary.OnOpenDocument(folder / "link.dix"));
  dictionary.StoreEntry(Entry("KAT", "cat"));
  EXPECT_EQ(Reopened(path), (Texts{{"KAT", "cat"}}));
  EXPECT_EQ(fs::status(folder / "main.MOD").permissions(), shared) << "colleagues write there too";
}

TEST_F(Saving, TellsOfChangesThatReachNoDiskAndOffersAnotherPlace) {
  constexpr int kTryAgain = 0, kOtherFile = 1, kGiveUp = 2;
  fs::create_directory(folder / "docs");
  SystemPlaces places;
  places.documents = folder / "docs";
  CUserSet settings(places);
  const UserSetReplacement replacement(settings);
  const struct {
    bool shared;
    std::vector<int> answers;
    const char* copy;
  } cases[] = {
      {true, {kTryAgain, kOtherFile}, "docs/rescued.dix"},
      {false, {Answer::kClosed}, "docs/EMERGENCY BACKUP 0 of main.dix"},
      {false, {kGiveUp}, nullptr},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.answers.back());
    SetFileFault({});
    user.Forget();
    DixRegistry registry;
    auto dictionary = registry.Open(path);
    dictionary->SetNoWrite(c.shared);
    SetFileFault([&](std::string_view, const fs::path& file) { return file.stem() == "main"; });
    dictionary->StoreEntry(Entry("KAT", "cat"));
    dictionary->StoreEntry(Entry("TKOG", "dog"));
    EXPECT_THAT(user.questions(), IsEmpty()) << "not in the middle of a translation";
    Post::Get().Run();
    ASSERT_EQ(user.questions().size(), 1u);
    EXPECT_THAT(user.questions()[0].extra, HasSubstr("the disk is full"));
    EXPECT_FALSE(dictionary->SaveDictionary());
    EXPECT_THAT(user.questions().back().text, HasSubstr("are not on the disk"));

    user.Answer(str::kRescueDictionary, c.answers);
    user.Enter(str::kEnterFileName, {"rescued"});
    registry.Close(dictionary);
    if (c.copy != nullptr) {
      EXPECT_EQ(Reopened(folder / c.copy).size(), 2u);
    }
  }
  EXPECT_FALSE(fs::exists(folder / "docs/EMERGENCY BACKUP 1 of main.dix"));
}

TEST_F(Saving, WaitsForTheRightFolder) {
  const fs::path home = folder / "home";
  fs::create_directory(home);
  CDixDoc dictionary;
  ASSERT_TRUE(dictionary.OnOpenDocument(home / "main.dix"));
  dictionary.StoreEntry(Entry("KAT", "cat"));
  fs::rename(home, folder / "away");
  fs::create_directory(home);
  dictionary.StoreEntry(Entry("TKOG", "dog"));
  EXPECT_FALSE(dictionary.SaveDictionary());
  EXPECT_TRUE(fs::is_empty(home));

  fs::remove(home);
  fs::rename(folder / "away", home);
  dictionary.StoreEntry(Entry("PWEU", "by"));
  EXPECT_EQ(Reopened(home / "main.dix").size(), 3u);
}

TEST_F(Saving, NeedsNoJournalOnceTheFileHoldsTheChanges) {
  DixRegistry registry;
  auto dictionary = registry.Open(path);
  SetFileFault([](std::string_view step, const fs::path& file) {
    return step == "write" && file.extension() == ".MOD";
  });
  dictionary->StoreEntry(Entry("KAT", "cat"));
  EXPECT_TRUE(dictionary->SaveDictionary());
  Post::Get().Run();
  registry.Close(dictionary);
  EXPECT_THAT(user.questions(), IsEmpty());
  EXPECT_EQ(Reopened(path).size(), 1u);
}

TEST_F(Saving, DoesNotTakeARefusedLockForABusyOne) {
  CDixDoc dictionary;
  ASSERT_TRUE(dictionary.OnOpenDocument(path));
  dictionary.StoreEntry(Entry("KAT", "cat"));
  // A folder in place of the lock stops even an administrator.
  fs::create_directory(folder / ".main.dix.lock");
  EXPECT_FALSE(dictionary.SaveDictionary());
  ASSERT_EQ(user.questions().size(), 1u);
  EXPECT_THAT(user.questions()[0].text, HasSubstr("could not be saved in its folder"));
  EXPECT_THAT(user.questions()[0].text, HasSubstr("kept beside it"));
}

TEST_F(Saving, RefusesPathsThatLeadToNoFile) {
  fs::create_symlink("loop.dix", folder / "loop.dix");
  for (const fs::path& bad : {folder / "loop.dix", folder / (std::string(300, 'x') + ".dix"),
                              folder / "loop.dix/a.dix", folder.path()}) {
    SCOPED_TRACE(bad);
    user.Forget();
    EXPECT_EQ(DixRegistry().Open(bad), nullptr);
    EXPECT_EQ(user.questions().size(), 1u);
  }
}

TEST_F(Saving, StartsTheSessionsDictionaryAnew) {
  const fs::path session = folder / "$tranjob.dix";
  for (int i = 0; i < 2; ++i) {
    CDixDoc dictionary;
    ASSERT_TRUE(dictionary.OnOpenDocument(session));
    EXPECT_THAT(AllOf(dictionary), IsEmpty());
    dictionary.StoreEntry(Entry("KAT", "cat"));
    EXPECT_THAT(FilesIn(folder), ElementsAre("$tranjob.dix"));
    dictionary.ForgetChanges();
    EXPECT_TRUE(dictionary.SaveDictionary());
  }
}

TEST_F(Saving, RefusesOtherFiles) {
  const std::string old_format = std::string(kOldDixMagic) + "blocks";
  const struct {
    const char* what;
    std::string content;
    bool converts;
    int answer;
    bool opens;
    int alert;
  } cases[] = {
      {"other", "MZ and so on, for a while", false, 0, false, str::kNotOurFile},
      {"short", "Qvx 4.0", false, 0, false, str::kNotOurFile},
      {"damaged", std::string(kDixMagic) + "12345678", false, 0, false, 0},
      {"old, can't convert", old_format, false, 0, false, str::kNotOurFile},
      {"old, No", old_format, true, Answer::kNo, false, str::kConvertOlderDictionary},
      {"old, Yes", old_format, true, Answer::kYes, true, str::kConvertOlderDictionary},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    folder.Write("main.dix", c.content);
    auto options = std::make_shared<DixOptions>();
    if (c.converts) {
      options->convert_old = [](const fs::path&, std::vector<DixEntry>& entries) {
        entries = EntriesFromText("KAT\tcat");
        return true;
      };
    }
    user.Forget();
    user.Answer(str::kConvertOlderDictionary, c.answer);
    DixRegistry registry(options);
    auto dictionary = registry.Open(path);
    EXPECT_EQ(dictionary != nullptr, c.opens);
    EXPECT_THAT(user.Asked(), ElementsAre(c.alert));
    const auto& told = user.questions().front();
    EXPECT_THAT(told.text + told.extra, HasSubstr(path.native())) << "several may be opened";
    registry.Close(dictionary);
    EXPECT_EQ(folder.Read("main.dix") == c.content, !c.opens);
  }
  EXPECT_EQ(Reopened(path), (Texts{{"KAT", "cat"}}));

  user.Forget();
  CDixDoc dictionary;
  EXPECT_FALSE(dictionary.OnOpenDocument(folder / "nowhere/main.dix"));
  EXPECT_EQ(user.questions().size(), 1u);
}

/// The translator looks up entries while windows change, sort, undo and save.
TEST_F(Saving, LooksUpSafelyDuringChanges) {
  CDixDoc dictionary;
  ASSERT_TRUE(dictionary.OnOpenDocument(path));
  dictionary.StoreEntry(Entry("KAT", "cat"));
  dictionary.AddTextKeyEntry("teh", "the");
  std::atomic<bool> done = false;
  int wrong = 0;
  std::thread translator([&] {
    while (!done) {
      DixEntry entry = Entry("KAT TKOG");
      bool longer = false;
      bool composed = false;
      wrong += dictionary.LookupPrefix(entry, longer, true, true, composed) != 1;
      wrong += entry.text != "cat";
      std::string typed = "see teh";
      wrong += dictionary.MatchTextKeys(entry, typed) != 3;
    }
  });
  DixSortIndex& by_use = dictionary.store().CreateIndex();
  by_use.SetSort({DixSortKind::kUseCount, false, "", ""});
  for (int i = 0; i < 1500; ++i) {
    dictionary.StoreEntry(Entry(MadeSteno(5000 + i), MadeText(i)), CDixDoc::kNewEntry);
    if (i % 3 == 0) dictionary.store().Undo();
    if (i % 100 == 0) dictionary.SaveInBackground();
    EXPECT_GT(by_use.GetCount() + dictionary.GetTextIndex().GetCount(), 3);
  }
  done = true;
  translator.join();
  EXPECT_EQ(wrong, 0);
  EXPECT_TRUE(dictionary.SaveDictionary());
  EXPECT_EQ(Reopened(path), AllOf(dictionary));
}

TEST_F(Saving, TellsOnTheEnginesThreadThatABackgroundSaveFailed) {
  CDixDoc dictionary;
  ASSERT_TRUE(dictionary.OnOpenDocument(path));
  dictionary.StoreEntry(Entry("KAT", "cat"));
  SetFileFault([](std::string_view step, const fs::path&) { return step == "flush"; });
  dictionary.SaveInBackground();
  while (dictionary.IsSaving()) std::this_thread::yield();
  EXPECT_THAT(user.questions(), IsEmpty());
  Post::Get().Run();
  EXPECT_EQ(user.questions().size(), 1u);
}

}  // namespace
}  // namespace quorvex
