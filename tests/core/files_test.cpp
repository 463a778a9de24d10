#include "core/files/files.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/files/file_prompts.h"
#include "string_ids/core.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

std::size_t CountFiles(const fs::path& folder) {
  return std::distance(fs::directory_iterator(folder), {});
}

/// While an object of this class exists, every file step of the given kind fails.
class FailingStep {
 public:
  explicit FailingStep(std::string failing) {
    SetFileFault([failing](std::string_view step, const fs::path&) { return step == failing; });
  }
  ~FailingStep() { SetFileFault({}); }
};

TEST(ReplaceFile, LeavesAWholeFileWhenKilled) {
  const TempFolder folder;
  const fs::path file = folder.Write("SMITH.qvx", std::string(200'000, 'A'));
  for (int round = 0; round < 20; ++round) {
    const pid_t child = fork();
    if (child == 0) {
      // Saves the file thousands of times. Each content is a single letter, with a length that
      // belongs to the letter, so that a mixture would be noticed.
      for (int i = 0;; ++i) {
        (void)!ReplaceFile(file, std::string(200'000 + i % 26 * 1'000, 'A' + i % 26));
      }
    }
    usleep(3'000 + round * 1'700);
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);

    std::string content;
    ASSERT_TRUE(ReadWholeFile(file, content));
    ASSERT_EQ(content.size(), 200'000u + (content[0] - 'A') * 1'000);
    ASSERT_EQ(content.find_first_not_of(content[0]), content.npos);
  }
}

TEST(ReplaceFile, FailureLeavesTheOldFileAndSaysWhy) {
  const TempFolder folder;
  const fs::path file = folder.Write("SMITH.qvx", "old");
  for (const char* step : {"write", "flush", "rename"}) {
    const FailingStep failing(step);
    const Result saved = ReplaceFile(file, "new");
    EXPECT_FALSE(saved);
    EXPECT_THAT(saved.reason(), HasSubstr("SMITH.qvx could not be saved: the disk is full"));
  }
  EXPECT_EQ(folder.Read("SMITH.qvx"), "old");
  EXPECT_EQ(CountFiles(folder.path()), 1u);
  EXPECT_FALSE(ReplaceFile(folder / "missing/SMITH.qvx", "new"));
  EXPECT_FALSE(ReplaceFile(folder.path(), "new"));
  fs::permissions(file, fs::perms(0444));
  EXPECT_THAT(ReplaceFile(file, "new").reason(), HasSubstr("write-protected"));
  EXPECT_EQ(folder.Read("SMITH.qvx"), "old");
  EXPECT_TRUE(DeleteFileForced(file));
  EXPECT_FALSE(DeleteFileForced(file));
}

TEST(ReplaceFile, KeepsLinksAndPermissions) {
  const TempFolder folder;
  const fs::path file = folder.Write("net/SMITH.qvx", "old");
  fs::permissions(file, fs::perms(0640));
  fs::create_symlink("net/SMITH.qvx", folder / "link.qvx");
  fs::create_symlink("net/new.qvx", folder / "dangling.qvx");

  EXPECT_TRUE(ReplaceFile(folder / "link.qvx", "new"));
  EXPECT_TRUE(fs::is_symlink(folder / "link.qvx"));
  EXPECT_EQ(folder.Read("net/SMITH.qvx"), "new");
  EXPECT_EQ(fs::status(file).permissions(), fs::perms(0640));

  EXPECT_TRUE(ReplaceFile(folder / "dangling.qvx", "first"));
  EXPECT_EQ(folder.Read("net/new.qvx"), "first");

  EXPECT_TRUE(ReplaceFile(file, "secret", fs::perms(0600)));
  EXPECT_EQ(fs::status(file).permissions(), fs::perms(0600));
}

TEST(Files, ReadingTellsMissingFromEmpty) {
  const TempFolder folder;
  folder.Write("empty", "");
  std::string content = "before";
  EXPECT_TRUE(ReadWholeFile(folder / "empty", content));
  EXPECT_EQ(content, "");
  EXPECT_FALSE(ReadWholeFile(folder / "missing", content));
  EXPECT_FALSE(ReadWholeFile(folder.path(), content));
  // Files in /proc report a size of 0, but have content.
  EXPECT_TRUE(ReadWholeFile("/proc/self/maps", content));
  EXPECT_THAT(content, HasSubstr("test_core"));
}

TEST(CopyFile, CopiesWholeAndNeverOntoItself) {
  const TempFolder folder;
  const std::string audio(3'000'000, 'w');
  const fs::path source = folder.Write("a.wav", audio);
  const auto modified = fs::last_write_time(source) - std::chrono::hours(50);
  fs::last_write_time(source, modified);
  EXPECT_TRUE(CopyFileWhole(source, folder / "b.wav"));
  EXPECT_EQ(folder.Read("b.wav"), audio);
  EXPECT_EQ(fs::last_write_time(folder / "b.wav"), modified);

  fs::create_hard_link(source, folder / "same.wav");
  EXPECT_FALSE(CopyFileWhole(source, source));
  EXPECT_FALSE(CopyFileWhole(source, folder / "same.wav"));
  EXPECT_EQ(folder.Read("a.wav"), audio);
  EXPECT_FALSE(CopyFileWhole(folder / "missing.wav", folder / "b.wav"));
  EXPECT_EQ(folder.Read("b.wav"), audio);
}

TEST(CopyFile, AsksBeforeOverwritingAndOffersToTryAgain) {
  const TempFolder folder;
  const fs::path source = folder.Write("a", "new"), target = folder.Write("b", "old");
  ScriptedPrompts user;
  user.Answer(str::kOverwriteFile, {Answer::kNo, Answer::kYes});
  EXPECT_FALSE(CopyFileWithPrompt(source, target));
  EXPECT_EQ(folder.Read("b"), "old");
  EXPECT_TRUE(CopyFileWithPrompt(source, target));
  EXPECT_EQ(folder.Read("b"), "new");
  EXPECT_THAT(user.Asked(), ElementsAre(str::kOverwriteFile, str::kOverwriteFile));

  user.Forget();
  user.Answer(str::kCopyError, {0, 0, 1});  // Retry, Retry, Cancel
  EXPECT_FALSE(CopyFileWithRetry(folder / "missing", target));
  EXPECT_THAT(user.Asked(), ElementsAre(str::kCopyError, str::kCopyError, str::kCopyError));
  EXPECT_THAT(user.questions()[0].text, HasSubstr("missing"));
}

TEST(AutoBackup, KeepsTenVersionsAndLosesNoneOnAFullDisk) {
  const TempFolder folder;
  for (int i = 0; i < 12; ++i) {
    EXPECT_TRUE(WriteAutoBackup(folder.path(), "SMITH.bk", std::to_string(i), "head"));
  }
  EXPECT_EQ(folder.Read("SMITH.bk0"), "head11");
  EXPECT_EQ(folder.Read("SMITH.bk9"), "head2");
  EXPECT_EQ(CountFiles(folder.path()), 10u);
  const FailingStep full("write");
  EXPECT_FALSE(WriteAutoBackup(folder.path(), "SMITH.bk", "12"));
  EXPECT_EQ(folder.Read("SMITH.bk0"), "head11");
  EXPECT_EQ(folder.Read("SMITH.bk9"), "head2");
}

TEST(FileLock, HoldsUntilReleasedOrDead) {
  const TempFolder folder;
  const fs::path file = folder.Write("SMITH.qvx", "");
  fs::create_symlink(file, folder / "link.qvx");
  {
    const FileLock lock = FileLock::TryLock(file);
    EXPECT_TRUE(lock);
    EXPECT_TRUE(ReplaceFile(file, "saved"));
    EXPECT_FALSE(FileLock::TryLock(file));
    EXPECT_FALSE(FileLock::TryLock(folder / "link.qvx"));
    EXPECT_TRUE(FileLock::TryLock(folder / "JONES.qvx"));
  }
  EXPECT_EQ(CountFiles(folder.path()), 2u);

  const pid_t child = fork();
  if (child == 0) {
    const FileLock lock = FileLock::TryLock(file);
    kill(getpid(), SIGKILL);
  }
  waitpid(child, nullptr, 0);
  EXPECT_TRUE(FileLock::TryLock(file));
}

TEST(Files, TemporaryFolderIsPrivate) {
  struct stat status {};
  ASSERT_EQ(stat(GetTempEnvironmentFolder().c_str(), &status), 0);
  EXPECT_EQ(status.st_mode & 0777, 0700u);
  EXPECT_EQ(status.st_uid, geteuid());
}

}  // namespace
}  // namespace quorvex
