// Finds words of the speller that sound like the strokes.

#include "core/language/phonetics.h"

#include <algorithm>
#include <array>
#include <limits>
#include <optional>
#include <set>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "spelling/speller.h"
#include "suggest/analysis/untran_analyzer.h"

namespace quorvex {
namespace {

constexpr int kLetterCost = 100;
constexpr std::string_view kMoreWords = "...";

int Length(std::string_view text) { return static_cast<int>(text.size()); }

/// What a stroke may sound like.
struct Sounds {
  StrokeReadings readings;
  std::set<std::string> codes;  ///< the phonetic codes; at least one, and an empty one comes first

  bool CanBeSilent() const { return codes.begin()->empty(); }
};

Sounds FindSounds(const std::string& steno, bool begins_word, const Speller& speller) {
  const auto code_of = [&](const std::string& letters) {
    if (begins_word) return speller.GetPhonetic(letters);
    // Inside a word, letters have other codes than at its start. So "de" is put in front, which
    // gives one letter of code, and that is taken off again.
    return speller.GetPhonetic("de" + letters).erase(0, 1);
  };
  Sounds sounds;
  ExpandStenoSpellings(steno, sounds.readings, ReadingMode::kAll);
  // A stroke of many keys has a thousand spellings, and coding them all would take too long.
  constexpr int kMostCoded = 100;
  int coded = 0;
  for (const auto& [rank, letters] : sounds.readings) {
    if (++coded > kMostCoded) break;
    sounds.codes.insert(code_of(letters));
    const std::string before_vowel = code_of(letters + 'a');
    sounds.codes.insert(before_vowel);
    if (before_vowel.starts_with('Y')) sounds.codes.insert(before_vowel.substr(1));
  }
  if (sounds.codes.empty()) sounds.codes.emplace();
  return sounds;
}

/// The range of how many strokes a word may take.
struct Lengths {
  int least;
  int most;
};

/// Limits the strokes to those that may spell a word by its sound. Briefs and phrases have few keys
/// or no vowel, so nothing is looked up for them.
Lengths KeepToSyllables(std::string_view keys, Lengths lengths) {
  constexpr int kKeysOfSyllable = 3;
  constexpr int kVowels = 0x6C;  // vowel keys in the second byte of a stroke
  for (int i = 0; i + 1 < lengths.most; ++i) {
    if ((KeysAt(keys, i).bytes[1] & kVowels) == 0) lengths.most = i;
  }
  const auto is_thin = [&](int strokes) {
    return BitString::CountSetBits(keys.substr(0, strokes * kKeyBytes)) < kKeysOfSyllable * strokes;
  };
  while (lengths.least <= lengths.most && is_thin(lengths.least)) ++lengths.least;
  while (lengths.most >= lengths.least && is_thin(lengths.most)) --lengths.most;
  return lengths;
}

// Asking the speller ------------------------------------------------------------------------------

using CodePlaces = std::vector<std::set<std::string>::const_iterator>;

/// Joins the codes of successive strokes. A sound that ends one stroke and begins the next is
/// written once. Empty when no word can have such a code.
std::string JoinCodes(const CodePlaces& codes) {
  constexpr std::size_t kLongestCode = 17;
  std::string joined;
  for (std::size_t i = 0; i < codes.size(); ++i) {
    const std::string& code = *codes[i];
    if (i >= 2 && codes[i - 1]->empty() && codes[i - 2]->empty()) return {};
    const bool shares =
        i > 0 && codes[i - 1]->size() > 1 && code.size() > 1 && joined.back() == code.front();
    joined += std::string_view(code).substr(shares ? 1 : 0);
  }
  return joined.size() >= codes.size() && joined.size() <= kLongestCode ? joined : "";
}

/// The joined codes of every combination of sounds; nothing when there are too many.
std::optional<std::vector<std::string>> CombineCodes(std::span<const Sounds> strokes) {
  constexpr std::size_t kLongestQuery = 199;
  CodePlaces places;
  for (const Sounds& sounds : strokes) places.push_back(sounds.codes.begin());
  std::vector<std::string> codes;
  for (std::size_t length = 0;;) {
    std::string code = JoinCodes(places);
    length += code.size() + 1;
    if (length > kLongestQuery) return {};
    if (!code.empty()) codes.push_back(std::move(code));
    std::size_t turning = places.size();
    for (; turning > 0 && ++places[turning - 1] == strokes[turning - 1].codes.end(); --turning) {
      places[turning - 1] = strokes[turning - 1].codes.begin();
    }
    if (turning == 0) return codes;
  }
}

/// Words whose code is one of the combinations; nothing when the codes are too vague, that is, fit
/// too many words.
std::optional<std::vector<std::string>> FindByCodes(std::span<const Sounds> strokes,
                                                    Speller& speller) {
  constexpr std::size_t kMostWords = 100;
  const auto codes = CombineCodes(strokes);
  if (!codes) return {};
  std::vector<std::string> words;
  if (!codes->empty()) words = speller.Suggest('=' + JoinStrings(*codes, ','));
  if (words.size() > kMostWords) return {};
  return words;
}

/// Looks for words by the first reading of each stroke: with `guesses`, words that this spelling
/// may have been meant for, otherwise words that sound the same.
std::vector<std::string> FindByLetters(const DixEntry& entry, int strokes, bool guesses,
                                       Speller& speller) {
  std::string letters;
  for (int i = 0; i < strokes; ++i) {
    letters += StrokeToStenoText({.layout = entry.GetLayout(), .keys = KeysAt(entry.key, i)},
                                 StenoForm::kPhonetic);
  }
  const std::string code = speller.GetPhonetic(letters);
  if (code.empty()) return {};
  return speller.Suggest(guesses ? letters : '=' + code);
}

// Lining a word up with the strokes ---------------------------------------------------------------

struct Match {
  int letters = 0;  ///< letters that agree
  int cost = 0;
  int start = 0;  ///< place in the word at which the match begins
  int end = 0;
};

/// Matches the reading with the word from `start` on. One letter at a time may be passed over, in
/// the reading, the word or both.
Match MatchFrom(std::string_view reading, std::string_view word, int start) {
  const auto agree = [&](int i, int j) {
    return i < Length(reading) && j < Length(word) &&
           (reading[i] == word[j] || ToUpperChar(reading[i]) == ToUpperChar(word[j]));
  };
  Match match{.start = start, .end = start};
  int i = 0;
  for (int& j = match.end; j < Length(word) && i < Length(reading); ++i, ++j, ++match.letters) {
    if (agree(i, j)) continue;
    const bool skips_word = agree(i, j + 1);
    const bool skips_reading = !skips_word && agree(i + 1, j);
    if (!skips_word && !skips_reading && !agree(i + 1, j + 1)) break;
    i += !skips_word;
    j += !skips_reading;
    match.cost += !skips_word + !skips_reading;
  }
  match.cost += Length(reading) - i;
  return match;
}

struct Syllable {
  int cost = std::numeric_limits<int>::max();
  int letters = 0;  ///< how many letters of the word this stroke accounts for
  int rank = 0;
};

Syllable FitReading(std::string_view reading, std::string_view rest, bool inside) {
  constexpr int kFewerLetters = 2;
  constexpr int kMoreLetters = 6;
  Syllable fit;
  const int least = std::min(Length(rest), Length(reading)) - kFewerLetters;
  for (int end = std::min(Length(rest), Length(reading) + kMoreLetters); end >= least; --end) {
    const int cost = UntranAnalyzer::PhoneticCodeDistance(reading, rest, end, inside);
    if (cost < fit.cost) fit = {.cost = cost, .letters = end};
  }
  if (fit.cost == Length(reading)) fit.letters = 0;
  return fit;
}

/// The reading of a stroke that best fits the start of `rest`. Each letter that a reading has and
/// the word lacks costs at least one, which rules most readings out without a trial.
Syllable FitStroke(const StrokeReadings& readings, std::string_view rest, bool inside,
                   int most_cost) {
  std::array<bool, 256> is_in_word{};
  for (const char c : rest) {
    for (const char each : {ToLowerChar(c), ToUpperChar(c)}) {
      is_in_word[static_cast<unsigned char>(each)] = true;
    }
  }
  Syllable best{.cost = most_cost + 1};
  for (const auto& [rank, reading] : readings) {
    int lacking = 0;
    for (const unsigned char c : reading) lacking += !is_in_word[c];
    if (lacking > std::min(best.cost, most_cost)) continue;
    Syllable fit = FitReading(reading, rest, inside);
    fit.rank = rank;
    if (fit.cost < best.cost || (fit.cost == best.cost && fit.letters > best.letters)) best = fit;
  }
  return best;
}

/// The cost of matching a word with all strokes. Once it exceeds the limit, the rest isn't worked
/// out.
int AlignWord(std::string_view word, std::span<const Sounds> strokes, int limit) {
  int cost = 0;
  for (std::size_t i = 0; i < strokes.size() && cost <= limit; ++i) {
    const Syllable syllable =
        FitStroke(strokes[i].readings, word, i > 0, (limit - cost) / kLetterCost);
    cost += syllable.cost * kLetterCost + syllable.rank;
    // The last letter stays for the next stroke, since two strokes may share a letter.
    word.remove_prefix(std::max(syllable.letters - (i + 1 < strokes.size()), 0));
  }
  return cost + Length(word) * kLetterCost;
}

}  // namespace

int UntranAnalyzer::PhoneticCodeDistance(std::string_view reading, std::string_view word, int end,
                                         bool inside) {
  constexpr int kTooLong = 20;
  constexpr int kLastStart = 3;
  const int letters = std::clamp(end, 0, Length(word));
  if (reading.empty() || letters >= kTooLong) return letters;
  if (letters == 0 || Length(reading) >= kTooLong) return Length(reading);

  std::optional<Match> best;
  for (int start = 0; start <= kLastStart; ++start) {
    const Match match = MatchFrom(reading, word.substr(0, letters), start);
    const int to_beat = best ? best->letters : 0;
    if (match.letters > to_beat || (inside && start < kLastStart && match.letters == to_beat)) {
      best = match;
    }
  }
  if (!best || best->cost >= Length(reading)) return std::max(Length(reading), letters);
  int skipped = best->start;
  // Inside a word, two letters may be skipped without cost: one that the stroke before has taken
  // too, and a vowel between the two strokes.
  if (inside && skipped > 0) --skipped;
  if (inside && skipped > 0 && word.size() > 2 && IsVowelLetter(word[1])) --skipped;
  return best->cost + skipped + letters - best->end;
}

void UntranAnalyzer::CheckPhonetics() {
  constexpr int kStrictLimit = 1500;
  constexpr int kLimit = 2000;
  if (StrokeText(entry_.GetLayout(), KeysAt(entry_.key, 0)).starts_with('-')) return;
  Lengths lengths{min_strokes_, std::min(strokes(), kWindow)};
  if (strict_mode_) lengths = KeepToSyllables(entry_.key, lengths);
  if (lengths.most < lengths.least) return;

  // Strokes are read only when they are needed: most searches end after the first ones.
  std::vector<Sounds> sounds;
  const auto can_read = [&](int count) {
    for (int i = static_cast<int>(sounds.size()); i < count && i < lengths.most; ++i) {
      const std::string steno = StrokeText(entry_.GetLayout(), KeysAt(entry_.key, i));
      sounds.push_back(FindSounds(steno, i == 0, speller_));
      if (sounds.back().readings.empty()) lengths.most = i;
    }
    return count <= lengths.most;
  };
  if (can_read(2) && *sounds[0].codes.begin() == "*" && sounds[1].CanBeSilent()) return;

  const int limit = strict_mode_ ? kStrictLimit : kLimit;
  bool words_go_on = true;
  bool may_guess = guesses_spelling;
  for (int count = lengths.least; can_read(count); ++count) {
    if (!first_stroke_mode_ && !words_go_on && !sounds[count - 1].CanBeSilent()) return;
    const std::span<const Sounds> window(sounds.data(), count);
    std::optional<std::vector<std::string>> words = FindByCodes(window, speller_);
    const bool is_vague = !words;
    if (is_vague) words = FindByLetters(entry_, count, std::exchange(may_guess, false), speller_);
    const bool has_mark = std::erase(*words, kMoreWords) > 0;
    words_go_on = has_mark || is_vague;
    if (has_mark && pending_allowed_ && count == strokes() && count < kWindow) {
      longer_entry_possible_ = true;
      return;
    }
    for (const std::string& word : *words) {
      if (word == ToUpperCase(word)) continue;
      const int letters = Length(word) + 1;
      const int cost = AlignWord(word, window, limit * letters / kLetterCost);
      if (const int score = cost * kLetterCost / letters; score < limit) {
        AddPhonetic(word, score, count);
      }
    }
  }
}

void UntranAnalyzer::AddPhonetic(const std::string& word, int cost, int strokes) {
  constexpr int kLeastScore = 10;  // above 0, so that more strokes also improve a perfect match
  DixEntry candidate = entry_;
  candidate.key.resize(strokes * kKeyBytes);
  candidate.text = word;
  phonetics_.emplace(strict_mode_ ? ScaleForStrokeCount(cost + kLeastScore, strokes) : cost,
                     std::move(candidate));
}

}  // namespace quorvex
