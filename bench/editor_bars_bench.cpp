#include <benchmark/benchmark.h>

#include "../tests/document/made_transcript.h"
#include "dictionary/dix_doc.h"
#include "editor/bars/steno_lines.h"

namespace quorvex {
namespace {

/// Everything that the notes bar gathers when the cursor moves, in the middle of 400 pages.
void GatherNotesBar(benchmark::State& state) {
  constexpr int kLines = 60;
  CEngDoc document;
  document.SetParagraphs(MakeParagraphs(4000, 24));
  EditSession edit(document);
  edit.cursor.SetParagraphId(2000);
  CDixDoc main;
  main.OnOpenDocument(CDixDoc::kBuiltInPath);
  for (auto _ : state) {
    const std::vector<StrokeLine> lines = GatherStrokeLines(edit, kLines);
    for (const StrokeLine& line : lines) benchmark::DoNotOptimize(FormatStrokeLine(line.unit, {}));
    for (int dictionary = 0; dictionary < 10; ++dictionary) {
      benchmark::DoNotOptimize(GatherEntryLines(document, &main, GetMarkedStrokes(lines)));
    }
    state.counters["lines"] = static_cast<double>(lines.size());
  }
}
BENCHMARK(GatherNotesBar)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
