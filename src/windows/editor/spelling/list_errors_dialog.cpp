#include "windows/editor/spelling/list_errors_dialog.h"

#include <QListWidget>
#include <QPointer>
#include <QScreen>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "dialog_ids/spelling.h"
#include "spelling/speller.h"
#include "string_ids/core.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/frame/window_hold.h"
#include "windows/spelling/definitions_dialog.h"
#include "windows/spelling/spell_error_dialog.h"

namespace quorvex {

using namespace dlg::list_errors;

namespace {

std::optional<std::u16string> AskForReplacement(const std::u16string& preset) {
  // The text is asked for as a name is, because that keeps letters outside the code page.
  std::string text = NameFromQt(ToQt(preset));
  if (!AskForName(str::kEnterText, text)) return {};
  return FromQtWide(NameToQt(text));
}

}  // namespace

CListSpellDlg::CListSpellDlg(CEngChildFrame& window)
    : CheckingDialog(dlg::kListErrors, window), rows_(ListErrors(edit())) {
  setAttribute(Qt::WA_DeleteOnClose);
  SetCaptionIcon(cmd::kListErrors);
  const std::pair<int, Action> buttons[] = {
      {kIgnore, &CListSpellDlg::Ignore},   {kAdd, &CListSpellDlg::Add},
      {kChange, &CListSpellDlg::Change},   {kChangeAll, &CListSpellDlg::ChangeAll},
      {kDelete, &CListSpellDlg::Delete},   {kGlobal, &CListSpellDlg::Global},
      {kSuggest, &CListSpellDlg::Suggest}, {kDefinition, &CListSpellDlg::Define}};
  for (const auto& [button, action] : buttons) OnClick(button, [this, run = action] { Act(run); });

  auto& list = Control<QListWidget>(kErrors);
  list.setUniformItemSizes(true);
  QStringList labels;
  for (const ErrorRow& row : rows_) labels << ToQt(row.label);
  list.addItems(labels);
  list.setCurrentRow(0);
  OnUserChange(kErrors, [this] { OnSelChangeErrors(); });
  connect(&list, &QListWidget::clicked, this, [this] { OnSelChangeErrors(); });
  OnSelChangeErrors();
  // The window opens to the left of the text, where it only covers the bars and the line numbers.
  const QPoint beside = window.mapToGlobal(QPoint(-sizeHint().width(), 0));
  move(std::max(beside.x(), screen()->availableGeometry().left()), beside.y());
}

/// Removes the mark on the selected fault. Otherwise the next list would take it for a block of the
/// user's and list only the faults in it.
void CListSpellDlg::reject() {
  if (HasView() && marked_ && edit().block.Exists() && edit().block.start() == *marked_) {
    edit().Move([this] { edit().ClearBlock(); });
  }
  CDialogExt::reject();
}

void CListSpellDlg::OnSelChangeErrors() {
  const int selected = GetNumber(kErrors);
  if (!HasView() || selected < 0 || selected >= std::ssize(rows_)) return;
  const Fault& fault = rows_[selected].fault;
  const bool is_word = fault.kind == FaultKind::kSpelling;
  EnableControl(kChangeAll, is_word);
  EnableControl(kDefinition, is_word);
  EnableControl(kSuggest, is_word || fault.kind == FaultKind::kPunctuation);
  EnableControl(kAdd, !IsParagraphFault(fault.kind));
  ActivateView();
  ShowFault(edit(), fault);
  marked_ = edit().block.Exists() ? std::optional(edit().block.start()) : std::nullopt;
}

void CListSpellDlg::Act(Action action) {
  const int selected = GetNumber(kErrors);
  if (!HasView() || selected < 0) return;
  const WindowHold hold(&transcript_window(), WindowHold::Claim::kOwnCommand);
  const QPointer alive(this);
  OnSelChangeErrors();  // shows the fault again: the user may have worked elsewhere
  (this->*action)(ErrorRow(rows_[selected]));
  if (!alive || !HasView()) return;
  activateWindow();
  Control(kErrors).setFocus();
}

void CListSpellDlg::RemoveFromList(const std::function<bool(const ErrorRow&)>& goes) {
  auto& list = Control<QListWidget>(kErrors);
  int selected = list.currentRow();
  {
    const QSignalBlocker quiet(list);
    for (int row = list.count(); row-- > 0;) {
      if (!goes(rows_[row])) continue;
      delete list.takeItem(row);
      if (row < selected) --selected;
    }
    std::erase_if(rows_, goes);
    list.setCurrentRow(std::min(selected, list.count() - 1));
  }
  if (rows_.empty()) edit().Move([this] { edit().ClearBlock(); });
  OnSelChangeErrors();
}

void CListSpellDlg::RemoveAllOf(const ErrorRow& row) {
  RemoveFromList([&](const ErrorRow& other) { return other.error == row.error; });
}

// The buttons -------------------------------------------------------------------------------------

void CListSpellDlg::Ignore(const ErrorRow& row) {
  if (row.fault.kind == FaultKind::kSpelling) {
    AddWordToSpellDictionary("ignore", WStringToStdString(row.fault.text));
  }
  RemoveAllOf(row);
}

void CListSpellDlg::Add(const ErrorRow& row) {
  const std::string text = WStringToStdString(row.fault.text);
  if (row.fault.kind == FaultKind::kSpelling) {
    AddWordToSpellDictionary("personal", text);
  } else {
    AcceptAsException(text);
  }
  RemoveAllOf(row);
}

void CListSpellDlg::Change(const ErrorRow& row) {
  if (IsParagraphFault(row.fault.kind)) return Correct(row, {SpellAction::kParagraph});
  if (const auto text = AskForReplacement(row.fault.text)) {
    Correct(row, {SpellAction::kChange, *text});
  }
}

void CListSpellDlg::ChangeAll(const ErrorRow& row) {
  const auto text = AskForReplacement({});
  if (text && !text->empty()) Correct(row, {SpellAction::kChangeAll, *text});
}

void CListSpellDlg::Delete(const ErrorRow& row) { Correct(row, {SpellAction::kDelete}); }
void CListSpellDlg::Global(const ErrorRow& row) { Correct(row, {SpellAction::kGlobal}); }
void CListSpellDlg::Define(const ErrorRow& row) { RunDialog(CDefDlg(row.fault.text, this)); }

void CListSpellDlg::Suggest(const ErrorRow& row) {
  const QPointer alive(this);
  const auto choice = AskAboutFault(transcript_window(), row.fault, false);
  if (!alive || !HasView() || !choice) return;
  if (ChangesText(choice->action)) {
    Correct(row, *choice);
  } else if (choice->action != SpellAction::kIgnore) {
    RemoveAllOf(row);  // the dialog has added the word to a list, so it is no fault now
  }
}

void CListSpellDlg::Correct(const ErrorRow& row, const SpellChoice& choice) {
  if (!HasView()) return;
  const QPointer alive(this);
  const std::uint64_t revision = edit().document().revision();
  const bool was_there = CarryOut(edit(), row.fault, choice);
  if (!alive || !HasView()) return;
  if (choice.action == SpellAction::kChangeAll || choice.action == SpellAction::kGlobal) {
    // Only the places that have really changed are removed: a global doesn't change text before its
    // start, and the user may have cancelled it.
    RemoveFromList([&](const ErrorRow& other) {
      return other.error == row.error && !other.fault.IsStillThere();
    });
  } else if (!was_there || edit().document().revision() != revision) {
    RemoveFromList([&](const ErrorRow& other) { return other.label == row.label; });
  }
}

}  // namespace quorvex
