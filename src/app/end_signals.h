#pragma once

#include <QObject>
#include <array>

#include <signal.h>

namespace quorvex {

/// Turns the signals by which the system asks a program to end (logout, shutdown, a terminal that
/// closes, Ctrl+C) into a call on the thread of the windows. Only one object may exist at a time.
class EndSignals : public QObject {
  Q_OBJECT

 public:
  EndSignals();
  ~EndSignals() override;

 signals:
  void Received();

 private:
  static constexpr std::array kSignals = {SIGTERM, SIGHUP, SIGINT};

  std::array<struct sigaction, kSignals.size()> before_{};
  std::array<int, 2> pipe_{-1, -1};
};

}  // namespace quorvex
