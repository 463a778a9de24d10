#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// One way to join a word and an affix: the word loses `cut` characters, and `added` takes their
/// place.
struct Joint {
  int cut = 0;
  std::string added;

  bool operator==(const Joint&) const = default;
};

/// One of the spelling variations that a line such as "^ing=^[e],&" lists for an affix: how the
/// word changes before the affix is joined to it. A suffix changes the end of the word, a prefix
/// its start.
class AffixVariation {
 public:
  static AffixVariation ForSuffix(std::string_view text);
  static AffixVariation ForPrefix(std::string_view text);

  std::optional<Joint> Join(std::string_view word, std::string_view affix) const;

  /// Whether the variation takes letters away whatever they are. Those are only tried after the
  /// others: "mind" must not become "mining".
  bool IsLastResort() const { return cut_ > 0 && condition_ == kAny; }

 private:
  enum Condition { kAny, kOneOf, kEqual };

  bool at_start_ = false;
  int cut_ = 0;
  Condition condition_ = kAny;
  std::string letters_;
  bool double_letter_ = false;
  std::string insert_;
};

/// A rule for the end of a word before a suffix, such as "-[cs]h+s=es" for "churches". "-" stands
/// for the beginning of the word, "%" for the suffix as it was written, and each "^" takes a letter
/// from the word.
class SuffixRule {
 public:
  explicit SuffixRule(std::string_view line);

  std::optional<Joint> Join(std::string_view word, std::string_view suffix) const;

 private:
  std::vector<std::string> root_;  ///< for each letter of the ending, those that fit
  bool whole_word_ = true;
  std::string suffix_start_;
  int cut_ = 0;
  std::string add_;
};

/// The built-in suffix rules of a language, in the form of the user's own and in UTF-8.
std::span<const std::string_view> SuffixRuleLines(int language);

}  // namespace quorvex
