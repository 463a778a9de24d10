#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/numbers/number_rules.h"
#include "core/steno/steno.h"

namespace quorvex {

/// The languages with built-in rules, as the setting "Language" numbers them. In any other language
/// only the user's lists count.
inline constexpr int kEnglish = 9;
inline constexpr int kFrench = 12;
inline constexpr int kItalian = 16;

/// What the functions for words, numbers and phonetic spellings need of the user's settings. All
/// texts are in the user's code page. Quoted names are keys of the user file. A new record has the
/// settings of a new user.
struct LanguageRules {
  int language = kEnglish;                   ///< "Language"
  LayoutId writer_layout = kStandardLayout;  ///< "WriterLanguage"
  bool extended_number_bar = false;          ///< "ExtNumBar"

  // Lines of the user's rule lists, as stored.
  std::vector<std::string> prefix_suffix;  ///< "PreSuf": "^ing=^[e],&[bdgmnprt]"
  std::vector<std::string> suffix_rules;   ///< "Suf": "-[cs]h+s=e%"
  std::vector<std::string> phonetics;      ///< "Phonetic": "KR=c|cr,kr"

  std::string uncapitalized_words = "a,an,and,the,for,by,with,to,of,from,vs,in";  ///< "NonCap"

  /// The whole file that "GrammarData" names: for each word the byte 0x80, the word, the byte 1
  /// and its class. Words that it lacks have the built-in classes.
  std::string grammar_data;
  /// The content of the file PARTFREQ.DAT: rows of four bytes, which are three word classes and how
  /// often they follow each other.
  std::string class_frequencies;

  NumberRules numbers;
};

/// The rules in use. The settings replace them whole when they are loaded and whenever a list has
/// changed; a reference holds until then. For the user-interface thread only.
const LanguageRules& GetLanguageRules();
void SetLanguageRules(LanguageRules rules);

/// Answers whether a word is spelled correctly. It is given words as they stand, without
/// apostrophes at their ends. Until one is set, every word counts as misspelled.
using SpellChecker = std::function<bool(std::string_view word)>;
void SetSpellChecker(SpellChecker checker);

}  // namespace quorvex
