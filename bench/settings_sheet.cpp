#include <QApplication>
#include <QDialog>
#include <QTimer>

#include <benchmark/benchmark.h>

#include "command_ids.h"
#include "windows/frame/command_router.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

/// The time from the command until the settings sheet is painted.
void OpenUserSettings(benchmark::State& state) {
  ProgramRun run;
  run.StartAll();
  for (auto _ : state) {
    QTimer::singleShot(0, [&state] {
      auto* const sheet = qobject_cast<QDialog*>(QApplication::activeModalWidget());
      if (!sheet) return state.SkipWithError("the sheet didn't open");
      benchmark::DoNotOptimize(sheet->grab());
      sheet->reject();
    });
    run.app.frame()->router().Run(cmd::kUserSettings);
  }
}
BENCHMARK(OpenUserSettings)->Iterations(20)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
