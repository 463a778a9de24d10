#include "app/program.h"

#include <QTabBar>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/resources.h"
#include "core/text/code_page.h"
#include "core/time/time_text.h"
#include "dictionary/files/dix_file.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "string_ids/frame.h"
#include "string_ids/settings.h"
#include "windows/frame/command_router.h"
#include "windows/frame/services/main_dictionary.h"
#include "windows/jobs/file_release.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

TEST(Program, StartsAndEnds) {
  ProgramRun run("KAT\tcat\n");
  ASSERT_TRUE(run.StartAll());
  EXPECT_EQ(GetMainFrame(), run.app.frame());
  ASSERT_NE(GetMainDictionary(), nullptr);
  EXPECT_EQ(GetMainDictionary()->GetIndex().GetCount(), 1);
  GetUserSet().settings.edit.insert_mode = true;
  run.app.frame()->SavePlace();
  run.stages.End();
  EXPECT_THAT(run.failures, IsEmpty());
  EXPECT_EQ(GetMainFrame(), nullptr);
  EXPECT_EQ(GetMainDictionary(), nullptr);
  EXPECT_THAT(run.home.Read("docs/Quorvex/Mary.ini"), HasSubstr("InsertMode=1"));
  EXPECT_THAT(run.home.Read("profile.ini"), HasSubstr("WindowPos=0,3,"));
}

TEST(Program, HasEveryCommandOfItsMenus) {
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  CMainFrame& frame = *run.app.frame();
  const std::function<void(std::span<const MenuNode>)> check = [&](auto items) {
    for (const MenuNode& item : items) {
      check(item.items);
      if (item.kind != MenuNode::Kind::kCommand) continue;
      bool known = frame.router().Knows(item.command);
      for (std::size_t kind = 0; kind < kDocumentKinds; ++kind) {
        known = known || frame.commands(static_cast<DocumentKind>(kind)).Find(item.command);
      }
      EXPECT_TRUE(known) << item.text;
    }
  };
  check(FindMenu(kMainMenu)->items);
}

/// Lets each stage fail in turn, at the start and at the end. The other stages must still do their
/// work.
TEST(Program, SurvivesTheFailureOfAnyStage) {
  ProgramRun run;
  const int count = static_cast<int>(run.app.GetStages().size());
  for (int failing = 0; failing < count; ++failing) {
    for (const bool at_start : {true, false}) {
      std::vector<Stage> stages = run.app.GetStages();
      Stage& stage = stages[static_cast<std::size_t>(failing)];
      SCOPED_TRACE(stage.name + (at_start ? " at the start" : " at the end"));
      const auto fail = [] { return Result::Failure("on purpose"); };
      if (at_start) {
        stage.start = fail;
      } else {
        stage.undo = [undo = stage.undo] {
          if (undo) (void)undo();
          return Result::Failure("on purpose");
        };
      }
      const bool essential = stage.essential;
      std::vector<std::string> told;
      {
        Stages all(std::move(stages),
                   [&](const Stage&, const std::string& why) { told.push_back(why); });
        EXPECT_EQ(all.Start(), !(at_start && essential));
        if (CMainFrame* frame = run.app.frame()) {
          ProgramRun::WaitFor(std::chrono::milliseconds(30));
          frame->router().RefreshActions();
          EXPECT_TRUE(run.app.PrepareToEnd());
        }
      }
      EXPECT_THAT(told, ElementsAre("on purpose"));
      EXPECT_EQ(GetMainFrame(), nullptr);
    }
  }
}

TEST(Program, OpensFilesThatAreNamedAtTheStart) {
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  DocumentWindows& windows = run.app.frame()->windows();
  run.prompts.Answer(str::kNotOurFile, Answer::kOk);
  const auto broken = run.home.Write("broken.txt", "no transcript");
  EXPECT_EQ(windows.Open(broken), nullptr);
  EXPECT_THAT(run.prompts.Asked(), Contains(str::kNotOurFile));
  ChildFrame* frame = windows.Open(run.home / "Smith.QVX");
  ASSERT_NE(frame, nullptr);
  EXPECT_EQ(frame->kind(), DocumentKind::kTranscript);
  std::filesystem::create_directory(run.home / "Beth");
  ASSERT_NE(windows.Open(run.home / "Beth/Smith.qvx"), nullptr);
  QStringList tabs;
  for (const QTabBar* const bar : run.app.frame()->findChildren<QTabBar*>()) {
    for (int i = 0; i < bar->count(); ++i) tabs << bar->tabText(i);
  }
  EXPECT_TRUE(tabs.contains("Smith") && tabs.contains("Beth/Smith"))
      << tabs.join(' ').toStdString();
  EXPECT_TRUE(run.app.PrepareToEnd());
}

TEST(Program, MakesNoNewUserOfAMissingFolder) {
  ProgramRun run;
  const auto folder = run.home / "docs/Quorvex";
  std::filesystem::rename(folder, run.home / "elsewhere");
  constexpr int kQuit = 2;
  run.prompts.Answer(str::kUserFolderMissing, kQuit);
  EXPECT_FALSE(run.StartAll());
  EXPECT_THAT(run.prompts.Asked(), ElementsAre(str::kUserFolderMissing));
  EXPECT_FALSE(std::filesystem::exists(folder));
}

/// The main dictionary is missing, as when its drive isn't connected. The user can choose another
/// one, and the program must run even without one.
TEST(Program, RunsWithoutAMainDictionary) {
  ProgramRun run;
  std::filesystem::remove(GetUserSet().ResolveFolder("DIXMAIN", "Mary.dix"));
  run.prompts.Answer(str::kMainDictionaryNotOpened, Answer::kOk);
  WhenOpen([](QDialog& picker) { picker.reject(); });
  ASSERT_TRUE(run.StartAll());
  EXPECT_EQ(GetMainDictionary(), nullptr);
  EXPECT_THAT(run.prompts.Asked(), Contains(str::kMainDictionaryNotOpened));
  EXPECT_FALSE(std::filesystem::exists(GetUserSet().ResolveFolder("DIXMAIN", "Mary.dix")));
}

TEST(Program, MakesNoTranscriptOfAFileThatIsMissing) {
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  emit run.app.frame()->FilesDropped({run.home / "Moved.qvx"});
  EXPECT_THAT(run.prompts.Asked(), ElementsAre(str::kDocumentIsMissing));
  EXPECT_THAT(run.app.frame()->windows().all(), IsEmpty());
}

TEST(Program, TakesNoOtherMainDictionaryForEnterAlone) {
  ProgramRun run;
  const auto path = GetUserSet().ResolveFolder("DIXMAIN", "Mary.dix");
  std::filesystem::rename(path, path.parent_path() / "Job.dix");
  WhenOpen([](QDialog& picker) {
    picker.accept();
    EXPECT_TRUE(picker.isVisible());
    picker.reject();
  });
  ASSERT_TRUE(run.StartAll());
  EXPECT_EQ(GetUserSet().settings.general.main_dictionary, "Mary.dix");
}

TEST(Program, OffersTheBackupOfADamagedMainDictionary) {
  ProgramRun run("KAT\tcat\n");
  ASSERT_TRUE(run.StartAll());
  const auto path = GetMainDictionary()->GetPathName();
  DixEntry entry;
  entry.key = EncodeStenoText(kStandardLayout, "TKOG");
  entry.text = "dog";
  GetMainDictionary()->StoreEntry(entry);
  const auto backups = GetUserSet().ResolveFolder("BACKUP");
  for (const int size : {3, 0}) {
    FindService<MainDictionary>()->CloseMainDictionary();
    std::filesystem::resize_file(path, size);
    // The last backup may have suffered as well.
    std::filesystem::copy(backups / "Mary.db0", backups / "Mary.db1");
    std::filesystem::resize_file(backups / "Mary.db0", size);

    run.prompts.Answer(size == 0 ? str::kRestoreEmptyDictionary : str::kRestoreMainDictionary,
                       Answer::kYes);
    FindService<MainDictionary>()->OpenMainDictionary();
    ASSERT_NE(GetMainDictionary(), nullptr);
    EXPECT_EQ(GetMainDictionary()->GetIndex().GetCount(), 2);
    std::filesystem::rename(backups / "Mary.db1", backups / "Mary.db0");
  }
  EXPECT_EQ(std::filesystem::file_size(path.string() + ".damaged"), 3U);
}

TEST(Program, TranslatesByTheOldMainDictionaryUntilTheNewOneStands) {
  ProgramRun run("KAT\tcat\n");
  ASSERT_TRUE(run.StartAll());
  const auto path = GetMainDictionary()->GetPathName();
  const auto look_up = [](const char* steno) {
    DixEntry entry{.key = EncodeStenoText(kStandardLayout, steno)};
    bool longer = false;
    bool composed = false;
    GetMainDictionary()->LookupPrefix(entry, longer, true, true, composed);
    return entry.text;
  };
  {
    FileRelease release;
    ASSERT_TRUE(release.ReleaseOpenFile(path, FileUse::kReplace));
    std::filesystem::remove(path);
    ASSERT_TRUE(DixFile::SaveCopy(
        path, {{.key = EncodeStenoText(kStandardLayout, "KAT"), .text = "kitten"}}));
    EXPECT_EQ(look_up("KAT"), "cat");
    GetMainDictionary()->StoreEntry(
        {.key = EncodeStenoText(kStandardLayout, "TKOG"), .text = "dog"});
  }
  EXPECT_EQ(look_up("KAT") + ' ' + look_up("TKOG"), "kitten dog");
}

TEST(Program, FeedsWhatIsDerivedFromTheSettings) {
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  const StrokeTime afternoon{14, 5, 0, 0};
  GetUserSet().settings.document.hour_range = static_cast<int>(HourRange::kTwelve);
  run.app.frame()->ApplySettings();
  EXPECT_THAT(FormatClockTime(afternoon, 2), HasSubstr("PM"));

  run.home.Write("other.ini", "[User Info]\nCodePage=1251\n[Drives]\nQ=/media/writer\n");
  const CUserSet other({.program = {},
                        .documents = run.home.path(),
                        .desktop = {},
                        .profile = run.home / "other.ini"});
  EXPECT_EQ(GetCodePage(), CodePage::kWindows1251);
  SetCodePage(CodePage::kWindows1252);
  EXPECT_EQ(StoredPath("Q:\\notes"), "/media/writer/notes");
}

}  // namespace
}  // namespace quorvex
