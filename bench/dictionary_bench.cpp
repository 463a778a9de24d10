#include <filesystem>
#include <random>
#include <thread>

#include <benchmark/benchmark.h>

#include "../tests/dictionary/made_entries.h"
#include "core/files/files.h"
#include "core/language/language_rules.h"
#include "dictionary/dix_doc.h"
#include "dictionary/dix_merge.h"
#include "dictionary/list/dix_list.h"
#include "dictionary/search/dix_statistics.h"

namespace quorvex {
namespace {

constexpr int kEntries = 200'000;  // a working professional's dictionary

std::vector<DixEntry> MadeEntries(int count, int first = 0) {
  std::vector<DixEntry> entries;
  for (int i = first; i < first + count; ++i) {
    entries.push_back(Entry(MadeSteno(i), MadeText(i)));
  }
  return entries;
}

struct OpenDictionary {
  explicit OpenDictionary(int count, int first = 0) {
    static int files = 0;
    path = std::filesystem::temp_directory_path() /
           ("quorvex-bench-" + std::to_string(files++) + ".dix");
    (void)ReplaceFile(path, std::string(kDixMagic) + BuildFileImage(MadeEntries(count, first)));
    dictionary.OnOpenDocument(path);
  }
  ~OpenDictionary() { std::filesystem::remove(path); }

  std::filesystem::path path;
  CDixDoc dictionary;
};

OpenDictionary& Main() {
  static OpenDictionary main(kEntries);
  return main;
}

/// Makes keys to look up. Half of them are in the dictionary, and each has `strokes_behind` more
/// strokes behind it.
std::vector<DixEntry> Queries(int strokes_behind) {
  std::mt19937 random(1);
  std::vector<DixEntry> queries;
  for (int i = 0; i < 4096; ++i) {
    std::string steno = MadeSteno(static_cast<int>(random() % (2 * kEntries)));
    for (int j = 0; j < strokes_behind; ++j) steno += " " + MadeSteno(random() % 4000);
    queries.push_back(Entry(steno));
  }
  return queries;
}

void ExactLookup(benchmark::State& state) {
  const std::vector<DixEntry> queries = Queries(0);
  CDixDoc& dictionary = Main().dictionary;
  std::size_t i = 0;
  for (auto _ : state) {
    DixEntry entry = queries[++i % queries.size()];
    benchmark::DoNotOptimize(dictionary.Lookup(entry));
  }
}
BENCHMARK(ExactLookup);

void LongestPrefix(benchmark::State& state) {
  const std::vector<DixEntry> queries = Queries(3);
  CDixDoc& dictionary = Main().dictionary;
  std::size_t i = 0;
  bool longer = false;
  bool composed = false;
  for (auto _ : state) {
    DixEntry entry = queries[++i % queries.size()];
    benchmark::DoNotOptimize(dictionary.LookupPrefix(entry, longer, true, false, composed));
  }
}
BENCHMARK(LongestPrefix);

/// The cost of looking up one stroke: in the reporter's dictionary and ten of the job, with forty
/// rules for affixes within a stroke.
void SearchElevenDictionaries(benchmark::State& state) {
  SetSpellChecker([](std::string_view word) { return word.size() % 4 == 0; });
  StringList lines;
  for (const char* keys : {"-G", "-D", "-S", "-Z", "-T", "-R", "S-", "*"}) {
    for (const char* text : {"^ing", "^ed", "^s", "re^", "un^"}) {
      lines.push_back(std::string(text) + "=" + keys);
    }
  }
  auto options = std::make_shared<DixOptions>();
  options->one_stroke_rules = ParseOneStrokeRules(lines, kStandardLayout);
  std::vector<std::unique_ptr<OpenDictionary>> jobs;
  std::vector<CDixDoc*> all = {&Main().dictionary};
  for (int i = 0; i < 10; ++i) {
    jobs.push_back(std::make_unique<OpenDictionary>(2000, 1000 * i));
    all.push_back(&jobs.back()->dictionary);
  }
  for (CDixDoc* dictionary : all) dictionary->SetOptions(options);

  const std::vector<DixEntry> queries = Queries(1);
  std::size_t i = 0;
  bool longer = false;
  bool composed = false;
  for (auto _ : state) {
    const DixEntry& query = queries[++i % queries.size()];
    for (CDixDoc* dictionary : all) {
      DixEntry entry = query;
      benchmark::DoNotOptimize(dictionary->LookupPrefix(entry, longer, true, true, composed));
    }
  }
  Main().dictionary.SetOptions({});
  SetSpellChecker({});
}
BENCHMARK(SearchElevenDictionaries)->Unit(benchmark::kMicrosecond);

void TextKeys(benchmark::State& state) {
  DixEntryStore store;
  for (int i = 0; i < 10'000; ++i) {
    DixEntry entry = Entry('"' + MadeText(i) + '"', "expanded");
    store.AddEntry(entry);
  }
  const DixEntry text = Entry("KAT", "then the witness left the room with Mr. Jones");
  for (auto _ : state) {
    DixEntry target = text;
    std::string typed = "and so he said that it was";
    benchmark::DoNotOptimize(store.MatchTextKeys(target, typed));
  }
}
BENCHMARK(TextKeys)->Unit(benchmark::kMicrosecond);

void Open(benchmark::State& state) {
  const std::filesystem::path& path = Main().path;
  for (auto _ : state) {
    CDixDoc dictionary;
    benchmark::DoNotOptimize(dictionary.OnOpenDocument(path));
  }
}
BENCHMARK(Open)->Unit(benchmark::kMillisecond);

void Save(benchmark::State& state) {
  CDixDoc& dictionary = Main().dictionary;
  for (auto _ : state) {
    dictionary.store().MarkSaved(0);
    dictionary.SaveDictionary();
  }
}
BENCHMARK(Save)->Unit(benchmark::kMillisecond)->UseRealTime();

/// For how long a save keeps the one who asks for it.
void StartToSave(benchmark::State& state) {
  CDixDoc& dictionary = Main().dictionary;
  for (auto _ : state) {
    dictionary.store().MarkSaved(0);
    dictionary.SaveInBackground();
    state.PauseTiming();
    while (dictionary.IsSaving()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    state.ResumeTiming();
  }
}
BENCHMARK(StartToSave)->Unit(benchmark::kMillisecond)->UseRealTime();

void ShowRows(benchmark::State& state, DixSort sort) {
  static DixEntryStore& store = *[] {
    static DixEntryStore made;
    made.Load(MadeEntries(300'000));
    return &made;
  }();
  DixSortIndex& index = store.CreateIndex();
  index.SetSort(sort);
  for (auto _ : state) {
    store.MarkAllIndexesStale();
    benchmark::DoNotOptimize(index.GetCount());
  }
  store.DestroyIndex(index);
}
BENCHMARK_CAPTURE(ShowRows, by_steno, DixSort{DixSortKind::kSteno, false, "", ""})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ShowRows, by_text, DixSort{DixSortKind::kText, true, "", ""})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ShowRows, by_count, DixSort{DixSortKind::kWords, true, "", ""})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ShowRows, with_a_text, DixSort{DixSortKind::kSteno, true, "", "lish.*of"})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ShowRows, with_steno, DixSort{DixSortKind::kSteno, true, "^KAT.*TS$", ""})
    ->Unit(benchmark::kMillisecond);

void MarkAllRows(benchmark::State& state) {
  DixList list(Main().dictionary);
  for (auto _ : state) {
    list.SelectRow(0);
    list.MoveCursor(DixList::Move::kLast, true, {});
  }
}
BENCHMARK(MarkAllRows)->Unit(benchmark::kMillisecond);

void UndoAndRedoAMerge(benchmark::State& state) {
  OpenDictionary into(kEntries);
  OpenDictionary from(50'000, kEntries);
  MergeDictionary(into.dictionary, from.dictionary);
  const DixList list(into.dictionary);
  for (auto _ : state) {
    into.dictionary.Undo();
    benchmark::DoNotOptimize(list.GetRowCount());
    into.dictionary.Redo();
    benchmark::DoNotOptimize(list.GetRowCount());
  }
  into.dictionary.SaveDictionary();
}
BENCHMARK(UndoAndRedoAMerge)->Unit(benchmark::kMillisecond);

void CountStatistics(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(CountEntries(Main().dictionary, DefaultSettings()));
}
BENCHMARK(CountStatistics)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
