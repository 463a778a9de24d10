#pragma once

#include <QDeadlineTimer>
#include <QObject>
#include <QPointer>
#include <QTimer>
#include <deque>
#include <functional>
#include <optional>

#include "settings/keys/played_keys.h"
#include "windows/kit/window_prompts.h"
#include "windows/macros/playback/key_sink.h"

namespace quorvex {

class CMainFrame;

/// Plays keys as if the user pressed them, one in each round of the event loop, so that a dialog
/// which is opened by a key gets the keys after it. Pressing Esc on the real keyboard stops the
/// playback.
///
/// The keys of one call all go to the program that has the keyboard when their turn comes.
/// Meanwhile the pump rests, so that translated text doesn't come between the keys, but never
/// longer than a second.
class KeyPlayback : public QObject {
  Q_OBJECT

 public:
  enum class Target { kWhoHasKeyboard, kThisProgram, kOtherProgram, kNeverThisProgram };

  KeyPlayback(CMainFrame& frame, std::unique_ptr<KeySink> sink);

  /// Plays keys after all those that are waiting already.
  void PlayKeys(PlayedKeys keys, Target target = Target::kWhoHasKeyboard);
  /// Plays keys that depend on the user's answer to a question. Keys that are already waiting
  /// behind them go on waiting, while keys that are added during the question may answer it.
  void AskAndPlay(std::function<PlayedKeys()> ask, Target target = Target::kWhoHasKeyboard);
  /// Also true while the last key is still being handled.
  bool IsPlaying() const { return step_asked_ || !IsIdle(); }
  bool IsIdle() const { return runs_.empty() && questions_ == 0; }

 signals:
  /// The user has stopped the playback with Esc.
  void Stopped();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  struct Run {
    PlayedKeys keys;
    std::function<PlayedKeys()> ask;
    Target target;
    std::size_t played = 0;
    bool has_run_command = false;
    /// Another program's window, to which the keyboard returns after a question.
    std::uintptr_t focus = 0;
  };

  void Add(Run run);
  void StepIn(std::chrono::milliseconds delay = {});
  void Step();
  void Ask();
  void TypeElsewhere(Run& run);
  void PlayHere(PlayedKey key);
  void Hand(const std::function<void()>& work);
  bool IsLastKeyAtWork() const;
  QWidget& FrontWindow() const;
  bool IsReady(QWidget& window);

  CMainFrame& frame_;
  std::unique_ptr<KeySink> sink_;
  std::deque<Run> runs_;
  int questions_ = 0;
  bool step_asked_ = false;
  /// Level of the event loop in which the last key is being handled.
  std::optional<int> busy_loop_;
  QDeadlineTimer pause_{0};
  /// Until then, no window may have the keyboard because the last key has opened or closed one.
  QDeadlineTimer handing_on_{0};
  /// Until then, the keyboard may be moving to another of our windows.
  QDeadlineTimer leaving_{0};
  QPointer<QWidget> awaited_;  ///< the window that is about to become active
  QDeadlineTimer patience_;
  std::optional<PumpRest> rest_;
  QTimer rest_limit_;
};

}  // namespace quorvex
