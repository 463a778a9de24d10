#include <QProcess>
#include <QScrollBar>
#include <QSpinBox>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "dialog_ids/notes.h"
#include "document/document_registry.h"
#include "document/editing/text_edit.h"
#include "document/notes/notes_blocks.h"
#include "string_ids/core.h"
#include "string_ids/document.h"
#include "string_ids/notes.h"
#include "windows/notes/note_options_dialog.h"
#include "windows/notes/notes_entries.h"
#include "windows/notes/notes_output.h"
#include "windows/notes/notes_program.h"
#include "windows/translation/start_translation.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using NotesWindow = NotesProgram;

TEST_F(NotesWindow, MarkedStrokesAreCopiedPastedAndExtracted) {
  CNoteChildFrame& window = Open(JobFile("day.not"), "KAT TKOG PHU SAT");
  prompts.Answer(str::kAppendToNotes, {Answer::kNo, Answer::kYes});
  Run({cmd::kWriteBlock, cmd::kCopy, cmd::kMoveEnd, cmd::kMoveUp, cmd::kBlockUp, cmd::kCopy,
       cmd::kPaste, cmd::kPaste});
  EXPECT_EQ(Steno(*window.notes()), "KAT TKOG PHU SAT TKOG PHU");

  Run({cmd::kBlockHome});
  ASSERT_TRUE(WriteMarkedStrokes(window.view().tape(), JobFile("part.not")));
  EXPECT_EQ(Steno(*Open(JobFile("part.not")).notes()), "KAT TKOG");
  EXPECT_FALSE(AppendNotesFile(*window.notes(), JobFile("day.not")));
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kNothingSelected, str::kAppendToNotes,
                                           str::kAppendToNotes, str::kReadIntoItself));
}

TEST_F(NotesWindow, NotesOfARunningSessionAreFollowedButNotChanged) {
  CNoteChildFrame& window = Open(JobFile("day.not"), "KAT");
  window.notes()->close_allowed = false;
  window.notes()->AppendStroke({});
  EXPECT_TRUE(Wait([&] { return window.view().verticalScrollBar()->maximum() == 1; }));
  Run({cmd::kMoveEnd});
  EXPECT_FALSE(frame().router().Run(cmd::kBackspace));
  window.notes()->close_allowed = true;
  Run({cmd::kBackspace});
  EXPECT_EQ(Steno(*window.notes()), "KAT");
}

TEST_F(NotesWindow, OpensAtTheParagraphThatIsEdited) {
  Open(JobFile("day.not"), "KAT KAT PHU TKOG KAT PHU TKOG TKOG").CloseWindow();
  StartTranslation(frame(), JobFile("day.qvx"), kQuickly);
  ASSERT_TRUE(Wait([&] { return !frame().IsTranslating(); }));
  Run({cmd::kBottomOfText});
  EXPECT_EQ(Open(JobFile("day.not")).status_pane(StatusPane::kPlace), "Stroke: 6    Fold: 1");
}

TEST_F(NotesWindow, GoesToAFoldInTheViewThatHasTheKeyboard) {
  CNoteChildFrame& window = Open(JobFile("day.not"));
  ASSERT_TRUE(window.notes()->AppendStrokes(std::vector<TimedStroke>(200)));
  window.views().Split(Qt::Vertical, 100);
  CNoteView& lower = *window.views().views()[2];
  lower.setFocus();
  ASSERT_TRUE(Wait([&] { return lower.hasFocus(); }));
  WhenOpen([](QDialog& open) {
    auto& fold = dynamic_cast<CDialogExt&>(open).Control<QSpinBox>(dlg::go_to_fold::kFold);
    fold.setValue(3);
    open.accept();
  });
  Run({cmd::kGoTo});
  EXPECT_EQ(window.status_pane(StatusPane::kPlace), "Stroke: 91    Fold: 3");
  EXPECT_EQ(window.views().views()[0]->tape().cursor, 0);
  window.views().Unsplit(Qt::Vertical, 1);
  EXPECT_EQ(window.views().views()[0]->tape().cursor, 90);
  EXPECT_FALSE(lower.isVisible());
}

TEST_F(NotesWindow, AGlobalGoesIntoTheJobDictionaryBesideTheNotes) {
  GetUserSet().settings.edit.global_destination = kGlobalJob;
  CNoteChildFrame& window = Open(home / "day.not", "KAT TKOG SAT");
  Run({cmd::kBlockMark, cmd::kBlockMark});
  WhenOpen([](QDialog& open) {
    TypeText(open.focusWidget(), "pets");
    open.accept();
    if (open.isVisible()) open.reject();
  });
  Run({cmd::kGlobal});
  auto job = DocumentRegistry::Get().dictionaries.Open(home / "day.dix");
  DixEntry entry;
  entry.key = StenoTextToKeys("KAT/TKOG", kStandardLayout);
  job->Lookup(entry);
  EXPECT_EQ(entry.text, "pets");
  EXPECT_EQ(window.view().tape().GetSuggestionContext(), NoteTape::kBrowsing);

  GetUserSet().SetNamedFolder("NOT", home / "notes");
  const CNoteChildFrame& apart = Open(GetUserSet().ResolveFolder("NOT", "day.not"));
  EXPECT_EQ(GetJobDictionaryOf(*apart.notes()), JobFile("day.dix")) << "where the job is";
  GetUserSet().SetNamedFolder("DIXJOB", home / "words");
  const std::filesystem::path kept_apart = home.Write("words/day.dix", "");
  EXPECT_EQ(GetJobDictionaryOf(*apart.notes()), kept_apart) << "where its transcript looks first";
}

TEST_F(NotesWindow, LinesHaveTheLongestTranslationAndFillThePagesOfAPdf) {
  CNoteChildFrame& window = Open(JobFile("day.not"), "KAT A HROG KAT -Z");
  NotesDictionary dictionary = MakeNotesDictionary();
  ASSERT_TRUE(
      ExportNotesAsText({*window.notes(), {false, true, true}, 8, &dictionary}, home / "a.txt"));
  EXPECT_THAT(home.Read("a.txt"),
              testing::StartsWith("  K    A          T    00:00:00:00 catalog\r\n"
                                  "       A               00:00:00:00 \r\n"
                                  "     HR O        G     00:00:00:00 \r\n"
                                  "  K    A          T    00:00:00:00 cat\r\n"
                                  "                     Z 00:00:00:00  "));

  for (int i = 0; i < 99; ++i)
    ASSERT_TRUE(window.notes()->AppendStrokes(window.notes()->ReadStrokes(0, 5)));
  Run({cmd::kTranslateMode});
  WhenOpen([](QDialog& open) {
    dynamic_cast<CNotExp&>(open).SetChecked(dlg::notes_output::kTranslation);
    open.accept();
  });
  Run({cmd::kCreatePdf});
  QProcess reader;
  reader.start("pdftotext", {PathToQt(JobFile("day.pdf")), "-"});
  ASSERT_TRUE(reader.waitForFinished());
  const QString text = reader.readAllStandardOutput();
  EXPECT_EQ(text.count("catalog"), 100);
  EXPECT_TRUE(text.contains("day, Page: 2"));
}

TEST_F(NotesWindow, AsksBeforeStrokesOfRedactedWordsGoOut) {
  Open(JobFile("day.not"), "KAT");
  auto& transcripts = DocumentRegistry::Get().transcripts;
  auto transcript = transcripts.Open(JobFile("day.qvx"));
  CDocHandle at(*transcript);
  InsertTypedText(at, "cat", kRedactedText);
  for (const bool is_open : {true, false}) {
    if (!is_open) transcripts.Close(transcript);
    prompts.Forget();
    Run({cmd::kCreatePdf, cmd::kPrint, cmd::kExportFile});
    EXPECT_THAT(prompts.Asked(), testing::Each(str::kNotesHoldRedacted));
    EXPECT_EQ(prompts.Asked().size(), 3U);
  }
}

TEST_F(NotesWindow, BarOptionsKeepTheWidthWithinTheKeyboard) {
  for (const auto& [typed, stored] : {std::pair(30, 22), {0, 5}}) {
    ColorScheme scheme;
    CNoteOptDlg dialog(scheme);
    dialog.SetNumber(dlg::note_bar_options::kStenoWidth, typed);
    dialog.SetChecked(dlg::note_bar_options::kAbsoluteTimecodes);
    dialog.SetChecked(dlg::note_bar_options::kAutoZoom, false);
    dialog.accept();
    EXPECT_EQ(std::pair(scheme.steno_wid, scheme.nb_timecodes), std::pair(stored, 2));
    EXPECT_FALSE(GetUserSet().settings.display.scheme.auto_zoom);
  }
}

}  // namespace
}  // namespace quorvex
