#include "spelling/vocabulary/word_counts.h"

#include <algorithm>
#include <tuple>

#include "core/language/affixes.h"
#include "core/language/language_rules.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr std::size_t kShortestWord = 3;
constexpr std::size_t kShortestPhrase = 3;
constexpr std::size_t kLongestPhrase = 5;
constexpr int kRecurring = 3;
constexpr std::size_t kMostLostAtJoint = 3;
constexpr const char* kEndings[] = {"^ing", "^ed", "^s", "^ings", "^eds", "^ly", "^able"};
constexpr char kLineEnd[] = "\r\n";

/// When a word occurs in several of these, the list shows the first one.
enum class LetterCase { kLower, kCapitalized, kUpper, kMixed };

LetterCase CaseOf(const std::string& word, const std::string& lower) {
  if (word == lower) return LetterCase::kLower;
  if (word.compare(1, word.npos, lower, 1) == 0) return LetterCase::kCapitalized;
  return word == ToUpperCase(word) ? LetterCase::kUpper : LetterCase::kMixed;
}

using Line = std::pair<std::string, int>;

std::vector<Line> Sorted(std::vector<Line> lines) {
  const auto rank = [](const Line& line) {
    return std::tuple(!IsUpperLetter(line.first.front()), -line.second,
                      std::string_view(line.first));
  };
  std::ranges::sort(lines, {}, rank);
  return lines;
}

}  // namespace

WordCounts::WordCounts(const std::vector<std::string>& common_words) {
  for (const std::string& word : common_words) common_.insert(ToLowerCase(word));
}

void WordCounts::Read(std::string_view text) {
  std::size_t start = 0;
  for (std::size_t end = 0; end <= text.size(); ++end) {
    const char c = end < text.size() ? text[end] : '\n';
    if (IsWordChar(c) && !IsDigitChar(c)) continue;
    TakeWord(std::string(text.substr(start, end - start)), c);
    start = end + 1;
  }
}

void WordCounts::TakeWord(std::string word, char boundary) {
  if (word.size() < kShortestWord || word.front() == '-' || CountChar(word, '-') > 1) {
    return recent_.clear();
  }
  if (word.ends_with("'s")) word.resize(word.size() - 2);
  const std::string lower = ToLowerCase(word);
  const bool is_common = common_.contains(lower);
  const bool is_minor = IsNonCapWord(is_common ? lower : word);
  if (is_common && !is_minor) {
    recent_.clear();
  } else {
    recent_.push_back({is_common ? lower : word, is_minor});
    CountPhrases();
    if (boundary != ' ') recent_.clear();
  }
  CountWord(std::move(word), lower);
}

void WordCounts::CountPhrases() {
  if (recent_.size() > kLongestPhrase) recent_.pop_front();
  std::string phrase;
  std::size_t length = 0;
  for (const Recent& next : recent_) {
    if (length == 0 && next.is_minor) continue;
    if (length++ > 0) phrase += ' ';
    phrase += next.word;
    if (length >= kShortestPhrase && !next.is_minor) ++phrases_[phrase];
  }
}

void WordCounts::CountWord(std::string word, const std::string& lower) {
  if (word != lower) {
    const auto [known, is_new] = is_known_.try_emplace(lower, false);
    if (is_new) known->second = SpellCheckWord(lower);
    if (known->second) word = lower;
  }
  const LetterCase letters = CaseOf(word, lower);
  Counted& counted = words_[letters == LetterCase::kMixed ? word : lower];
  if (counted.count++ == 0 || letters < CaseOf(counted.spelling, lower)) counted.spelling = word;
}

void WordCounts::RemoveWords(const std::vector<std::string>& words) {
  const std::unordered_set<std::string> unwanted(words.begin(), words.end());
  std::erase_if(words_, [&](const auto& word) { return unwanted.contains(word.second.spelling); });
}

void WordCounts::RemoveInAnyCase(const std::string& word) {
  words_.erase(word);
  words_.erase(ToLowerCase(word));
}

/// Whether one of the counted words may be this text with an ending. This quick test comes first
/// because AttachSuffix asks the speller, which is too slow for all entries of a dictionary.
bool WordCounts::MayBeStem(const std::string& text) {
  if (beginnings_.empty()) {
    for (const auto& [word, counted] : words_) {
      const std::string lower = ToLowerCase(word);
      for (std::size_t size = 0; size <= lower.size(); ++size) beginnings_.emplace(lower, 0, size);
    }
  }
  const std::size_t kept = text.size() - std::min(text.size(), kMostLostAtJoint);
  return beginnings_.contains(ToLowerCase(text.substr(0, kept)));
}

void WordCounts::RemoveCovered(const std::string& text) {
  phrases_.erase(text);
  RemoveInAnyCase(text);
  if (GetLanguageRules().language != kEnglish || !MayBeStem(text)) return;
  for (std::string ending : kEndings) {
    const std::size_t lost = std::min<std::size_t>(AttachSuffix(text, ending), text.size());
    std::erase(ending, '^');
    RemoveInAnyCase(text.substr(0, text.size() - lost) + ending);
  }
}

std::string WordCounts::MakeList() const {
  std::vector<Line> words;
  for (const auto& [key, counted] : words_) words.emplace_back(counted.spelling, counted.count);
  std::string list;
  for (const Line& line : Sorted(std::move(words))) list += line.first + kLineEnd;
  list = list + kLineEnd + kLineEnd;

  // Phrases with a capital come first, and the list ends at the first one that is too rare. So if
  // any of those is too rare, the phrases without a capital are left out.
  const bool has_rare_name = std::ranges::any_of(phrases_, [](const auto& phrase) {
    return phrase.second < kRecurring && IsUpperLetter(phrase.first.front());
  });
  std::vector<Line> phrases;
  for (const auto& [phrase, count] : phrases_) {
    const bool is_reached = IsUpperLetter(phrase.front()) || !has_rare_name;
    if (count >= kRecurring && is_reached) phrases.emplace_back(phrase, count);
  }
  for (const Line& line : Sorted(std::move(phrases))) list += line.first + kLineEnd;
  return list;
}

std::u16string TextFileToWide(std::string_view content) {
  content = WithoutUtf8Mark(content);
  const std::u16string wide = Utf8ToWide(content);
  return WideToUtf8(wide) == content ? wide : StdStringToWString(content);
}

std::string TextFileToNarrow(std::string_view content) {
  std::u16string text = TextFileToWide(content);
  const auto is_blank = [](char16_t c) { return c <= u' '; };
  for (auto end = text.begin(); end != text.end();) {
    const auto word = std::find_if_not(end, text.end(), is_blank);
    end = std::find_if(word, text.end(), is_blank);
    const bool is_whole = std::all_of(word, end, [](char16_t c) { return WideToByte(c, 0) != 0; });
    if (!is_whole) std::fill(word, end, u' ');
  }
  return WStringToStdString(text);
}

}  // namespace quorvex
