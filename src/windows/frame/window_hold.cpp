#include "windows/frame/window_hold.h"

#include <QThread>
#include <utility>

namespace quorvex {
namespace {

WindowHold* innermost = nullptr;

int LoopLevel() { return QThread::currentThread()->loopLevel(); }

}  // namespace

WindowHold::WindowHold(QWidget* window, Claim claim)
    : window_(window),
      claim_(claim),
      loop_level_(LoopLevel()),
      outer_(std::exchange(innermost, this)) {}

WindowHold::~WindowHold() {
  innermost = outer_;
  if (closes_afterwards_ && window_) {
    QMetaObject::invokeMethod(window_, &QWidget::close, Qt::QueuedConnection);
  }
}

bool WindowHold::ForbidsClosing() const {
  const bool under_dialog = LoopLevel() > loop_level_;
  const bool by_other_command = this != innermost;
  return claim_ == Claim::kOwnCommand ? under_dialog || by_other_command
                                      : under_dialog && by_other_command;
}

bool WindowHold::PutOffClosing(const QWidget& window) {
  for (WindowHold* hold = innermost; hold != nullptr; hold = hold->outer_) {
    if (hold->window_ == &window && hold->ForbidsClosing()) return hold->closes_afterwards_ = true;
  }
  return false;
}

}  // namespace quorvex
