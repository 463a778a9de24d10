#include "windows/kit/window_prompts.h"

#include <QApplication>
#include <QPointer>
#include <QWidget>

#include "core/resources.h"
#include "settings/user_set.h"
#include "windows/kit/alert_dialog.h"
#include "windows/kit/pick_lists.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/text_prompt.h"
#include "windows/kit/wait_dialog.h"

namespace quorvex {
namespace {

class ShownProgress : public Progress {
 public:
  ShownProgress(int caption_id, int text_id, bool can_cancel, QWidget* owner)
      : window_(new CWaitDlg(caption_id, text_id, can_cancel, owner)) {}
  ~ShownProgress() override { delete window_; }

  void SetRange(std::int64_t low, std::int64_t high) override {
    if (window_) window_->SetRange(low, high);
  }
  bool Advance(std::int64_t position, std::string_view text) override {
    return window_ && window_->Advance(position, text);
  }

 private:
  QPointer<CWaitDlg> window_;  ///< null when the program has closed its parent and destroyed it
};

}  // namespace

QWidget* WindowPrompts::Owner() const {
  if (QWidget* modal = QApplication::activeModalWidget()) return modal;
  QWidget* active = QApplication::activeWindow();
  // A dialog that has just closed may still count as the active window. A box that belonged to it
  // could vanish behind the main window, which waits for the box. So the nearest visible parent is
  // used.
  while (active && active->isHidden()) {
    active = active->parentWidget() ? active->parentWidget()->window() : nullptr;
  }
  if (active) return active;
  return hooks.main_window ? hooks.main_window() : nullptr;
}

int WindowPrompts::Show(int id, const AlertText& alert, Buttons buttons) {
  if (alert.can_silence && id != 0 && !GetUserSet().IsAlertShown(id)) {
    return AlertButtons(alert, buttons).front().answer;
  }
  CAlertDlg box(id, alert, buttons, Owner());
  if (hooks.open_help) box.OnClick(kAlertHelp, [this, id] { hooks.open_help(id); });
  if (hooks.caret) box.KeepClearOf(hooks.caret());
  return RunDialog(box) ? box.answer : Answer::kClosed;
}

int WindowPrompts::ShowAlert(int id, Buttons buttons, std::string_view extra) {
  return Show(id, ReadAlert(LoadResString(id), extra), buttons);
}

int WindowPrompts::ShowText(std::string_view text, Buttons buttons) {
  return Show(0, ReadAlert(std::string(text)), buttons);
}

bool WindowPrompts::AskForText(int prompt_id, std::string& text, std::string_view extra) {
  CAskForDlg box(prompt_id, extra, Owner());
  box.text = text;
  if (!RunDialog(box)) return false;
  text = box.text;
  return true;
}

bool WindowPrompts::AskForName(int prompt_id, std::string& name) {
  CAskForDlg box(prompt_id, {}, Owner());
  box.text = name;
  box.is_name = true;
  if (!RunDialog(box)) return false;
  name = box.text;
  return true;
}

int WindowPrompts::PickFromList(int prompt_id, const std::vector<std::string>& items) {
  CPickDlg box(items, 0, Owner());
  box.SetPrompt(FromQt(ResourceText(prompt_id)));
  if (hooks.caret) box.KeepClearOf(hooks.caret());
  return RunDialog(box) ? box.selection : -1;
}

std::unique_ptr<Progress> WindowPrompts::StartProgress(int caption_id, int text_id,
                                                       bool can_cancel) {
  return std::make_unique<ShownProgress>(caption_id, text_id, can_cancel, Owner());
}

}  // namespace quorvex
