// Suggestions and Ardelis, with the dictionary of a working professional.

#include <algorithm>
#include <ctime>
#include <random>
#include <unordered_set>

#include <benchmark/benchmark.h>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/document_registry.h"
#include "document/model/word_moves.h"
#include "editor/edit_session.h"
#include "editor/suggest/cursor_suggestions.h"
#include "settings/user_set.h"
#include "spelling/speller.h"
#include "suggest/analysis/certainty.h"
#include "suggest/more_entries.h"
#include "translation/ardelis/ardelis.h"
#include "translation/globals/translations.h"
#include "translation/session/session_host.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using Steady = std::chrono::steady_clock;

constexpr int kEntries = 150'000;

/// How long each of many steps took, in milliseconds. On a busy machine, the longest times by the
/// clock are due to other programs; those by the processor belong to the step itself.
struct Times {
  std::vector<double> clock;
  std::vector<double> processor;

  template <class Step>
  void Measure(Step step) {
    const auto begin = Steady::now();
    const std::clock_t used = std::clock();
    step();
    processor.push_back(1000.0 * static_cast<double>(std::clock() - used) / CLOCKS_PER_SEC);
    clock.push_back(std::chrono::duration<double, std::milli>(Steady::now() - begin).count());
  }
};

/// A dictionary and a reporter. Outlines are made of English syllables. The more often a word is
/// said, the shorter its outline is, and the more it has been used in the ten years of the
/// dictionary.
class World : public SessionHost {
 public:
  static World& Get() {
    static World world;
    return world;
  }
  ~World() override {
    std::error_code ignored;
    fs::remove_all(folder_, ignored);
  }

  CDixDoc* main_dictionary() override { return dictionary_.get(); }
  std::unique_ptr<CWriter> MakeWriter(CUserSet&, bool) override {
    auto made = std::make_unique<CWriter>();
    writer_ = made.get();
    return made;
  }

  const DixEntry& SayWord() { return entries_[word_of_rank_(random_)]; }

  /// Changes one key of an outline: drops one, or adds one beside a pressed key.
  std::string Misstroke(std::string keys) {
    constexpr int kFirstKey = 2;
    constexpr int kKeys = 22;
    const std::size_t stroke = random_() % StrokeCount(keys);
    const StenoKeys pressed = KeysAt(keys, stroke);
    for (;;) {
      const int key = kFirstKey + static_cast<int>(random_() % kKeys);
      if (std::ranges::none_of(std::array{-2, -1, 0, 1, 2},
                               [&](int step) { return pressed.Test(key + step); })) {
        continue;
      }
      BitString::Toggle(keys, static_cast<int>(stroke) * StenoKeys::kBits + key);
      return keys;
    }
  }

  bool LeavesUntranslate(const std::string& keys) {
    for (DixEntry rest{.key = keys}; !rest.key.empty();) {
      const int strokes =
          static_cast<int>(dictionary_->store().FindByKeyPrefix(rest, false).key_bytes);
      if (strokes == 0) return true;
      rest.key.erase(0, strokes);
    }
    return false;
  }

  /// Translates strokes live, one at a time, and measures each.
  std::shared_ptr<CEngDoc> Write(const std::string& keys, bool ardelis, Times& times) {
    const fs::path job = folder_ / ("job" + IntToString(++jobs_));
    auto document = std::make_shared<CEngDoc>(user);
    document->SetPath(fs::path(job).replace_extension(".qvx"));
    user.settings.translation.use_ardelis = ardelis;
    BeginTranslation(
        *document,
        {.mode = TranslationMode::kRealtime, .notes = fs::path(job).replace_extension(".not")},
        *this);
    for (std::size_t i = 0; i < StrokeCount(keys); ++i) {
      writer_->AddStroke(KeysAt(keys, i));
      times.Measure([&] { PumpTranslation(*document); });
    }
    GetTranslationSession(*document)->FlushPending();
    return document;
  }

  const std::string question = EncodeStenoText(kStandardLayout, "STKPWHR");

 private:
  const fs::path folder_ = fs::temp_directory_path() / "quorvex-suggest-bench";

 public:
  CUserSet user{{folder_ / "program", folder_ / "docs", folder_ / "desktop", {}}};

 private:
  World() {
    constexpr std::int64_t kYear = 31'536'000;
    constexpr int kYears = 10;
    constexpr double kUsesOfFirst = 300'000;  // a year
    user.settings.translation.fix_misstrokes = user.settings.translation.steno_phonetic = false;
    ConfigureSpeller({});
    GetSpeller().Suggest("=TST");
    std::unordered_set<std::string> taken{question};
    std::vector<double> shares;
    while (entries_.size() < kEntries) {
      const int rank = static_cast<int>(entries_.size()) + 1;
      DixEntry entry{.text = NameOf(rank)};
      for (int i = CountStrokes(rank); i > 0; --i) entry.key += Syllable();
      if (!taken.insert(entry.key).second) continue;
      // Most of a large dictionary is hardly ever written.
      shares.push_back(1.0 / rank / (1 + rank / 5000.0));
      const int years = rank < 5000 ? kYears : 1 + static_cast<int>(random_() % kYears);
      entry.created = GetUnixTime() - years * kYear;
      entry.use_count = static_cast<int>(kUsesOfFirst * years * shares.back());
      entries_.push_back(std::move(entry));
    }
    word_of_rank_ = {shares.begin(), shares.end()};
    dictionary_->store().Load(entries_);
    dictionary_->StoreEntry({question, "{Q}"});
    dictionary_->GetIndex().GetCount();
  }

  int CountStrokes(int rank) {
    const int lot = static_cast<int>(random_() % 100);
    if (rank < 1000) return lot < 90 ? 1 : 2;
    if (rank < 10'000) return lot < 45 ? 1 : lot < 85 ? 2 : 3;
    return lot < 15 ? 1 : lot < 55 ? 2 : lot < 85 ? 3 : 4;
  }

  std::string Syllable() {
    static const auto kOnsets = SplitString(
        " S T K P W H R TK PW HR TP PH TPH TKPW SKWR KWR SR SH TH KH ST SP SK TR PR KR TKR PWR TPR "
        "TKPWR PHR KHR PWHR TPHR STR KW SW WH SHR",
        ' ');
    static const auto kVowels =
        SplitString("A O E U EU A O E U EU AEU AOE AOEU OE AOU AU OU OEU AO AE", ' ');
    static const auto kCodas = SplitString(
        " F R P B L G T S D Z PB PL BG FP RB PBG PBLG PBT PBD RT RD RS LT LD BGS BGT GS PBS PLT FT "
        "RPB RPL RBG TS PT BL RL",
        ' ');
    const auto any = [this](const auto& list) { return list[random_() % list.size()]; };
    std::string steno = any(kOnsets);
    steno += any(kVowels);
    steno += any(kCodas);
    std::string keys = EncodeStenoText(kStandardLayout, steno);
    constexpr int kAsterisk = 11;
    if (random_() % 8 == 0) BitString::Toggle(keys, kAsterisk);
    return keys;
  }

  static std::string NameOf(int rank) {
    std::string name = "q";
    for (; rank > 0; rank /= 26) name += static_cast<char>('a' + rank % 26);
    return name;
  }

  UserSetReplacement use_user_{user};
  std::mt19937 random_{20260301};
  std::vector<DixEntry> entries_;
  std::discrete_distribution<std::size_t> word_of_rank_;
  std::shared_ptr<CDixDoc> dictionary_ =
      (fs::remove_all(folder_), fs::create_directories(folder_),
       DocumentRegistry::Get().dictionaries.Open(folder_ / "main.dix"));
  CWriter* writer_ = nullptr;
  int jobs_ = 0;
};

/// The words of a transcript by the number of their first stroke.
std::map<int, std::string> ReadWords(CEngDoc& document) {
  std::map<int, std::string> words;
  int stroke = 0;
  for (auto each = FindTranslation(document.GetFirstParagraph(), -1); each;
       each = NextTranslation(*each)) {
    const std::u16string text = each->paragraph->GetPlainText(std::max(each->start, 0), each->end);
    std::string& word = words[stroke] = ToLowerCase(WStringToStdString(text));
    std::erase_if(word, [](char c) { return !IsLetter(c); });
    stroke += each->strokes.count;
  }
  return words;
}

void ShowTimes(benchmark::State& state, const Times& taken) {
  std::vector<double> times = taken.clock;
  std::ranges::sort(times);
  state.counters["median_ms"] = times[times.size() / 2];
  state.counters["p99_ms"] = times[times.size() * 99 / 100];
  state.counters["over_5_ms"] =
      static_cast<double>(times.end() - std::ranges::upper_bound(times, 5));
  state.counters["worst_ms"] = times.back();
  state.counters["worst_cpu_ms"] = std::ranges::max(taken.processor);
}

/// A day's testimony in which every fiftieth word has a wrong key. Of those that leave an
/// untranslate 70 in 100 are to be mended, and 1 right word in 1,000 may change. A stroke may take
/// 2 ms as a rule and 5 ms at worst.
void BM_ArdelisDay(benchmark::State& state) {
  struct Word {
    int stroke;
    std::string text;
    bool is_planted;
  };
  World& world = World::Get();
  std::string keys;
  std::vector<Word> said;
  for (int i = 0; i < state.range(0); ++i) {
    if (i % 15 == 0) keys += world.question;
    const DixEntry& word = world.SayWord();
    const std::string wrong = world.Misstroke(word.key);
    const bool is_planted = i % 50 == 7 && world.LeavesUntranslate(wrong);
    said.push_back({static_cast<int>(StrokeCount(keys)), word.text, is_planted});
    keys += is_planted ? wrong : word.key;
  }
  Times times;
  std::map<int, std::string> plain = ReadWords(*world.Write(keys, false, times));
  state.counters["worst_ms_without"] = std::ranges::max(times.clock);
  std::map<int, std::string> mended;
  times = {};
  for (auto _ : state) mended = ReadWords(*world.Write(keys, true, times));

  double planted = 0, hits = 0, right = 0, changed = 0;
  for (const Word& word : said) {
    const bool is_there = mended[word.stroke] == word.text;
    if (word.is_planted) {
      ++planted;
      hits += is_there;
    } else if (plain[word.stroke] == word.text) {
      ++right;
      changed += !is_there;
    }
  }
  state.counters["planted"] = planted;
  state.counters["mended_of_100"] = 100 * hits / planted;
  state.counters["right"] = right;
  state.counters["changed_of_1000"] = 1000 * changed / right;
  ShowTimes(state, times);
}
BENCHMARK(BM_ArdelisDay)->Arg(50'000)->Iterations(1)->Unit(benchmark::kMillisecond);

void Analyse(benchmark::State& state, const char* steno, int kinds) {
  World& world = World::Get();
  for (auto _ : state) {
    UntranAnalyzer analyzer = MakeUntranAnalyzer(world.user, world.main_dictionary());
    analyzer.SetEntry({.key = EncodeStenoText(kStandardLayout, steno)});
    analyzer.Analyze(kinds);
  }
}
// 10 ms
BENCHMARK_CAPTURE(Analyse, ElevenStackedKeys, "KAOEUFRPBLGT", UntranAnalyzer::kSplitStrokes)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Analyse, SevenSyllables, "TEL/KOPL/PHAOU/TPHEU/KAEU/SHUPB/AL",
                  UntranAnalyzer::kPhonetics)
    ->Unit(benchmark::kMillisecond);

/// Any stop of the cursor: 20 ms. No word of this text is known to the speller.
void BM_ListAtCursor(benchmark::State& state) {
  World& world = World::Get();
  std::string keys;
  for (int i = 0; i < 300; ++i) keys += world.SayWord().key;
  Times times;
  const auto document = world.Write(keys, false, times);
  EditSession edit(*document);
  edit.cursor.MoveToDocumentStart();
  SuggestionList list;
  times = {};
  for (auto _ : state) {
    MoveWord(edit.cursor, true);
    times.Measure([&] { SuggestAtCursor(list, edit, world.main_dictionary()); });
  }
  ShowTimes(state, times);
}
BENCHMARK(BM_ListAtCursor)->Iterations(200)->Unit(benchmark::kMillisecond);

/// A phrase of five strokes with its misstrokes: 50 ms.
void BM_AdditionalEntries(benchmark::State& state) {
  const DixEntry entry{EncodeStenoText(kStandardLayout, "STAEUT/KAEUS/PHRAOES/TPOR/KORT"),
                       "a phrase"};
  const CUserSet& user = World::Get().user;
  for (auto _ : state)
    benchmark::DoNotOptimize(BuildSuggestions(entry, {.misstrokes = true}, user));
}
BENCHMARK(BM_AdditionalEntries)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
