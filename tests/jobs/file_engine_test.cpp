#include "jobs/files/file_engine.h"

#include <cstdlib>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "jobs/files/file_steps.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "support/fake_clock.h"
#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace std::string_literals;
using enum FileOutcome;
using testing::ElementsAre;
using testing::HasSubstr;

struct FileEngine : testing::Test {
  FileEngine() { setenv("XDG_DATA_HOME", (folder / "data").c_str(), 1); }
  ~FileEngine() override {
    SetFileFault({});
    unsetenv("XDG_DATA_HOME");
  }

  std::vector<FileTransfer> ThreeFiles() {
    fs::create_directory(folder / "to");
    return IntoFolder({folder.Write("a.not", "new a"), folder.Write("b.qvx", "new b"),
                       folder.Write("c.dix", "new c")},
                      folder / "to");
  }
  std::ptrdiff_t CountIn(std::string_view name) const {
    return std::distance(fs::directory_iterator(folder / name), fs::directory_iterator());
  }

  TempFolder folder;
  ScriptedPrompts user;
};

TEST_F(FileEngine, AsksAboutFilesInAnyLetterCaseAndMovesOnlyWhatArrived) {
  folder.Write("to/A.NOT", "old a");
  folder.Write("to/b.qvx", "old b");
  user.Answer(str::kOverwriteFile, {Answer::kYes, Answer::kNo});
  EXPECT_THAT(TransferFiles(ThreeFiles(), {.move = true}).outcomes,
              ElementsAre(kDone, kSkipped, kDone));
  EXPECT_EQ(folder.Read("to/A.NOT") + folder.Read("to/b.qvx"), "new aold b");
  EXPECT_EQ(folder.Read("a.not") + folder.Read("b.qvx") + folder.Read("c.dix"), "new b");
  EXPECT_EQ(CountIn("to"), 3);
}

TEST_F(FileEngine, NothingThatIsOverwrittenIsLostButAnOlderBackup) {
  constexpr std::time_t kDay = 24 * 3600;
  const struct {
    std::time_t target_is_later_by;
    bool renews_backup;
    Buttons buttons;
    const char* kept;
  } cases[] = {{-kDay, false, Buttons::kYesNoCancel, "old"},
               {kDay, false, Buttons::kYesNoCancelSafe, "old"},
               {-kDay, true, Buttons::kYesNoCancel, ""},
               {kDay, true, Buttons::kYesNoCancelSafe, "old"}};
  user.Answer(str::kOverwriteFile, Answer::kYes);
  for (const auto& c : cases) {
    fs::remove_all(folder / "data");
    const fs::path source = folder.Write("a.not", "new");
    const fs::path target = folder.Write("to/a.not", "old");
    fs::last_write_time(target,
                        fs::last_write_time(source) + std::chrono::seconds(c.target_is_later_by));
    TransferFiles({{source, target}}, {.renews_backup = c.renews_backup});
    EXPECT_EQ(folder.Read("to/a.not") + folder.Read("data/Trash/files/a.not"), "new"s + c.kept);
    EXPECT_EQ(user.questions().back().buttons, c.buttons);
    EXPECT_THAT(user.questions().back().extra,
                HasSubstr(c.target_is_later_by > 0 ? "which is newer" : "with 3 bytes"));
  }
}

TEST_F(FileEngine, ADictionaryIsAsNewAsItsJournal) {
  const fs::path source = folder.Write("a.dix", "last week's");
  const auto week = std::chrono::hours(7 * 24);
  fs::last_write_time(folder.Write("to/a.dix", "old"), fs::last_write_time(source) - week);
  fs::last_write_time(folder.Write("to/a.MOD", "today's"), fs::last_write_time(source) + week);
  TransferFiles({{source, folder / "to/a.dix"}});
  EXPECT_EQ(user.questions().back().buttons, Buttons::kYesNoCancelSafe);
  EXPECT_THAT(user.questions().back().extra, HasSubstr("which is newer"));
}

TEST_F(FileEngine, StopsAtAClosedQuestionAndSkipsWhatStaysInUse) {
  folder.Write("to/b.qvx", "old b");
  const auto release = [](const fs::path& file) { return file.filename() != "a.not"; };
  EXPECT_THAT(TransferFiles(ThreeFiles(), {.release_target = release}).outcomes,
              ElementsAre(kSkipped, kNotReached, kNotReached));
  EXPECT_EQ(CountIn("to"), 1);
}

TEST_F(FileEngine, LosesNothingToAFullDiskOrToItself) {
  const fs::path source = folder.Write("a.wav", std::string(5000, 'x'));
  const fs::path target = folder.Write("to/a.wav", "old");
  {
    const FullDisk full(1000);
    user.Answer(str::kCopyError, {0, 1});
    EXPECT_THAT(TransferFiles({{source, target}}, {.ask_before_overwriting = false}).outcomes,
                ElementsAre(kFailed));
  }
  EXPECT_THAT(user.Asked(), ElementsAre(str::kCopyError, str::kCopyError));
  EXPECT_EQ(folder.Read("to/a.wav"), "old");
  EXPECT_EQ(CountIn("to"), 1);
  for (const bool move : {false, true}) {
    EXPECT_FALSE(TransferFiles({{source, source}}, {.move = move}).IsComplete());
    EXPECT_EQ(GetFileSize(source), 5000u);
  }
}

TEST_F(FileEngine, ACopyThatIsGivenUpLeavesTheOldFile) {
  const fs::path source = folder.Write("a.wav", "new");
  EXPECT_FALSE(
      CopyFileWatched(source, folder.Write("to/a.wav", "old"), [](std::size_t) { return false; }));
  EXPECT_EQ(folder.Read("to/a.wav"), "old");
  user.CancelProgressAfter(0);
  EXPECT_EQ(TransferFiles(ThreeFiles()).Count(kNotReached), 3);
  EXPECT_THAT(user.Asked(), ElementsAre());
}

TEST_F(FileEngine, HalfACopyGoesOnlyWhenNobodyCanBeWritingIt) {
  for (const char* name : {"to/.~12-0.tmp", "to/.~letter.tmp"}) folder.Write(name, "half");
  RemoveAbandonedCopies(folder / "to");
  EXPECT_EQ(CountIn("to"), 2);
  FakeClock clock;
  clock.SetNow(std::chrono::system_clock::now() + std::chrono::hours(2));
  RemoveAbandonedCopies(folder / "to");
  EXPECT_EQ(folder.Read("to/.~12-0.tmp") + folder.Read("to/.~letter.tmp"), "half");
}

TEST_F(FileEngine, RenamingNeverReplacesAndIsUndone) {
  RenameBatch batch;
  folder.Write("Jones.QVX", "jones");
  EXPECT_TRUE(batch.Rename(folder.Write("smith.not", "notes"), folder / "SMITH.not"));
  EXPECT_TRUE(batch.Rename(folder.Write("li.dix", "entries"), folder / "smith.dix"));
  EXPECT_THAT(batch.Rename(folder.Write("smith.qvx", "smith"), folder / "jones.qvx").reason(),
              HasSubstr("Jones.QVX already exists"));
  batch.RollBack();
  EXPECT_EQ(folder.Read("smith.not") + folder.Read("li.dix") + folder.Read("Jones.QVX"),
            "notesentriesjones");
}

TEST_F(FileEngine, TheTrashKeepsFilesOfOneNameApartAndAsksWhenItTakesNone) {
  setenv("XDG_DATA_HOME", (folder / "data").c_str(), 1);
  EXPECT_TRUE(DeleteFiles({folder.Write("a b.qvx", "first")}, true).IsAllDone());
  EXPECT_TRUE(DeleteFiles({folder.Write("a b.qvx", "second")}, true).IsAllDone());
  EXPECT_EQ(folder.Read("data/Trash/files/a b.qvx"), "first");
  EXPECT_EQ(folder.Read("data/Trash/files/a b.2.qvx"), "second");
  EXPECT_THAT(folder.Read("data/Trash/info/a b.2.qvx.trashinfo"), HasSubstr("/a%20b.qvx\n"));

  const fs::path file = folder.Write("c.qvx", "third");
  const FullDisk full(0);
  user.Answer(str::kDeletePermanently, {Answer::kNo, Answer::kYes});
  EXPECT_THAT(DeleteFiles({file}, true).outcomes, ElementsAre(kFailed));
  EXPECT_TRUE(PathExists(file));
  EXPECT_THAT(DeleteFiles({file}, true).outcomes, ElementsAre(kDone));
  EXPECT_FALSE(PathExists(file));
  EXPECT_EQ(CountIn("data/Trash/info"), 2);
  unsetenv("XDG_DATA_HOME");
}

}  // namespace
}  // namespace quorvex
