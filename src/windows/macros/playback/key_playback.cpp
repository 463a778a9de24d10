#include "windows/macros/playback/key_playback.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QStatusBar>
#include <QThread>
#include <QWindow>
#include <algorithm>
#include <utility>

#include "string_ids/macros.h"
#include "windows/frame/command_router.h"
#include "windows/frame/failures.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/wait_dialog.h"
#include "windows/macros/playback/key_events.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

/// Strokes behind a macro wait for it, also on a busy computer: it may switch output off.
constexpr auto kLongestRest = 5s;
constexpr auto kLookAgain = 5ms;
/// How long the window manager may take to activate a window, and to move the keyboard to it.
constexpr auto kLongestActivation = 4s;
constexpr auto kFocusSettles = 250ms;

bool IsCommand(const PlayedKey& key) { return key.kind == PlayedKey::Kind::kCommand; }

int LoopLevel() { return QThread::currentThread()->loopLevel(); }

void Tell(CMainFrame& frame, int text) {
  constexpr int kShownMs = 5000;
  frame.statusBar()->showMessage(ResourceText(text), kShownMs);
}

}  // namespace

KeyPlayback::KeyPlayback(CMainFrame& frame, std::unique_ptr<KeySink> sink)
    : frame_(frame), sink_(std::move(sink)) {
  rest_limit_.setSingleShot(true);
  rest_limit_.callOnTimeout(this, [this] { rest_.reset(); });
  connect(qApp, &QGuiApplication::focusWindowChanged, this,
          [this] { leaving_.setRemainingTime(kLongestActivation); });
}

void KeyPlayback::PlayKeys(PlayedKeys keys, Target target) {
  if (!keys.empty()) Add({.keys = std::move(keys), .ask = {}, .target = target});
}

void KeyPlayback::AskAndPlay(std::function<PlayedKeys()> ask, Target target) {
  Add({.keys = {}, .ask = std::move(ask), .target = target});
}

void KeyPlayback::Add(Run run) {
  if (!step_asked_) {
    rest_.emplace();
    rest_limit_.start(kLongestRest);
    qApp->installEventFilter(this);
  }
  runs_.push_back(std::move(run));
  StepIn();
}

/// Asks for the next step. Each step is an event of its own. It is asked for before the key is
/// played, since the key may open a dialog and come back only when later keys have closed it.
void KeyPlayback::StepIn(std::chrono::milliseconds delay) {
  if (std::exchange(step_asked_, true)) return;
  QTimer::singleShot(delay, this, &KeyPlayback::Step);
}

void KeyPlayback::Step() {
  step_asked_ = false;
  if (runs_.empty()) {
    rest_.reset();
    return qApp->removeEventFilter(this);
  }
  if (IsLastKeyAtWork() || !pause_.hasExpired()) return StepIn(kLookAgain);

  Run& run = runs_.front();
  if (run.target == Target::kNeverThisProgram) {
    if (QApplication::activeWindow() || QApplication::activePopupWidget()) {
      runs_.pop_front();
      return StepIn();
    }
    if (!leaving_.hasExpired()) return StepIn(kLookAgain);
    run.target = Target::kOtherProgram;
  }
  if (run.target == Target::kWhoHasKeyboard) {
    // While the keyboard moves between two of our windows, neither has it. That doesn't mean that
    // another program has it.
    const bool is_ours = QApplication::activeWindow() || QApplication::activePopupWidget();
    if (!is_ours && !handing_on_.hasExpired()) return StepIn(kLookAgain);
    run.target = is_ours ? Target::kThisProgram : Target::kOtherProgram;
  }
  if (run.has_run_command && QApplication::activeModalWidget()) run.target = Target::kThisProgram;
  if (run.ask) return Ask();
  if (run.target == Target::kOtherProgram && !IsCommand(run.keys[run.played])) {
    return TypeElsewhere(run);
  }
  if (run.target == Target::kThisProgram && !IsReady(FrontWindow())) return StepIn(kLookAgain);

  const PlayedKey key = run.keys[run.played++];
  run.has_run_command |= IsCommand(key);
  if (run.played == run.keys.size()) runs_.pop_front();
  PlayHere(key);
}

void KeyPlayback::Ask() {
  std::deque<Run> waiting = std::exchange(runs_, {});
  Run& run = waiting.front();
  if (run.target == Target::kOtherProgram && sink_) run.focus = sink_->GetFocus();
  ++questions_;
  StepIn();
  Hand([&] { run.keys = std::exchange(run.ask, {})(); });
  --questions_;
  if (run.focus != 0) pause_.setRemainingTime(kFocusSettles);
  // The keys that waited behind the question are meant for the same program as the question's,
  // whichever has the keyboard now.
  for (Run& each : waiting) {
    if (each.target == Target::kWhoHasKeyboard) each.target = run.target;
    each.focus = run.focus;
  }
  if (run.keys.empty()) waiting.pop_front();
  for (Run& later : std::exchange(runs_, {})) waiting.push_back(std::move(later));
  for (Run& each : waiting) Add(std::move(each));
}

void KeyPlayback::TypeElsewhere(Run& run) {
  const std::span<const PlayedKey> rest = std::span(run.keys).subspan(run.played);
  const std::span<const PlayedKey> keys(rest.begin(), std::ranges::find_if(rest, IsCommand));
  std::size_t typed = keys.size();
  if (sink_) {
    if (run.focus != 0) sink_->SetFocus(std::exchange(run.focus, 0));
    typed = sink_->Type(keys);
  } else {
    Tell(frame_, str::kCantTypeElsewhere);
  }
  run.played += typed;
  if (run.played == run.keys.size()) runs_.pop_front();
  StepIn(typed < keys.size() ? kLookAgain : 0ms);
}

void KeyPlayback::PlayHere(PlayedKey key) {
  CommandRouter& router = frame_.router();
  if (IsCommand(key) && router.IsRunning()) {
    router.Post(key.code);
    return StepIn();
  }
  StepIn();
  Hand([&] {
    if (IsCommand(key)) return void(router.Run(key.code));
    QWidget& window = FrontWindow();
    handing_on_.setRemainingTime(kFocusSettles);
    SendKey(window.focusWidget() ? *window.focusWidget() : window, key);
  });
}

void KeyPlayback::Hand(const std::function<void()>& work) {
  const std::optional<int> outer = std::exchange(busy_loop_, LoopLevel());
  RunOrTell("Playing a macro", work);
  busy_loop_ = outer;
}

/// Whether the last key is still being handled. Long work runs the event loop to show its progress,
/// but can't take keys; only a dialog, which runs a loop of its own, can.
bool KeyPlayback::IsLastKeyAtWork() const { return busy_loop_ && LoopLevel() <= *busy_loop_; }

QWidget& KeyPlayback::FrontWindow() const {
  for (QWidget* window : {QApplication::activePopupWidget(), QApplication::activeModalWidget(),
                          QApplication::activeWindow()}) {
    if (window && window->isVisible()) return *window;
  }
  return frame_;
}

bool KeyPlayback::IsReady(QWidget& window) {
  if (dynamic_cast<CWaitDlg*>(&window)) return false;
  if (awaited_ != &window) {
    awaited_ = &window;
    patience_.setRemainingTime(kLongestActivation);
  }
  const bool is_popup = window.windowType() == Qt::Popup;
  if (!is_popup && !window.isActiveWindow() && !patience_.hasExpired()) return false;
  // A button that is pressed by its underlined letter stays down for a moment before it acts. The
  // next key has to wait for that.
  return !window.isModal() ||
         std::ranges::none_of(window.findChildren<QAbstractButton*>(), &QAbstractButton::isDown);
}

bool KeyPlayback::eventFilter(QObject* /*watched*/, QEvent* event) {
  if (event->type() != QEvent::KeyPress || !event->spontaneous() || runs_.empty()) return false;
  if (static_cast<QKeyEvent*>(event)->key() != Qt::Key_Escape) return false;
  runs_.clear();
  Tell(frame_, str::kMacroStopped);
  emit Stopped();
  return true;
}

}  // namespace quorvex
