#include <chrono>
#include <thread>

#include <gmock/gmock.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/language/language_rules.h"
#include "settings/files/unsaved_settings.h"
#include "settings/user_set.h"
#include "string_ids/settings.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::Field;
using testing::HasSubstr;
using testing::Not;

class UserFiles : public testing::Test {
 protected:
  SystemPlaces Places() const {
    return {folder / "program", folder / "docs", folder / "desktop", folder / "config/profile.ini"};
  }
  std::string UserText() const { return folder.Read("docs/Quorvex/ann.ini"); }

  TempFolder folder;
};

TEST_F(UserFiles, ANewUserComesBack) {
  ScriptedPrompts prompts;
  {
    CUserSet user(Places());
    prompts.Enter(6099, {"ann"});
    ASSERT_TRUE(user.CreateOrPickUser());
    EXPECT_EQ(user.settings.document.pgh_formats.size(), kStandardFormatCount);
    EXPECT_EQ(user.ResolveFolder("JOB"), folder / "docs/Quorvex/Jobs");
    user.settings.general.password.Set("sesame");
    user.settings.translation.auto_brief = true;
    ASSERT_TRUE(user.Save());
    EXPECT_THAT(UserText(), Not(HasSubstr("sesame")));
    struct stat status {};
    ASSERT_EQ(stat((folder / "docs/Quorvex/ann.ini").c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
  }
  CUserSet user(Places());
  EXPECT_EQ(user.installation.user_file, "ann.ini");
  prompts.Enter(6053, {"wrong", std::nullopt});
  EXPECT_FALSE(user.OpenUser(CUserSet::kAskPassword));
  EXPECT_THAT(prompts.Asked(), testing::Contains(str::kIncorrectPassword));
  EXPECT_FALSE(user.UserLoaded());
  prompts.Enter(6053, {"wrong", "sesame"});
  EXPECT_TRUE(user.OpenUser(CUserSet::kAskPassword));
  EXPECT_EQ(user.settings.general.user_name, "ann");
  EXPECT_TRUE(user.settings.translation.auto_brief);
  EXPECT_FALSE(user.CreateUser("Ann", "ann")) << "the name is taken";
}

TEST_F(UserFiles, ANewUsersDictionaryLiesInThatUsersFolder) {
  CUserSet user(Places());
  UserSetReplacement use(user);
  ASSERT_TRUE(user.CreateUser("Ann Lee", "ann"));
  user.SetNamedFolder("JOB", folder / "ann's jobs");
  fs::path made;
  user.hooks.make_dictionary = [&](const fs::path& dictionary, const fs::path&) {
    made = dictionary;
    return Result::Ok();
  };
  ASSERT_TRUE(user.CreateUser("Ben Hur", "ben"));
  EXPECT_EQ(made, user.ResolveFolder("DIXMAIN", "ben.dix"));
  EXPECT_NE(made.parent_path(), folder / "ann's jobs");
}

TEST_F(UserFiles, AnotherUserTakesOver) {
  CUserSet user(Places());
  UserSetReplacement use(user);
  ASSERT_TRUE(user.CreateUser("Ann Lee", "ann"));
  auto& layout = user.GetDialogLayout(196);
  layout.zoom = 12000;
  user.settings.translation.uncapitalized_words = "the";
  ASSERT_TRUE(user.Save());
  ASSERT_TRUE(user.SaveAs("ben.ini"));
  EXPECT_EQ(user.installation.user_file, "ben.ini");
  user.GetDialogLayout(196).zoom = 9000;
  user.settings.translation.uncapitalized_words = "and";
  ASSERT_TRUE(user.Save());

  ASSERT_TRUE(user.LoadUser(folder / "docs/Quorvex/ann.ini"));
  EXPECT_EQ(&layout, &user.GetDialogLayout(196)) << "an open dialog holds it";
  EXPECT_EQ(layout.zoom, 12000);
  EXPECT_EQ(GetLanguageRules().uncapitalized_words, "the");
  CUserSet reader(Places());
  ASSERT_TRUE(reader.LoadUser(folder / "docs/Quorvex/ben.ini"));
  EXPECT_EQ(reader.settings.translation.uncapitalized_words, "and");
  EXPECT_EQ(GetLanguageRules().uncapitalized_words, "the") << "reading a user is not becoming one";
}

TEST_F(UserFiles, SecretsStayOutOfWhatIsPassedOn) {
  folder.Write(
      "docs/Quorvex/ann.ini",
      "UserName=Ann\r\nPassword=sesame\r\nTrellisPassword=cloud7\r\n"
      "Output0=4,2,1,38400,caption.example,1,0,1,0,0,0,0,0,7,0,0,0,0,0,32,0,13,3,0,1,0,0,2,"
      "0,0,8,1,CC1,key77,1,-1,1,15,0,0,steno,s3cret\r\n");
  const auto file = folder / "docs/Quorvex/ann.ini";
  {
    CUserSet user(Places());
    ASSERT_TRUE(user.LoadUser(file));
    EXPECT_TRUE(user.settings.general.password.Matches("sesame")) << "the old form, taken once";
    ASSERT_TRUE(user.Save());
    ASSERT_TRUE(user.ExportParts(folder / "mine.set", PartSet::All()));
  }
  const auto all =
      UserText() + folder.Read("docs/Quorvex/Backup/ann.ini") + folder.Read("mine.set");
  EXPECT_THAT(all, HasSubstr("caption.example"));
  for (const char* secret : {"sesame", "cloud7", "key77", "s3cret"}) {
    EXPECT_THAT(all, Not(HasSubstr(secret)));
  }
  CUserSet user(Places());
  ASSERT_TRUE(user.LoadUser(file));
  EXPECT_EQ(user.settings.general.trellis_password, "cloud7");
  const auto& output = user.settings.translation.outputs.at(0);
  EXPECT_EQ(output.header + output.login_name + output.login_password, "key77stenos3cret");
  // After the receiver's address has changed, the old password must not be sent to the new one.
  user.settings.translation.outputs[0].address = "other.example";
  user.settings.translation.outputs[0].login_name.clear();
  user.settings.translation.outputs[0].login_password.clear();
  ASSERT_TRUE(user.Save());
  ASSERT_TRUE(user.LoadUser(file));
  EXPECT_EQ(user.settings.translation.outputs[0].login_password, "");
}

TEST_F(UserFiles, AnotherUsersFormatShowsNothingThatIsRedacted) {
  CUserSet user(Places());
  user.settings.document.page_layout = {.redact = 0, .page_length = 20160};
  ASSERT_TRUE(user.ExportParts(folder / "hers.set", PartSet::All()));
  user.settings.document.page_layout = {.redact = 1, .page_length = 15840};
  ASSERT_TRUE(user.ImportParts(folder / "hers.set", PartSet::All(), false));
  EXPECT_EQ(user.settings.document.page_layout.page_length, 20160);
  EXPECT_EQ(user.settings.document.page_layout.redact, 1);
}

TEST_F(UserFiles, AFullDiskLeavesTheOldFileAndSaysSo) {
  CUserSet user(Places());
  ASSERT_TRUE(user.CreateUser("Ann Lee", "ann"));
  const auto before = UserText();
  user.settings.general.user_name = "Other";
  for (const char* full_at : {"write", "flush", "rename"}) {
    SetFileFault([&](std::string_view step, const fs::path& path) {
      return step == full_at && path.filename().string().find("ann") != std::string::npos;
    });
    const auto result = user.Save();
    SetFileFault({});
    EXPECT_FALSE(result) << full_at;
    EXPECT_NE(result.reason(), "");
    EXPECT_EQ(UserText(), before);
  }
  EXPECT_TRUE(user.Save());
  EXPECT_THAT(UserText(), HasSubstr("UserName=Other"));
}

TEST_F(UserFiles, AKilledProgramLeavesAWholeFile) {
  CUserSet user(Places());
  ASSERT_TRUE(user.CreateUser("Ann Lee", "ann"));
  for (int round = 0; round < 12; ++round) {
    const pid_t child = fork();
    if (child == 0) {
      for (int i = 0; i < 1000; ++i) {
        user.settings.general.last_job = std::string(1 + i % 50, 'j') + '!';
        if (!user.Save()) break;
      }
      _exit(0);
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(7 + 5 * round));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    auto file = SettingsFile::Parse(UserText());
    EXPECT_THAT(std::string(file.Take("LastJob").value_or("missing")),
                testing::AnyOf("", testing::EndsWith("!")));
    EXPECT_THAT(UserText(), testing::EndsWith("TotalLocalTrack=0\r\n[end]\r\n"));
  }
}

TEST_F(UserFiles, SettingsOutliveACrashButNotARevert) {
  ASSERT_TRUE(CUserSet(Places()).CreateUser("Ann Lee", "ann"));
  const auto choose = [](CUserSet& user, int writer) {
    user.settings.translation.current_writer = writer;
    user.settings.translation.outputs = {{.header = "http://captions/" + std::to_string(writer)}};
    KeepUnsavedSettings(user);
  };
  const auto open = [](CUserSet& user) {
    EXPECT_TRUE(user.OpenUser(0));
    const int writer = user.settings.translation.current_writer;
    EXPECT_THAT(
        user.settings.translation.outputs,
        ElementsAre(Field(&OutputSettings::header, "http://captions/" + std::to_string(writer))));
    return writer;
  };
  const auto open_anew = [&] { return open(*std::make_unique<CUserSet>(Places())); };
  CUserSet crashed(Places());
  ASSERT_TRUE(crashed.OpenUser(0));
  choose(crashed, 34);
  CUserSet next(Places());
  EXPECT_EQ(open(next), 34);
  ASSERT_TRUE(next.Save());
  choose(next, 25);
  EXPECT_EQ(open(next), 34) << "the saved ones are wanted back";
  EXPECT_EQ(open_anew(), 34);
  choose(next, 25);
  for (const std::string& damaged : {std::string(), std::string(4000, '\0')}) {
    folder.Write("docs/Quorvex/.ann.unsaved", damaged);
    EXPECT_EQ(open_anew(), 34);
  }
  const std::string whole = UserText();
  for (const bool has_backup : {true, false}) {
    choose(next, 25);
    folder.Write("docs/Quorvex/ann.ini", whole.substr(0, whole.size() / 2));
    if (!has_backup) fs::remove(folder / "docs/Quorvex/Backup/ann.ini");
    ScriptedPrompts prompts;
    prompts.Answer(str::kRestoreUserFile, Answer::kYes);
    EXPECT_EQ(open_anew(), 25) << "a crash and a damaged user file";
    folder.Write("docs/Quorvex/ann.ini", whole);
  }
  choose(next, 25);
  fs::last_write_time(next.user_file(), fs::file_time_type::clock::now() + std::chrono::hours(1));
  EXPECT_EQ(open_anew(), 34) << "whoever restores the file means it";
}

TEST_F(UserFiles, RefusesWhatIsNoSettingsFile) {
  CUserSet user(Places());
  ASSERT_TRUE(user.CreateUser("Ann Lee", "ann"));
  const auto old_format = folder.Write("old.ini", "a=b" + std::string(4720, '\0'));
  EXPECT_FALSE(user.LoadUser(old_format));
  EXPECT_FALSE(user.LoadUser(folder / "missing.ini"));
  EXPECT_FALSE(user.ImportLegacyUserFile(old_format));
  EXPECT_EQ(user.settings.general.user_name, "Ann Lee");
  EXPECT_EQ(user.user_file(), folder / "docs/Quorvex/ann.ini");
}

TEST_F(UserFiles, ADamagedOneLocksNobodyOut) {
  {
    CUserSet user(Places());
    ASSERT_TRUE(user.CreateUser("Ann Lee", "ann"));
    ASSERT_TRUE(user.Save());
  }
  const std::string whole = UserText();
  const std::string damages[] = {std::string(4000, '\0'), whole.substr(0, whole.size() / 2)};
  for (const std::string& damaged : damages) {
    folder.Write("docs/Quorvex/ann.ini", damaged);
    ScriptedPrompts prompts;
    prompts.Answer(str::kRestoreUserFile, Answer::kYes);
    CUserSet user(Places());
    EXPECT_TRUE(user.OpenUser(CUserSet::kAskPassword));
    EXPECT_EQ(user.settings.general.user_name, "Ann Lee");
    EXPECT_EQ(UserText(), whole);
    EXPECT_EQ(folder.Read("docs/Quorvex/ann.ini.damaged"), damaged);
  }

  fs::remove(folder / "docs/Quorvex/ann.ini");
  ScriptedPrompts prompts;
  prompts.Answer(str::kRestoreUserFile, Answer::kYes);
  EXPECT_TRUE(CUserSet(Places()).CreateUser("Somebody", "ann"));
  EXPECT_EQ(UserText(), whole);
}

TEST_F(UserFiles, TwoRunningCopiesKeepEachOthersChanges) {
  ASSERT_TRUE(CUserSet(Places()).CreateUser("Ann Lee", "ann"));
  CUserSet one(Places());
  CUserSet other(Places());
  ASSERT_TRUE(one.OpenUser(0));
  ASSERT_TRUE(other.OpenUser(0));
  one.settings.translation.uncapitalized_words = "the";
  one.settings.edit.speaker_groups = {"Court", "Counsel", "Others"};
  other.settings.translation.auto_brief = !other.settings.translation.auto_brief;
  ASSERT_TRUE(one.Save());
  ASSERT_TRUE(other.Save());
  ASSERT_TRUE(one.Save());

  CUserSet later(Places());
  ASSERT_TRUE(later.OpenUser(0));
  EXPECT_EQ(later.settings.translation.uncapitalized_words, "the");
  EXPECT_EQ(later.settings.edit.speaker_groups, one.settings.edit.speaker_groups);
  EXPECT_EQ(later.settings.translation.auto_brief, other.settings.translation.auto_brief);
}

TEST_F(UserFiles, TheLastUserIsFoundWhereverTheFoldersAre) {
  {
    CUserSet user(Places());
    ASSERT_TRUE(user.CreateUser("Ann Lee", "ann"));
    user.SetNamedFolder("MAIN", folder / "drive/Quorvex");
    ASSERT_TRUE(user.Save());
  }
  CUserSet again(Places());
  EXPECT_TRUE(again.OpenUser(CUserSet::kOfferUsers));
  EXPECT_EQ(again.settings.general.user_name, "Ann Lee");

  fs::rename(folder / "docs/Quorvex", folder / "unplugged");
  CUserSet without(Places());
  EXPECT_EQ(without.FindMissingFolder(), folder / "docs/Quorvex");
  EXPECT_FALSE(fs::exists(folder / "docs/Quorvex"));
}

TEST_F(UserFiles, GoOnWithoutAFolderThatCantBeMade) {
  CUserSet user(Places());
  UserSetReplacement use(user);
  ASSERT_TRUE(user.CreateUser("Ann Lee", "ann"));
  EXPECT_EQ(user.FindAbsentFolder(), std::nullopt);
  user.SetNamedFolder("JOB", "/dev/null/stick/Jobs");
  user.SetNamedFolder("DIXMAIN", "/dev/null/stick/Dics");
  for (const char* const name : {"JOB", "DIXMAIN"}) {
    ASSERT_EQ(user.FindAbsentFolder(), name);
    user.GoOnWithout(name);
  }
  EXPECT_EQ(user.FindAbsentFolder(), std::nullopt);
  EXPECT_EQ(user.ResolveFolder("JOB"), folder / "docs/Quorvex/Jobs");
  EXPECT_EQ(user.ResolveFolder("DIXMAIN").parent_path(), folder / "docs/Quorvex");
  ASSERT_TRUE(user.Save());
  CUserSet again(Places());
  ASSERT_TRUE(again.OpenUser(0));
  EXPECT_EQ(again.FindAbsentFolder(), "JOB") << "the settings keep it";
}

TEST_F(UserFiles, AnotherMainFolderLeavesTheOtherUsersTheirs) {
  CUserSet user(Places());
  UserSetReplacement use(user);
  ASSERT_TRUE(user.CreateUser("Ann Lee", "ann"));
  const fs::path jobs = user.ResolveFolder("JOB");
  ASSERT_TRUE(ReplaceFile(jobs / "ann.dix", "entries"));
  ASSERT_TRUE(user.CreateUser("Ben Hur", "ben"));
  user.SetNamedFolder("MAIN", folder / "drive/Quorvex");
  ASSERT_TRUE(user.LoadUser(folder / "docs/Quorvex/ann.ini"));
  EXPECT_EQ(user.ResolveFolder("JOB"), jobs);
  EXPECT_EQ(user.ResolveFolder("SPELL"), jobs);
}

TEST_F(UserFiles, RunningCopiesKeepEachOthersProfile) {
  Profile one(folder / "Quorvex.ini");
  Profile other(folder / "Quorvex.ini");
  ASSERT_TRUE(one.WriteText("Modems", "Modem1", "COM3"));
  ASSERT_TRUE(other.WriteText("Quorvex", "WindowPos", "0,3"));
  EXPECT_EQ(Profile(folder / "Quorvex.ini").ReadText("Modems", "Modem1"), "COM3");
  EXPECT_EQ(fs::status(folder / "Quorvex.ini").permissions(), kOnlyOwner) << "it has passwords";
  for (const std::string& damaged : {std::string(), std::string(400, '\0')}) {
    folder.Write("Quorvex.ini", damaged);
    EXPECT_EQ(Profile(folder / "Quorvex.ini").ReadText("Modems", "Modem1"), "COM3");
  }
}

TEST_F(UserFiles, FoldersHaveTheirPlaces) {
  CUserSet user(Places());
  const auto main = folder / "docs/Quorvex";
  user.SetNamedFolder("BLOCK", main / "Texts");
  user.SetNamedFolder("NET", "/srv/share");
  user.SetNamedFolder("EXPORT", folder / "Jobs {2026}/depos");
  user.SetNamedFolder("IMPORT", main / "{old}");
  user.SetNamedFolder("PROG", "/nowhere");
  user.List(SettingsList::kPaths).push_back("LOOP={LOOP}x");
  user.List(SettingsList::kPaths).push_back("WINDOWS={MAIN}\\JOBS\\2024\\");
  EXPECT_EQ(user.FindValue(SettingsList::kPaths, "BLOCK"), "{MAIN}Texts");
  const struct {
    const char* name;
    const char* file;
    fs::path path;
  } cases[] = {
      {"JOB", "smith.qvx", main / "Jobs/smith.qvx"},
      {"WAVREC", "", main / "Jobs"},
      {"INCLUDE", "a.qvx", main / "Texts/a.qvx"},
      {"OLD", "", main / "Old"},
      {"LESSON", "", main / "Jobs/Lesson"},
      {"FLOPPY", "", main / "Writer"},
      {"EXPORT", "", folder / "Jobs {2026}/depos"},
      {"IMPORT", "", main / "{old}"},
      {"EBOOK", "", main},
      {"PROG", "", folder / "program"},
      {"{JOB}Sub", "b.txt", main / "Jobs/Sub/b.txt"},
      {"", "{DOC}\\Quorvex\\c.txt", main / "c.txt"},
      {"WINDOWS", "", main / "Jobs/2024"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    EXPECT_EQ(user.ResolveFolder(c.name, c.file), c.path);
  }
  EXPECT_TRUE(fs::is_directory(main / "Jobs/Lesson"));
  EXPECT_EQ(user.MapFolderName("WAVREC"), "JOB");
  EXPECT_EQ(user.MapFolderName("DIVISION"), "NET");
  EXPECT_EQ(user.MapFolderName("KEY"), "MAIN");
  EXPECT_FALSE(user.IsNamedFolderDefined("WAVREC"));
  EXPECT_FALSE(user.ResolveFolder("LOOP").empty()) << "a folder that names itself comes to an end";
  user.SetNamedFolder("MAIN", folder / "elsewhere");
  EXPECT_EQ(CUserSet(Places()).ResolveFolder("JOB"), folder / "elsewhere/Jobs");
}

TEST(UserFile, ThatLacksAKeyDoesNotGetTheChoiceForNewUsers) {
  const TempFolder folder;
  CUserSet user({folder / "program", folder / "docs", folder / "desktop", {}});
  ASSERT_TRUE(user.LoadUser(folder.Write("old.ini", "Autobackup=5\n")));
  EXPECT_TRUE(user.settings.keyboard.letterkeys);
  EXPECT_FALSE(user.settings.edit.insert_mode);
  EXPECT_EQ(user.settings.document.page_layout, PageLayout());
  EXPECT_FALSE(user.settings.document.pgh_formats.empty());
}

}  // namespace
}  // namespace quorvex
