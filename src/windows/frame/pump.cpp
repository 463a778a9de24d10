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
#include "realtime/outputs.h"
#include "translation/tran_thread.h"
#include "windows/kit/window_prompts.h"

namespace quorvex {
namespace {

using Steady = std::chrono::steady_clock;

constexpr std::chrono::milliseconds kInterval{10};
constexpr std::chrono::milliseconds kLongestTurn{8};

int turns = 0;  ///< under way, one inside the other
std::deque<std::function<void()>> between_turns;

class TurnGuard {
 public:
  TurnGuard() { ++turns; }
  ~TurnGuard() {
    --turns;
    // A document that was given back meanwhile was still held by the turn.
    if (turns == 0) DocumentRegistry::Get().transcripts.CloseForgotten();
    while (turns == 0 && !between_turns.empty()) {
      const std::function<void()> task = std::move(between_turns.front());
      between_turns.pop_front();
      task();
    }
  }
  TurnGuard(const TurnGuard&) = delete;
  TurnGuard& operator=(const TurnGuard&) = delete;
};

/// Whether the session had anything to do: waiting strokes may only wait for the next one.
bool TranslateSome(CEngDoc& document) {
  const auto state = [&document] {
    const CTranThread* session = GetTranslationSession(document);
    return std::pair(document.revision(), session ? session->pending().size() : -1);
  };
  const auto before = state();
  PumpTranslation(document);
  return state() != before;
}

void PumpTranscript(CEngDoc& document, Steady::time_point end) {
  UpdateStatisticsStep(document, true);
  while (document.IsRealtimeAttached() && TranslateSome(document) && Steady::now() < end) {
  }
  // The translator logs what it writes; this keeps what is corrected while nobody speaks.
  CheckAutoSave(document);
}

}  // namespace

void PumpDocuments(RealtimeOutputs& outputs, const std::function<bool(const CEngDoc&)>& is_active) {
  if (PumpRest::IsOn()) return;
  const TurnGuard turn;
  const Steady::time_point end = Steady::now() + kLongestTurn;
  // The copies hold the documents: whatever a stroke runs may close their windows.
  std::vector<std::shared_ptr<CEngDoc>> documents = DocumentRegistry::Get().transcripts.all();
  std::stable_partition(
      documents.begin(), documents.end(),
      [&](const std::shared_ptr<CEngDoc>& document) { return is_active(*document); });
  Post::Get().Run();
  for (const std::shared_ptr<CEngDoc>& document : documents) PumpTranscript(*document, end);
  outputs.Pump();
}

void RunBetweenTurns(std::function<void()> task) {
  if (turns == 0) {
    task();
  } else {
    between_turns.push_back(std::move(task));
  }
}

bool IsInTurn() { return turns > 0; }

Pump::Pump(RealtimeOutputs& outputs, std::function<bool(const CEngDoc&)> is_active)
    : outputs_(outputs), is_active_(std::move(is_active)) {
  timer_.setTimerType(Qt::PreciseTimer);
  timer_.setInterval(kInterval);
  connect(&timer_, &QTimer::timeout, this, &Pump::Ask);
}

Pump::~Pump() { Stop(); }

void Pump::Start() {
  timer_.start();
  Post::Get().SetOnWaiting(
      [this] { QMetaObject::invokeMethod(this, &Pump::Turn, Qt::QueuedConnection); });
}

void Pump::Stop() {
  timer_.stop();
  Post::Get().SetOnWaiting({});
}

/// The turn itself runs as an event of its own: a timer stands still as long as its slot runs, and
/// a dialog may open there.
void Pump::Ask() {
  if (std::exchange(asked_, true)) return;
  QMetaObject::invokeMethod(this, &Pump::Turn, Qt::QueuedConnection);
}

void Pump::Turn() {
  asked_ = false;
  PumpDocuments(outputs_, is_active_);
}

}  // namespace quorvex
