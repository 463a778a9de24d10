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

/// Plays keys as if the user pressed them: one in each round of the event loop, so that a dialog
/// which a key opens gets the next ones. Esc on the real keyboard stops it.
///
/// A run goes to the program that has the keyboard when its turn comes, and stays there. The pump
/// rests meanwhile, lest translated text come between the keys, but never longer than a second.
class KeyPlayback : public QObject {
  Q_OBJECT

 public:
  enum class Target { kWhoHasKeyboard, kThisProgram, kOtherProgram, kNeverThisProgram };

  KeyPlayback(CMainFrame& frame, std::unique_ptr<KeySink> sink);

  /// Plays keys behind what waits already.
  void PlayKeys(PlayedKeys keys, Target target = Target::kWhoHasKeyboard);
  /// Plays keys that aren't known before the user has answered a question. What waits behind them
  /// goes on waiting, while keys that come meanwhile may answer it.
  void AskAndPlay(std::function<PlayedKeys()> ask, Target target = Target::kWhoHasKeyboard);
  bool IsIdle() const { return runs_.empty() && questions_ == 0; }

 signals:
  /// The user has pressed Esc.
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
    std::uintptr_t focus = 0;  ///< the other program's window, which a question has left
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
  std::optional<int> busy_loop_;  ///< the event loop in which a key is being handled
  QDeadlineTimer pause_{0};
  QDeadlineTimer handing_on_{0};  ///< the last key may have opened or closed a window
  QDeadlineTimer leaving_{0};     ///< the keyboard may be on its way to another window of ours
  QPointer<QWidget> awaited_;     ///< to become the active window
  QDeadlineTimer patience_;
  std::optional<PumpRest> rest_;
  QTimer rest_limit_;
};

}  // namespace quorvex
