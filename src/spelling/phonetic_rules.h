#pragma once

#include <array>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// How words of a language sound: a table of letter groups and the code letters they give, as the
/// spelling library's language data has it. Words that sound alike have the same code.
class PhoneticRules {
 public:
  /// The table of a language ("en_US") in the library's data folder. Languages without one get
  /// codes of their bare consonants.
  static PhoneticRules Load(const std::filesystem::path& data_folder, std::string_view language);

  std::string Code(std::string_view word) const;

 private:
  /// "TCH--": a group of letters. Those that the last signs keep ("-") are read again.
  struct Rule {
    std::string letters;       ///< the first one chooses the rule
    std::string last_letters;  ///< one of them must follow
    int kept = 0;
    bool rewrites = false;  ///< the result takes the place of the letters and is read again
    int priority = 5;
    bool at_start = false;
    bool restarts = false;
    bool at_end = false;
    std::string result;
  };

  static Rule ReadRule(std::string_view pattern, std::string_view result);
  /// How many letters from `at` on the rule takes, 0 if it doesn't fit there.
  static std::size_t MatchLetters(const Rule& rule, std::string_view word, std::size_t at);
  static bool Fits(const Rule& rule, std::string_view word, std::size_t at, std::size_t length);
  bool GivesWay(const Rule& rule, std::string_view word, std::size_t at, std::size_t length) const;
  const Rule* Find(std::string_view word, std::size_t at, std::size_t& length) const;

  std::array<std::vector<Rule>, 256> rules_;
  bool is_empty_ = true;
};

}  // namespace quorvex
