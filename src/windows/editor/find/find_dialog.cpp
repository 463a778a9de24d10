#include "windows/editor/find/find_dialog.h"

#include <QKeyEvent>
#include <QLineEdit>

#include "command_ids.h"
#include "core/text/chars.h"
#include "dialog_ids/edit_commands.h"
#include "document/model/print_command.h"
#include "editor/edit_session.h"
#include "windows/editor/speakers/speaker_list_dialog.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {

using namespace dlg::find;

CFindDlg::CFindDlg(EditSession& edit, QWidget* parent)
    : CDialogExt(dlg::kFind, parent), edit_(edit) {
  SetCaptionIcon(cmd::kFind);
  Bind(kCursor, edit.user().settings.edit.find_cursor);
  const CDocHandle& cursor = edit.cursor;
  if (!cursor.IsBeforeParagraphStart()) {
    SetText(kText, NameToQt(edit.settings().last_find));
    ShowScope(Scope::kEverywhere, -1);
  } else if (cursor.IsPrintCommand()) {
    ShowScope(Scope::kPrintCommand, cursor.GetParagraphFormat() - kPageBreak);
  } else {
    ShowScope(Scope::kParagraph, cursor.GetParagraphFormat());
  }
  ShowPosition();

  OnUserChange(kText, [this] { OnChangeFindText(); });
  for (const int id : {kAnywhere, kBeginning, kEnd, kWholeWord}) {
    OnClick(id, [this] { OnPositionClicked(); });
  }
  OnClick(kInParagraph, [this] { OnScopeClicked(Scope::kParagraph); });
  OnClick(kInCommand, [this] { OnScopeClicked(Scope::kPrintCommand); });
  OnClick(kSteno, [this] { EnterSteno(); });
  for (QWidget* const control : findChildren<QWidget*>()) control->installEventFilter(this);
  FocusControl(kText);
}

FindRequest CFindDlg::GetRequest() const {
  FindRequest request{.text = GetWideText(kText),
                      .replacement = GetWideText(kReplacement),
                      .steno = steno_,
                      .place = static_cast<WordPlace>(GetNumber(kAnywhere)),
                      .case_sensitive = IsChecked(kCaseSensitive),
                      .backward = IsChecked(kReverse),
                      .regular_expression = IsChecked(kRegex)};
  if (const int row = GetNumber(kFormat); row >= 0 && scope_ != Scope::kEverywhere) {
    request.format = scope_ == Scope::kPrintCommand ? kPageBreak + row : row;
  }
  return request;
}

void CFindDlg::accept() {
  if (steno_.keys.empty()) edit_.user().settings.edit.last_find = GetName(kText);
  CDialogExt::accept();
}

bool CFindDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_F2) {
    PickSpeaker();
    return true;
  }
  return CDialogExt::eventFilter(watched, event);
}

void CFindDlg::ShowPosition() {
  auto place = static_cast<WordPlace>(edit_.settings().find_place);
  if (place < WordPlace::kAnywhere || place > WordPlace::kWholeWord) {
    place = PlaceByWildcards(GetWideText(kText));
  }
  SetNumber(kAnywhere, static_cast<int>(place));
}

void CFindDlg::OnChangeFindText() {
  has_typed_ = true;
  steno_ = {};
  const std::u16string text = GetWideText(kText);
  if (text != ToLowerW(text)) SetChecked(kCaseSensitive);
  if (text.starts_with(u'*') || text.ends_with(u'*')) {
    edit_.user().settings.edit.find_place = static_cast<int>(WordPlace::kByWildcards);
  }
  ShowPosition();
}

void CFindDlg::OnPositionClicked() { edit_.user().settings.edit.find_place = GetNumber(kAnywhere); }

void CFindDlg::OnScopeClicked(Scope scope) {
  if (!has_typed_ && steno_.keys.empty()) SetText(kText, "");
  if (scope == scope_) return ShowScope(Scope::kEverywhere, -1);
  ShowScope(scope, 0);
  FocusControl(kFormat);
}

void CFindDlg::ShowScope(Scope scope, int row) {
  scope_ = scope;
  std::vector<std::string> names;
  if (scope == Scope::kParagraph) {
    for (const PghFormatData& format : edit_.document().header().formats) {
      names.push_back(format.name);
    }
  } else if (scope == Scope::kPrintCommand) {
    for (int id = kPageBreak; id <= kGraphicCommand; ++id) names.push_back(LoadResString(id));
  }
  SetNumber(kInParagraph, static_cast<int>(scope));
  SetItems(kFormat, names);
  SetNumber(kFormat, row);
  EnableControl(kFormat, !names.empty());
}

void CFindDlg::PickSpeaker() {
  const std::optional<std::u16string> name = quorvex::PickSpeaker(edit_, this);
  if (!name) return;
  Control<QLineEdit>(kText).insert(ToQt(*name));
  ShowScope(Scope::kParagraph, kSpeakerFormat);
}

void CFindDlg::EnterSteno() {
  const std::optional<StenoOutline> strokes = AskForStrokes(this);
  if (!strokes || strokes->keys.empty()) return;
  steno_ = *strokes;
  SetText(kText, KeysToStenoText(steno_.layout, steno_.keys));
  FocusControl(kText);
}

}  // namespace quorvex
