#include "windows/jobs/setup/document_wizard.h"

#include <QScopedValueRollback>
#include <QScreen>

#include "core/files/file_prompts.h"
#include "core/files/path_text.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dialog_ids/editor_bars.h"
#include "string_ids/settings.h"
#include "windows/editor/page_box/measure_dialog.h"
#include "windows/editor/page_box/text_box_dialog.h"
#include "windows/frame/main_frame.h"

namespace quorvex {

CWizDocument::CWizDocument(CMainFrame& frame)
    : CWizDlg(str::kSetupWizard, &frame),
      frame_(frame),
      answers_(ReadSetupAnswers(GetUserSet().settings.document)),
      preview_(frame) {}

void CWizDocument::showEvent(QShowEvent* event) {
  constexpr QPoint kBesideSample(8, 32);
  CWizDlg::showEvent(event);
  move(frame_.screen()->geometry().topLeft() + kBesideSample);
}

bool CWizDocument::HasChanges() {
  const QScopedValueRollback unchanged(answers_);
  ReadPage();
  SetupAnswers stored = ReadSetupAnswers(GetUserSet().settings.document);
  for (SetupAnswers* const each : {&stored, &answers_}) each->ApplyPresets();
  return answers_ != stored;
}

void CWizDocument::reject() {
  const bool may_end =
      !HasChanges() || ShowAlert(str::kCancelDocumentWizard, Buttons::kYesNoSafe) == Answer::kYes;
  if (may_end) CWizDlg::reject();
}

// --- Answers

void CWizDocument::ExchangePage() {
  if (filling) {
    answers_.ApplyPresets();
    accepted_ = answers_;
  }
  ExchangeAnswer();
  preview_.Show(answers_, page_id());
}

/// Shows in the sample what has been entered so far. The answers themselves change only when the
/// page is left.
void CWizDocument::OnAnswerChanged() {
  const QScopedValueRollback unchanged(answers_);
  ReadPage();
}

void CWizDocument::ExchangeAnswer() {
  int& radio = values.radio;
  int& row = values.list_index;
  switch (page_id()) {
    case str::kSetupTopicsPage:
      return ExchangeChoice(row, route_.section);
    case str::kSetupPaperSizePage:
      return ExchangeChoice(radio, answers_.paper);
    case str::kSetupNumberPlacePage:
      return ExchangeChoice(row, answers_.number_place);
    case str::kSetupLineCountPage:
      return ExchangeNumber(answers_.lines_per_page);
    case str::kSetupHeaderPlacePage:
      return ExchangeChoice(radio, answers_.header);
    case str::kSetupHeaderNumberedPage: {
      bool says_no = !answers_.header_is_numbered;
      ExchangeChoice(radio, says_no);
      answers_.header_is_numbered = !says_no;
      return;
    }
    case str::kSetupFooterPlacePage:
      return ExchangeChoice(radio, answers_.footer);
    case str::kSetupFooterTextPage:
      return ExchangeFooterLine();
    case str::kSetupTimestampRatePage:
      return ExchangeChoice(row, answers_.stamps);
    case str::kSetupTimestampParagraphsPage:
      return ExchangeStampedFormats();
    case str::kSetupTimestampKindPage:
      return ExchangeChoice(radio, answers_.stamp_kind);
    case str::kSetupTimestampFormatPage:
      return ExchangeChoice(row, answers_.clock_format);
    case str::kSetupTimestampSidePage:
      return ExchangeChoice(radio, answers_.stamps_on_right);
    case str::kSetupRightMarginPage:
      return ExchangeNumber(answers_.right_margin);
    case str::kSetupSpacingPage:
      return ExchangeChoice(radio, answers_.single_spaced);
    case str::kSetupParagraphsPage:
      return ExchangeChoice(row, route_.paragraph_kind);
    case str::kSetupQaSymbolsPage:
      return ExchangeChoice(radio, answers_.labels);
    case str::kSetupQuestionLabelPage:
      return ExchangeLabel(answers_.question_label);
    case str::kSetupAnswerLabelPage:
      return ExchangeLabel(answers_.answer_label);
    case str::kSetupQaStylePage:
      return ExchangeChoice(radio, answers_.hanging);
    case str::kSetupSpeakerByLinePage:
      return ExchangeChoice(radio, answers_.speaker_by_line);
    case str::kSetupQuestionByLinePage:
      return ExchangeChoice(radio, answers_.question_by_line);
  }
}

template <class Choice>
void CWizDocument::ExchangeChoice(int& shown, Choice& answer) {
  if (filling) shown = std::max(static_cast<int>(answer), 0);
  if (shown >= 0) answer = static_cast<Choice>(shown);
}

void CWizDocument::ExchangeNumber(int& number) {
  std::string text = IntToString(number);
  ExchangeText(text);
  number = StringToInt(text);
}

void CWizDocument::ExchangeLabel(std::u16string& label) {
  std::string text = EscapedText(label);
  ExchangeName(text);
  label = Utf8ToWide(NameFromText(text));
}

/// Moves one line of the footer between the answers and the field. An empty line ends the footer.
void CWizDocument::ExchangeFooterLine() {
  std::vector<std::string>& lines = answers_.footer_lines;
  const std::size_t line = route_.footer_line;
  std::string text = line < lines.size() ? lines[line] : "";
  ExchangeText(text);
  if (filling) return;
  lines.resize(text.empty() ? std::min(line, lines.size()) : std::max(line + 1, lines.size()));
  if (!text.empty()) lines[line] = text;
}

void CWizDocument::ExchangeStampedFormats() {
  if (!filling) {
    answers_.stamped_formats = values.chosen;
    return;
  }
  for (const PghFormatData& format : GetUserSet().settings.document.pgh_formats) {
    values.more_items.push_back(format.name);
  }
  values.chosen = answers_.stamped_formats;
}

int CWizDocument::FindNewProblem() const {
  if (page_id() == str::kSetupRightMarginPage && FindSetupProblem(answers_) == 0) {
    return FindFinalSetupProblem(answers_);
  }
  const int problem = FindSetupProblem(answers_);
  return problem == FindSetupProblem(accepted_) ? 0 : problem;
}

// --- Buttons

void CWizDocument::OnPageButton() {
  if (Measure* const measure = FindMeasureOfPage(answers_, page_id())) {
    Adjust(*measure);
  } else if (page_id() == str::kSetupBoxPage) {
    EditBox();
  } else if (ApplyLayout()) {
    accept();
  }
}

void CWizDocument::Adjust(Measure& measure) {
  using namespace dlg::measure;
  const auto show = [this] { preview_.Show(answers_, page_id()); };
  CMeasureDlg dialog(measure, GetSetupScale(answers_), show, this);
  dialog.Require(kValue, [this] {
    const int problem = FindNewProblem();
    if (problem != 0) ShowAlert(problem);
    return problem == 0;
  });
  if (page_id() == str::kSetupPitchPage) {
    route_.pitch_is_set = true;
    // Characters per inch aren't a unit of length.
    for (int unit = kInches; unit < kSpaces; ++unit) dialog.EnableControl(unit, false);
  }
  if (page_id() == str::kSetupPaperLengthPage || page_id() == str::kSetupPaperWidthPage) {
    dialog.EnableControl(kLines, false);
  }
  RunDialog(dialog);
}

void CWizDocument::EditBox() {
  CTextBoxDlg dialog(this, answers_.box);
  if (RunDialog(dialog)) answers_.box = dialog.lines();
  preview_.Show(answers_, page_id());
}

void CWizDocument::PreviousPage() {
  if (FindSetupProblem(answers_) != 0 && FindNewProblem() != 0) answers_ = accepted_;
  GoTo(route_.Previous(page_id()));
}

void CWizDocument::NextPage() {
  if (page_id() == str::kSetupDonePage) {
    if (ApplyLayout()) ++page;
  } else if (const int problem = FindNewProblem()) {
    ShowAlert(problem);
    answers_ = accepted_;
  } else {
    GoTo(route_.Next(page_id(), answers_));
  }
}

bool CWizDocument::ApplyLayout() {
  if (const int problem = FindFinalSetupProblem(answers_)) {
    ShowAlert(problem);
    return false;
  }
  if (ShowAlert(str::kApplyDocumentWizard, Buttons::kYesNo) != Answer::kYes) return false;
  CUserSet& user = GetUserSet();
  user.settings.document = WriteSetupAnswers(answers_, user.settings.document);
  frame_.ApplySettings();
  ShowExceptionMessage("", user.Save());
  return true;
}

}  // namespace quorvex
