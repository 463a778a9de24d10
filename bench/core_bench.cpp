#include <random>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "core/steno/steno.h"

namespace quorvex {
namespace {

/// The steno of a dictionary of 200,000 entries, two strokes each.
std::vector<std::string> DictionarySteno() {
  std::mt19937 random(1);
  std::vector<std::string> texts;
  for (int i = 0; i < 200'000; ++i) {
    std::string run;
    for (int stroke = 0; stroke < 2; ++stroke) {
      StenoKeys keys;
      for (int key = 0; key < 5; ++key) keys.Set(2 + static_cast<int>(random() % 22));
      AppendKeys(run, keys);
    }
    texts.push_back(KeysToStenoText(kStandardLayout, run));
  }
  return texts;
}

void EncodeDictionary(benchmark::State& state) {
  const std::vector<std::string> texts = DictionarySteno();
  for (auto _ : state) {
    for (const std::string& text : texts) {
      benchmark::DoNotOptimize(EncodeStenoText(kStandardLayout, text));
    }
  }
  state.SetItemsProcessed(state.iterations() * 400'000);
}
BENCHMARK(EncodeDictionary)->Unit(benchmark::kMillisecond);

void WriteDictionary(benchmark::State& state) {
  std::vector<std::string> runs;
  for (const std::string& text : DictionarySteno()) {
    runs.push_back(EncodeStenoText(kStandardLayout, text));
  }
  for (auto _ : state) {
    for (const std::string& run : runs) {
      benchmark::DoNotOptimize(KeysToStenoText(kStandardLayout, run));
    }
  }
  state.SetItemsProcessed(state.iterations() * 400'000);
}
BENCHMARK(WriteDictionary)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
