#include "spelling/phonetic_rules.h"

#include <sstream>

#include "core/files/files.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// Reads a data file of the spelling library: each line has a key, blanks and a value, and "#"
/// starts a comment.
std::vector<std::pair<std::string, std::string>> ReadPairs(const fs::path& file) {
  std::string content;
  if (!ReadWholeFile(file, content)) return {};
  std::vector<std::pair<std::string, std::string>> pairs;
  std::istringstream lines(content);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream fields(line.substr(0, line.find('#')));
    std::string key;
    std::string value;
    if (fields >> key >> value) pairs.emplace_back(key, value);
  }
  return pairs;
}

std::string ValueOfKey(const std::vector<std::pair<std::string, std::string>>& pairs,
                       std::string_view key) {
  for (const auto& [name, value] : pairs) {
    if (name == key) return value;
  }
  return {};
}

/// The library's tables name their character set; all that come with it are in Latin 1.
std::string FromLatin1(std::string_view text) {
  std::u16string wide;
  for (const unsigned char c : text) wide += static_cast<char16_t>(c);
  return WStringToStdString(wide);
}

}  // namespace

PhoneticRules PhoneticRules::Load(const fs::path& data_folder, std::string_view language) {
  PhoneticRules rules;
  const std::string name(language.substr(0, language.find('_')));
  const auto settings = ReadPairs(data_folder / (name + ".dat"));
  const std::string table = ValueOfKey(settings, "soundslike");
  if (table.empty() || ValueOfKey(settings, "charset") != "iso8859-1") return rules;
  for (const auto& [pattern, result] : ReadPairs(data_folder / (table + "_phonet.dat"))) {
    if (!IsLetter(FromLatin1(pattern).front()) || pattern == "version") continue;
    const Rule rule = ReadRule(FromLatin1(pattern), result == "_" ? "" : FromLatin1(result));
    rules.rules_[static_cast<unsigned char>(rule.letters.front())].push_back(rule);
    rules.is_empty_ = false;
  }
  return rules;
}

PhoneticRules::Rule PhoneticRules::ReadRule(std::string_view pattern, std::string_view result) {
  Rule rule;
  rule.result = result;
  const auto take = [&](char sign) {
    if (!pattern.starts_with(sign)) return false;
    pattern.remove_prefix(1);
    return true;
  };
  while (!pattern.empty() && IsLetter(pattern.front())) {
    rule.letters += pattern.front();
    pattern.remove_prefix(1);
  }
  if (take('(')) {
    const auto end = std::min(pattern.find(')'), pattern.size());
    rule.last_letters = pattern.substr(0, end);
    pattern.remove_prefix(std::min(end + 1, pattern.size()));
  }
  while (take('-')) ++rule.kept;
  rule.rewrites = take('<');
  if (!pattern.empty() && IsDigitChar(pattern.front())) {
    rule.priority = pattern.front() - '0';
    pattern.remove_prefix(1);
  }
  rule.at_start = take('^');
  rule.restarts = rule.at_start && take('^');
  rule.at_end = take('$');
  return rule;
}

std::size_t PhoneticRules::MatchLetters(const Rule& rule, std::string_view word, std::size_t at) {
  if (word.compare(at, rule.letters.size(), rule.letters) != 0) return 0;
  if (rule.last_letters.empty()) return rule.letters.size();
  const std::size_t last = at + rule.letters.size();
  const bool follows =
      last < word.size() && rule.last_letters.find(word[last]) != std::string::npos;
  return follows ? rule.letters.size() + 1 : 0;
}

bool PhoneticRules::Fits(const Rule& rule, std::string_view word, std::size_t at,
                         std::size_t length) {
  if (rule.at_start && at > 0) return false;
  if (!rule.at_end) return true;
  // A rule for the end of a word doesn't apply to the word as a whole, unless it is also one for
  // the start.
  return at + length == word.size() && (at > 0 || rule.at_start);
}

/// A rule gives way when another one of at least its priority begins at its last letter and reaches
/// further into the word.
bool PhoneticRules::GivesWay(const Rule& rule, std::string_view word, std::size_t at,
                             std::size_t length) const {
  if (length < 2 || rule.kept > 0 || at + length >= word.size()) return false;
  const std::size_t last = at + length - 1;
  for (const Rule& next : rules_[static_cast<unsigned char>(word[last])]) {
    const std::size_t reach = MatchLetters(next, word, last);
    if (reach > 1 && !next.at_start && next.priority >= rule.priority &&
        Fits(next, word, last, reach)) {
      return true;
    }
  }
  return false;
}

const PhoneticRules::Rule* PhoneticRules::Find(std::string_view word, std::size_t at,
                                               std::size_t& length) const {
  for (const Rule& rule : rules_[static_cast<unsigned char>(word[at])]) {
    const std::size_t matched = MatchLetters(rule, word, at);
    if (matched == 0 || !Fits(rule, word, at, matched)) continue;
    length = matched > static_cast<std::size_t>(rule.kept) ? matched - rule.kept : 1;
    if (!GivesWay(rule, word, at, length)) return &rule;
  }
  return nullptr;
}

std::string PhoneticRules::Code(std::string_view text) const {
  std::string word;
  for (const char c : text) {
    if (IsLetter(c)) word += ToUpperChar(c);
  }
  std::string code;
  if (is_empty_) {
    for (const char c : word) {
      if ((code.empty() || code.back() != c) && (code.empty() || !IsVowelLetter(c))) code += c;
    }
    return code;
  }
  bool rewritten = false;
  for (std::size_t at = 0; at < word.size();) {
    std::size_t length = 1;
    const Rule* rule = Find(word, at, length);
    if (rule == nullptr) {
      ++at;
      rewritten = false;
    } else if (rule->rewrites && !rewritten) {
      word.replace(at, length, rule->result);
      rewritten = true;
    } else {
      // A letter such as "x" gives two sounds. If the first one repeats the sound before it, it is
      // left out: "Ajax" is *KS and not *KKS.
      const bool repeats = rule->result.size() > 1 && code.ends_with(rule->result.front());
      code += rule->result.substr(repeats ? 1 : 0);
      at += length;
      rewritten = false;
      if (rule->restarts) {
        word.erase(0, at);
        at = 0;
      }
    }
  }
  return code;
}

}  // namespace quorvex
