#include <benchmark/benchmark.h>

#include "notes_day.h"
#include "writers/notes/note_tape.h"
#include "writers/notes/notes_export.h"

namespace quorvex {
namespace {

void FindStenoThatIsNotThere(benchmark::State& state) {
  Day day;
  NoteTape tape(day.notes);
  tape.search.keys = StenoTextToKeys("KAT/A/HROG", kStandardLayout);
  for (auto _ : state) {
    tape.GoTo(0);
    benchmark::DoNotOptimize(tape.FindSteno(true));
  }
  state.SetItemsProcessed(state.iterations() * kStrokes);
}
BENCHMARK(FindStenoThatIsNotThere)->Unit(benchmark::kMillisecond);

void ExportWithTranslations(benchmark::State& state) {
  Day day;
  NotesDictionary dictionary(&day.dictionary, [] { return nullptr; });
  for (auto _ : state) {
    ExportNotesAsText({day.notes, {true, true, true}, 8, &dictionary}, day.folder / "day.txt");
  }
  state.SetItemsProcessed(state.iterations() * kStrokes);
}
BENCHMARK(ExportWithTranslations)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
