#include "windows/realtime/output_stages.h"

#include <QElapsedTimer>
#include <QThread>
#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

#include "core/post.h"
#include "core/prompts.h"
#include "document/job/day_on_air.h"
#include "realtime/output_choices.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "string_ids/realtime.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

/// Stores the outputs' settings, since some are changed while they are running, for example the
/// place of captions.
void StoreOutputs(const RealtimeOutputs& outputs) {
  GetUserSet().settings.translation.outputs = outputs.GetSettings();
}

constexpr std::string_view kSwitchedOff = "Outputs off";

std::string GetUserName() { return GetUserSet().user_file().stem().native(); }

/// An output that is off alone stays off, though the user leaves the program and comes back.
void KeepSwitchedOff(const RealtimeOutputs& outputs) {
  const std::string off = DescribeSwitchedOff(outputs);
  if (off.empty()) return;
  (void)GetUserSet().profile.WriteText(kSwitchedOff, GetUserName(), DescribeDayOnAir() + off);
}

void PumpOnce(RealtimeOutputs& outputs) {
  Post::Get().Run();  // links report here that their bytes were sent
  outputs.Pump();
  QThread::msleep(5);
}

}  // namespace

bool AwaitReaders(RealtimeOutputs& outputs, const std::function<bool()>& is_called_off) {
  constexpr int kLeaveNow = 0;
  const auto window = StartProgress(str::kSendingLastWords, str::kAwaitingReaders);
  while (outputs.IsSendingOn()) {
    PumpOnce(outputs);
    if (is_called_off()) return false;
    if (window->Advance(0)) continue;
    if (ShowAlert(str::kHurryLastWords, Buttons::kOwnLabelsSafe) != kLeaveNow) return false;
    break;
  }
  const std::string awaited = outputs.DescribeAwaited();
  if (awaited.empty()) return true;
  const std::string lacks = awaited + outputs.DescribeLeftWords();
  return ShowAlert(str::kLeaveReaders, Buttons::kYesNoSafe, lacks) == Answer::kYes;
}

void RecallSwitchedOff(RealtimeOutputs& outputs) {
  const std::string off = GetUserSet().profile.ReadText(kSwitchedOff, GetUserName());
  if (off.empty()) return;
  // On another day others may read along.
  const std::string today = DescribeDayOnAir();
  if (off.starts_with(today)) SwitchOffAgain(outputs, off.substr(today.size()));
  // After a crash the job knows better.
  (void)GetUserSet().profile.WriteText(kSwitchedOff, GetUserName(), {});
}

void EndOutputs(RealtimeOutputs& outputs) {
  constexpr int kPatience = 1000;      // milliseconds, with a receiver that takes nothing
  constexpr int kMostPatience = 8000;  // with a slow line: the system doesn't wait much longer
  KeepSwitchedOff(outputs);
  outputs.Close();
  outputs.HoldNothingBack();
  QElapsedTimer time;
  time.start();
  qint64 moved_at = 0;
  std::size_t waiting = outputs.CountWaiting();
  while (!outputs.IsClosed() &&
         time.elapsed() < std::min<qint64>(moved_at + kPatience, kMostPatience)) {
    PumpOnce(outputs);
    const std::size_t before = std::exchange(waiting, outputs.CountWaiting());
    if (waiting != before) moved_at = time.elapsed();
  }
}

void AddOutputStages(CMainFrame& frame) {
  RealtimeOutputs& outputs = *frame.host().outputs();
  QObject::connect(&frame, &CMainFrame::UserLoaded,
                   [&outputs] { outputs.Load(GetUserSet().settings.translation.outputs); });
  QObject::connect(&frame, &CMainFrame::SavingUser, [&outputs] { StoreOutputs(outputs); });
  frame.pump().AddStep("Sending realtime output", [&outputs] { outputs.Pump(); });
  // This can wait, so it stands behind the reports of all parts.
  const auto report_left_words = [&frame, &outputs] {
    constexpr bool kCanBePutAway = true;
    frame.AddTroubleReport([&outputs] { return NameToQt(outputs.DescribeLeftWords()); },
                           kCanBePutAway);
  };
  const auto prepare = [&outputs, report_left_words] {
    RecallSwitchedOff(outputs);
    report_left_words();
  };
  frame.AddStage(
      {"Prepare realtime outputs", Doing(prepare), Doing([&outputs] { EndOutputs(outputs); })});
}

}  // namespace quorvex
