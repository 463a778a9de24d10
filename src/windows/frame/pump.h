#pragma once

#include <QObject>
#include <QTimer>
#include <chrono>
#include <functional>
#include <string>
#include <vector>

namespace quorvex {

class CEngDoc;

/// Runs the task now, or when no turn is under way any more: a question that a stroke has led to
/// keeps its turn waiting, and no document may close under that.
void RunBetweenTurns(std::function<void()> task);
bool IsInTurn();

/// Drives all that goes on by itself: strokes become text, outputs send, transcripts are saved and
/// counted. It turns every 10 ms, and at once when another thread has brought something, such as a
/// stroke. It goes on under dialogs, also under those of its own steps. A step that throws is told
/// by its name, and the others go on.
class Pump : public QObject {
  Q_OBJECT

 public:
  using Deadline = std::chrono::steady_clock::time_point;
  /// Gets the time at which the windows want their turn; what is left then waits for the next call.
  using TranscriptStep = std::function<void(CEngDoc& document, Deadline end)>;

  /// The transcript for which `is_active` is true comes first.
  explicit Pump(std::function<bool(const CEngDoc&)> is_active);
  ~Pump() override;

  /// In every turn for each open transcript, before it is saved.
  void AddTranscriptStep(std::string name, TranscriptStep step);
  /// In every turn, after the transcripts.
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
