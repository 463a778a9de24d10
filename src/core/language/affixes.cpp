#include "core/language/affixes.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "core/language/affix_rules.h"
#include "core/language/derived_table.h"
#include "core/language/words.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

struct AffixTable {
  explicit AffixTable(const LanguageRules& rules) {
    for (const std::string& line : rules.prefix_suffix) {
      const auto equals = line.find('=');
      if (equals == std::string::npos || equals + 1 == line.size()) continue;
      const std::string affix = line.substr(0, equals);
      for (const std::string& text : SplitString(line.substr(equals + 1), ',')) {
        variations[affix].push_back(affix.starts_with('^') ? AffixVariation::ForSuffix(text)
                                                           : AffixVariation::ForPrefix(text));
      }
    }
    for (const std::string& line : rules.suffix_rules) user_rules.emplace_back(line);
    for (const std::string_view line : SuffixRuleLines(rules.language)) {
      built_in_rules.emplace_back(Utf8ToNarrow(line));
    }
  }

  std::unordered_map<std::string, std::vector<AffixVariation>> variations;
  std::vector<SuffixRule> user_rules;
  std::vector<SuffixRule> built_in_rules;
};

/// Ways to join a word and an affix, the best first.
class Joints {
 public:
  Joints(std::string_view word, std::string_view affix) : word_(word), affix_(affix) {}

  void Add(int cut, std::string added) { all_.push_back({cut, std::move(added)}); }
  void Add(const std::optional<Joint>& joint) {
    if (joint) all_.push_back(*joint);
  }
  template <typename Rules>
  void AddFrom(const Rules& rules) {
    for (const auto& rule : rules) Add(rule.Join(word_, affix_));
  }
  void AddVariations(const std::vector<AffixVariation>& variations, bool last_resorts) {
    for (const AffixVariation& variation : variations) {
      if (variation.IsLastResort() == last_resorts) Add(variation.Join(word_, affix_));
    }
  }
  std::size_t size() const { return all_.size(); }

  /// The first way that gives a word known to the speller; if none does, the one at index
  /// `expected`.
  const Joint& Choose(bool is_suffix, std::size_t expected) const {
    for (const Joint& joint : all_) {
      const std::string_view kept =
          is_suffix ? word_.substr(0, word_.size() - joint.cut) : word_.substr(joint.cut);
      const std::string joined =
          is_suffix ? std::string(kept) + joint.added : joint.added + std::string(kept);
      if (SpellCheckWord(joined) || SpellCheckWord(ToLowerCase(joined))) return joint;
    }
    return all_[std::min(expected, all_.size() - 1)];
  }

 private:
  std::string_view word_;
  std::string_view affix_;
  std::vector<Joint> all_;
};

// English spelling

/// The end of a word as the spelling rules see it: letters in lower case, counted from the last
/// one.
struct WordEnd {
  explicit WordEnd(std::string_view word) : text(ToLowerCase(word)) {}

  char At(std::size_t from_end) const {
    return from_end < text.size() ? text[text.size() - 1 - from_end] : '\0';
  }
  bool IsVowel(std::size_t from_end) const {
    const char c = At(from_end);
    return std::string_view("aeiou").find(c) != std::string_view::npos &&
           !(c == 'u' && At(from_end + 1) == 'q');
  }
  bool IsConsonant(std::size_t from_end) const {
    return from_end < text.size() && IsLetter(At(from_end)) && !IsVowel(from_end);
  }
  bool Is(std::string_view end) const { return text.ends_with(end); }
  bool IsOneOf(std::initializer_list<std::string_view> ends) const {
    return std::any_of(ends.begin(), ends.end(), [&](std::string_view end) { return Is(end); });
  }
  /// Whether the word ends like "stop" or "quit": one vowel between consonants, the last of which
  /// is doubled before "-ed" and "-ing".
  bool EndsInShortSyllable() const {
    return IsConsonant(0) && std::string_view("hwxy").find(At(0)) == std::string_view::npos &&
           IsVowel(1) && (IsConsonant(2) || text.size() == 2);
  }
  bool HasOneSyllable() const {
    int groups = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
      if (IsVowel(i) && !IsVowel(i + 1)) ++groups;
    }
    return groups == 1;
  }

  std::string text;
};

bool IsName(std::string_view word) {
  return IsUpperLetter(word.front()) && !SpellCheckWord(ToLowerCase(word));
}

void AddPlurals(Joints& joints, const WordEnd& end) {
  if (end.At(0) == 'y' && end.IsConsonant(1)) joints.Add(1, "ies");
  if (end.IsOneOf({"s", "x", "z", "ch", "sh"})) joints.Add(0, "es");
  joints.Add(0, "s");
  if (end.EndsInShortSyllable()) joints.Add(0, std::string(1, end.At(0)) + "es");
  joints.Add(0, "es");
}

void AddBehindE(Joints& joints, const WordEnd& end, const std::string& suffix) {
  const char first = ToLowerChar(suffix.front());
  const bool vowel = std::string_view("aeiouy").find(first) != std::string_view::npos;
  if (end.Is("ie") && suffix.starts_with("ing")) joints.Add(2, "y" + suffix);
  if (end.Is("le") && end.IsConsonant(2) && suffix == "ly") joints.Add(2, suffix);
  const bool soft = end.IsOneOf({"ce", "ge"}) && (first == 'a' || first == 'o');
  const bool sounded = end.IsOneOf({"ee", "oe", "ye"}) && first != 'e';
  if (vowel && !soft && !sounded) joints.Add(1, suffix);
  joints.Add(0, suffix);
  joints.Add(1, suffix);
}

void AddEnglish(Joints& joints, std::string_view word, const std::string& suffix) {
  if (suffix == "ish" && ValueOfWords(word) != 0) return joints.Add(0, suffix);  // "tenish"
  const WordEnd end(word);
  const char first = ToLowerChar(suffix.front());
  const bool vowel = std::string_view("aeiouy").find(first) != std::string_view::npos;
  if (end.At(0) == 'y' && IsName(word)) {
    // A name may keep its "y" ("the Kennedys"). Before most suffixes the speller may also prefer an
    // "i" ("Italian").
    joints.Add(0, suffix);
    if (suffix != "s") joints.Add(1, "i" + suffix);
    return;
  }
  if (suffix == "s") return AddPlurals(joints, end);
  if (end.At(0) == 'e') return AddBehindE(joints, end, suffix);
  if (end.At(0) == 'y') {
    if (end.IsConsonant(1) && first != 'i') joints.Add(1, "i" + suffix);
    joints.Add(0, suffix);
    joints.Add(1, "i" + suffix);
    return;
  }
  if (end.Is("ll") && suffix.starts_with("ly")) joints.Add(1, suffix);
  if (end.Is("ic") && suffix == "ly") joints.Add(0, "al" + suffix);
  const bool verb_ending = suffix == "ed" || suffix == "er" || suffix == "ing";
  if (end.Is("ic") && (verb_ending || suffix == "y")) joints.Add(0, "k" + suffix);
  const bool can_double = vowel && end.EndsInShortSyllable();
  const std::string doubled = std::string(1, word.back()) + suffix;
  if (can_double && end.HasOneSyllable() && suffix != "es") {
    joints.Add(0, doubled);
    if (verb_ending) return;  // "siting" and "huger" are words of "site" and "huge"
  }
  joints.Add(0, suffix);
  if (can_double) joints.Add(0, doubled);
}

Joint JoinSuffix(std::string_view word, const std::string& affix, const std::string& suffix) {
  if (!IsLetter(word.back()) || !IsLetter(suffix.front())) return {0, suffix};
  const AffixTable& table = DerivedTable<AffixTable>();
  const auto listed = table.variations.find(affix);
  const std::vector<AffixVariation> none;
  const auto& variations = listed == table.variations.end() ? none : listed->second;

  Joints joints(word, suffix);
  joints.AddVariations(variations, false);
  std::size_t expected = joints.size();
  joints.AddFrom(table.user_rules);
  const bool has_user_rule = joints.size() > expected;
  joints.AddFrom(table.built_in_rules);
  if (GetLanguageRules().language == kEnglish) {
    if (!has_user_rule) expected = joints.size();
    AddEnglish(joints, word, suffix);
  } else {
    joints.Add(0, suffix);
  }
  joints.AddVariations(variations, true);
  return joints.Choose(true, expected);
}

Joint JoinPrefix(std::string_view word, const std::string& affix, const std::string& prefix) {
  const AffixTable& table = DerivedTable<AffixTable>();
  const auto listed = table.variations.find(affix);
  if (listed == table.variations.end()) return {0, prefix};
  Joints joints(word, prefix);
  joints.AddVariations(listed->second, false);
  const std::size_t plain = joints.size();
  joints.Add(0, prefix);
  joints.AddVariations(listed->second, true);
  return joints.Choose(false, plain);
}

}  // namespace

int AttachSuffix(std::string_view word, std::string& affix) {
  const std::string listed = affix;
  const bool is_suffix = affix.starts_with('^');
  const bool is_prefix = affix.ends_with('^');
  std::erase(affix, '^');
  if (word.empty() || affix.empty() || is_suffix == is_prefix) return 0;
  const Joint joint = is_suffix ? JoinSuffix(word, listed, affix) : JoinPrefix(word, listed, affix);
  affix = joint.added;
  return joint.cut;
}

}  // namespace quorvex
