#pragma once

#include <string>

#include "translation/text/tran_state.h"

// What a French word is, and what it asks of the words behind it.

namespace quorvex::french {

/// What has been seen of the sentence: GrammarState::flags.
enum Flag : int {
  kPlural = 0x01,
  kFeminine = 0x02,
  kInfinitive = 0x04,  ///< one is expected
  kSubject = 0x08,     ///< one was seen
  kFirstPerson = 0x10,
  kSecondPerson = 0x20,
  kThirdPerson = 0x30,
  kVous = 0x40,
  kPerson = 0x70,  ///< holds one of the four
  kParticiple = 0x80,
  kAfterNounGroup = 0x100,  ///< a noun, an adjective or a subject pronoun came last
  kAfterVerb = 0x200,
  kAfterNoun = 0x800,
  kAfterAnd = 0x1000,
  kAfterPreposition = 0x2000,

  kNumberAndGender = kPlural | kFeminine,
  kAgreement = kNumberAndGender | kInfinitive | kSubject | kPerson,
};

/// Word classes as grammar data stores them: a set of the first seven bits, or one special value.
enum Class : int {
  kArticleBit = 1,
  kNounBit = 2,
  kVerbBit = 4,
  kAdjectiveBit = 8,
  kPronounBit = 16,  ///< then the noun and verb bits give the person, the adjective bit a subject
  kFeminineBit = 32,
  kPluralBit = 64,
  kKindBits = 31,

  kFirstSpecial = 128,
  kAdverb = 131,
  kPreposition = 132,
  kTout = 134,
  kFormOfEst = 136,
  kFormOfAvoir = 137,
  kFormOfSont = 138,
  kFormOfEtaient = 139,
  kProperNoun = 143,
  kPluralPossessive = 148,
  kVousWord = 149,
  kPossessive = 150,
  kFemininePossessive = 151,
  kInfinitiveWord = 152,
  kFirstInvariant = 153,
  kInvariantFeminineAdjective = 159,
  kLastInvariant = 162,
  kPluralParticiple = 163,
  kSingularParticiple = 164,
  kFirstPersonParticiple = 165,
};

/// A word may have several readings at once.
struct Word {
  int context = 0;  ///< the flags that hold for this word
  int word_class = 0;
  bool article = false;
  bool noun = false;
  bool verb = false;
  bool adjective = false;
  bool pronoun = false;
  bool subject_form = false;
  int person = 0;  ///< of a pronoun, as a Flag
  bool feminine = false;
  bool plural = false;
  bool invariant = false;
};

/// Reads the unit and brings the state's flags up to date. A noun behind its adjective may become a
/// suffix that gives the adjective its ending first.
Word ReadWord(CTranEntry& unit, TranState& state);

/// "l'", "qu'": how many characters the text begins with that belong to another word.
std::size_t ElidedLength(std::string_view text);

/// The class of a unit, which is looked up when it has none, and isn't kept.
int LookUpClass(CTranEntry unit);

/// Readings and flags in words.
std::string Describe(const Word& word);

}  // namespace quorvex::french
