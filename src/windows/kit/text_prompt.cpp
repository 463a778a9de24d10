#include "windows/kit/text_prompt.h"

#include <QLineEdit>
#include <algorithm>

#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

constexpr int kPassword = 6053;
constexpr int kPrompt = 1207;
constexpr int kText = 1000;
constexpr int kHiddenText = 1001;
/// What is asked for in the midst of a hearing has to be seen at a glance.
constexpr int kUsualZoom = 15000;

}  // namespace

CAskForDlg::CAskForDlg(int prompt_id, std::string_view extra, QWidget* parent)
    : CAskForDlg(FromQt(ResourceText(prompt_id)) + std::string(extra), parent) {
  if (prompt_id != kPassword) return;
  field_ = kHiddenText;
  ShowControl(kText, false);
  ShowControl(kHiddenText);
}

CAskForDlg::CAskForDlg(const std::string& prompt, QWidget* parent)
    : CDialogExt(206, parent), field_(kText) {
  SetText(kPrompt, prompt);
  saved_layout().zoom = std::max(saved_layout().zoom, kUsualZoom);
}

void CAskForDlg::setVisible(bool visible) {
  if (visible && !isVisible()) {
    SetText(field_, text);
    auto& field = Control<QLineEdit>(field_);
    field.selectAll();
    field.setFocus();
  }
  CDialogExt::setVisible(visible);
}

void CAskForDlg::accept() {
  text = GetText(field_);
  CDialogExt::accept();
}

}  // namespace quorvex
