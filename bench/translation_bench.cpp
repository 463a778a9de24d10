// Measures the way from strokes to the transcript, with the dictionary of a working professional.

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <random>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "core/prompts.h"
#include "core/time/clock.h"
#include "document/document_registry.h"
#include "document/files/close_transcript.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/briefs/auto_briefs.h"
#include "translation/globals/global_task.h"
#include "translation/session/session_aids.h"
#include "translation/session/session_host.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using Steady = std::chrono::steady_clock;

constexpr int kEntries = 150'000;
constexpr int kStrokesPerPage = 350;

class World {
 public:
  static World& Get() {
    static World world;
    return world;
  }
  ~World() {
    std::error_code ignored;
    fs::remove_all(folder_, ignored);
  }

  StenoKeys RandomStroke() {
    StenoKeys keys;
    for (int bit = 2; bit < 24; ++bit) keys.Set(bit, random_() % 4 == 0);
    keys.Set(9);
    return keys;
  }

  /// Makes strokes as people write: mostly entries of the dictionary, with punctuation, questions
  /// and mistakes.
  std::vector<StenoKeys> Testimony(int count) {
    std::vector<StenoKeys> strokes;
    while (static_cast<int>(strokes.size()) < count) {
      const int what = static_cast<int>(random_() % 100);
      if (what < 3) {
        strokes.push_back(question_);
      } else if (what < 6) {
        strokes.push_back(answer_);
      } else if (what < 14) {
        strokes.push_back(comma_);
      } else if (what < 15) {
        strokes.push_back(RandomStroke());
      } else if (what < 17) {
        strokes.push_back(delete_);
      } else {
        const std::string& keys = outlines_[random_() % outlines_.size()];
        for (std::size_t i = 0; i < StrokeCount(keys); ++i) strokes.push_back(KeysAt(keys, i));
      }
    }
    strokes.resize(count);
    return strokes;
  }

  fs::path WriteNotes(const std::vector<StenoKeys>& strokes) {
    const fs::path path = folder_ / "bench.not";
    fs::remove(path);
    CNoteDoc notes;
    notes.OnOpenDocument(path);
    for (const StenoKeys& keys : strokes) {
      notes.AppendStroke({{0, kStandardLayout, keys}, GetLocalTimeBytes(), 0});
    }
    notes.OnCloseDocument();
    return path;
  }

  std::shared_ptr<CEngDoc> NewTranscript() {
    auto document = std::make_shared<CEngDoc>(user_);
    document->SetPath(folder_ / "bench.qvx");
    return document;
  }

  /// Prompts without a user: nothing is shown, and every question is answered as if its box had
  /// been closed.
  class Silence : public Prompts {
   public:
    int ShowAlert(int, Buttons, std::string_view) override { return Answer::kClosed; }
    int ShowText(std::string_view, Buttons) override { return Answer::kClosed; }
    bool AskForText(int, std::string&, std::string_view) override { return false; }
    int PickFromList(int, const std::vector<std::string>&) override { return -1; }
    std::unique_ptr<Progress> StartProgress(int, int, bool) override {
      struct Quiet : Progress {
        void SetRange(std::int64_t, std::int64_t) override {}
        bool Advance(std::int64_t, std::string_view) override { return true; }
      };
      return std::make_unique<Quiet>();
    }
  };

  class Host : public SessionHost {
   public:
    explicit Host(CDixDoc& main) : main_(main) {}
    CDixDoc* main_dictionary() override { return &main_; }
    std::unique_ptr<CWriter> MakeWriter(CUserSet&, bool) override {
      auto made = std::make_unique<CWriter>();
      writer = made.get();
      return made;
    }
    RealtimeOutputs* outputs() override { return live_outputs; }
    CWriter* writer = nullptr;
    RealtimeOutputs* live_outputs = nullptr;

   private:
    CDixDoc& main_;
  };

  Host& host() { return host_; }
  const CUserSet& user() const { return user_; }
  const fs::path& folder() const { return folder_; }

 private:
  World() {
    const auto define = [this](const std::string& keys, std::string text) {
      DixEntry entry;
      entry.key = keys;
      entry.text = std::move(text);
      entries_.push_back(std::move(entry));
    };
    for (int i = 0; i < kEntries; ++i) {
      std::string keys;
      const int strokes = 1 + static_cast<int>(random_() % 6) / 2;
      for (int k = 0; k < strokes; ++k) AppendKeys(keys, RandomStroke());
      outlines_.push_back(keys);
      define(keys, RandomWord() + (i % 10 == 0 ? " " + RandomWord() : ""));
    }
    define(KeyBytes(question_), "{Q}");
    define(KeyBytes(answer_), "{A}");
    define(KeyBytes(comma_), "{,}");
    define(KeyBytes(delete_), "{DELETE}");
    dictionary_->store().Load(std::move(entries_));
  }

  std::string RandomWord() {
    static constexpr const char* kSyllables[] = {"ta",  "re",  "con", "di", "mo",  "lent",
                                                 "sti", "ver", "na",  "po", "ker", "is",
                                                 "al",  "dun", "ge",  "th"};
    std::string word;
    for (int i = 1 + static_cast<int>(random_() % 3); i >= 0; --i)
      word += kSyllables[random_() % 16];
    return word;
  }

  std::mt19937 random_{20260301};
  const fs::path folder_ = fs::temp_directory_path() / "quorvex-bench";
  Silence silence_;
  Prompts::Replacement use_silence_{silence_};
  CUserSet user_{{folder_ / "program", folder_ / "docs", folder_ / "desktop", {}}};
  UserSetReplacement use_user_{user_};
  const StenoKeys question_ = KeysAt(EncodeStenoText(kStandardLayout, "STKPWHR"), 0);
  const StenoKeys answer_ = KeysAt(EncodeStenoText(kStandardLayout, "-FRPBLGTS"), 0);
  const StenoKeys comma_ = KeysAt(EncodeStenoText(kStandardLayout, "-RBGS"), 0);
  const StenoKeys delete_ = KeysAt(EncodeStenoText(kStandardLayout, "*"), 0);
  std::vector<std::string> outlines_;
  std::vector<DixEntry> entries_;
  std::shared_ptr<CDixDoc> dictionary_ =
      (fs::create_directories(folder_),
       DocumentRegistry::Get().dictionaries.Open(folder_ / "main.dix"));
  Host host_{*dictionary_};
};

void Translate(CEngDoc& document, const fs::path& notes) {
  BeginTranslation(document, {.mode = TranslationMode::kQuickTran, .notes = notes},
                   World::Get().host());
}

/// A whole notes file in one go, behind a transcript of so many pages.
void BM_QuickTran(benchmark::State& state) {
  constexpr int kStrokes = 20'000;
  World& world = World::Get();
  const auto document = world.NewTranscript();
  if (state.range(0) > 0) {
    const int before = static_cast<int>(state.range(0)) * kStrokesPerPage;
    Translate(*document, world.WriteNotes(world.Testimony(before)));
  }
  const fs::path notes = world.WriteNotes(world.Testimony(kStrokes));
  for (auto _ : state) Translate(*document, notes);
  state.SetItemsProcessed(state.iterations() * kStrokes);
}
BENCHMARK(BM_QuickTran)->Arg(0)->Arg(1500)->Iterations(3)->Unit(benchmark::kMillisecond);

/// One stroke from the writer's queue to the transcript, as the pump does it.
void BM_LiveStroke(benchmark::State& state) {
  World& world = World::Get();
  const auto document = world.NewTranscript();
  if (state.range(0) > 0) {
    const int before = static_cast<int>(state.range(0)) * kStrokesPerPage;
    Translate(*document, world.WriteNotes(world.Testimony(before)));
  }
  const fs::path notes = world.WriteNotes({});
  BeginTranslation(*document, {.mode = TranslationMode::kRealtime, .notes = notes}, world.host());
  const std::vector<StenoKeys> strokes = world.Testimony(5000);
  std::vector<double> times;
  std::size_t next = 0;
  for (auto _ : state) {
    world.host().writer->AddStroke(strokes[next++ % strokes.size()]);
    const auto begin = Steady::now();
    PumpTranslation(*document);
    times.push_back(std::chrono::duration<double, std::micro>(Steady::now() - begin).count());
  }
  std::ranges::sort(times);
  state.counters["median_us"] = times[times.size() / 2];
  state.counters["p99_us"] = times[times.size() * 99 / 100];
  DetachRealtime(*document);
}
BENCHMARK(BM_LiveStroke)->Arg(0)->Arg(1500)->Iterations(5000)->Unit(benchmark::kMicrosecond);

/// The same with an output whose receiver has been away since so many strokes.
void BM_LiveStrokeForAbsent(benchmark::State& state) {
  class AbsentLink : public OutputLink {
   public:
    std::string receiver() const override { return "nobody"; }
    void Pump(Time) override {}
    State state() const override { return State::kConnecting; }
    bool TakesBytes() const override { return false; }
    bool Send(std::string_view) override { return false; }
  };
  World& world = World::Get();
  RealtimeOutputs outputs(world.user());
  outputs.host().open_modem = [](const OutputSettings&) { return std::make_unique<AbsentLink>(); };
  outputs.KeepHeldWordsIn(world.folder() / "held-words");
  outputs.CreateOutput({.output_type = kOutLaw, .connection_type = kFirstModem});
  world.host().live_outputs = &outputs;
  const auto document = world.NewTranscript();
  const fs::path notes = world.WriteNotes({});
  BeginTranslation(*document, {.mode = TranslationMode::kRealtime, .notes = notes}, world.host());
  const auto write = [&](const StenoKeys& keys) {
    world.host().writer->AddStroke(keys);
    PumpTranslation(*document);
    outputs.Pump();
  };
  const std::vector<StenoKeys> strokes =
      world.Testimony(static_cast<int>(state.range(0)) + static_cast<int>(state.max_iterations));
  auto next = strokes.begin();
  while (next - strokes.begin() < state.range(0)) write(*next++);
  std::vector<double> times;
  for (auto _ : state) {
    const auto begin = Steady::now();
    write(*next++);
    times.push_back(std::chrono::duration<double, std::micro>(Steady::now() - begin).count());
  }
  std::ranges::sort(times);
  state.counters["median_us"] = times[times.size() / 2];
  state.counters["p99_us"] = times[times.size() * 99 / 100];
  state.counters["most_us"] = times.back();
  DetachRealtime(*document);
  world.host().live_outputs = nullptr;
}
BENCHMARK(BM_LiveStrokeForAbsent)
    ->Arg(0)
    ->Arg(12'000)
    ->Arg(60'000)
    ->Iterations(1000)
    ->Unit(benchmark::kMicrosecond);

/// The scan for briefs behind every unit, with phrases of up to so many words. 200 µs at most.
void BM_AutoBriefScan(benchmark::State& state) {
  World& world = World::Get();
  TranslationSettings& settings = GetUserSet().settings.translation;
  settings.auto_brief = true;
  settings.brief_max_words = static_cast<int>(state.range(0));
  const auto document = world.NewTranscript();
  const fs::path notes = world.WriteNotes({});
  BeginTranslation(*document, {.mode = TranslationMode::kRealtime, .notes = notes}, world.host());
  GetTranslationSession(*document)->stage().SetAids(nullptr);
  const std::vector<StenoKeys> strokes = world.Testimony(5000);
  std::size_t next = 0;
  for (auto _ : state) {
    world.host().writer->AddStroke(strokes[next++ % strokes.size()]);
    PumpTranslation(*document);
    const auto begin = Steady::now();
    GetAutoBriefs(*document)->CheckAutoBrief();
    state.SetIterationTime(std::chrono::duration<double>(Steady::now() - begin).count());
  }
  DetachRealtime(*document);
  settings.auto_brief = false;
}
BENCHMARK(BM_AutoBriefScan)
    ->Arg(2)
    ->Arg(1'000'000)
    ->Iterations(5000)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

/// So many outlines with so many places in all, through 100,000 strokes or 285 pages: 0.3 s for one
/// without a place, 1 s with 1,000 places, 2 s for a dictionary of 1,000 globals.
void BM_Global(benchmark::State& state) {
  constexpr int kStrokes = 100'000;
  constexpr int kUnusedKey = 40;
  World& world = World::Get();
  std::vector<StenoKeys> untranslates;
  auto outlines = std::make_shared<StenoGlobals>();
  for (int i = 0; i < state.range(0); ++i) {
    untranslates.push_back(world.RandomStroke());
    untranslates.back().Set(kUnusedKey);
    outlines->Add({.key = KeyBytes(untranslates.back()), .text = "corrected"});
  }
  std::vector<StenoKeys> strokes = world.Testimony(kStrokes);
  for (int i = 0; i < state.range(1); ++i) {
    strokes[i * (kStrokes / state.range(1))] = untranslates[i % untranslates.size()];
  }
  const auto document = world.NewTranscript();
  Translate(*document, world.WriteNotes(strokes));
  for (auto _ : state) RunGlobalTask(*document, {.outlines = outlines});
}
BENCHMARK(BM_Global)
    ->Args({1, 0})
    ->Args({1, 1000})
    ->Args({1000, 1000})
    ->Iterations(2)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
