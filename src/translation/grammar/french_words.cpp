#include "translation/grammar/french_words.h"

#include <algorithm>
#include <initializer_list>

#include "core/text/chars.h"
#include "core/text/code_page.h"

namespace quorvex::french {

namespace {

bool IsOneOf(std::string_view utf8, std::initializer_list<std::string_view> words) {
  return std::ranges::find(words, utf8) != words.end();
}

void Change(int& flags, int cleared, int set = 0) { flags = (flags & ~cleared) | set; }

bool IsBitClass(int word_class) { return word_class < kFirstSpecial; }
bool IsInvariant(int word_class) {
  return word_class >= kFirstInvariant && word_class <= kLastInvariant;
}

/// The readings of the invariant classes in their order.
int BitsOfInvariant(int word_class) {
  constexpr int kBits[] = {kAdjectiveBit,
                           kNounBit,
                           kVerbBit,
                           kPluralBit | kAdjectiveBit,
                           kPluralBit | kNounBit,
                           kPluralBit | kVerbBit,
                           kFeminineBit | kAdjectiveBit,
                           kFeminineBit | kNounBit,
                           kPluralBit | kFeminineBit | kAdjectiveBit,
                           kPluralBit | kFeminineBit | kNounBit};
  return kBits[word_class - kFirstInvariant];
}

void SetReadings(Word& word, int bits) {
  word.article = bits & kArticleBit;
  word.pronoun = bits & kPronounBit;
  word.feminine = bits & kFeminineBit;
  word.plural = bits & kPluralBit;
  if (word.pronoun) {
    word.subject_form = bits & kAdjectiveBit;
    word.person = (bits & kNounBit ? kFirstPerson : 0) | (bits & kVerbBit ? kSecondPerson : 0);
  } else {
    word.noun = bits & kNounBit;
    word.verb = bits & kVerbBit;
    word.adjective = bits & kAdjectiveBit;
  }
}

class WordReader {
 public:
  WordReader(CTranEntry& unit, TranState& state)
      : unit_(unit),
        previous_(state.previous),
        flags_(state.grammar.flags),
        subject_(state.grammar.subject),
        text_(NarrowToUtf8(unit.text)),
        before_(NarrowToUtf8(ToLowerCase(state.previous.text))),
        word_{.context = state.grammar.flags} {}

  Word Read() {
    if (ElidedLength(unit_.text) != 0) ReadElision();
    ReadClass();
    if (IsBitClass(word_.word_class) || word_.invariant) {
      if (word_.verb) FollowVerb();
      FollowNounGroup();
      FollowPronoun();
      if (word_.feminine) flags_ |= kFeminine;
      AgreeAdjectiveBefore();
    } else {
      FollowSmallWord();
      if (text_ == "qui") FollowQui();
      FollowDeterminer();
    }
    NoteWhatCameLast();
    return word_;
  }

 private:
  bool Sees(int flag) const { return (word_.context & flag) != 0; }
  bool BeginsSentence() const {
    return previous_.code == TranCode::kParagraph ||
           previous_.code == TranCode::kDefaultParagraph ||
           previous_.code == TranCode::kTerminalMark;
  }

  void ChangeBoth(int cleared, int set = 0) {
    Change(flags_, cleared, set);
    Change(word_.context, cleared, set);
  }

  void ReadElision() {
    int& context = word_.context;
    Change(context, kAfterNounGroup | kAfterVerb);
    switch (unit_.text.front()) {
      case 'c':
        Change(flags_, kNumberAndGender | kPerson);
        return Change(context, kNumberAndGender | kVous, kThirdPerson | kSubject);
      case 'd':
        Change(flags_, kNumberAndGender);
        return Change(context, kNumberAndGender, kInfinitive);
      case 'j':
        Change(flags_, kNumberAndGender | kPerson);
        return Change(context, kNumberAndGender | kPerson, kFirstPerson | kSubject);
      case 'l': {
        const int word_class = unit_.GetWordClass();
        const bool is_singular = IsBitClass(word_class) && word_class & (kNounBit | kAdjectiveBit);
        ChangeBoth(is_singular ? kAgreement : kAgreement & ~kPlural);
        context |= kThirdPerson;
        return;
      }
      case 'm':
      case 't':
        return ChangeBoth(kFeminine | kSubject);
      case 's':
        return ChangeBoth(kFeminine | kVous, kThirdPerson);
      case 'n':
      case 'q':
        return ChangeBoth(kInfinitive);
      default:
        return;
    }
  }

  void ReadClass() {
    int& word_class = word_.word_class;
    word_class = IsUpperLetter(unit_.text.front()) ? int{kProperNoun} : unit_.GetWordClass();
    // Behind a subject these two are objects.
    if (text_ == "nous" && (Sees(kSubject) || (Sees(kAfterNoun) && !Sees(kAfterPreposition)))) {
      word_class = 0;
    }
    if (text_ == "les" && IsOneOf(before_, {"je", "tu", "il", "ils", "elle", "on", "se", "ne",
                                            "nous", "vous", "un", "une"})) {
      word_class &= ~kPluralBit;
    }
    word_.invariant = IsInvariant(word_class);
    if (word_.invariant) SetReadings(word_, BitsOfInvariant(word_class));
    if (word_class == kInvariantFeminineAdjective) Change(flags_, kPlural);
    if (IsBitClass(word_class)) {
      SetReadings(word_, word_class);
      if (word_.verb && before_ == "ne") word_.noun = word_.adjective = false;
    }
    // Two nouns with "et" between them are a plural.
    const bool is_noun = word_.noun || word_class == kProperNoun;
    if (is_noun && Sees(kAfterAnd) && !Sees(kAfterVerb | kAfterPreposition)) {
      word_.plural = true;
      flags_ |= kPlural;
    }
  }

  void FollowSmallWord() {
    constexpr int kClause = kVous | kSubject | kInfinitive;
    switch (word_.word_class) {
      case kPluralParticiple:
        return Change(flags_, kInfinitive, kParticiple | kPlural);
      case kSingularParticiple:
        if ((flags_ & kPerson) == kFirstPerson) Change(flags_, kPerson);
        return Change(flags_, kInfinitive | kPlural, kParticiple);
      case kFirstPersonParticiple:
        return Change(flags_, 0, kParticiple | kFirstPerson);
      case kProperNoun:
        return Change(flags_, word_.plural ? 0 : kPlural);
      case kPluralPossessive:
        return Change(flags_, kInfinitive | kSubject, kPlural);
      case kPreposition: {
        const bool takes_verb = IsOneOf(text_, {"à", "de", "par", "pour", "sans"});
        return Change(flags_, kNumberAndGender | kSubject,
                      kAfterPreposition | (takes_verb ? kInfinitive : 0));
      }
      case kVousWord:
        return FollowVous();
      case kFormOfEst:
        return Change(flags_, kClause | kPlural);
      case kFormOfAvoir:
        return Change(flags_, kAgreement);
      case kFormOfSont:
        return Change(flags_, kClause, kPlural);
      case kFormOfEtaient:
        return Change(flags_, kClause);
      default:
        return;
    }
  }

  void FollowVous() {
    const int before = previous_.word_class;
    const bool is_object = before == kPreposition || (IsBitClass(before) && before & kVerbBit) ||
                           Sees(kAfterNounGroup) || flags_ & kSubject;
    if (!is_object) flags_ = kVous | kSubject;
    if (before_ == "vous") Change(flags_, kThirdPerson | kFeminine, kVous | kSubject);
    if (before_ == "-" && Sees(kAfterVerb)) flags_ |= kInfinitive;
  }

  void FollowQui() {
    Change(flags_, kInfinitive);
    if (LookUpClass(previous_) != kPreposition) flags_ |= kSubject;
    if (!Sees(kPerson)) flags_ |= kThirdPerson;
  }

  void FollowDeterminer() {
    switch (word_.word_class) {
      case kPossessive:
        return Change(flags_, kAgreement & ~kPerson);
      case kFemininePossessive:
        return Change(flags_, kPlural | kInfinitive, kFeminine);
      case kPluralParticiple:
        return Change(flags_, kVous | kSubject | kInfinitive);
      case kSingularParticiple:
        return Change(flags_, kVous | kSubject | kInfinitive | kPlural);
      case kInfinitiveWord:
        return Change(flags_, kPerson | kSubject | kPlural, kInfinitive);
      case kTout:
        return Change(flags_, kPerson | kSubject);
      case kAdverb:
        if (previous_.code == TranCode::kCommaMark) flags_ = subject_ = 0;
        if (BeginsSentence()) flags_ = kInfinitive;
        return;
      default:
        return;
    }
  }

  void FollowVerb() {
    subject_ = flags_;
    if (before_ == "qui") word_.noun = word_.adjective = word_.article = false;
    if (!word_.noun && !word_.adjective && !word_.article) {
      Change(flags_, kNumberAndGender | kSubject | kPerson | kAfterNoun | kAfterAnd);
    }
    if (BeginsSentence() && !text_.ends_with("ez")) ChangeBoth(0, kInfinitive);
  }

  void FollowNounGroup() {
    const int before = previous_.word_class;
    const bool names = word_.noun || word_.adjective;
    if (word_.noun && IsBitClass(before) && before & kArticleBit) Change(flags_, kInfinitive);
    if (word_.article && !word_.pronoun) Change(flags_, kAgreement & ~kNumberAndGender);
    if (!word_.plural && (word_.article || word_.subject_form)) Change(flags_, kNumberAndGender);
    if (word_.noun && !word_.feminine) Change(flags_, kFeminine);
    if (names && before == kPreposition) Change(flags_, kInfinitive);
    if (word_.plural && word_.article) Change(flags_, kFeminine, kPlural);
    if (word_.plural && names) flags_ |= kPlural;
    if (word_.verb && !word_.noun) flags_ |= kInfinitive;
  }

  void FollowPronoun() {
    if (!word_.subject_form && Sees(kAfterNounGroup)) word_.pronoun = false;
    if (text_ == "ce") word_.article = false;
    const bool is_inverted = word_.pronoun && before_ == "-";
    if (is_inverted) Change(flags_, kSubject);
    if (word_.subject_form) {
      if (is_inverted && flags_ & kAfterVerb) flags_ |= kSubject | kInfinitive;
      if (LookUpClass(previous_) == kAdverb) Change(flags_, kInfinitive);
    }
    if (word_.plural || word_.subject_form) Change(flags_, kAfterAnd);

    const bool is_object =
        word_.article || Sees(kAfterVerb) || previous_.word_class == kPreposition;
    if (is_object && !IsOneOf(text_, {"je", "tu", "il", "ils", "on"})) word_.pronoun = false;
    if (!word_.pronoun) return;
    if (text_ == "nous" && before_ == "nous") word_.subject_form = true;
    Change(flags_, kAgreement & ~kInfinitive,
           word_.person | (word_.subject_form ? kSubject : 0) | (word_.plural ? kPlural : 0));
  }

  /// Only the noun tells the gender of an adjective in front of it.
  void AgreeAdjectiveBefore() {
    const bool is_only_noun = word_.noun && !word_.verb && !word_.adjective;
    const bool follows_adjective =
        IsBitClass(previous_.word_class) && (previous_.word_class & kKindBits) == kAdjectiveBit;
    if (!is_only_noun || !follows_adjective || text_.find('\'') != std::string::npos) return;
    previous_.word_class = 0;
    const bool is_plural = (word_.plural || Sees(kPlural)) && !Sees(kAfterAnd);
    if (!word_.feminine && (!is_plural || LookUpClass(previous_) & kFeminineBit)) return;
    unit_.text.insert(0, !word_.feminine ? "^s " : is_plural ? "^es " : "^e ");
    unit_.code = TranCode::kSuffix;
    unit_.space_before = false;
    unit_.lead_text.clear();
  }

  void NoteWhatCameLast() {
    Change(flags_, kAfterNounGroup | kAfterVerb);
    if (word_.noun || word_.adjective || (word_.pronoun && word_.subject_form)) {
      flags_ |= kAfterNounGroup;
    }
    if (word_.verb) flags_ |= kAfterVerb;
    if (text_ == "et" && flags_ & kAfterNoun) flags_ |= kAfterAnd;
    if (word_.noun || word_.word_class == kProperNoun) flags_ |= kAfterNoun;
  }

  CTranEntry& unit_;
  CTranEntry& previous_;
  int& flags_;
  int& subject_;
  const std::string text_;    ///< in UTF-8, as this file is
  const std::string before_;  ///< the previous word likewise, in small letters
  Word word_;
};

std::string_view LabelOfPerson(int person) {
  constexpr std::string_view kLabels[] = {"", "(pronoun first person) ", "(pronoun second person) ",
                                          "(pronoun third person) ", "(pronoun 'vous')"};
  return kLabels[std::min<int>(person, kVous) / kFirstPerson];
}

std::string_view LabelOfSpecial(int word_class) {
  constexpr std::string_view kLabels[] = {"statement sentence ",
                                          "comma ",
                                          "digits ",
                                          "adverb ",
                                          "preposition ",
                                          "conjunction ",
                                          "'Tout' ",
                                          "written number ",
                                          "(forms of est) ",
                                          "(forms of avoir) ",
                                          "(forms of sont) ",
                                          "(forms of etaient) ",
                                          "Abbreviation ",
                                          "'Quoi' ",
                                          "interjection ",
                                          "proper noun ",
                                          "prefix ",
                                          "suffix ",
                                          "dash ",
                                          "question sentence ",
                                          "plural possessive",
                                          "vous ",
                                          "possessive ",
                                          "feminine possessive ",
                                          "infinitive "};
  if (word_class == kPluralParticiple) return "participle ";
  if (word_class == kSingularParticiple) return "singular participle ";
  const bool is_listed = word_class >= kFirstSpecial && word_class < kFirstInvariant;
  return is_listed ? kLabels[word_class - kFirstSpecial] : "";
}

}  // namespace

Word ReadWord(CTranEntry& unit, TranState& state) { return WordReader(unit, state).Read(); }

std::size_t ElidedLength(std::string_view text) {
  const std::size_t apostrophe = text.find('\'');
  return apostrophe == 1 || apostrophe == 2 ? apostrophe + 1 : 0;
}

int LookUpClass(CTranEntry unit) { return unit.GetWordClass(); }

std::string Describe(const Word& word) {
  const int flags = word.context;
  const std::pair<bool, std::string_view> labels[] = {{word.invariant, "invariant "},
                                                      {word.noun, "noun "},
                                                      {word.verb, "verb "},
                                                      {word.article, "article "},
                                                      {word.pronoun, LabelOfPerson(word.person)},
                                                      {word.adjective, "adjective "},
                                                      {word.feminine, "feminine "},
                                                      {word.plural, "plural "},
                                                      {true, LabelOfSpecial(word.word_class)},
                                                      {true, " --> flags: "},
                                                      {flags & kFeminine, "feminine "},
                                                      {flags & kPlural, "plural "},
                                                      {flags & kInfinitive, "infinitive "},
                                                      {flags & kParticiple, "participle "},
                                                      {flags & kSubject, "subjective "},
                                                      {flags & kAfterVerb, "pre-verb "},
                                                      {flags & kAfterNoun, "pre-noun "},
                                                      {flags & kAfterAnd, "pre-and "},
                                                      {flags & kAfterPreposition, "pre-prep "},
                                                      {true, LabelOfPerson(flags & kPerson)}};
  std::string text;
  for (const auto& [holds, label] : labels) {
    if (holds) text += label;
  }
  return text;
}

}  // namespace quorvex::french
