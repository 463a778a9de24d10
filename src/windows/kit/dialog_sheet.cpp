#include "windows/kit/dialog_sheet.h"

#include <QShortcut>
#include <QTabWidget>

#include "dialog_ids/kit.h"
#include "windows/kit/dialog_form.h"

namespace quorvex {

DialogSheet::DialogSheet(QWidget* parent) : DialogSheet(dlg::kSheet, dlg::sheet::kPages, parent) {}

DialogSheet::DialogSheet(int template_id, int tabs_id, QWidget* parent)
    : CDialogExt(template_id, parent), tabs_(Control<QTabWidget>(tabs_id)) {
  tabs_.setUsesScrollButtons(false);
  OnChange(tabs_id, [this] {
    if (entered_) FollowTabs();
  });
  // These keys change the page. The tabs know them too, but don't get them while a drop-down list
  // has the keyboard.
  for (const auto& [keys, step] :
       {std::pair{QKeySequence::NextChild, 1}, {QKeySequence::PreviousChild, -1}}) {
    connect(new QShortcut(keys, this), &QShortcut::activated, this, [this, step = step] {
      SetActivePage((tabs_.currentIndex() + step + tabs_.count()) % tabs_.count());
    });
  }
}

void DialogSheet::Adopt(DialogPage* page) {
  pages_.push_back(page);
  form().AddPage(page->form());
  tabs_.addTab(page, page->caption());
}

void DialogSheet::SetActivePage(int index) { tabs_.setCurrentIndex(index); }

DialogPage* DialogSheet::active_page() const {
  return dynamic_cast<DialogPage*>(tabs_.currentWidget());
}

void DialogSheet::setVisible(bool visible) {
  if (visible && !entered_) FollowTabs();
  CDialogExt::setVisible(visible);
}

/// Tabs report a change only after they have made it. While the page that is left is asked, the
/// change is taken back, so that a message about a wrong value is shown over its field.
void DialogSheet::FollowTabs() {
  DialogPage* const wanted = active_page();
  if (!wanted || wanted == entered_) return;
  if (entered_) {
    tabs_.setCurrentWidget(entered_);
    if (!Leave()) return;
  }
  entered_ = wanted;
  wanted->was_seen_ = true;
  wanted->Load();
  tabs_.setCurrentWidget(wanted);
}

bool DialogSheet::Leave() {
  if (!entered_->CheckValues()) return false;
  entered_->Save();
  return true;
}

void DialogSheet::accept() {
  if (!CheckValues() || (entered_ && !Leave())) return;
  for (DialogPage* page : pages_) {
    if (page->was_seen_) page->OnOk();
  }
  CDialogExt::accept();
}

void DialogSheet::reject() {
  for (DialogPage* page : pages_) {
    if (page->was_seen_) page->OnCancel();
  }
  CDialogExt::reject();
}

}  // namespace quorvex
