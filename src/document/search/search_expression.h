#pragma once

#include <boost/regex.hpp>
#include <memory>
#include <string>
#include <string_view>

namespace quorvex {

/// A regular expression over transcript text.
class SearchExpression {
 public:
  /// Compiles a pattern. If it is wrong, the user is told and the result is null.
  static std::shared_ptr<const SearchExpression> Compile(std::u16string_view pattern);
  /// As above, but the user isn't told; `problem` says what is wrong.
  static std::shared_ptr<const SearchExpression> Compile(std::u16string_view pattern,
                                                         std::string& problem);

  const std::u16string& pattern() const { return pattern_; }

  struct Match {
    int start = -1;
    int length = 0;
    std::u16string replacement;
  };
  enum class Outcome { kFound, kNothing, kTooHard };
  /// Finds the first match from `from` on. Text before that isn't searched, but "^" and "\b" take
  /// it into account. In `replacement_template`, a backslash and a digit stand for a group.
  Outcome Find(std::u16string_view text, std::u16string_view replacement_template, Match& match,
               std::size_t from = 0) const;
  /// Tells the user that the search was given up because the expression takes too long.
  void TellTooHard() const;

 private:
  std::u16string pattern_;
  boost::wregex expression_;
};

}  // namespace quorvex
