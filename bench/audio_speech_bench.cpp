#include <benchmark/benchmark.h>

#include "audio/speech/words/time_repair.h"
#include "document/eng_doc.h"
#include "writers/writer.h"

namespace quorvex {
namespace {

/// Repairs the times of the longest stretch that is repaired at once, in which the final result has
/// changed every tenth word. Should be below 1 ms.
void RepairTimesOf500Strokes(benchmark::State& state) {
  constexpr int kStrokes = 500;
  CEngDoc document;
  CParagraph& paragraph = document.GetLastParagraph();
  CWriter writer;
  std::vector<SpeechWord> words;
  std::vector<ParagraphUnit> untimed(kStrokes);
  for (int i = 0; i < kStrokes; ++i) {
    const std::string word{static_cast<char>('a' + i % 26), static_cast<char>('a' + i / 26)};
    words.push_back({word, word, 36'000'000 + i * 300});
    untimed[i].layout = kTextLayout;
    untimed[i].keys = KeysAt(EncodeStenoText(kTextLayout, i % 10 == 0 ? "other" : word), 0);
  }
  for (auto _ : state) {
    state.PauseTiming();
    paragraph.RemoveUnitsFrom(0);
    for (const ParagraphUnit& unit : untimed) paragraph.AppendUnit(unit);
    state.ResumeTiming();
    RepairStrokeTimes(words, CDocHandle(document), writer);
  }
}
BENCHMARK(RepairTimesOf500Strokes)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
