#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "core/language/affixes.h"
#include "core/language/words.h"
#include "spelling/aspell_library.h"
#include "spelling/phonetic_index.h"
#include "spelling/speller.h"

namespace quorvex {
namespace {

const std::vector<std::string>& Words() {
  static const std::vector<std::string> words = {
      "the",        "witness",  "testified",    "that",          "Smith's",
      "vehicle",    "recieved", "intersection", "approximately", "o'clock",
      "deposition", "caf\xE9",  "zorg",         "plaintiff"};
  return words;
}

void CheckWords(benchmark::State& state) {
  ConfigureSpeller({});
  for (auto _ : state) {
    for (const std::string& word : Words()) benchmark::DoNotOptimize(SpellCheckWord(word));
  }
  state.SetItemsProcessed(state.iterations() * Words().size());
}
BENCHMARK(CheckWords);

void JoinSuffix(benchmark::State& state) {
  ConfigureSpeller({});
  for (auto _ : state) {
    for (const std::string& word : Words()) {
      std::string affix = "^ing";
      benchmark::DoNotOptimize(AttachSuffix(word, affix));
    }
  }
  state.SetItemsProcessed(state.iterations() * Words().size());
}
BENCHMARK(JoinSuffix);

void BuildPhoneticIndex(benchmark::State& state) {
  AspellLibrary library;
  library.SetConfig("lang", "en_US");
  library.Open();
  const DictionaryNames names = library.Names();
  for (auto _ : state) {
    const PhoneticRules rules = PhoneticRules::Load(names.data_folder, names.language);
    const PhoneticIndex index(rules, ReadMasterWords(names));
    benchmark::DoNotOptimize(index);
  }
}
BENCHMARK(BuildPhoneticIndex)->Unit(benchmark::kMillisecond)->UseRealTime();

void FindBySound(benchmark::State& state) {
  ConfigureSpeller({});
  for (auto _ : state) {
    benchmark::DoNotOptimize(GetSpeller().Suggest("=TSTMN,TSTMNT,TS,KNTRKT,PLNTF"));
  }
}
BENCHMARK(FindBySound)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace quorvex
