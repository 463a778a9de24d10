#include <random>

#include <benchmark/benchmark.h>

#include "core/files/files.h"
#include "core/steno/steno_codec.h"
#include "writers/dictionaries/steno_dict.h"
#include "writers/dictionaries/stentura_dix.h"

namespace quorvex {
namespace {

constexpr int kEntries = 150'000;

/// Makes keys in random order, which is the hardest for the import.
std::vector<std::string> MakeKeys() {
  constexpr KeyBits kStandardKeys = 0x3FFFFF000000;
  std::mt19937_64 random(1);
  std::vector<std::string> keys(kEntries);
  for (std::string& key : keys) {
    for (auto n = 1 + random() % 3; n > 0; --n) AppendKeys(key, FromBits(random() & kStandardKeys));
  }
  return keys;
}

void WriteStenturaPair(benchmark::State& state) {
  const std::vector<std::string> keys = MakeKeys();
  const std::filesystem::path base = GetTempEnvironmentFolder() / "bench";
  for (auto _ : state) {
    CStenturaDix dix;
    if (!dix.Open(base)) return state.SkipWithError("The files don't open.");
    for (const std::string& key : keys)
      dix.AddEntry(CStenturaDix::StrokeKeysToHex(key), "evidence");
    if (!dix.Save()) return state.SkipWithError("The files aren't saved.");
    for (const char* extension : {".dct", ".txt"}) DeleteFileForced(base.string() + extension);
  }
  state.SetItemsProcessed(state.iterations() * kEntries);
}
BENCHMARK(WriteStenturaPair)->Unit(benchmark::kMillisecond);

void WritePassportFile(benchmark::State& state) {
  const std::vector<std::string> keys = MakeKeys();
  for (auto _ : state) {
    StenoDict dix;
    dix.Open(GetTempEnvironmentFolder() / "bench.pdx");
    StenoDictEntry entry;
    entry.SetText(u"evidence");
    for (const std::string& key : keys) {
      entry.SetKeys(key);
      dix.AddEntry(entry);
    }
    if (!dix.Close()) return state.SkipWithError("The file isn't saved.");
    DeleteFileForced(dix.path());
  }
  state.SetItemsProcessed(state.iterations() * kEntries);
}
BENCHMARK(WritePassportFile)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
