#include "windows/kit/file_picker.h"

#include <QHeaderView>
#include <QLineEdit>
#include <QListWidget>
#include <QTreeWidget>
#include <fstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/resources.h"
#include "string_ids/core.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kTranscripts[] = "Text (*.qvx)|*.qvx||";

TEST(FolderListing, PatternsAdmitExtensions) {
  struct {
    const char* pattern;
    const char* extension;
    bool admits;
  } cases[] = {{"*.dix", "dix", true},       {"*.dix", "dixx", false}, {"*.us?", "us1", true},
               {"*.us?", "us", false},       {"*.*", "pdf", true},     {"*.*", "", true},
               {"*.qvx;*.txt", "txt", true}, {"*.dix", "", false}};
  for (const auto& c : cases) {
    EXPECT_EQ(AdmitsExtension(c.pattern, c.extension), c.admits) << c.pattern << " " << c.extension;
  }
}

TEST(FolderListing, TypedNamesKeepWhatTheyBegin) {
  FileEntry entry{.name = "Report.qvx", .title = "Report", .extension = "qvx"};
  for (const char* typed : {"rep", "REP*", "*port", "*", "report", "report.q"}) {
    EXPECT_TRUE(MatchesTypedName(typed, entry)) << typed;
  }
  for (const char* typed : {"port", "*rep", "reports"}) {
    EXPECT_FALSE(MatchesTypedName(typed, entry)) << typed;
  }
}

TEST(FolderListing, NewNamesGetTheExtensionOfTheirType) {
  struct {
    const char* typed;
    const char* pattern;
    const char* extension;
    const char* name;
  } cases[] = {
      {"smith", "*.qvx", "", "smith.qvx"},
      {"smith.qvx", "*.qvx", "qvx", "smith.qvx"},
      {"smith.QVX", "*.qvx", "qvx", "smith.QVX"},
      {"smith.v2", "*.qvx", "qvx", "smith.v2.qvx"},
      {"smith", "*.*", "pdf", "smith.pdf"},
      {"smith", "*.*", "", "smith"},
      {"smith", "*.us?", "", "smith"},
      {"Smith vs. Jones", "*.*", "rtf", "Smith vs. Jones.rtf"},
      {"a.txt", "*.qvx;*.txt", "qvx", "a.txt"},
      {"a", "*.qvx;*.txt", "", "a.qvx"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(CompleteName(c.typed, c.pattern, c.extension).toStdString(), c.name) << c.typed;
  }
}

TEST(FolderListing, FiltersAreReadInPairs) {
  EXPECT_EQ(ReadFileFilter(FindString(139)).size(), 2u);
  EXPECT_EQ(ReadFileFilter(FindString(139))[1].pattern, "*.us?");
  for (const char* none : {"", "*.txt"}) {
    ASSERT_EQ(ReadFileFilter(none).size(), 1u);
    EXPECT_EQ(ReadFileFilter(none)[0].description, "Any type (*.*)");
  }
}

struct FilePickerTest : testing::Test {
  FilePickerTest() {
    for (const char* name : {"Smith.qvx", "smith2.qvx", "old/Adams.qvx", "zeta.qvx", "notes.not"}) {
      std::filesystem::create_directories((folder.path() / name).parent_path());
      std::ofstream(folder.path() / name) << std::string(1500, 'x');
    }
  }

  /// Runs the dialog while `act` plays the user. If it is still open afterwards, it is cancelled
  /// and `stayed_open` is true.
  bool Run(CFilePicker& picker, std::function<void()> act) {
    picker.SetFolder(folder.path().string() + "/");
    WhenOpen([&, act](QDialog&) {
      act();
      stayed_open = picker.isVisible();
      if (stayed_open) picker.reject();
    });
    return RunDialog(picker);
  }
  void Type(CFilePicker& picker, const char* name) {
    auto& field = picker.Control<QLineEdit>(1154);
    field.selectAll();
    TypeText(&field, name);
  }
  std::vector<std::string> Rows(CFilePicker& picker) {
    std::vector<std::string> rows;
    auto& files = picker.Control<QTreeWidget>(1893);
    for (int i = 0; i < files.topLevelItemCount(); ++i) {
      rows.push_back(files.topLevelItem(i)->text(0).toStdString());
    }
    return rows;
  }

  FreshUser fresh;
  ScriptedPrompts answers;
  TempFolder folder;
  bool stayed_open = false;
};

TEST_F(FilePickerTest, ListsSortsAndRemembersTheOrderOfAFolder) {
  CFilePicker picker(CFilePicker::kOpen, "qvx", {}, 0, kTranscripts);
  Run(picker, [&] {
    EXPECT_THAT(Rows(picker), ElementsAre("old", "Smith.qvx", "smith2.qvx", "zeta.qvx"));
    auto& files = picker.Control<QTreeWidget>(1893);
    EXPECT_EQ(files.topLevelItem(1)->text(1), "2K");
    emit files.header()->sectionClicked(0);
    EXPECT_THAT(Rows(picker), ElementsAre("old", "zeta.qvx", "smith2.qvx", "Smith.qvx"));
  });
  // The settings now hold the sort order of another folder, but this folder must keep its own.
  fresh.user.settings.edit.file_sort_column = 1;
  fresh.user.settings.edit.file_sort_forward = true;
  CFilePicker again(CFilePicker::kOpen, "qvx", {}, 0, kTranscripts);
  Run(again,
      [&] { EXPECT_THAT(Rows(again), ElementsAre("old", "zeta.qvx", "smith2.qvx", "Smith.qvx")); });
}

TEST_F(FilePickerTest, OpensWhatWasMeant) {
  struct {
    const char* typed;
    unsigned flags;
    const char* file;  ///< if empty, the dialog stays open
    int asked;
  } cases[] = {
      {"smith", CFilePicker::kFileMustExist, "Smith.qvx", 0},  // and not "smith2.qvx"
      {"smith2.qvx", CFilePicker::kFileMustExist, "smith2.qvx", 0},
      {"ze", CFilePicker::kFileMustExist, "zeta.qvx", 0},
      {"SMITH", 0, "Smith.qvx", 0},
      {"ol", CFilePicker::kFileMustExist, "", 0},  // opens the folder "old"
      {"none", CFilePicker::kFileMustExist, "", str::kFileNotFound},
      {"a?b", 0, "", str::kInvalidCharacters},
      {"a/b", 0, "", str::kInvalidCharacters},
      {"/no/folder/b", 0, "", str::kFileNotFound},
      {"old/", 0, "", 0},
      {"old/Adams", CFilePicker::kFileMustExist, "Adams.qvx", 0},
      {"  ", 0, "", 0},
      {"new", CFilePicker::kCreatePrompt, "", str::kCreateMissingFile},
      {"new", 0, "new.qvx", 0},
      {"notes.not", CFilePicker::kCreatePrompt, "", str::kOtherFileType},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.typed);
    answers.Forget();
    CFilePicker picker(CFilePicker::kOpen, "qvx", {}, c.flags, kTranscripts);
    const bool accepted = Run(picker, [&] {
      if (c.typed[0] == ' ') picker.Control<QTreeWidget>(1893).clearSelection();
      Type(picker, c.typed);
      Press(picker, "OK");
    });
    EXPECT_EQ(accepted, c.file[0] != 0);
    EXPECT_EQ(stayed_open, c.file[0] == 0);
    EXPECT_EQ(picker.GetFileName(), c.file);
    EXPECT_EQ(answers.questions().empty() ? 0 : answers.questions()[0].id, c.asked);
  }
  answers.Answer(str::kCreateMissingFile, Answer::kYes);
  CFilePicker picker(CFilePicker::kOpen, "qvx", {}, CFilePicker::kCreatePrompt, kTranscripts);
  EXPECT_TRUE(Run(picker, [&] {
    Type(picker, "new");
    Press(picker, "OK");
  }));
  EXPECT_EQ(picker.GetFilePath(), folder.path() / "new.qvx");
}

TEST_F(FilePickerTest, GoesThroughFoldersAndTakesSeveralFiles) {
  CFilePicker picker(CFilePicker::kOpen, "qvx", {}, CFilePicker::kAllowMultiSelect, kTranscripts);
  EXPECT_TRUE(Run(picker, [&] {
    picker.accept();  // the first row is the folder
    EXPECT_THAT(Rows(picker), ElementsAre("Adams.qvx"));
    picker.Control<QTreeWidget>(1893).selectAll();
    Press(picker, "OK");
  }));
  EXPECT_THAT(picker.GetFilePaths(), ElementsAre(folder.path() / "old/Adams.qvx"));

  CFilePicker several(CFilePicker::kOpen, "qvx", {}, CFilePicker::kAllowMultiSelect, kTranscripts);
  EXPECT_TRUE(Run(several, [&] {
    auto& files = several.Control<QTreeWidget>(1893);
    files.clearSelection();
    files.topLevelItem(1)->setSelected(true);
    files.topLevelItem(3)->setSelected(true);
    Press(several, "OK");
  }));
  EXPECT_EQ(several.GetFilePaths().size(), 2u);
}

TEST_F(FilePickerTest, SavingNeverOverwritesUnasked) {
  const auto save = [&](const char* name, unsigned flags = 0) {
    CFilePicker picker(CFilePicker::kSave, "qvx", name, flags, kTranscripts);
    Run(picker, [&] { Press(picker, "OK"); });
    return picker.GetFileName();
  };
  EXPECT_EQ(save("C:\\Jobs\\fresh.qvx"), "fresh.qvx");
  EXPECT_THAT(answers.Asked(), IsEmpty());
  EXPECT_EQ(save("smith"), "") << "closing the question is no Yes";
  ASSERT_THAT(answers.Asked(), ElementsAre(str::kOverwriteFile));
  EXPECT_EQ(answers.questions()[0].buttons, Buttons::kYesNoSafe);
  answers.Answer(str::kOverwriteFile, Answer::kYes);
  EXPECT_EQ(save("smith"), "Smith.qvx") << "the file that is there, not a second one";
  answers.Forget();
  EXPECT_EQ(save("smith", CFilePicker::kCallerAsksAboutExisting), "Smith.qvx");
  EXPECT_THAT(answers.Asked(), IsEmpty());
  EXPECT_EQ(save(""), "") << "nothing typed, nothing chosen";
}

TEST_F(FilePickerTest, ANewNameSurvivesTheWayToItsFolder) {
  CFilePicker picker(CFilePicker::kSave, "qvx", "Brown", 0, kTranscripts);
  EXPECT_TRUE(Run(picker, [&] {
    auto& files = picker.Control<QTreeWidget>(1893);
    files.setCurrentItem(files.topLevelItem(0));
    picker.accept();
    Press(picker, "OK");
  }));
  EXPECT_EQ(picker.GetFilePath(), folder.path() / "old/Brown.qvx");
}

TEST_F(FilePickerTest, ALinkGivesTheFileItLeadsTo) {
  std::filesystem::create_symlink(folder.path() / "old/Adams.qvx", folder.path() / "current");
  std::filesystem::create_symlink(folder.path() / "gone.qvx", folder.path() / "broken.qvx");
  CFilePicker picker(CFilePicker::kOpen, "qvx", {}, CFilePicker::kFileMustExist, kTranscripts);
  EXPECT_TRUE(Run(picker, [&] {
    EXPECT_THAT(Rows(picker), ElementsAre("old", "current", "Smith.qvx", "smith2.qvx", "zeta.qvx"));
    Type(picker, "current");
    Press(picker, "OK");
  }));
  EXPECT_EQ(picker.GetFilePath(), folder.path() / "old/Adams.qvx");
}

TEST_F(FilePickerTest, BrowsingReachesEveryOtherFolder) {
  const auto browse = [&](CFilePicker& picker, const char* name) {
    return Run(picker, [&, name] {
      WhenOpen([&, name](QDialog& dialog) {
        if (!name) return dialog.reject();
        const std::filesystem::path file = folder.path() / "old" / name;
        dialog.findChild<QLineEdit*>()->setText(QString::fromStdString(file));
        dialog.accept();
      });
      Press(picker, "&Browse..");
    });
  };
  CFilePicker open(CFilePicker::kOpen, "qvx", {}, CFilePicker::kFileMustExist, kTranscripts);
  EXPECT_TRUE(browse(open, "Adams.qvx"));
  EXPECT_THAT(open.GetFilePaths(), ElementsAre(folder.path() / "old/Adams.qvx"));
  CFilePicker save(CFilePicker::kSave, "qvx", {}, 0, kTranscripts);
  EXPECT_FALSE(browse(save, "Adams.qvx")) << "not without a question";
  EXPECT_THAT(answers.Asked(), ElementsAre(str::kOverwriteFile));
  CFilePicker cancelled(CFilePicker::kOpen, "qvx", {}, 0, kTranscripts);
  EXPECT_FALSE(browse(cancelled, nullptr));
  EXPECT_FALSE(stayed_open);
}

TEST_F(FilePickerTest, LocationsAreTheUsersFolders) {
  fresh.user.SetNamedFolder("JOB", folder.path() / "old");
  CFilePicker picker(CFilePicker::kOpen, "qvx", {}, 0, kTranscripts);
  Run(picker, [&] {
    auto& locations = picker.Control<QListWidget>(1524);
    const auto jobs = locations.findItems("JOB", Qt::MatchExactly);
    ASSERT_EQ(jobs.size(), 1);
    locations.setCurrentItem(jobs[0]);
    emit locations.itemClicked(jobs[0]);
    EXPECT_THAT(Rows(picker), ElementsAre("Adams.qvx"));
  });
}

}  // namespace
}  // namespace quorvex
