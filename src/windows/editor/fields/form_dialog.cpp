#include "windows/editor/fields/form_dialog.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <limits>

#include "command_ids.h"
#include "core/text/chars.h"
#include "dialog_ids/edit_commands.h"
#include "editor/numbers/moments.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/speakers/speaker_list_dialog.h"
#include "windows/kit/choosers/time_date_dialog.h"

namespace quorvex {

using namespace dlg::fill_in_blank;

CFormDlg::CFormDlg(FormFiller& filler, CEngChildFrame& window)
    : CDialogExt(dlg::kFillInBlank, window.window()),
      filler_(filler),
      window_(window),
      edit_(window.edit()) {
  SetCaptionIcon(cmd::kFillInBlanks);
  OnClick(kBack, [this] { GoOn(filler_.Back()); });
  OnClick(kNext, [this] { GoOn(filler_.Next()); });
  Control(kContents).installEventFilter(this);
  KeepClearOf(window.GetCaretLine());
  ShowBlank();
}

void CFormDlg::accept() {
  const std::u16string contents = GetWideText(kContents);
  const BlankDefinition& blank = filler_.definition();
  // A name that is entered for a variable "...SPK" probably belongs to a new speaker, so the
  // speaker list is offered.
  if (blank.prompts && blank.variable.ends_with(u"SPK"))
    PickSpeaker(edit_, this, ToUpperCase(GetText(kContents)));
  GoOn(filler_.Store(contents));
}

void CFormDlg::GoOn(bool blank_waits) { blank_waits ? ShowBlank() : CDialogExt::accept(); }

void CFormDlg::ShowBlank() {
  const BlankDefinition& blank = filler_.definition();
  setWindowTitle(caption() + ToQt(blank.label));
  const int longest = blank.adjustable ? std::numeric_limits<short>::max() : blank.size;
  Control<QLineEdit>(kContents).setMaxLength(longest);
  SetText(kContents, filler_.GetOffer());
  FocusControl(kContents);
  const QRect line = window_.GetCaretLine();
  if (isVisible() && frameGeometry().intersects(line)) {
    // The dialog moves off the line with the blank.
    const int above = line.top() - frameGeometry().height() - line.height();
    move(x(), above >= 0 ? above : line.bottom() + line.height());
  }
}

bool CFormDlg::eventFilter(QObject* watched, QEvent* event) {
  const auto* const key =
      event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
  if (key && key->key() == Qt::Key_F2) {
    TypeSpeaker();
  } else if (key && key->key() == Qt::Key_D && key->modifiers() == Qt::ControlModifier) {
    TypeTimeDate();
  } else {
    return CDialogExt::eventFilter(watched, event);
  }
  return true;
}

void CFormDlg::TypeSpeaker() {
  if (const auto name = PickSpeaker(edit_, this)) Control<QLineEdit>(kContents).insert(ToQt(*name));
}

void CFormDlg::TypeTimeDate() {
  const auto text = AskForTimeDate(GetMomentOfNotes(edit_.cursor), this);
  if (text) Control<QLineEdit>(kContents).insert(ToQt(*text));
}

}  // namespace quorvex
