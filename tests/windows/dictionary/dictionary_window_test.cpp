#include <QFile>
#include <QHeaderView>
#include <QProcess>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "dialog_ids/dictionary.h"
#include "dictionary/listed_dictionary.h"
#include "string_ids/dictionary.h"
#include "string_ids/suggest.h"
#include "windows/dictionary/dix_child_frame.h"
#include "windows/dictionary/entry/ai_data_dialog.h"
#include "windows/dictionary/entry/build_dialog.h"
#include "windows/dictionary/entry/properties_dialog.h"
#include "windows/dictionary/find/find_dialog.h"
#include "windows/dictionary/find/regex_dialog.h"
#include "windows/dictionary/find/statistics_dialog.h"
#include "windows/frame/command_router.h"
#include "windows/frame/services/main_dictionary.h"
#include "windows/layout/print/pdf_paper.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

struct DictionaryWindow : testing::Test, ProgramRun {
  DictionaryWindow() : ProgramRun("KAT\tcat\nTKOG\tdog\nTHR\t\\their\\there\n") { StartAll(); }

  CDixChildFrame& Open(const std::filesystem::path& file = GetMainDictionary()->GetPathName()) {
    return dynamic_cast<CDixChildFrame&>(*app.frame()->windows().Open(file));
  }
  void Do(int command) { EXPECT_TRUE(app.frame()->router().Run(command)) << command; }
};

CDialogExt& Form(QDialog& dialog) { return static_cast<CDialogExt&>(dialog); }

QString TextOfPdf(const std::filesystem::path& file) {
  QProcess reader;
  reader.start("pdftotext", {"-layout", PathToQt(file), "-"});
  EXPECT_TRUE(reader.waitForFinished());
  return reader.readAllStandardOutput();
}

TEST_F(DictionaryWindow, RemembersAHiddenFirstColumnAndTheOrder) {
  CDixChildFrame& window = Open();
  WhenOpen([](QDialog& dialog) {
    Press(dialog, "&Hide");
    Press(dialog, "Move &down");
    Form(dialog).SetNumber(dlg::dictionary_display::kColumns, 0);
    Form(dialog).SetNumber(dlg::dictionary_display::kSort, 2);
    dialog.accept();
  });
  Do(cmd::kDisplay);
  EXPECT_EQ(window.list().EntryAt(0).text, "dog");
  window.view().OnSuggestionPicked(str::kSuggestFindConflicts);
  EXPECT_EQ(window.status_pane(StatusPane::kPlace), "1 of 1");
  EXPECT_EQ(window.view().model()->headerData(1, Qt::Horizontal).toString(), "Text (Filtered)");
  ASSERT_TRUE(window.CloseWindow());
  ASSERT_TRUE(Wait([&] { return app.frame()->windows().all().empty(); }));

  CDixChildFrame& again = Open();
  EXPECT_EQ(again.view().columnWidth(0), 0);
  EXPECT_EQ(again.view().GetColumnOrder()[0], 1);
  FindService<MainDictionary>()->PropagateDictionaryEntry(Entry("TKOG"));
  EXPECT_EQ(again.list().CurrentEntry()->text, "dog");
}

TEST_F(DictionaryWindow, AClickMeansTheEntryThatIsSeen) {
  CDixChildFrame& window = Open();
  CDixView& view = window.view();
  window.list().SetOrder(DixSortKind::kUseCount, false);
  view.grab();
  const std::string seen = window.list().EntryAt(0).text;
  DixEntry written = window.list().EntryAt(2);
  GetMainDictionary()->store().FindExact(written, true);
  ASSERT_EQ(window.list().EntryAt(0).text, written.text);
  const QPointF place(5, view.rowViewportPosition(0) + 5);
  for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonDblClick}) {
    QMouseEvent click(type, place, view.viewport()->mapToGlobal(place), Qt::LeftButton,
                      Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(view.viewport(), &click);
    view.grab();
  }
  bool is_open = false;
  WhenOpen([&](QDialog& properties) {
    is_open = true;
    EXPECT_EQ(Form(properties).GetText(dlg::entry_properties::kText), seen);
    properties.reject();
  });
  EXPECT_TRUE(Wait([&] { return is_open; }));
}

TEST_F(DictionaryWindow, CutsFromOneDictionaryAndPastesIntoAnother) {
  Open().view().SelectEntry(Entry("KAT"));
  Do(cmd::kCut);
  CDixChildFrame& other = Open(home / "Other.dix");
  Do(cmd::kPaste);
  EXPECT_EQ(TextOf(*GetMainDictionary(), "KAT"), "");
  EXPECT_THAT(TextsOf(other.list().MarkedEntries()), testing::ElementsAre("cat"));
  Do(cmd::kUndo);
  EXPECT_EQ(other.status_pane(StatusPane::kPlace), "0 of 0");
}

TEST_F(DictionaryWindow, PropertiesKeepAIDataUnlessTheUserGivesThemUp) {
  DixEntry conflict = Entry("THR", "\\their\\there");
  conflict.SetAIData(
      "\x02\x04"
      "2");
  CDixPropDlg dialog(conflict);
  WhenOpen([](QDialog& items) {
    EXPECT_EQ(Form(items).GetText(dlg::ai_data::kItems), "Noun -- there -- Verb");
    Press(items, "&Lock");
    Press(items, "&Lock");
    items.accept();
  });
  dialog.show();
  Press(dialog, "&Advanced..");
  dialog.SetText(dlg::entry_properties::kText, "there");
  prompts.Answer(str::kLoseConflictLearning, {Answer::kNo, Answer::kYes});
  dialog.accept();
  EXPECT_TRUE(dialog.isVisible());
  EXPECT_EQ(CountAIItems(dialog.entry.AIData()), 2u);
  dialog.accept();
  EXPECT_EQ(dialog.entry, Entry("THR", "there"));
  for (const int code : {6, 129, 147}) EXPECT_EQ(CGramDlg(code, {}).GetCode(), code);
}

TEST_F(DictionaryWindow, AddInThePropertiesTakesTheEditedText) {
  GetMainDictionary()->AddTextKeyEntry("tst", "test");
  Open().view().SelectEntry(Entry("\"tst\""));
  prompts.Enter(str::kEntrySearchText, {"tsts"});
  WhenOpen([](QDialog& dialog) {
    Press(dialog, "&Steno..");
    Form(dialog).SetText(dlg::entry_properties::kText, "tests");
    Press(dialog, "A&dd");
  });
  Do(cmd::kReturn);
  EXPECT_EQ(TextOf(*GetMainDictionary(), "\"tst\""), "test");
  EXPECT_EQ(TextOf(*GetMainDictionary(), "\"tsts\""), "tests");
}

TEST_F(DictionaryWindow, FindShowsABuiltPatternBeforeItSearches) {
  CDixFindDlg find;
  find.show();
  find.SetText(dlg::find_entries::kSteno, "A*");
  find.SetNumber(dlg::find_entries::kTextShortcuts, 36);
  WhenOpen([](QDialog& dialog) {
    using namespace dlg::search_builder;
    Form(dialog).SetChecked(kAtEnd);
    Form(dialog).SetNumber(kKind, static_cast<int>(PatternPiece::Kind::kDigit));
    Form(dialog).SetNumber(kTimes, static_cast<int>(PatternPiece::Times::kAtLeastOnce));
    Press(dialog, "3. &Add text to pattern");
    dialog.accept();
  });
  find.accept();
  EXPECT_TRUE(find.isVisible());
  find.accept();
  EXPECT_EQ(find.search.steno_pattern, "A\\*");
  EXPECT_EQ(find.search.text_pattern, "\\d+$");
  EXPECT_EQ(find.search.name, "Any steno/Custom text search");
}

TEST_F(DictionaryWindow, PrintsMarkedEntriesAndStatistics) {
  CDixChildFrame& window = Open();
  window.view().SelectEntry(Entry("KAT"));
  Do(cmd::kBlockDown);
  WhenOpen([](QDialog& options) { options.accept(); });
  Do(cmd::kCreatePdf);
  const QString printed = TextOfPdf(GetUserSet().ResolveFolder("JOB") /
                                    window.path().filename().replace_extension("pdf"));
  EXPECT_TRUE(printed.contains("cat") && printed.contains("THR") && !printed.contains("dog"))
      << printed.toStdString();

  PdfPaper paper(home / "counts.pdf");
  CDixStatDlg("Own", *CountEntries(*GetMainDictionary(), GetUserSet().settings)).PrintOn(paper);
  ASSERT_TRUE(paper.Finish());
  EXPECT_THAT(TextOfPdf(home / "counts.pdf").toStdString(), testing::ContainsRegex("Conflicts +1"));
}

TEST_F(DictionaryWindow, BuildTakesAllStrokesThatArriveTogether) {
  GetUserSet().settings.translation.automark_stroke = Entry("STPH-FPLT").key;
  GetUserSet().settings.translation.partition_stroke = Entry("SKWR-RBGS").key;
  auto writer = std::make_unique<CWriter>();
  CWriter& machine = *writer;
  const std::string words = "bailiff\nlien|HRAOEPB\ntort\n";
  CBuildDlg dialog(*GetMainDictionary(), words, std::move(writer));
  WhenOpen([&](QDialog&) {
    for (const char* stroke : {"PW", "SKWR-RBGS", "PWAEU", "HREUF", "STPH-FPLT"}) {
      machine.AddStroke(KeysAt(Entry(stroke).key, 0));
    }
    EXPECT_TRUE(Wait([&] { return dialog.GetText(dlg::build_dictionary::kWord) == "lien"; }));
    Press(dialog, "&1");
    dialog.reject();
  });
  RunDialog(dialog);
  EXPECT_EQ(TextOf(*GetMainDictionary(), "PWAEU HREUF"), "bailiff");
  EXPECT_EQ(TextOf(*GetMainDictionary(), "HRAOEPB"), "lien");
  EXPECT_EQ(CBuildDlg(*GetMainDictionary(), words, nullptr).GetText(dlg::build_dictionary::kWord),
            "tort");
}

TEST(BuildList, OfTheProgramSuggestsOnlyWhatCanBeWritten) {
  QFile file(":/dictionary/build.txt");
  ASSERT_TRUE(file.open(QIODevice::ReadOnly));
  for (BuildList list(file.readAll().toStdString()); !list.IsDone(); list.ReadNextWord()) {
    const std::string outline = list.word().outlines[0];
    EXPECT_EQ(DixEntryStenoText(Entry(outline)), outline);
  }
}

}  // namespace
}  // namespace quorvex
