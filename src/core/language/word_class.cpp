#include "core/language/word_class.h"

#include <algorithm>
#include <unordered_map>

#include "core/language/derived_table.h"
#include "core/language/word_class_data.h"
#include "core/language/words.h"
#include "core/numbers/num_str.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

using Classes = std::unordered_map<std::string, int>;

int ClassIn(const Classes& classes, const std::string& word) {
  const auto found = classes.find(word);
  return found == classes.end() ? kUnknownClass : found->second;
}

/// The user's grammar data: the byte 0x80, a word, the byte 1, its class, and so on.
struct ListedClasses {
  explicit ListedClasses(const LanguageRules& rules) {
    const std::string& data = rules.grammar_data;
    std::size_t start = data.find('\x80');
    while (start != std::string::npos) {
      const std::size_t end = data.find('\x01', start + 1);
      if (end == std::string::npos || end + 1 >= data.size()) break;
      classes[data.substr(start + 1, end - start - 1)] = static_cast<unsigned char>(data[end + 1]);
      start = data.find('\x80', end + 2);
    }
  }

  Classes classes;
};

struct BuiltInClasses {
  explicit BuiltInClasses(const LanguageRules& rules) {
    for (const ClassedWords& group : FunctionWords(rules.language)) {
      for (const std::string& word : SplitString(Utf8ToNarrow(group.words), ' ')) {
        classes.emplace(word, group.word_class);
      }
    }
  }

  Classes classes;
};

/// How often three word classes follow each other.
struct ClassFrequencies {
  static int Key(int left, int middle, int right) {
    return (left & 0xFF) << 16 | (middle & 0xFF) << 8 | (right & 0xFF);
  }

  explicit ClassFrequencies(const LanguageRules& rules) {
    const std::string& rows = rules.class_frequencies;
    for (std::size_t i = 0; i + 4 <= rows.size(); i += 4) {
      values[Key(rows[i], rows[i + 1], rows[i + 2])] = static_cast<unsigned char>(rows[i + 3]);
    }
  }

  std::unordered_map<int, int> values;
};

int ClassOfEnglishApostrophe(std::string_view word) {
  for (const std::string_view end : {"n't", "'ll", "'re", "'ve", "'m", "'d"}) {
    if (word.ends_with(end)) return kContraction;
  }
  for (const std::string_view whole : {"let's", "it's", "he's", "she's", "that's", "there's",
                                       "here's", "what's", "who's", "where's", "how's", "'twas"}) {
    if (word == whole) return kContraction;
  }
  return word.ends_with("'s") || word.ends_with("s'") ? kPossessive : kUnknownClass;
}

int ClassOfEnding(std::string_view word) {
  for (const ClassedEnding& ending : ClassedEndings(GetLanguageRules().language)) {
    const std::string text = Utf8ToNarrow(ending.ending);
    if (word.size() > text.size() + 1 && word.ends_with(text)) return ending.word_class;
  }
  return kUnknownClass;
}

}  // namespace

int LookupWordClass(std::string_view word) {
  return ClassIn(DerivedTable<ListedClasses>().classes, std::string(word));
}

int GuessWordClass(std::string_view word) {
  if (word.empty()) return kUnknownClass;
  if (const int listed = LookupWordClass(word); listed != kUnknownClass) return listed;
  const std::string lower = ToLowerCase(word);
  if (const int listed = LookupWordClass(lower); listed != kUnknownClass) return listed;
  const int built_in = ClassIn(DerivedTable<BuiltInClasses>().classes, lower);
  if (built_in != kUnknownClass) return built_in;
  if (IsDigitChar(word.front())) return kDigits;
  if (IsListedWord(lower)) return kWrittenNumber;

  const int language = GetLanguageRules().language;
  const auto apostrophe = lower.find('\'');
  if (apostrophe != std::string::npos) {
    if (language == kEnglish) {
      if (const int found = ClassOfEnglishApostrophe(lower); found != kUnknownClass) return found;
    } else if (language == kFrench && apostrophe + 1 < lower.size() && apostrophe < 3) {
      return GuessWordClass(word.substr(apostrophe + 1));
    }
  }
  if (IsUpperLetter(word.front()) && KeepsCapitalization(word)) return kProperNoun;
  return ClassOfEnding(lower);
}

std::string WordClassName(int word_class) {
  if (GetLanguageRules().language != kEnglish) return IntToString(word_class);
  if (word_class == kUnknownClass || word_class >= kStatementEdge) {
    const std::string name = LoadResString(str::kClassUnknown + word_class);
    return name.empty() ? IntToString(word_class) : Utf8ToNarrow(name);
  }
  std::string text;
  for (int bit = kArticle; bit <= kConjunction; bit *= 2) {
    if ((word_class & bit) == 0) continue;
    if (!text.empty()) text += '+';
    text += LoadResString(str::kClassUnknown + bit);
  }
  return text;
}

bool IsElidedWord(std::string_view word) {
  constexpr std::string_view kElided[] = {"c", "d",  "j",     "l",      "m",      "n",     "s",
                                          "t", "qu", "jusqu", "lorsqu", "puisqu", "quelqu"};
  if (word.empty() || !IsApostrophe(word.back())) return false;
  return std::ranges::count(kElided, ToLowerCase(word.substr(0, word.size() - 1))) > 0;
}

int FindWordFrequency(int left_class, int word_class, int right_class) {
  const auto& values = DerivedTable<ClassFrequencies>().values;
  const auto found = values.find(ClassFrequencies::Key(left_class, word_class, right_class));
  return found == values.end() ? 0 : found->second;
}

}  // namespace quorvex
