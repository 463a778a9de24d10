#pragma once

#include <QObject>
#include <QTimer>
#include <chrono>
#include <functional>
#include <string>
#include <vector>

namespace quorvex {

class CEngDoc;

/// Runs the task now or, during a turn of the pump, after it. A question that a stroke has led to
/// keeps its turn open, and no document may be closed then.
void RunBetweenTurns(std::function<void()> task);
bool IsInTurn();

/// Drives all that goes on by itself: strokes become text, outputs send, transcripts are saved and
/// counted. It takes a turn every 10 ms, and at once when another thread has brought something,
/// such as a stroke. It goes on while dialogs are open, even those of its own steps. If a step
/// throws, the failure is reported under its name, and the other steps still run.
class Pump : public QObject {
  Q_OBJECT

 public:
  using Deadline = std::chrono::steady_clock::time_point;
  /// A step for each transcript. It should return by `end`, so that the windows stay responsive,
  /// and continue at the next call.
  using TranscriptStep = std::function<void(CEngDoc& document, Deadline end)>;

  /// In each turn, the transcript for which `is_active` returns true comes first.
  explicit Pump(std::function<bool(const CEngDoc&)> is_active);
  ~Pump() override;

  /// Adds a step that runs in every turn for each open transcript, before it is saved.
  void AddTranscriptStep(std::string name, TranscriptStep step);
  /// Adds a step that runs in every turn, after the transcripts.
  void AddStep(std::string name, std::function<void()> step);

  void Start();
  void Stop();
  void Turn();

 private:
  void Ask();
  void PumpTranscript(CEngDoc& document, Deadline end) const;

  std::function<bool(const CEngDoc&)> is_active_;
  std::vector<std::pair<std::string, TranscriptStep>> transcript_steps_;
  std::vector<std::pair<std::string, std::function<void()>>> steps_;
  QTimer timer_;
  bool asked_ = false;
};

}  // namespace quorvex
