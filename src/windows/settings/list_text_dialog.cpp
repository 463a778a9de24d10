#include "windows/settings/list_text_dialog.h"

#include <QPlainTextEdit>
#include <QTextBlock>

#include "core/prompts.h"
#include "dialog_ids/settings.h"
#include "string_ids/settings.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {
namespace {

using namespace dlg::list_text;

/// Such lines are dropped, which the user has to know beforehand.
bool AgreesToLoseLines(QPlainTextEdit& memo) {
  for (QTextBlock line = memo.document()->begin(); line.isValid(); line = line.next()) {
    if (line.text().trimmed().isEmpty() || line.text().contains('=')) continue;
    memo.setTextCursor(QTextCursor(line));
    return ShowAlert(str::kLineLacksEqualsSign, Buttons::kYesNoSafe, FromQtWide(line.text())) ==
           Answer::kYes;
  }
  return true;
}

}  // namespace

std::optional<std::string> EditListAsText(QWidget* parent, SettingsList list, std::string text) {
  CDialogExt dialog(dlg::kListText, parent);
  dialog.setWindowTitle(ResourceText(str::kListAutoreplacements + static_cast<int>(list)));
  auto& memo = dialog.Control<QPlainTextEdit>(kText);
  memo.setLineWrapMode(QPlainTextEdit::NoWrap);
  dialog.SetText(kText, text);
  if (!TakesAnyLine(list)) dialog.Require(kText, [&memo] { return AgreesToLoseLines(memo); });
  if (!RunDialog(dialog)) return std::nullopt;
  // The plain text of a memo would have blanks for the no-break spaces of a rule.
  return FromQt(memo.document()->toRawText().replace(QChar::ParagraphSeparator, '\n'));
}

}  // namespace quorvex
