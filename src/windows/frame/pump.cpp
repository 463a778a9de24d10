#include "windows/frame/pump.h"

#include <QCoreApplication>
#include <algorithm>
#include <chrono>
#include <deque>
#include <utility>
#include <vector>

#include "core/post.h"
#include "document/document_registry.h"
#include "document/files/saving.h"
#include "document/job/statistics.h"
#include "windows/frame/failures.h"
#include "windows/kit/window_prompts.h"

namespace quorvex {
namespace {

using Steady = std::chrono::steady_clock;

constexpr std::chrono::milliseconds kInterval{10};
constexpr std::chrono::milliseconds kLongestTurn{8};

int turns = 0;  ///< how many turns are under way; more than one when a step has opened a dialog
std::deque<std::function<void()>> between_turns;

class TurnGuard {
 public:
  TurnGuard() { ++turns; }
  ~TurnGuard() {
    --turns;
    // Documents that were given up during the turn could not be closed, since the turn still held
    // them.
    if (turns == 0) {
      RunOrTellLater("Closing a transcript",
                     [] { DocumentRegistry::Get().transcripts.CloseForgotten(); });
    }
    while (turns == 0 && !between_turns.empty()) {
      const std::function<void()> task = std::move(between_turns.front());
      between_turns.pop_front();
      RunOrTellLater("Closing a window", task);
    }
  }
  TurnGuard(const TurnGuard&) = delete;
  TurnGuard& operator=(const TurnGuard&) = delete;
};

}  // namespace

void RunBetweenTurns(std::function<void()> task) {
  if (turns == 0) {
    task();
  } else {
    between_turns.push_back(std::move(task));
  }
}

bool IsInTurn() { return turns > 0; }

Pump::Pump(std::function<bool(const CEngDoc&)> is_active) : is_active_(std::move(is_active)) {
  timer_.setTimerType(Qt::PreciseTimer);
  timer_.setInterval(kInterval);
  connect(&timer_, &QTimer::timeout, this, &Pump::Ask);
}

Pump::~Pump() { Stop(); }

void Pump::AddTranscriptStep(std::string name, TranscriptStep step) {
  transcript_steps_.emplace_back(std::move(name), std::move(step));
}

void Pump::AddStep(std::string name, std::function<void()> step) {
  steps_.emplace_back(std::move(name), std::move(step));
}

void Pump::Start() {
  timer_.start();
  Post::Get().SetOnWaiting(
      [this] { QMetaObject::invokeMethod(this, &Pump::Turn, Qt::QueuedConnection); });
}

void Pump::Stop() {
  timer_.stop();
  Post::Get().SetOnWaiting({});
}

/// The turn runs as an event of its own and not in the timer's slot. A dialog may open during it,
/// and a timer doesn't fire again while its slot is running.
void Pump::Ask() {
  if (std::exchange(asked_, true)) return;
  QMetaObject::invokeMethod(this, &Pump::Turn, Qt::QueuedConnection);
}

void Pump::Turn() {
  asked_ = false;
  if (PumpRest::IsOn()) return;
  const TurnGuard turn;
  const Deadline end = Steady::now() + kLongestTurn;
  // These copies hold the documents, since a stroke may run a command that closes their windows.
  std::vector<std::shared_ptr<CEngDoc>> documents = DocumentRegistry::Get().transcripts.all();
  std::stable_partition(
      documents.begin(), documents.end(),
      [this](const std::shared_ptr<CEngDoc>& document) { return is_active_(*document); });
  RunOrTellLater("Taking news of a device or file", [] { Post::Get().Run(); });
  for (const std::shared_ptr<CEngDoc>& document : documents) PumpTranscript(*document, end);
  for (const auto& [name, step] : steps_) RunOrTellLater(name, step);
}

void Pump::PumpTranscript(CEngDoc& document, Deadline end) const {
  RunOrTellLater("Counting words and pages", [&] { UpdateStatisticsStep(document, true); });
  for (const auto& step : transcript_steps_) {
    RunOrTellLater(step.first, [&] { step.second(document, end); });
  }
  // Text of the translation is logged by the translator. This saves what is corrected while nobody
  // speaks.
  RunOrTellLater("Saving a transcript", [&] { CheckAutoSave(document); });
}

}  // namespace quorvex
