#include "windows/rules/prog_dialog.h"

#include <QPlainTextEdit>
#include <QShortcut>
#include <QTextBlock>

#include "command_ids.h"
#include "core/prompts.h"
#include "dialog_ids/rules.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"
#include "string_ids/settings.h"
#include "windows/kit/word_fields.h"
#include "windows/rules/line_editing.h"

namespace quorvex {
namespace {

using namespace dlg::programming_editor;

bool HoldsOnlyWords(SettingsList list) {
  return list == SettingsList::kNorm || list == SettingsList::kSpellAux ||
         list == SettingsList::kCommon;
}

std::string TextOf(QString raw) { return FromQt(raw.replace(QChar::ParagraphSeparator, '\n')); }

/// Lines without "=" would be lost when the list is saved. If there are any, the user has to agree.
bool AgreesToLoseLines(QPlainTextEdit& box) {
  for (QTextBlock line = box.document()->begin(); line.isValid(); line = line.next()) {
    if (line.text().trimmed().isEmpty() || line.text().contains('=')) continue;
    box.setTextCursor(QTextCursor(line));
    return ShowAlert(str::kLineLacksEqualsSign, Buttons::kYesNoSafe, FromQtWide(line.text())) ==
           Answer::kYes;
  }
  return true;
}

}  // namespace

CProgDlg::CProgDlg(SettingsList list, std::string_view text, QWidget* parent)
    : CDialogExt(dlg::kProgrammingEditor, parent), list_(list) {
  setWindowTitle(ResourceText(str::kListAutoreplacements + static_cast<int>(list)));
  SetCaptionIcon(cmd::kUserSettings);
  MarkAsHoldingRules(*this);
  auto& box = Control<QPlainTextEdit>(kText);
  box.setLineWrapMode(QPlainTextEdit::NoWrap);
  box.setPlainText(ToQt(text));
  box.setFocus();
  opening_text_ = RuleText();
  if (!TakesAnyLine(list)) Require(kText, [&box] { return AgreesToLoseLines(box); });

  for (const int button : {kAdd, kModify}) {
    ShowControl(button, !HoldsOnlyWords(list));
    EnableControl(button, HasLinePage(list));
  }
  OnClick(kAdd, [this] { Add(); });
  OnClick(kModify, [this] { Modify(); });
  OnClick(kFind, [this] { Find(); });
  new QShortcut(Qt::Key_F5, this, this, [this] { Find(); });
  new QShortcut(Qt::CTRL | Qt::Key_L, this, this, [this] { FindNext(); });
}

std::string CProgDlg::RuleText() const {
  // toPlainText() would turn non-breaking spaces into ordinary ones.
  return TextOf(Control<QPlainTextEdit>(kText).document()->toRawText());
}

void CProgDlg::reject() {
  const bool may_go = RuleText() == opening_text_ ||
                      ShowAlert(str::kCancelWithoutSaving, Buttons::kYesNoSafe) == Answer::kYes;
  if (may_go) CDialogExt::reject();
}

bool CProgDlg::EditLine(std::string& line) {
  const auto edited = EditRuleLine(list_, line, this);
  Control(kText).setFocus();
  if (edited) line = *edited;
  return edited.has_value();
}

QTextCursor CProgDlg::SelectCurrentLine() {
  auto& box = Control<QPlainTextEdit>(kText);
  QTextCursor line = box.textCursor();
  line.setPosition(line.selectionStart());
  line.movePosition(QTextCursor::StartOfBlock);
  line.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
  box.setTextCursor(line);
  return line;
}

void CProgDlg::Add() {
  std::string line;
  if (!EditLine(line)) return;
  QTextCursor place = SelectCurrentLine();
  place.setPosition(place.selectionStart());
  place.insertText(ToQt(line + '\n'));
  Control<QPlainTextEdit>(kText).setTextCursor(place);
}

void CProgDlg::Modify() {
  QTextCursor current = SelectCurrentLine();
  std::string line = TextOf(current.selectedText());
  if (EditLine(line)) current.insertText(ToQt(line));
}

void CProgDlg::Find() {
  std::string text = TextOf(Control<QPlainTextEdit>(kText).textCursor().selectedText());
  if (!AskForText(str::kTypeWhatToFind, text)) return;
  sought_ = text;
  FindNext();
}

void CProgDlg::FindNext() {
  if (sought_.empty()) return;
  auto& box = Control<QPlainTextEdit>(kText);
  const QTextCursor match = box.document()->find(
      ToQt(sought_), box.textCursor().selectionStart() + 1, QTextDocument::FindCaseSensitively);
  if (match.isNull()) return;
  box.setTextCursor(match);
  box.setFocus();
}

}  // namespace quorvex
