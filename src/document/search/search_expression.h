#pragma once

#include <boost/regex.hpp>
#include <memory>
#include <string>
#include <string_view>

namespace quorvex {

/// A regular expression over transcript text.
class SearchExpression {
 public:
  /// Nothing when the expression is wrong, which the user is told.
  static std::shared_ptr<const SearchExpression> Compile(std::u16string_view pattern);
  /// The same without a word to the user.
  static std::shared_ptr<const SearchExpression> Compile(std::u16string_view pattern,
                                                         std::string& problem);

  const std::u16string& pattern() const { return pattern_; }

  struct Match {
    int start = -1;
    int length = 0;
    std::u16string replacement;
  };
  enum class Outcome { kFound, kNothing, kTooHard };
  /// The first match. In `replacement_template` a backslash and a digit stand for a group.
  /// What stands before `from` is not searched, but "^" and "\b" know of it.
  Outcome Find(std::u16string_view text, std::u16string_view replacement_template, Match& match,
               std::size_t from = 0) const;
  /// Tells the user why the search ends.
  void TellTooHard() const;

 private:
  std::u16string pattern_;
  boost::wregex expression_;
};

}  // namespace quorvex
