#pragma once

#include <QObject>
#include <QTimer>
#include <optional>

#include "app/end_signals.h"
#include "core/prompts.h"

namespace quorvex {

/// Ends the program when the system asks for it and nobody is there to answer questions:
/// transcripts are saved at once, dialogs are cancelled, and the event loop ends as soon as no
/// command or turn of the pump is under way. Then the stages are undone as always.
class UnattendedEnd : public QObject {
 public:
  /// From the moment the end is asked for, `silent` answers all questions in place of the user.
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
