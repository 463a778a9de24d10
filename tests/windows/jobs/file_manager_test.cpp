#include <QMouseEvent>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/files/file_lock.h"
#include "core/files/files.h"
#include "dialog_ids/jobs.h"
#include "document/job/job_dictionaries.h"
#include "settings/files/unsaved_settings.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "string_ids/kit.h"
#include "windows/frame/command_router.h"
#include "windows/jobs/file_release.h"
#include "windows/jobs/manager/job_list.h"
#include "windows/jobs/manager/jobs_dialog.h"
#include "windows/kit/folder_listing.h"
#include "windows/kit/send_mail.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

struct FileManager : testing::Test {
  FileManager() { run.StartAll(); }

  CMainFrame& frame() { return *run.app.frame(); }
  fs::path Job(std::string_view name) { return GetUserSet().ResolveFolder("JOB", name); }
  CJobsDlg& Show() {
    frame().router().Run(cmd::kFileManagement);
    return *frame().findChild<CJobsDlg*>();
  }

  ProgramRun run{"KAT\tcat\n"};
};

TEST_F(FileManager, ClicksSelectExpandAndSort) {
  for (const char* name : {"1.qvx", "2.not", "2.qvx", "3.qvx"}) {
    ASSERT_TRUE(ReplaceFile(Job(name), std::string(48, 'x')));
  }
  CJobsDlg& manager = Show();
  CJobList& list = manager.list();
  const JobFolder& folder = manager.folder();
  const auto click = [&](const QPoint& place, Qt::KeyboardModifiers keys = {}) {
    QMouseEvent press(QEvent::MouseButtonPress, place, place, Qt::LeftButton, Qt::LeftButton, keys);
    QApplication::sendEvent(list.viewport(), &press);
  };
  using enum CJobList::Part;
  const QRect types = list.GetPlace({1}, kTypes);
  click({types.left() + types.height() / 2, types.center().y()});
  EXPECT_THAT(folder.GetSelectedPaths(), ElementsAre(Job("2.not")));
  EXPECT_THAT(manager.GetText(dlg::file_manager::kInfo), HasSubstr("Strokes: 2"));
  click(list.GetPlace({2}, kCheck).center(), Qt::ShiftModifier);
  EXPECT_THAT(folder.GetSelectedPaths(), ElementsAre(Job("2.not"), Job("2.qvx"), Job("3.qvx")));
  click(list.GetPlace({1}, kExpander).center());
  click(list.GetPlace({1, 1}, kCheck).center());
  click({list.GetPlace({0}, kName).center().x(), 1});
  EXPECT_THAT(folder.GetSelectedPaths(), ElementsAre(Job("3.qvx"), Job("2.not")));
}

TEST_F(FileManager, AnOpenJobIsCurrentAndClosesOnlyWithConsent) {
  GetUserSet().settings.translation.auto_rename = true;
  ASSERT_TRUE(ReplaceFile(Job("Oak.not"), "notes"));
  frame().windows().Open(Job("RT5.qvx"));
  frame().windows().CloseAll();
  frame().windows().Open(Job("RT5.qvx"));
  CJobsDlg& manager = Show();
  run.prompts.Forget();
  run.prompts.Enter(str::kEnterFileName, {"Elm"});
  run.prompts.Answer(str::kCloseOpenFile, {Answer::kClosed, Answer::kYes});
  PressKey(&manager.list(), Qt::Key_N, Qt::ControlModifier);
  EXPECT_TRUE(fs::exists(Job("RT5.qvx")) && frame().windows().active());
  PressKey(&manager.list(), Qt::Key_N, Qt::ShiftModifier);
  EXPECT_TRUE(fs::exists(Job("Elm.qvx")) && !fs::exists(Job("RT5.qvx")));
  EXPECT_THAT(manager.GetText(dlg::file_manager::kInfo), HasSubstr("Job name: Elm"));
  EXPECT_THAT(frame().windows().FindByPath(Job("RT5.qvx")), ElementsAre());
  EXPECT_THAT(run.prompts.Asked(),
              ElementsAre(str::kCloseOpenFile, str::kCloseOpenFile, str::kEnterFileName));
  SettingsFile kept;
  std::string secrets;
  TakeUnsavedSettings(GetUserSet(), kept, secrets);
  EXPECT_NE(kept.ToText().find("Elm.qvx"), std::string::npos) << "is opened again after a crash";
}

TEST_F(FileManager, TranslateAsksHowAndLeavesTheNextTrialsRecordingOn) {
  auto notes = DocumentRegistry::Get().notes.Open(Job("Ash.NOT"));
  notes->AppendStroke({});
  DocumentRegistry::Get().notes.Close(notes);
  TranslationSettings& settings = GetUserSet().settings.translation;
  settings.real_time = settings.record_audio = true;
  CJobsDlg& manager = Show();
  manager.folder().GoToJob("Ash");
  WhenOpen([](QDialog& dialog) { dialog.accept(); });
  PressKey(&manager.list(), Qt::Key_T, Qt::ControlModifier);
  ASSERT_TRUE(frame().windows().active());
  EXPECT_EQ(frame().windows().active()->path(), Job("Ash.qvx"));
  EXPECT_TRUE(settings.quick_tran && !settings.real_time && settings.record_audio);
}

TEST_F(FileManager, ACaseIsTranslatedFromItsNotesWhicheverFolderIsListed) {
  GetUserSet().SetNamedFolder("NOT", run.home / "notes");
  run.home.Write("notes/Lee/day.txt", "");
  ASSERT_TRUE(MakeDirectory(Job("Lee")));
  auto notes = DocumentRegistry::Get().notes.Open(run.home / "notes/Lee/day.not");
  notes->AppendStroke({});
  DocumentRegistry::Get().notes.Close(notes);
  for (const fs::path& listed : {run.home / "notes/Lee", Job("Lee")}) {
    CJobsDlg& manager = Show();
    manager.folder().ScanJobs(listed);
    manager.folder().GoToJob("day");
    WhenOpen([](QDialog& dialog) { dialog.accept(); });
    PressKey(&manager.list(), Qt::Key_T, Qt::ControlModifier);
    ASSERT_TRUE(frame().windows().active()) << listed;
    EXPECT_EQ(frame().windows().active()->path(), Job("Lee/day.qvx"));
    frame().windows().CloseAll();
  }
}

TEST_F(FileManager, DictionariesCloseOnlyToBeChangedAndComeBack) {
  CEngDoc& transcript = *frame().windows().Open(Job("Oak.qvx"))->transcript();
  transcript.EditHeaderKeepingLayout().dictionaries = {{1, "Oak"}};
  DixEntry entry;
  entry.key = EncodeStenoText(kStandardLayout, "OEBG");
  entry.text = "oak";
  OpenJobDictionary(transcript, 0, kWithoutSearch)->StoreEntry(entry);
  const fs::path main = GetMainDictionary()->GetPathName();
  // Several users may share these dictionaries. They are then read-only, and what was learned is in
  // their journals.
  OpenJobDictionary(transcript, 0, 0)->SetNoWrite(true);
  GetMainDictionary()->SetNoWrite(true);
  const auto has_journal = [](const fs::path& file) {
    return fs::exists(DixFile::JournalPath(file));
  };
  const auto is_open = [&] { return OpenJobDictionary(transcript, 0, kOnlyLoaded) != nullptr; };
  {
    FileRelease release;
    for (const FileUse use : {FileUse::kRead, FileUse::kReplace}) {
      EXPECT_TRUE(release.ReleaseOpenFile(Job("Oak.dix"), use) &&
                  release.ReleaseOpenFile(main, use));
      EXPECT_FALSE(has_journal(Job("Oak.dix")) || has_journal(main)) << "nobody copies that";
      EXPECT_EQ(is_open(), use == FileUse::kRead);
      if (is_open()) GetMainDictionary()->StoreEntry(entry);
      EXPECT_EQ(DocumentRegistry::Get().dictionaries.FindOpen(main) != nullptr,
                use == FileUse::kRead);
    }
    const FileLock other_program = FileLock::TryLock(Job("Elm.qvx"));
    EXPECT_FALSE(release.ReleaseOpenFile(Job("Elm.qvx"), FileUse::kRemove));
  }
  EXPECT_TRUE(is_open() && GetMainDictionary());
}

TEST_F(FileManager, TheTypedNameOfAJobDeletesNone) {
  GetUserSet().settings.edit.delete_warnings = 0;
  ASSERT_TRUE(ReplaceFile(Job("Oak.not"), "notes"));
  CJobsDlg& manager = Show();
  manager.folder().GoToJob("Oak");
  run.prompts.Forget();
  PressKey(&manager.list(), Qt::Key_D, Qt::ShiftModifier);  // jumps to "Depo A"
  ASSERT_EQ(run.prompts.questions().size(), 1u);
  EXPECT_EQ(run.prompts.questions().front().buttons, Buttons::kYesNoCancelSafe);
  EXPECT_TRUE(fs::exists(Job("Oak.not")));
}

TEST_F(FileManager, OnlyTheJobsOwnBackupsAreOffered) {
  for (const char* name : {"b/Oak.bk0", "b/OAK.BKB1", "b/Elm.bk0"}) run.home.Write(name, "");
  EXPECT_EQ(ReadFolder(run.home / "b", "Oak.bk*").size(), 2u);
}

TEST_F(FileManager, ALetterHasItsTextAndItsFailureIsTold) {
  const fs::path file = run.home.Write("a b.pdf", "");
  const fs::path mailer = run.home.Write("mailer", "echo \"$1\" >\"$0.got\"");
  qputenv("MAILER", ("sh " + mailer.native()).c_str());
  GetUserSet().settings.edit.mail_body = "Here:";
  EXPECT_TRUE(SendMapiMail({file}, {"-li@example.com", ""}));
  EXPECT_TRUE(run.Wait([&] { return !run.home.Read("mailer.got").empty(); }));
  EXPECT_THAT(run.home.Read("mailer.got"),
              HasSubstr("subject=Files%20for%20delivery&body=Here%3A%0D%0Aa%20b.pdf&"
                        "to=-li@example.com&attach="));
  qputenv("MAILER", "false");
  run.prompts.Forget();
  SendMapiMail({file});
  EXPECT_TRUE(run.Wait([&] { return run.prompts.Asked() == std::vector{str::kNoMailProgram}; }));
  qunsetenv("MAILER");
}

}  // namespace
}  // namespace quorvex
