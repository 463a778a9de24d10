#include "core/language/affix_rules.h"

#include <algorithm>

#include "core/language/language_rules.h"
#include "core/text/chars.h"

namespace quorvex {
namespace {

int TakeCarets(std::string_view& text) {
  int count = 0;
  while (text.starts_with('^')) {
    text.remove_prefix(1);
    ++count;
  }
  return count;
}

bool IsAmong(char letter, std::string_view letters) {
  return letters.find(ToLowerChar(letter)) != std::string_view::npos;
}

std::string Reversed(std::string_view text) { return {text.rbegin(), text.rend()}; }

/// Words whose spelling follows no general rule. Of several lines that fit, the speller chooses the
/// one that gives a known word.
constexpr std::string_view kEnglishLines[] = {
    // Plurals
    "-leaf+s=^ves",
    "-loaf+s=^ves",
    "-sheaf+s=^ves",
    "-half+s=^ves",
    "-calf+s=^ves",
    "-elf+s=^ves",
    "-wolf+s=^ves",
    "-life+s=^^ves",
    "-wife+s=^^ves",
    "-knife+s=^^ves",
    "-thief+s=^ves",
    "-scarf+s=^ves",
    // Past forms
    "-pay+ed=^id",
    "say+ed=^id",
    "lay+ed=^id",
    "mislay+ed=^id",
    // An "e" that stays, and one that goes
    "-inge+ing=%",
    "dye+ing=%",
    "mile+age=%",
    "acre+age=%",
    "line+age=%",
    "-dge+ment=^%",
    // Nouns of verbs
    "-ceive+ion=^^^pt%",
    "-solve+ion=^^ut%",
    "-pose+ion=^it%",
    "-scribe+ion=^^pt%",
    "-uce+ion=^t%",
    "-de+ion=^^s%",
    "-d+ion=^s%",
    "-mit+ion=^ss%",
    "-fy+ation=^ic%",
    "-ply+ation=^ic%",
    "-plain+ation=^^n%",
    "-cel+ation=l%",
    // Others
    "-ble+ity=^^il%",
    "-ous+ity=^^s%",
    "-nt+c=^%",
    "-te+cy=^^%",
    "-ate+able=^^^%",
    "-[t]er+ess=^^r%",
    "-[t]or+ess=^^r%",
    "-ty+ous=^e%",
};

// Changes the ending that a verb already has, since the grammar rules may join another to any form
// of a word.
constexpr std::string_view kFrenchLines[] = {
    "-ait+aient=^^^%", "-ais+aient=^^^%", "-ez+ai=^^%",    "-é+ai=^%",      "-ait+ent=^%",
    "-oit+ent=^%",     "-ait+ais=^^^%",   "-ais+ait=^^^%", "-ais+ez=^^^%",  "-ait+ez=^^^%",
    "-é+er=^%",        "-é+ez=^%",        "-ez+er=^^%",    "-ont+ons=^^^%", "-re+r=^^%",
    "-r+r=^%",         "-eut+z=^x",       "-aît+z=^^is",   "-[ae]t+z=s",    "-t+z=^s",
    "-[dei]+z=s",      "-d+t=",           "-[sxz]+s=",     "-eau+s=x",      "-al+s=^ux",
    "-eux+e=^s%",      "-if+e=^v%",       "-el+er=%",      "-el+ez=%",      "-el+e=l%",
    "-en+er=%",        "-en+ez=%",        "-[eo]n+e=n%",   "-e+e=^%",       "-ez+ez=",
    "-es+e=",          "-[tdnrl]s+es=^%", "-és+es=^%",     "-ent+r=^^%",    "-es+r=^%",
};

constexpr std::string_view kItalianLines[] = {
    "-io+i=^^%",   "-[cg]a+e=^h%", "-[cg]o+i=^%", "-[cg]o+i=^h%",
    "-[aeo]+a=^%", "-[aeo]+e=^%",  "-[aeo]+i=^%",
};

}  // namespace

AffixVariation AffixVariation::ForSuffix(std::string_view text) {
  AffixVariation variation;
  variation.cut_ = TakeCarets(text);
  if (text.starts_with('[')) {
    const auto end = std::min(text.find(']'), text.size());
    std::string_view letters = text.substr(1, end - 1);
    variation.condition_ = kOneOf;
    if (letters.starts_with('=')) {
      variation.condition_ = kEqual;
      letters.remove_prefix(1);
    }
    variation.letters_ = ToLowerCase(letters);
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  if (text.starts_with('&')) {
    variation.double_letter_ = true;
    text.remove_prefix(1);
  }
  variation.insert_ = text;
  return variation;
}

AffixVariation AffixVariation::ForPrefix(std::string_view text) {
  // A prefix rule is a suffix rule read from right to left. So the text is turned round and read as
  // one; only brackets and letters have to be turned back.
  std::string mirrored = Reversed(text);
  for (char& c : mirrored) {
    if (c == '[' || c == ']') c = c == '[' ? ']' : '[';
  }
  AffixVariation variation = ForSuffix(mirrored);
  if (variation.letters_.ends_with('=')) {
    variation.letters_.pop_back();
    variation.condition_ = kEqual;
  }
  variation.at_start_ = true;
  variation.letters_ = Reversed(variation.letters_);
  variation.insert_ = Reversed(variation.insert_);
  return variation;
}

std::optional<Joint> AffixVariation::Join(std::string_view word, std::string_view affix) const {
  const int length = static_cast<int>(word.size());
  const auto letter = [&](int from_joint) {
    return at_start_ ? word[from_joint] : word[length - 1 - from_joint];
  };
  int cut = std::min(cut_, length);
  if (condition_ == kOneOf) {
    const int most = std::max(cut, 1);
    int fitting = 0;
    while (fitting < most && fitting < length && IsAmong(letter(fitting), letters_)) ++fitting;
    if (fitting == 0) return std::nullopt;
    cut = std::min(cut, fitting);
  } else if (condition_ == kEqual) {
    const std::string lower = ToLowerCase(word);
    if (at_start_ ? !lower.starts_with(letters_) : !lower.ends_with(letters_)) return std::nullopt;
  }
  if (cut == length) return std::nullopt;
  const std::string doubled = double_letter_ ? std::string(1, letter(cut)) : "";
  return Joint{cut, at_start_ ? std::string(affix) + insert_ + doubled
                              : doubled + insert_ + std::string(affix)};
}

SuffixRule::SuffixRule(std::string_view line) {
  const auto equals = std::min(line.find('='), line.size());
  std::string_view root = line.substr(0, equals);
  add_ = line.substr(std::min(equals + 1, line.size()));
  if (const auto second = add_.find('='); second != std::string::npos) add_.resize(second);
  if (const auto plus = root.find('+'); plus != std::string_view::npos) {
    suffix_start_ = ToLowerCase(root.substr(plus + 1));
    root = root.substr(0, plus);
  }
  while (root.starts_with('-')) {
    whole_word_ = false;
    root.remove_prefix(1);
  }
  for (std::size_t i = 0; i < root.size(); ++i) {
    const auto end = root[i] == '[' ? root.find(']', i) : std::string_view::npos;
    if (end == std::string_view::npos) {
      root_.push_back(ToLowerCase(root.substr(i, 1)));
    } else {
      root_.push_back(ToLowerCase(root.substr(i + 1, end - i - 1)));
      i = end;
    }
  }
  std::string_view add = add_;
  cut_ = TakeCarets(add);
  add_ = std::string(add);
}

std::optional<Joint> SuffixRule::Join(std::string_view word, std::string_view suffix) const {
  if (whole_word_ ? word.size() != root_.size() : word.size() < root_.size()) return std::nullopt;
  // The last letter is compared first, since most rules already fail there.
  if (root_.empty() || !IsAmong(word.back(), root_.back())) return std::nullopt;
  if (!ToLowerCase(suffix).starts_with(suffix_start_)) return std::nullopt;
  const std::string_view end = word.substr(word.size() - root_.size());
  if (!std::equal(end.begin(), end.end(), root_.begin(), IsAmong)) return std::nullopt;
  Joint joint{std::min(cut_, static_cast<int>(word.size())), {}};
  for (const char c : add_) {
    if (c == '%') {
      joint.added += suffix;
    } else {
      joint.added += c;
    }
  }
  return joint;
}

std::span<const std::string_view> SuffixRuleLines(int language) {
  if (language == kEnglish) return kEnglishLines;
  if (language == kFrench) return kFrenchLines;
  if (language == kItalian) return kItalianLines;
  return {};
}

}  // namespace quorvex
