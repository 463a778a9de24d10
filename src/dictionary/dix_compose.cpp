#include "core/language/affixes.h"
#include "core/language/language_rules.h"
#include "core/language/word_class.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "dictionary/dix_doc.h"

namespace quorvex {
namespace {

/// Takes the keys of a rule out of one stroke of a key; false when the rule doesn't fit the stroke.
bool TakeKeys(const OneStrokeRule& rule, std::string& key, std::size_t stroke_start) {
  std::string stroke = key.substr(stroke_start, kKeyBytes);
  for (std::size_t i = 0; i < stroke.size(); ++i) {
    const auto byte = static_cast<std::uint8_t>(stroke[i]);
    const std::uint8_t mask = rule.mask.bytes[i];
    const std::uint8_t others = rule.others.bytes[i];
    if ((byte & mask) != mask) return false;
    const bool has_others = (byte & others) != 0;
    if (rule.others_required ? others != 0 && !has_others : has_others) return false;
    stroke[i] = static_cast<char>(byte & ~mask);
  }
  key.replace(stroke_start, kKeyBytes, stroke);
  return true;
}

/// Whether French grammar forbids an elided prefix such as "d'" before this text.
bool FrenchRefuses(std::string_view prefix, const std::string& text) {
  const std::string word = text.substr(0, text.find(' '));
  if (word.empty() || !IsVowelLetter(word[0])) return true;
  if (word == "on" || word == "il" || word == "elle") return true;
  const int word_class = GuessWordClass(word);
  if (word_class == kPossessive) return true;
  const bool is_verb = word_class < kStatementEdge && (word_class & kVerb);
  return is_verb && prefix.starts_with("d'") && word.size() >= 2 && !word.ends_with("er");
}

bool IsGoodWord(const OneStrokeRule& rule, const std::string& composed) {
  if (rule.text.find(' ') != rule.text.npos) return true;
  if (GetLanguageRules().language == kFrench) return composed.find('*') == composed.npos;
  return composed.find_first_of("{} 0123456789") == composed.npos && SpellCheckWord(composed);
}

void SetComposed(DixEntry& entry, std::string text, const DixEntry& part, bool mark) {
  entry.text = mark ? "{U:" + text + "}" : std::move(text);
  entry.SetComment({});
  entry.SetAIData(part.AIData());
}

}  // namespace

bool CDixDoc::ComposeFromParts(DixEntry& entry, std::size_t& best_length, bool& longer,
                               bool prefix_mode) {
  if (!options_->compose || entry.key.size() < kKeyBytes || entry.IsTextKey()) return false;
  for (const OneStrokeRule& rule : options_->one_stroke_rules) {
    if (rule.is_prefix ? ComposePrefix(rule, entry, best_length, longer, prefix_mode)
                       : ComposeSuffix(rule, entry, best_length, prefix_mode)) {
      return true;
    }
  }
  return false;
}

bool CDixDoc::ComposePrefix(const OneStrokeRule& rule, DixEntry& entry, std::size_t& best_length,
                            bool& longer, bool prefix_mode) {
  DixEntry part;
  part.flags = entry.flags;
  part.key = entry.key;
  if (!TakeKeys(rule, part.key, 0)) return false;

  std::size_t length = 0;
  bool part_longer = longer;
  if (prefix_mode) {
    const DixEntryStore::PrefixMatch match = store_.FindByKeyPrefix(part, false);
    length = match.key_bytes;
    part_longer = match.longer;
    TakeTextOfTarget(part, false);
  } else if (Lookup(part, kCopyText)) {
    length = part.key.size();
  }
  if (length <= best_length || part.text.empty()) return false;
  if (GetLanguageRules().language == kFrench && FrenchRefuses(rule.text, part.text)) return false;

  std::string prefix = rule.text;
  const int replaced = AttachSuffix(part.text, prefix);
  std::string text = prefix + part.text.substr(replaced);
  if (!IsGoodWord(rule, text)) return false;
  SetComposed(entry, std::move(text), part, options_->mark_composed);
  best_length = length;
  longer = part_longer;
  return true;
}

bool CDixDoc::ComposeSuffix(const OneStrokeRule& rule, DixEntry& entry, std::size_t& best_length,
                            bool prefix_mode) {
  DixEntry part;
  for (std::string key = entry.key; key.size() > best_length && key.size() >= kKeyBytes;
       key.resize(key.size() - kKeyBytes)) {
    part.flags = entry.flags;
    part.key = key;
    if (TakeKeys(rule, part.key, part.key.size() - kKeyBytes) && store_.FindExact(part)) {
      std::string suffix = rule.text;
      const int replaced = AttachSuffix(part.text, suffix);
      std::string text = part.text.substr(0, part.text.size() - replaced) + suffix;
      if (IsGoodWord(rule, text)) {
        SetComposed(entry, std::move(text), part, options_->mark_composed);
        best_length = key.size();
        return true;
      }
    }
    if (!prefix_mode) return false;
  }
  return false;
}

}  // namespace quorvex
