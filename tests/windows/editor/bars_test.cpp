#include <QAbstractButton>
#include <QMouseEvent>
#include <QTreeWidget>

#include <gtest/gtest.h>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "dialog_ids/editor_bars.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/model/entry_names.h"
#include "document/model/paragraph_label.h"
#include "editor/paragraph_styles.h"
#include "editor/speakers/renaming.h"
#include "editor/typing/typed_text.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"
#include "windows/editor/bars/info_bar.h"
#include "windows/editor/bars/view_toggles_dialog.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/job/job_dictionaries_dialog.h"
#include "windows/editor/speakers/seating_dialog.h"
#include "windows/editor/speakers/speaker_list_dialog.h"
#include "windows/frame/command_router.h"
#include "windows/kit/control_values.h"
#include "windows/kit/file_picker.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

void Drag(QWidget& widget, QPoint from, QPoint to, QEvent::Type press = QEvent::MouseButtonPress) {
  for (const auto& [type, at] :
       {std::pair{press, from}, {QEvent::MouseMove, to}, {QEvent::MouseButtonRelease, to}}) {
    QMouseEvent event(type, at, widget.mapToGlobal(at), Qt::LeftButton, Qt::LeftButton, {});
    QApplication::sendEvent(&widget, &event);
  }
}

/// Fills in who a speaker is when the dialog for that opens.
void GiveNameWhenAsked(const char* name) {
  WhenOpen([name](QDialog& data) {
    dynamic_cast<CDialogExt&>(data).SetText(dlg::speaker_data::kCurrent, name);
    data.accept();
  });
}

class Bars : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(run.StartAll());
    window = dynamic_cast<CEngChildFrame*>(frame().windows().Open(run.home / "Smith.qvx"));
    frame().resize(1300, 800);
    QApplication::processEvents();
  }
  CMainFrame& frame() { return *run.app.frame(); }
  CEngDoc& document() { return *window->transcript(); }
  bool Run(int command) {
    const bool ran = frame().router().Run(command);
    QApplication::processEvents();
    return ran;
  }

  ProgramRun run;
  CEngChildFrame* window = nullptr;
};

TEST_F(Bars, InformationBarPicksRowsAndIsDraggedNarrow) {
  auto& bar = dynamic_cast<CInfoBar&>(*FindService<InfoDisplay>());
  int picked = -1;
  bar.ShowSuggestions("Words", {10, {"word", "F2", cmd::kCopy}}, [&](int row) { picked = row; });
  Drag(bar, bar.GetRowArea(9).center(), bar.GetRowArea(9).center());
  EXPECT_EQ(picked, 9);
  // The first click of two has picked one, and by now others may stand there.
  Drag(bar, bar.GetRowArea(3).center(), bar.GetRowArea(3).center(), QEvent::MouseButtonDblClick);
  EXPECT_EQ(picked, 9);

  const int below_one_line = bar.GetRowArea(0).top();
  bar.ShowSuggestions("Press a key to select the function you wish to perform", {{"word"}}, {});
  EXPECT_GT(bar.GetRowArea(0).top(), below_one_line);

  const auto is_lit = [&](int x) {
    return bar.grab().toImage().pixelColor(x, bar.height() - 50) == Qt::green;
  };
  GetUserSet().settings.display.info_waveform = false;
  EXPECT_FALSE(is_lit(20));
  bar.ShowLevels({{.level = 128}});
  EXPECT_TRUE(is_lit(20));
  EXPECT_FALSE(is_lit(200));

  Drag(bar, {bar.width() - 2, 300}, {10, 300});
  EXPECT_EQ(GetUserSet().settings.display.info_width, 50);
}

TEST_F(Bars, NoteBarGivesTheZoomBack) {
  const auto zoom = [this] { return window->active_view().screen().scheme().zoom; };
  Run(cmd::kNoteBar);
  EXPECT_LT(zoom(), 100);
  EXPECT_TRUE(GetUserSet().settings.display.steno_window);
  Run(cmd::kNoteBar);
  EXPECT_EQ(zoom(), 100);
}

TEST_F(Bars, TogglesApplyAtOnce) {
  using namespace dlg::view_toggles;
  CToggleViewDlg dialog(frame(), &frame());
  for (const int id : {kAllOff, kRuler, kNoteBar, kInfoBar, kSeating}) {
    dialog.Control<QAbstractButton>(id).click();
  }
  EXPECT_TRUE(frame().findChild<QWidget*>("ToolBar1")->isHidden());
  EXPECT_FALSE(window->findChild<QWidget*>("Ruler")->isHidden());
  EXPECT_FALSE(window->findChild<QWidget*>("Steno notes")->isHidden());
  EXPECT_FALSE(FindService<InfoDisplay>()->IsShown());
  EXPECT_TRUE(frame().GetUtilityWindow(cmd::kSeating)->isVisible());
}

TEST_F(Bars, SeatsAreDragged) {
  GetUserSet().settings.translation.auto_channel = true;
  Run(cmd::kSeating);
  auto& chart = dynamic_cast<CSeatingDlg&>(*frame().GetUtilityWindow(cmd::kSeating));
  const QRect microphone = chart.GetBoxes().back();
  EXPECT_EQ(microphone.topLeft(), QPoint(80, 0));
  Drag(chart.Control(dlg::seating_chart::kChart), microphone.center(),
       microphone.center() + QPoint(30, 40));
  EXPECT_EQ(document().header().speakers.back().x, 110);
  EXPECT_EQ(document().header().speakers.back().y, 40);
}

TEST_F(Bars, MissingNamesAreFilledInOneAfterTheOther) {
  document().EditHeader().speakers = {
      {.master = "A", .current = "MR. LEEDS"}, {.master = "PLAINTIFF"}, {.master = "DEFENDANT"}};
  CSpeakerListDlg dialog(CSpeakerListDlg::kFillInNames, &frame(), &document());
  for (const char* name : {"MR. LEE", "MS. KIM", ""}) {
    EXPECT_NE(dialog.result(), QDialog::Accepted);
    TypeText(&dialog.Control(dlg::speaker_list::kTyped), name);
    dialog.accept();
  }
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
  EXPECT_EQ(document().header().speakers[1].current, "MR. LEE");
  EXPECT_EQ(document().header().speakers[2].current, "MS. KIM");
}

TEST_F(Bars, RenamedSpeakersKeepTheirEntries) {
  document().EditHeader().speakers = {{.current = "ATTORNEY 1"}};
  run.prompts.Answer(str::kChangeWhichPart, 0);
  CSpeakerListDlg dialog(CSpeakerListDlg::kPick, &frame(), &document());
  dialog.SelectSpeakerOf(u"ATTORNEY 1");
  GiveNameWhenAsked("MR. SMITH");
  dialog.Control<QAbstractButton>(dlg::speaker_list::kChange).click();
  std::string entry = "{S:ATTORNEY 1}";
  ReplaceSpeakerLabels(document(), entry);
  EXPECT_EQ(entry, "{S:MR. SMITH}");
  dialog.SelectSpeakerOf(u"ATTORNEY 1");
  EXPECT_EQ(ControlNumber(dialog.Control(dlg::speaker_list::kList)),
            std::ssize(document().header().speakers));
}

/// The colleague's name arrives while she looks at what she may change.
TEST_F(Bars, ASpeakerWhomAColleagueRenamesMeanwhileHasOneName) {
  run.prompts.Answer(str::kChangeWhichPart, 0);
  for (const char* const name : {"MR. LEE", "MR. FOX"}) {
    document().EditHeader().speakers = {{.master = "ATTORNEY 1", .current = "MR. LEE"}};
    ChangeParagraphStyle(window->edit(), kSpeakerFormat, u"MR. LEE");
    CSpeakerListDlg dialog(CSpeakerListDlg::kPick, &frame(), &document(), &window->edit());
    dialog.SelectSpeakerOf(u"MR. LEE");
    WhenOpen([&](QDialog& data) {
      SpeakerRenaming("MR. LEE", "MS. OWL").RenameAll(document());
      dynamic_cast<CDialogExt&>(data).SetText(dlg::speaker_data::kCurrent, name);
      data.accept();
    });
    dialog.Control<QAbstractButton>(dlg::speaker_list::kChange).click();
    const std::string shown = name == std::string("MR. LEE") ? "MS. OWL" : name;
    EXPECT_EQ(document().header().speakers.front().current, shown);
    EXPECT_EQ(GetLabelName(document(), window->edit().cursor.GetParagraph()),
              StdStringToWString(shown));
  }
}

/// Takes of several reporters were joined. Nothing here knows their strokes.
TEST_F(Bars, OnePersonInSeveralRowsGetsANewNameEverywhere) {
  const SpeakerEntry dahl{.current = "MS. DAHL"};
  EditSession& edit = window->edit();
  ChangeParagraphStyle(edit, kSpeakerFormat, u"MS. DAHL");
  run.prompts.Answer(str::kChangeWhichPart, 0);
  for (const bool are_one : {false, true}) {
    document().EditHeader().speakers = {dahl, dahl};
    run.prompts.Answer(str::kOnePersonInAllRows, are_one ? Answer::kYes : Answer::kNo);
    CSpeakerListDlg dialog(CSpeakerListDlg::kPick, &frame(), &document(), &edit);
    dialog.SelectSpeakerOf(u"MS. DAHL");
    GiveNameWhenAsked("THE CHAIR");
    dialog.Control<QAbstractButton>(dlg::speaker_list::kChange).click();
    EXPECT_EQ(document().header().speakers[1].current, are_one ? "THE CHAIR" : "MS. DAHL");
    EXPECT_EQ(GetLabelName(document(), edit.cursor.GetParagraph()),
              are_one ? u"THE CHAIR" : u"MS. DAHL");
  }
}

TEST_F(Bars, ASpeakerIsRenamedFromTheLastParagraphOnWhenNobodyWritesAnyMore) {
  document().EditHeader().speakers = {{.current = "RESIDENT"}};
  EditSession& edit = window->edit();
  edit.cursor.MoveToDocumentEnd();
  for (int i = 0; i < 2; ++i) {
    ChangeParagraphStyle(edit, kSpeakerFormat, u"RESIDENT");
    InsertTextAtCursor(edit, u"Good evening.");
  }
  edit.cursor.MoveToParagraphStart();
  run.prompts.Answer(str::kChangeWhichPart, 2);
  CSpeakerListDlg dialog(CSpeakerListDlg::kPick, &frame(), &document(), &edit);
  dialog.SelectSpeakerOf(u"RESIDENT");
  GiveNameWhenAsked("MR. GREEN");
  dialog.Control<QAbstractButton>(dlg::speaker_list::kChange).click();
  const CParagraph& last = document().GetLastParagraph();
  EXPECT_EQ(GetLabelName(document(), last), u"MR. GREEN");
  EXPECT_EQ(GetLabelName(document(), *last.Previous()), u"RESIDENT");
}

TEST_F(Bars, WhoeverOnlyChangesTheSpeakersLetsNobodySpeak) {
  using namespace dlg::speaker_list;
  const struct {
    int button;
    std::function<void(QWidget& list, QWidget& field)> pick;
    const char16_t* speaker;
  } cases[] = {
      {kChange, {}, u""},
      {kInsert, {}, u""},
      {kDelete, {}, u""},
      {kMoveDown, {}, u""},
      {0, {}, u"ATTORNEY 1:  "},
      {kChange, [](QWidget&, QWidget& field) { TypeText(&field, "ms"); }, u"MS. KIM:  "},
      {kChange, [](QWidget&, QWidget& field) { PressKey(&field, Qt::Key_Down); }, u"MS. KIM:  "},
      {kChange,
       [](QWidget& list, QWidget&) {
         Drag(list, {40, 8}, {40, 8});
       },
       u"MR. DIAZ:  "},
  };
  run.prompts.Answer(str::kChangeWhichPart, 0);
  for (const auto& c : cases) {
    document().EditHeader().speakers = {{.current = "ATTORNEY 1"}, {.current = "MS. KIM"}};
    window->edit().cursor.MoveToParagraphStart();
    ChangeParagraphStyle(window->edit(), kAnswerFormat);
    WhenOpen([&](QDialog& opened) {
      auto& dialog = dynamic_cast<CSpeakerListDlg&>(opened);
      if (c.button == kChange || c.button == kInsert) {
        GiveNameWhenAsked("MR. DIAZ");
      }
      if (c.button != 0) dialog.Control<QAbstractButton>(c.button).click();
      if (c.pick) c.pick(*dialog.Control<QTreeWidget>(kList).viewport(), dialog.Control(kTyped));
      dialog.accept();
    });
    Run(cmd::kSpeakerStyle);
    const CParagraph& paragraph = window->edit().cursor.GetParagraph();
    const bool speaks = paragraph.GetFormat() == kSpeakerFormat;
    EXPECT_EQ(speaks ? window->edit().cursor.GetLabelText() : u"", c.speaker) << c.button;
  }
}

TEST_F(Bars, ACancelledRenamingLeavesEverybodyHisName) {
  document().EditHeader().speakers = {{.current = "THE COURT"}, {.current = "MS. KIM"}};
  run.prompts.Answer(str::kChangeWhichPart, 3);
  WhenOpen([&](QDialog& opened) {
    GiveNameWhenAsked("MS. K.");
    dynamic_cast<CSpeakerListDlg&>(opened)
        .Control<QAbstractButton>(dlg::speaker_list::kChange)
        .click();
    opened.reject();
  });
  Run(cmd::kSpeakerStyle);
  EXPECT_EQ(run.prompts.Asked(), std::vector{str::kChangeWhichPart});
  EXPECT_EQ(document().header().speakers.front().current, "THE COURT");
}

TEST_F(Bars, ParagraphDataIsForTheParagraphThatItWasOpenedOn) {
  CDocHandle& cursor = window->edit().cursor;
  InsertText(cursor, u"Live text");
  WhenOpen([&](QDialog& dialog) {
    SplitParagraph(cursor);
    InsertText(cursor, u"goes on");
    PressKey(dialog.focusWidget(), Qt::Key_Down);
    dialog.accept();
  });
  Run(cmd::kParagraphFormat);
  EXPECT_EQ(document().GetFirstParagraph().GetFormat(), kQuestionFormat);
  EXPECT_EQ(document().GetLastParagraph().GetFormat(), kFixedFormat);
}

TEST_F(Bars, JobDictionariesAreMadeMovedAndSwitchedOff) {
  using namespace dlg::job_dictionaries;
  CJobDixDlg dialog(CJobDixDlg::kChoose, &frame(), {{.name = "Smith"}});
  dialog.show();
  const auto pick = [&](int button, const char* name) {
    run.prompts.Answer(str::kCreateMissingFile, Answer::kYes);
    WhenOpen([name](QDialog& picker) {
      TypeText(picker.focusWidget(), name);
      picker.accept();
    });
    dialog.Control<QAbstractButton>(button).click();
  };
  pick(kAdd, "Medical");
  EXPECT_TRUE(PathExists(GetDictionaryFolder(1) / "Medical.dix"));
  for (const int id : {kMoveDown, kUse}) dialog.Control<QAbstractButton>(id).click();
  EXPECT_EQ(dialog.Control<QTreeWidget>(kList).topLevelItem(3)->text(1), "<Medical>");

  dialog.SetNumber(kList, 0);
  pick(kChange, "Other");
  EXPECT_EQ(GetMainDictionary()->GetPathName().filename(), "Other.dix");
}

}  // namespace
}  // namespace quorvex
