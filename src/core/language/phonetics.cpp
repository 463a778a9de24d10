#include "core/language/phonetics.h"

#include <algorithm>
#include <bit>
#include <vector>

#include "core/language/derived_table.h"
#include "core/language/words.h"
#include "core/steno/steno.h"
#include "core/steno/steno_codec.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

/// More spellings than anybody will look at. The limit keeps a stroke of many chords from taking
/// long.
constexpr std::size_t kMostReadings = 1000;

/// Stands in a variation for an "e" that goes to the end of what the stroke spells: "aE" in "cake".
constexpr char kSilentE = 'E';

struct Chord {
  KeyBits keys;
  std::vector<std::string> spellings;  ///< the basic one first
};

struct Reading {
  int rank;
  std::string letters;
};

class PhoneticTable {
 public:
  explicit PhoneticTable(const LanguageRules& rules) : layout_(rules.writer_layout) {
    for (const std::string& line : rules.phonetics) AddLine(line);
    // Chords with more keys are tried first.
    std::stable_sort(chords_.begin(), chords_.end(), [](const Chord& a, const Chord& b) {
      return std::popcount(a.keys) > std::popcount(b.keys);
    });
  }

  LayoutId layout() const { return layout_; }

  /// Cuts the stroke into known chords, beginning with its first key. False when it can't be done
  /// without a rest.
  bool Cut(KeyBits keys, std::vector<const Chord*>& pieces) const {
    if (keys == 0) return true;
    for (const Chord& chord : chords_) {
      if (!IsFront(chord.keys, keys)) continue;
      pieces.push_back(&chord);
      if (Cut(keys & ~chord.keys, pieces)) return true;
      pieces.pop_back();
    }
    return false;
  }

 private:
  void AddLine(std::string_view line) {
    const auto equals = line.find('=');
    if (equals == std::string_view::npos) return;
    const std::string run = EncodeStenoText(layout_, line.substr(0, equals));
    if (StrokeCount(run) != 1 || KeysAt(run, 0).IsEmpty()) return;
    std::string basic(line.substr(equals + 1));
    std::string variations;
    if (const auto bar = basic.find('|'); bar != std::string::npos) {
      variations = basic.substr(bar + 1);
      basic.resize(bar);
    }
    std::erase(basic, '*');
    Chord chord{ToBits(KeysAt(run, 0)), SplitString(basic, ',')};
    if (!variations.empty()) {
      for (std::string& variation : SplitString(variations, ',')) {
        chord.spellings.push_back(std::move(variation));
      }
    }
    chords_.push_back(std::move(chord));
  }

  /// Whether the chord consists of the first keys of the stroke, without a gap.
  static bool IsFront(KeyBits chord, KeyBits keys) {
    if ((chord & ~keys) != 0) return false;
    const KeyBits last = chord & -chord;
    return (keys & ~(last - 1)) == chord;
  }

  LayoutId layout_;
  std::vector<Chord> chords_;
};

/// All ways to spell a row of chords, each with the sum of its ranks.
std::vector<Reading> Combine(const std::vector<const Chord*>& pieces, bool basic_only) {
  std::vector<Reading> readings{{0, ""}};
  for (const Chord* chord : pieces) {
    const std::size_t count = basic_only ? 1 : chord->spellings.size();
    std::vector<Reading> longer;
    for (const Reading& reading : readings) {
      for (std::size_t i = 0; i < count; ++i) {
        longer.push_back(
            {reading.rank + static_cast<int>(i), reading.letters + chord->spellings[i]});
      }
    }
    std::stable_sort(longer.begin(), longer.end(),
                     [](const Reading& a, const Reading& b) { return a.rank < b.rank; });
    if (longer.size() > kMostReadings) longer.resize(kMostReadings);
    readings = std::move(longer);
  }
  for (Reading& reading : readings) {
    if (std::erase(reading.letters, kSilentE) > 0) reading.letters += 'e';
  }
  return readings;
}

std::vector<Reading> Read(KeyBits keys, bool basic_only) {
  std::vector<const Chord*> pieces;
  if (keys == 0 || !DerivedTable<PhoneticTable>().Cut(keys, pieces)) return {};
  std::vector<Reading> readings = Combine(pieces, basic_only);
  std::erase_if(readings, [](const Reading& reading) { return reading.letters.empty(); });
  return readings;
}

}  // namespace

void ExpandStenoSpellings(std::string_view steno, StrokeReadings& readings, ReadingMode mode) {
  const std::string run = EncodeStenoText(DerivedTable<PhoneticTable>().layout(), steno);
  if (run.empty()) return;
  for (Reading& reading : Read(ToBits(KeysAt(run, 0)), mode == ReadingMode::kBasic)) {
    readings.emplace(reading.rank, std::move(reading.letters));
  }
}

std::string StenoOfTypedLetter(char letter) {
  const char lower = ToLowerChar(letter);
  std::string steno;
  for (const std::string& line : GetLanguageRules().phonetics) {
    for (const char end : {',', '|'}) {
      const auto equals = line.find(std::string{'=', lower, end});
      if (equals != std::string::npos) steno = line.substr(0, equals);
    }
  }
  return steno;
}

std::string StrokeToStenoText(const StenoStroke& stroke, StenoForm form) {
  const KeyBits keys = ToBits(stroke.keys);
  if (form == StenoForm::kTape && stroke.layout != kTextLayout) {
    return FindKeyedLayout(stroke.layout).TapeText(keys);
  }
  const bool phonetic = form == StenoForm::kPhonetic || form == StenoForm::kPhoneticChecked;
  if (phonetic && stroke.layout == DerivedTable<PhoneticTable>().layout()) {
    const std::vector<Reading> readings = Read(keys, form == StenoForm::kPhonetic);
    const auto known = std::find_if(readings.begin(), readings.end(), [](const Reading& reading) {
      return SpellCheckWord(reading.letters);
    });
    if (form == StenoForm::kPhoneticChecked && known != readings.end()) return known->letters;
    if (!readings.empty()) return readings.front().letters;
  }
  return StrokeText(stroke.layout, stroke.keys);
}

}  // namespace quorvex
