#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Word classes as dictionaries and grammar data store them: the first seven are bits that can be
/// combined, those from 128 on stand alone. French and Italian give the numbers other meanings.
enum WordClass : int {
  kUnknownClass = 0,
  kArticle = 1,
  kNoun = 2,
  kVerb = 4,
  kAdjective = 8,
  kAdverb = 16,
  kPreposition = 32,
  kConjunction = 64,

  kStatementEdge = 128,  ///< start or end of a statement
  kComma = 129,
  kDigits = 130,
  kPronoun = 131,
  kContraction = 132,
  kPossessive = 133,
  kThat = 134,
  kWrittenNumber = 135,
  kFormOfBe = 136,
  kFormOfHave = 137,
  kFormOfDo = 138,
  kFormOfCan = 139,
  kHowWhenWhereWho = 140,
  kWhatWhichWhose = 141,
  kFormOfGo = 142,
  kProperNoun = 143,
  kPrefixClass = 144,
  kSuffixClass = 145,
  kDash = 146,
  kQuestionEdge = 147,  ///< start or end of a question
};

/// The class of a word from grammar data, from the built-in lists or from its ending; 0 if unknown.
int GuessWordClass(std::string_view word);

/// The class of a word in the user's grammar data alone; 0 when it isn't listed.
int LookupWordClass(std::string_view word);

/// The name of a class for the user, such as "Noun+Verb". For languages other than English it is
/// the number.
std::string WordClassName(int word_class);

/// Whether a French word has lost its end to the word that follows: "l'", "jusqu'".
bool IsElidedWord(std::string_view word);

/// How often a word of class `word_class` stands between words of the other two, from 0 to 255.
int FindWordFrequency(int left_class, int word_class, int right_class);

}  // namespace quorvex
