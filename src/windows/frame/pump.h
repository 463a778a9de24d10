#pragma once

#include <QObject>
#include <QTimer>
#include <functional>

namespace quorvex {

class CEngDoc;
class RealtimeOutputs;

/// One turn of all that goes on by itself: strokes become text, outputs send, transcripts are saved
/// and counted. The transcript for which `is_active` is true comes first. Ends after some 8 ms, so
/// that the windows stay awake; what is left waits for the next turn.
void PumpDocuments(RealtimeOutputs& outputs, const std::function<bool(const CEngDoc&)>& is_active);

/// Runs the task now, or when no turn is under way any more: a question that a stroke has led to
/// keeps its turn waiting, and no document may close under that.
void RunBetweenTurns(std::function<void()> task);
bool IsInTurn();

/// Turns the pump every 10 ms, and at once when another thread has brought something, such as a
/// stroke. Goes on under dialogs.
class Pump : public QObject {
  Q_OBJECT

 public:
  Pump(RealtimeOutputs& outputs, std::function<bool(const CEngDoc&)> is_active);
  ~Pump() override;

  void Start();
  void Stop();

 private:
  void Ask();
  void Turn();

  RealtimeOutputs& outputs_;
  std::function<bool(const CEngDoc&)> is_active_;
  QTimer timer_;
  bool asked_ = false;
};

}  // namespace quorvex
