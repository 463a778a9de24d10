#include "windows/kit/text_prompt.h"

#include <algorithm>

#include "dialog_ids/kit.h"
#include "string_ids/core.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/storable_text.h"
#include "windows/kit/word_fields.h"

namespace quorvex {
namespace {

using namespace dlg::ask_for_text;

/// The dialog is larger than others: it may come up during a hearing and has to be read at a
/// glance.
constexpr int kUsualZoom = 15000;

}  // namespace

CAskForDlg::CAskForDlg(int prompt_id, std::string_view extra, QWidget* parent)
    : CAskForDlg(FromQt(ResourceText(prompt_id)) + std::string(extra), parent) {
  if (prompt_id != str::kPassword) return;
  field_ = kHiddenText;
  ShowControl(kText, false);
  ShowControl(kHiddenText);
}

CAskForDlg::CAskForDlg(const std::string& prompt, QWidget* parent)
    : CDialogExt(dlg::kAskForText, parent), field_(kText) {
  SetText(kPrompt, prompt);
  saved_layout().zoom = std::max(saved_layout().zoom, kUsualZoom);
}

void CAskForDlg::setVisible(bool visible) {
  if (visible && !isVisible()) {
    if (is_name) MarkAsHoldingRules(*this);
    SetText(field_, is_name ? NameToQt(text) : ToQt(text));
    FocusControl(field_);
  }
  CDialogExt::setVisible(visible);
}

void CAskForDlg::accept() {
  const bool is_plain = !is_name && field_ == kText;
  if (is_plain && !CheckStorableText(GetWideText(field_))) return FocusControl(field_);
  text = is_name ? GetName(field_) : GetText(field_);
  CDialogExt::accept();
}

}  // namespace quorvex
