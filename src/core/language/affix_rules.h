#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// One way to join a word and an affix: so many characters less of the word, then this text.
struct Joint {
  int cut = 0;
  std::string added;

  bool operator==(const Joint&) const = default;
};

/// One spelling variation of a line "^ing=^[e],&": what happens to the end of the word (for a
/// prefix its start) before the affix is added.
class AffixVariation {
 public:
  static AffixVariation ForSuffix(std::string_view text);
  static AffixVariation ForPrefix(std::string_view text);

  std::optional<Joint> Join(std::string_view word, std::string_view affix) const;

  /// Whether it takes letters away whatever they are. Others are tried first: "mind" must not
  /// become "mining".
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

/// A line "-[cs]h+s=es": how the end of a word changes before a suffix. "-" stands for the word's
/// beginning, "%" for the suffix as written, each "^" takes a letter from the word.
class SuffixRule {
 public:
  explicit SuffixRule(std::string_view line);

  std::optional<Joint> Join(std::string_view word, std::string_view suffix) const;

 private:
  std::vector<std::string> root_;  ///< for each letter those that it may be
  bool whole_word_ = true;
  std::string suffix_start_;
  int cut_ = 0;
  std::string add_;
};

/// The built-in lines of a language, in the same form as the user's. UTF-8.
std::span<const std::string_view> SuffixRuleLines(int language);

}  // namespace quorvex
