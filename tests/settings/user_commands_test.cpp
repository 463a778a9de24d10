#include "settings/files/user_commands.h"

#include <gtest/gtest.h>

#include "core/files/files.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/settings_pages.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

struct UserCommands : testing::Test {
  void SetUp() override {
    ASSERT_TRUE(user.CreateUser("Ann Lee", "Ann"));
    ASSERT_TRUE(user.CreateUser("Mary Jones", "Mary"));
  }
  std::string NameIn(const char* file) {
    CUserSet reader({home / "program", home / "docs", {}, {}});
    return reader.LoadUser(user.ResolveFolder("USER", file)) ? reader.settings.general.user_name
                                                             : "";
  }

  TempFolder home;
  SystemPlaces places{home / "program", home / "docs", home / "desktop", home / "profile.ini"};
  CUserSet user{places};
  ScriptedPrompts prompts;
};

TEST_F(UserCommands, SavingSparesAnotherUsersFile) {
  prompts.Enter(str::kEnterFileName, {"../Mary", "Ann", "court"});
  prompts.Answer(str::kOverwriteFile, Answer::kNo);
  ASSERT_TRUE(SaveUserUnderAskedName(user));
  EXPECT_EQ(user.user_file().filename(), "court.ini");
  EXPECT_EQ(NameIn("court.ini"), "Mary Jones");
  EXPECT_EQ(NameIn("Ann.ini"), "Ann Lee");
}

TEST_F(UserCommands, LoadingKeepsTheChangesOfWhoLeaves) {
  user.settings.general.user_name = "Mary Smith";
  user.hooks.choose_user = [](const auto& files) { return files.front(); };
  ASSERT_TRUE(LoadOtherUser(user));
  EXPECT_EQ(user.settings.general.user_name, "Ann Lee");
  EXPECT_EQ(NameIn("Mary.ini"), "Mary Smith");
  EXPECT_EQ(CUserSet(places).installation.user_file, "Ann.ini") << "after a crash";
}

TEST_F(UserCommands, UsersAreFoundInAFolderFromAnotherComputer) {
  CUserSet moved({home / "program", home / "docs", {}, {}});
  moved.hooks.choose_user = [](const auto& files) { return files.front(); };
  ASSERT_TRUE(moved.CreateOrPickUser());
  EXPECT_EQ(moved.settings.general.user_name, "Ann Lee");
}

TEST_F(UserCommands, WhoIsAloneIsToldSo) {
  const std::filesystem::path ann = user.ResolveFolder("USER", "Ann.ini");
  const std::filesystem::path others = ann.parent_path() / "Mary (court).ini";
  std::filesystem::copy_file(ann, ann.parent_path() / "Mary (conflicted copy 2027-01-02).ini");
  std::filesystem::rename(ann, others);
  EXPECT_EQ(user.ListUserFiles(), (std::vector{others, user.user_file()}));
  std::filesystem::remove(others);
  EXPECT_FALSE(LoadOtherUser(user));
  EXPECT_EQ(prompts.Asked(), std::vector<int>{str::kNoOtherUser});
}

TEST_F(UserCommands, UserAndDictionaryAreFoundAfterTheirFoldersChanged) {
  const auto dictionary = user.ResolveFolder("DIXMAIN", "Mary.dix");
  ASSERT_TRUE(ReplaceFile(dictionary, "entries"));
  RelocateFolder(user, "JOB", home / "jobs");
  RelocateFolder(user, "MAIN", home / "users");
  EXPECT_TRUE(CUserSet(places).OpenUser(0)) << "after a crash";
  ASSERT_TRUE(user.Save());

  CUserSet restarted(places);
  ASSERT_TRUE(restarted.OpenUser(0));
  EXPECT_EQ(restarted.ResolveFolder("JOB"), home / "jobs");
  EXPECT_EQ(restarted.ResolveFolder("DIXMAIN", "Mary.dix"), dictionary);
}

TEST_F(UserCommands, NobodyIsMissingAfterTheUsersFolderChanged) {
  RelocateFolder(user, "MAIN", home / "users");
  user.installation.earlier_folders.clear();  // as an older version has left it
  ASSERT_TRUE(user.CreateUser("Sue Lee", "Sue"));
  EXPECT_FALSE(user.CheckNewName("Ann")) << "the list has one line for a name";
  const auto before = user.ListUserFiles();

  CUserSet restarted(places);
  std::string names;
  for (const auto& file : restarted.ListUserFiles()) names += file.stem().string() + ' ';
  EXPECT_EQ(names, "Ann Mary Sue ");
  for (const auto& file : before) {
    ASSERT_TRUE(restarted.LoadUser(file));
    EXPECT_EQ(restarted.ListUserFiles(), before) << "as " << file;
  }
}

TEST_F(UserCommands, JobsStayInSightWhenTheUsersMove) {
  const auto job = user.ResolveFolder("JOB", "Smith.qvx");
  const auto backup = user.ResolveFolder("BACKUP", "Smith.bk0");
  ASSERT_TRUE(ReplaceFile(job, "said") && ReplaceFile(backup, "said"));
  RelocateFolder(user, "MAIN", home / "users");
  EXPECT_EQ(user.ResolveFolder("JOB", "Smith.qvx"), job);
  EXPECT_EQ(user.ResolveFolder("BACKUP", "Smith.bk0"), backup);
}

}  // namespace
}  // namespace quorvex
