#include "windows/realtime/output_stages.h"

#include <QElapsedTimer>
#include <QThread>

#include "core/post.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"

namespace quorvex {
namespace {

/// Stores the outputs' settings, since some are changed while they are running, for example the
/// place of captions.
void StoreOutputs(const RealtimeOutputs& outputs) {
  GetUserSet().settings.translation.outputs = outputs.GetSettings();
}

constexpr int kPatience = 1000;       // milliseconds, with a receiver that doesn't answer
constexpr int kMostPatience = 15000;  // with readers

void PumpOnce(RealtimeOutputs& outputs) {
  Post::Get().Run();  // links report here that their bytes were sent
  outputs.Pump();
  QThread::msleep(5);
}

/// Closes the outputs. What has been written is still sent.
void EndOutputs(RealtimeOutputs& outputs) {
  outputs.Close();
  outputs.HoldNothingBack();
  QElapsedTimer time;
  time.start();
  while (!outputs.IsClosed() && time.elapsed() < kPatience) PumpOnce(outputs);
}

}  // namespace

void AwaitReaders(RealtimeOutputs& outputs) {
  QElapsedTimer time;
  time.start();
  qint64 last_progress = 0;
  while (!outputs.IsClosed() && time.elapsed() < kMostPatience) {
    PumpOnce(outputs);
    if (outputs.IsGivingTime()) last_progress = time.elapsed();
    if (time.elapsed() - last_progress > kPatience) return;
  }
}

void AddOutputStages(CMainFrame& frame) {
  RealtimeOutputs& outputs = *frame.host().outputs();
  QObject::connect(&frame, &CMainFrame::UserLoaded,
                   [&outputs] { outputs.Load(GetUserSet().settings.translation.outputs); });
  QObject::connect(&frame, &CMainFrame::SavingUser, [&outputs] { StoreOutputs(outputs); });
  frame.pump().AddStep("Sending realtime output", [&outputs] { outputs.Pump(); });
  frame.AddStage({"Prepare realtime outputs", {}, Doing([&outputs] { EndOutputs(outputs); })});
}

}  // namespace quorvex
