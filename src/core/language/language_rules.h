#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/numbers/number_rules.h"
#include "core/steno/steno.h"

namespace quorvex {

/// Values of the setting "Language". Any other language has the user's lists and no built-in rules.
inline constexpr int kEnglish = 9;
inline constexpr int kFrench = 12;
inline constexpr int kItalian = 16;

/// What the functions for words, numbers and phonetic spellings need to know of the user. All
/// texts are in the user's code page. A new record has the settings of a new user.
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
  /// The file PARTFREQ.DAT: rows of four bytes, three classes in a row and how often they occur.
  std::string class_frequencies;

  NumberRules numbers;
};

/// The rules in force. Settings replace them whole, on loading and after every change of a list.
/// The reference holds until then; user-interface thread only.
const LanguageRules& GetLanguageRules();
void SetLanguageRules(LanguageRules rules);

/// The one judge of spelling. It is given words as they stand, without apostrophes at their ends.
/// While there is none, every word counts as misspelled.
using SpellChecker = std::function<bool(std::string_view word)>;
void SetSpellChecker(SpellChecker checker);

}  // namespace quorvex
