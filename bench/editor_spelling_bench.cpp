#include <benchmark/benchmark.h>

#include "document/document_registry.h"
#include "document/made_transcript.h"
#include "editor/spelling/error_list.h"
#include "editor/spelling/vocabulary_analysis.h"
#include "spelling/speller.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

constexpr int kParagraphs = 6250;  // 75,000 words
constexpr int kEntries = 150'000;

void ListErrorsOfALongDay(benchmark::State& state) {
  TempFolder folder;
  GetUserSet().SetNamedFolder("JOB", folder / "jobs");
  ConfigureSpeller({});
  CEngDoc transcript;
  transcript.SetParagraphs(MakeParagraphs(kParagraphs));
  EditSession edit(transcript);
  for (auto _ : state) benchmark::DoNotOptimize(ListErrors(edit));
  CloseSpeller();
}
BENCHMARK(ListErrorsOfALongDay)->Unit(benchmark::kMillisecond);

std::string MadeWord(unsigned number) {
  std::string word;
  for (number = number * 2654435761U | 1U << 31; number > 0; number /= 26)
    word += 'a' + number % 26;
  return word;
}

void AnalyzeTenDocuments(benchmark::State& state) {
  TempFolder folder;
  ConfigureSpeller({});
  auto dictionary = DocumentRegistry::Get().dictionaries.Open(folder / "main.dix");
  std::vector<DixEntry> entries(kEntries);
  std::string text;
  for (int i = 0; i < kEntries; ++i) {
    entries[i].key = MadeWord(i).substr(0, sizeof(StenoKeys));
    entries[i].text = MadeWord(i);
    if (i < 50'000) text += MadeWord(i % 8000) + (i % 9 == 0 ? ". " : " ");
  }
  dictionary->store().Load(std::move(entries));
  folder.Write("a.txt", text);
  const std::vector documents(10, folder / "a.txt");
  for (auto _ : state)
    benchmark::DoNotOptimize(AnalyzeVocabulary(documents, {folder / "main.dix"}));
}
BENCHMARK(AnalyzeTenDocuments)->Unit(benchmark::kMillisecond);

void WriteAllTextsOfADictionary(benchmark::State& state) {
  VocabularyAnalysis analysis;
  for (int i = 0; i < kEntries; ++i) {
    analysis.keys_by_text[MadeWord(i)] = {std::string("\x10\x20\x04\0\0\0", sizeof(StenoKeys))};
  }
  for (auto _ : state) {
    CEngDoc transcript;
    WriteConflicts(transcript, analysis, {});
  }
}
BENCHMARK(WriteAllTextsOfADictionary)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
