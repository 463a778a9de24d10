#include "windows/frame/utility_windows.h"

#include <QApplication>
#include <algorithm>

#include "command_ids.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {
namespace {

void Focus(QWidget& window) {
  window.raise();
  window.activateWindow();
  window.setFocus();
}

bool HasKeyboard(const QWidget* window) {
  return window != nullptr && window == QApplication::activeWindow();
}

}  // namespace

UtilityWindows::~UtilityWindows() {
  for (const Window& window : windows_) delete window.widget;
}

UtilityWindows::Window* UtilityWindows::Find(int command) {
  const auto found =
      std::find_if(windows_.begin(), windows_.end(),
                   [command](const Window& window) { return window.command == command; });
  return found == windows_.end() ? nullptr : &*found;
}

QWidget* UtilityWindows::Get(int command, bool make) {
  Window* window = Find(command);
  if (window == nullptr) return nullptr;
  if (!window->widget && make) window->widget = window->make(&main_window_);
  return window->widget;
}

bool UtilityWindows::IsShown(int command) const {
  const QWidget* widget = const_cast<UtilityWindows*>(this)->Get(command, false);
  return widget != nullptr && widget->isVisible();
}

void UtilityWindows::Toggle(int command) {
  QWidget* widget = Get(command, true);
  if (widget == nullptr) return;
  const bool takes_keyboard = Find(command)->takes_keyboard;
  if (widget->isVisible() && (!takes_keyboard || HasKeyboard(widget))) {
    if (auto* dialog = dynamic_cast<CDialogExt*>(widget)) dialog->SaveWindowPosition();
    widget->hide();
    return;
  }
  widget->setAttribute(Qt::WA_ShowWithoutActivating, !takes_keyboard);
  widget->show();
  if (takes_keyboard) Focus(*widget);
}

bool UtilityWindows::HasCommand(const QWidget& window, int command) const {
  const bool is_one = std::ranges::any_of(
      windows_, [&window](const Window& each) { return each.widget == &window; });
  return is_one && (command == cmd::kUtilityWindow ||
                    std::ranges::count(windows_, command, &Window::command) > 0);
}

QWidget* UtilityWindows::Next() const {
  const auto current = std::find_if(windows_.begin(), windows_.end(), [](const Window& window) {
    return HasKeyboard(window.widget);
  });
  const auto begin = current == windows_.end() ? windows_.begin() : current + 1;
  const auto next = std::find_if(begin, windows_.end(), [](const Window& window) {
    return window.widget != nullptr && window.widget->isVisible() &&
           !window.widget->windowFlags().testFlag(Qt::WindowDoesNotAcceptFocus);
  });
  return next == windows_.end() ? nullptr : next->widget.data();
}

}  // namespace quorvex
