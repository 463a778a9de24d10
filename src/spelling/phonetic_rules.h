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
  /// A rule for a group of letters, such as "TCH--". Each "-" keeps one letter at the end of the
  /// group, which is read again as the start of the next group.
  struct Rule {
    std::string letters;       ///< the letters of the group; rules are found by the first of them
    std::string last_letters;  ///< if any are given, one of them must follow the group
    int kept = 0;
    /// The result replaces the letters in the word and is read again, instead of becoming code.
    bool rewrites = false;
    int priority = 5;
    bool at_start = false;
    bool restarts = false;
    bool at_end = false;
    std::string result;
  };

  static Rule ReadRule(std::string_view pattern, std::string_view result);
  /// How many letters from `at` on the rule covers; 0 if it doesn't match there.
  static std::size_t MatchLetters(const Rule& rule, std::string_view word, std::size_t at);
  static bool Fits(const Rule& rule, std::string_view word, std::size_t at, std::size_t length);
  bool GivesWay(const Rule& rule, std::string_view word, std::size_t at, std::size_t length) const;
  const Rule* Find(std::string_view word, std::size_t at, std::size_t& length) const;

  std::array<std::vector<Rule>, 256> rules_;
  bool is_empty_ = true;
};

}  // namespace quorvex
