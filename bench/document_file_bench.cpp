#include <cstdlib>
#include <filesystem>
#include <memory>

#include <benchmark/benchmark.h>

#include "../tests/dictionary/made_entries.h"
#include "../tests/document/made_transcript.h"
#include "core/language/language_rules.h"
#include "document/document_registry.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "document/job/job_dictionaries.h"
#include "document/search/search.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr int kDay = 8000;  // paragraphs of a long day: 300 pages, 100,000 strokes
constexpr int kWords = 13;

/// A user with folders of their own, and an open transcript in them.
class Desk {
 public:
  explicit Desk(int paragraphs = 0) {
    document = registry.transcripts.Open(file);
    if (paragraphs == 0) return;
    document->SetParagraphs(MakeParagraphs(paragraphs, kWords));
    document->Get<Saving>().Finish(false);
  }
  ~Desk() {
    registry.transcripts.Close(document);
    fs::remove_all(folder);
  }

 private:
  static fs::path MakeFolder() {
    std::string name = "/var/tmp/quorvex-bench-XXXXXX";
    return mkdtemp(name.data());
  }

 public:
  const fs::path folder = MakeFolder();
  const fs::path file = folder / "day.qvx";
  CUserSet user{{folder, folder, folder, {}}};
  UserSetReplacement use_user{user};
  DocumentRegistry registry;
  DocumentRegistry::Replacement use_registry{registry};
  std::shared_ptr<CEngDoc> document;
};

void OpenTranscript(benchmark::State& state) {
  Desk desk(static_cast<int>(state.range(0)));
  for (auto _ : state) {
    state.PauseTiming();
    desk.registry.transcripts.Close(desk.document);
    state.ResumeTiming();
    desk.document = desk.registry.transcripts.Open(desk.file);
  }
}
BENCHMARK(OpenTranscript)->Arg(kDay)->Arg(5 * kDay)->Unit(benchmark::kMillisecond);

/// The part of a full save during which the user has to wait.
void FullSaveOnTheCallersThread(benchmark::State& state) {
  Desk desk(kDay);
  Saving& saving = desk.document->Get<Saving>();
  for (auto _ : state) {
    state.PauseTiming();
    CDocHandle at(*desk.document);
    InsertText(at, u"x");
    benchmark::DoNotOptimize(at.GetAbsPage());
    state.ResumeTiming();
    saving.StartFullSave(false);
    state.PauseTiming();
    saving.Wait();
    state.ResumeTiming();
  }
}
BENCHMARK(FullSaveOnTheCallersThread)->Unit(benchmark::kMillisecond)->Iterations(10);

/// What each key costs in realtime. Its record is written beside that.
void LogKeyOnTheCallersThread(benchmark::State& state) {
  Desk desk(kDay);
  Saving& saving = desk.document->Get<Saving>();
  CDocHandle at(*desk.document);
  at.MoveToDocumentEnd();
  for (auto _ : state) {
    state.PauseTiming();
    InsertText(at, u"x");
    state.ResumeTiming();
    saving.StartLogWrite();
    state.PauseTiming();
    saving.Wait();
    state.ResumeTiming();
  }
}
BENCHMARK(LogKeyOnTheCallersThread)->Unit(benchmark::kMicrosecond)->Iterations(1000);

void SearchDay(benchmark::State& state, const CFindObj& wanted) {
  Desk desk(kDay);
  for (auto _ : state) {
    CFindObj search = wanted;
    for (auto* at = &desk.document->GetFirstParagraph(); at != nullptr; at = at->Next()) {
      if (FindInParagraph(*at, search, 0) == kNotFound) continue;
      state.SkipWithError("nothing of that kind is in the transcript");
    }
  }
}
BENCHMARK_CAPTURE(SearchDay, Text,
                  CFindObj{.find_text = u"car accidental",
                           .case_sensitive = false,
                           .word_start = true,
                           .printable_only = true})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SearchDay, Expression,
                  CFindObj{.find_text = u"\\b(car|street) (\\d+|acc[^e]+)\\b",
                           .regular_expression = true})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SearchDay, Strokes, CFindObj{.strokes = std::string(18, '\1')})
    ->Unit(benchmark::kMillisecond);

/// Searches for strokes that no dictionary has, so that each dictionary also tries to compose an
/// entry.
void SearchElevenDictionaries(benchmark::State& state) {
  constexpr int kDictionaries = 11;
  constexpr int kEntries = 20000;
  Desk desk;
  auto options = std::make_shared<DixOptions>();
  options->one_stroke_rules = ParseOneStrokeRules(
      {"^ed=-D", "^er=*", "^ing=-G", "^s=-Z", "re^=R", "un^=U"}, kStandardLayout);
  desk.registry.dictionaries.SetOptions(options);
  SetSpellChecker([](std::string_view) { return false; });

  auto& listed = desk.document->EditHeader().dictionaries;
  listed.clear();
  for (int i = 0; i < kDictionaries; ++i) {
    listed.push_back({1, "job" + std::to_string(i)});
    CDixDoc* const dictionary = OpenJobDictionary(*desk.document, i, kWithoutSearch);
    const CDixDoc::Batch batch(*dictionary);
    for (int entry = i; entry < kEntries; entry += 2) {
      dictionary->StoreEntry(Entry(MadeSteno(entry), MadeText(entry)));
    }
  }
  int number = 0;
  for (auto _ : state) {
    DixEntry entry = Entry(MadeSteno(++number % kEntries) + " " + "RAOEFPBGD");
    benchmark::DoNotOptimize(FindBestTranslation(*desk.document, entry, true));
  }
  SetSpellChecker({});
}
BENCHMARK(SearchElevenDictionaries)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace quorvex
