#pragma once

#include <QObject>
#include <QTimer>
#include <optional>

#include "app/end_signals.h"
#include "core/prompts.h"

namespace quorvex {

/// Ends the program when the system asks for it, and nobody can be asked anything: transcripts are
/// saved at once, dialogs are cancelled, and the event loop ends as soon as no command or turn of
/// the pump is under way. The stages do the rest as always.
class UnattendedEnd : public QObject {
 public:
  /// `silent` takes the questions from then on.
  explicit UnattendedEnd(Prompts& silent);
  ~UnattendedEnd() override;

  /// From now on transcripts are also saved when the screen is gone before any signal has come.
  void WatchForLostScreen();

 private:
  void Begin();
  void Unwind();
  void SaveUnasked();
  void CopyReadOnlyChanges();

  Prompts& silent_;
  std::optional<Prompts::Replacement> use_silent_;
  EndSignals signals_;
  QTimer timer_;
};

}  // namespace quorvex
