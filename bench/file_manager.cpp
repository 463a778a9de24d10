#include <fstream>

#include <benchmark/benchmark.h>

#include "command_ids.h"
#include "settings/user_set.h"
#include "windows/frame/command_router.h"
#include "windows/jobs/manager/jobs_dialog.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

/// The time from the command until the list is painted. Each job has five files.
void ShowFileManager(benchmark::State& state) {
  ProgramRun run;
  run.StartAll();
  const std::filesystem::path folder = GetUserSet().ResolveFolder("JOB");
  for (int job = 0; job < state.range(0); ++job) {
    const std::string number = std::to_string(job);
    for (const std::string& name :
         {"Smith" + number + ".qvx", "smith" + number + ".not", "SMITH" + number + ".DIX",
          "Smith" + number + "_1.wav", "Smith" + number + ".pdf"}) {
      std::ofstream(folder / name).put('x');
    }
  }
  for (auto _ : state) {
    run.app.frame()->router().Run(cmd::kFileManagement);
    auto* const manager = run.app.frame()->findChild<CJobsDlg*>();
    benchmark::DoNotOptimize(manager->grab());
    manager->reject();
  }
}
BENCHMARK(ShowFileManager)->Arg(5000)->Iterations(5)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
