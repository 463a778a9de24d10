#include "app/end_signals.h"

#include <QSocketNotifier>
#include <cerrno>
#include <csignal>

#include <fcntl.h>
#include <unistd.h>

#include "core/log.h"

namespace quorvex {
namespace {

volatile sig_atomic_t pipe_to_windows = -1;

/// Writing to a pipe is among the few things that a signal handler may do.
void OnSignal(int) {
  const int error = errno;
  [[maybe_unused]] const ssize_t written = write(pipe_to_windows, "!", 1);
  errno = error;
}

}  // namespace

EndSignals::EndSignals() {
  // Writing to a connection whose reader has gone must fail and not end the program. An empty
  // handler does that; SIG_IGN would be inherited by the programs that this one starts.
  std::signal(SIGPIPE, [](int) {});
  if (pipe2(pipe_.data(), O_CLOEXEC | O_NONBLOCK) != 0) {
    WriteLog("A logout will not be noticed.");
    return;
  }
  pipe_to_windows = pipe_[1];
  auto* notifier = new QSocketNotifier(pipe_[0], QSocketNotifier::Read, this);
  connect(notifier, &QSocketNotifier::activated, this, [this, notifier] {
    notifier->setEnabled(false);  // one signal is enough to end the program
    emit Received();
  });
  struct sigaction action {};
  action.sa_handler = OnSignal;
  action.sa_flags = SA_RESTART;
  for (std::size_t i = 0; i < kSignals.size(); ++i) {
    sigaction(kSignals[i], nullptr, &before_[i]);
    // Whoever starts the program with nohup wants it to outlive the terminal.
    if (before_[i].sa_handler != SIG_IGN) sigaction(kSignals[i], &action, nullptr);
  }
}

EndSignals::~EndSignals() {
  if (pipe_[0] < 0) return;
  for (std::size_t i = 0; i < kSignals.size(); ++i) sigaction(kSignals[i], &before_[i], nullptr);
  delete findChild<QSocketNotifier*>();
  for (const int end : pipe_) close(end);
}

}  // namespace quorvex
