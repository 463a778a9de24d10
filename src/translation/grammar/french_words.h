#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex::french {

/// Word classes as grammar data stores them: a set of the first seven bits, or one special value.
enum ClassBit : int {
  kArticleBit = 1,
  kNounBit = 2,
  kVerbBit = 4,
  kAdjectiveBit = 8,
  kPronounBit = 16,
  kFeminineBit = 32,
  kPluralBit = 64,
  kFirstSpecial = 128,
};

/// What a word does in its sentence.
enum class Role {
  kContent,          ///< a noun, a verb, an adjective
  kAdverb,           ///< an adverb, or what else may stand between a verb and its neighbours
  kSubject,          ///< "je", "ils"
  kSubjectOrObject,  ///< "nous", "vous"
  kObject,           ///< "me", "lui", "ne"
  kReflexive,        ///< "se"
  kArticle,          ///< "le", "la", "les", which are objects in front of a verb
  kDeterminer,       ///< "un", "mes"
  kNumber,           ///< "deux"
  kPreposition,
  kBeforeInfinitive,  ///< "pour"
  kAnd,
  kClause,     ///< "que", "quand": another clause begins
  kDimClause,  ///< "qui", "cela": its subject tells neither number nor gender
  kAvoir,
  kEtre,
  kModal,  ///< "veut": an infinitive follows
};

enum class Person { kNone, kJe, kTu, kIl, kNous, kVous, kIls };

/// A word in small letters and UTF-8, with all that is certain about it.
struct Word {
  std::string text;
  Role role = Role::kContent;
  Person person = Person::kNone;  ///< of a pronoun, or of a form of "avoir" or "être"
  int readings = 0;               ///< of a content word, a set of ClassBit
  bool plural = false;            ///< of a determiner or pronoun
  bool feminine = false;
  bool masculine = false;
  bool is_name = false;

  bool IsOnly(int readings_asked) const;
  bool MayBe(int readings_asked) const { return (readings & readings_asked) != 0; }
};

/// Finds out what a word is. `word_class` is that of the dictionary's entry; 0 where the word
/// itself tells.
Word ReadWord(std::string_view utf8, int word_class = 0);

/// Splits a text into words: "qu'il" are two, and so are "avez-vous".
std::vector<std::string> SplitElided(std::string_view utf8);

}  // namespace quorvex::french
