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

/// A dialog that its owner window may take along when the program closes that window meanwhile.
template <class Dialog>
class Box {
 public:
  template <class... Arguments>
  explicit Box(Arguments&&... arguments)
      : dialog_(new Dialog(std::forward<Arguments>(arguments)...)) {}
  ~Box() { delete dialog_; }
  Box(const Box&) = delete;
  Box& operator=(const Box&) = delete;

  Dialog* operator->() const { return dialog_; }
  explicit operator bool() const { return !dialog_.isNull(); }

 private:
  QPointer<Dialog> dialog_;
};

class ShownProgress : public Progress {
 public:
  ShownProgress(int caption_id, int text_id, bool can_cancel, QWidget* owner)
      : window_(caption_id, text_id, can_cancel, owner) {}

  void SetRange(std::int64_t low, std::int64_t high) override {
    if (window_) window_->SetRange(low, high);
  }
  bool Advance(std::int64_t position, std::string_view text) override {
    return window_ && window_->Advance(position, text);
  }

 private:
  Box<CWaitDlg> window_;
};

}  // namespace

QWidget* WindowPrompts::Owner() const {
  if (QWidget* modal = QApplication::activeModalWidget()) return modal;
  if (QWidget* active = QApplication::activeWindow()) return active;
  return hooks.main_window ? hooks.main_window() : nullptr;
}

int WindowPrompts::Show(int id, const AlertText& alert, Buttons buttons) {
  if (alert.can_silence && id != 0 && !GetUserSet().IsAlertShown(id)) {
    return AlertButtons(alert, buttons).front().answer;
  }
  Box<CAlertDlg> box(id, alert, buttons, Owner());
  if (hooks.open_help) {
    box->OnClick(kAlertHelp, [this, id] { hooks.open_help(id); });
  }
  if (hooks.caret) box->KeepClearOf(hooks.caret());
  box->exec();
  return box ? box->answer : Answer::kClosed;
}

int WindowPrompts::ShowAlert(int id, Buttons buttons, std::string_view extra) {
  return Show(id, ReadAlert(LoadResString(id), extra), buttons);
}

int WindowPrompts::ShowText(std::string_view text, Buttons buttons) {
  return Show(0, ReadAlert(std::string(text)), buttons);
}

bool WindowPrompts::AskForText(int prompt_id, std::string& text, std::string_view extra) {
  Box<CAskForDlg> box(prompt_id, extra, Owner());
  box->text = text;
  if (!box->exec() || !box) return false;
  text = box->text;
  return true;
}

int WindowPrompts::PickFromList(int prompt_id, const std::vector<std::string>& items) {
  Box<CPickDlg> box(items, 0, Owner());
  box->SetPrompt(FromQt(ResourceText(prompt_id)));
  return box->exec() && box ? box->selection : -1;
}

std::unique_ptr<Progress> WindowPrompts::StartProgress(int caption_id, int text_id,
                                                       bool can_cancel) {
  return std::make_unique<ShownProgress>(caption_id, text_id, can_cancel, Owner());
}

}  // namespace quorvex
