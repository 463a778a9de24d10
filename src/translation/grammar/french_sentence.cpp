#include "translation/grammar/french_sentence.h"

#include <algorithm>
#include <initializer_list>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "translation/grammar/agreement.h"
#include "translation/grammar/french_words.h"

namespace quorvex::french {

namespace {

/// What is known of the noun group that is being said: GrammarState::flags. Numbers set the first
/// bit there, too.
enum GroupFlag : int {
  kPluralGroup = 0x01,
  kFeminineGroup = 0x02,
  kSingularGroup = 0x10,
  kMasculineGroup = 0x20,
  kDoubtful = 0x40,        ///< "il faut les voir": no article, unless a noun follows
  kBehindNoun = 0x80,      ///< the noun has been said: only adjectives go on with it
  kOpenAdjective = 0x100,  ///< "joli" waits for the gender of its noun
  kHasArticle = 0x200,     ///< "les", "mes": more than a number
};

/// What is known of the clause: GrammarState::subject. Its lowest bits are a Person.
enum ClauseFlag : int {
  kPersonMask = 0x0F,
  kFeminineSubject = 0x10,
  kMasculineSubject = 0x20,
  kNounSubject = 0x40,
  kUnclear = 0x80,         ///< no subject can be told from what has been said
  kMayHaveVerb = 0x10000,  ///< "dis" may have been the verb, and "tu" its subject
  kHasVerb = 0x100,
  kReflexiveVerb = 0x200,
  kBehindPreposition = 0x400,  ///< the next noun is no subject
  kBehindAnd = 0x800,          ///< a second subject may follow
  kAfterAvoir = 0x1000,
  kAfterEtre = 0x2000,
  kAgreesWithSubject = 0x4000,  ///< a participle behind "être"
  kInfinitive = 0x8000,
  kHasComplement = 0x20000,  ///< "le nom du père": what "et" adds may belong to either
  kExpectsVerbForm = kAfterAvoir | kAfterEtre | kInfinitive,
};

bool EndsIn(std::string_view text, std::initializer_list<std::string_view> endings) {
  return std::ranges::any_of(endings, [text](auto ending) { return text.ends_with(ending); });
}

bool IsKnown(std::string_view utf8) { return SpellCheckWord(Utf8ToNarrow(utf8)); }

std::string Attach(std::string_view utf8, const std::string& ending) {
  return NarrowToUtf8(WithEnding(Utf8ToNarrow(utf8), '^' + ending));
}

std::string Replace(std::string_view text, std::size_t last, std::string_view ending) {
  return std::string(text.substr(0, text.size() - last)).append(ending);
}

/// The form that the verb has behind its pronoun; empty when the written one may be right.
std::string FormFor(Person person, const std::string& verb) {
  const bool is_participle = EndsIn(verb, {"é", "ez"});
  switch (person) {
    case Person::kJe:
    case Person::kTu:
      if (person == Person::kTu && EndsIn(verb, {"e", "ra"})) return verb + 's';
      if (is_participle) return Attach(verb, "ais");
      if (EndsIn(verb, {"ait"})) return Replace(verb, 1, "s");
      return EndsIn(verb, {"t", "d", "i"}) && !verb.ends_with("ai") ? Attach(verb, "z") : "";
    case Person::kIl:
      if (is_participle) return Attach(verb, "ait");
      if (EndsIn(verb, {"ais", "ux"})) return Replace(verb, 1, "t");
      return verb.ends_with('i') ? verb + 't' : "";
    case Person::kIls:
      if (is_participle) return Attach(verb, "aient");
      if (EndsIn(verb, {"ait", "ais"})) return Replace(verb, 1, "ent");
      if (verb.ends_with("rons")) return Replace(verb, 1, "t");
      return verb.ends_with('e') ? verb + "nt" : "";
    case Person::kNous:
      return verb.ends_with("ront") ? Replace(verb, 1, "s") : "";
    case Person::kVous:
      return verb.ends_with("é") ? Attach(verb, "ez") : "";
    default:
      return "";
  }
}

/// Whether this is a colour that may have another word behind it, and then stays as it is: "des
/// murs vert foncé".
bool MayBeShaded(const std::string& adjective) {
  constexpr std::string_view kColors = " bleu vert brun blond châtain jaune rose ";
  return kColors.find(' ' + adjective + ' ') != std::string_view::npos;
}

/// Whether an "e" at the end of the adjective would be silent: "joli" sounds like "jolie". Where
/// the "e" would be heard, the masculine form that was written was also meant.
bool HasSilentFeminine(std::string_view adjective) {
  const bool is_heard = EndsIn(adjective, {"d", "m", "n", "x", "t", "s", "er", "f", "c", "g"});
  return !adjective.ends_with('e') && (!is_heard || adjective.ends_with("ct"));
}

/// Whether the noun is a time, which is no subject: "deux heures après la police arrive".
bool IsTime(const std::string& noun) {
  constexpr std::string_view kTimes =
      " seconde minute heure jour soir matin nuit semaine mois an année fois ";
  const std::string singular = noun.ends_with('s') ? noun.substr(0, noun.size() - 1) : noun;
  return kTimes.find(' ' + noun + ' ') != std::string_view::npos ||
         kTimes.find(' ' + singular + ' ') != std::string_view::npos;
}

/// Whether the noun has a number of its own more often than it is counted: "12 rue Pasteur", "du 3
/// octobre", "page 2 ligne 5".
bool IsNumberedThing(const std::string& noun) {
  constexpr std::string_view kNumbered =
      " rue avenue boulevard place chemin route impasse quai allée cours square janvier février "
      "mars "
      "avril mai juin juillet août septembre octobre novembre décembre page ligne paragraphe "
      "alinéa "
      "article pièce étage bâtiment appartement virgule ";
  return kNumbered.find(' ' + noun + ' ') != std::string_view::npos;
}

class Sentence {
 public:
  explicit Sentence(GrammarState& grammar) : group_(grammar.flags), clause_(grammar.subject) {}

  /// Takes the next word of the sentence, and returns it as it ought to be written.
  std::string Follow(const Word& word) {
    // "le 3 octobre", "la pièce 12": such a number counts nothing.
    if (group_ & kSingularGroup && group_ & kPluralGroup) group_ = 0;
    switch (word.role) {
      case Role::kAdverb:
        return word.text;
      case Role::kClause:
      case Role::kDimClause:
        group_ = 0;
        clause_ = word.role == Role::kDimClause ? kUnclear : 0;
        return word.text;
      case Role::kAnd:
        group_ = 0;
        if (IsBehindNounSubject()) {
          clause_ |= clause_ & kHasComplement ? kUnclear : kBehindAnd;
        } else {
          clause_ = 0;
        }
        return word.text;
      case Role::kSubjectOrObject:
        if (IsObjectPlace()) {
          if (word.person == person()) clause_ |= kReflexiveVerb;  // "nous nous sommes parlé"
          return word.text;
        }
        [[fallthrough]];
      case Role::kSubject:
        FollowPronoun(word);
        return word.text;
      case Role::kReflexive:
        clause_ |= kReflexiveVerb;
        return word.text;
      case Role::kObject:
        if (word.text == "en" && !ExpectsVerb()) FollowPreposition(false);
        return word.text;
      case Role::kArticle:
        if (ExpectsVerb()) return word.text;
        [[fallthrough]];
      case Role::kDeterminer:
      case Role::kNumber:
        FollowDeterminer(word);
        return word.text;
      case Role::kPreposition:
      case Role::kBeforeInfinitive:
        FollowPreposition(word.role == Role::kBeforeInfinitive);
        return word.text;
      case Role::kAvoir:
      case Role::kEtre:
      case Role::kModal:
        return FollowAuxiliary(word);
      default:
        return FollowContent(word);
    }
  }

  /// Returns the ending of the adjective before the noun, which had to wait for the noun's gender:
  /// "joli" gets an "e" from "maison".
  std::string TakeEndingOfAdjective() { return std::exchange(adjective_ending_, {}); }

  void EndVerb() {
    if (ExpectsVerb()) clause_ |= kHasVerb;
  }

 private:
  Person person() const { return static_cast<Person>(clause_ & kPersonMask); }
  bool HasPronounSubject() const {
    return person() != Person::kNone && !(clause_ & (kNounSubject | kHasVerb | kUnclear));
  }
  /// Whether the verb of a noun is still to come: "le témoin"
  bool IsBehindNounSubject() const { return (clause_ & (kNounSubject | kHasVerb)) == kNounSubject; }
  /// Whether the verb of a pronoun is still to come: "il les"
  bool ExpectsVerb() const { return HasPronounSubject() && !(clause_ & kExpectsVerbForm); }
  bool IsObjectPlace() const {
    return (clause_ & (kPersonMask | kUnclear | kBehindPreposition | kExpectsVerbForm)) != 0;
  }

  void FollowPronoun(const Word& word) {
    if (clause_ & kExpectsVerbForm && clause_ & kHasVerb) return;  // "avez-vous vu"
    if (clause_ & kBehindPreposition) {                            // "avec elle"
      clause_ &= ~(kBehindPreposition | kInfinitive);
      return;
    }
    group_ = 0;
    const int unclear = clause_ & kMayHaveVerb ? kUnclear : 0;
    clause_ = static_cast<int>(word.person) | unclear | (word.feminine ? kFeminineSubject : 0) |
              (word.masculine ? kMasculineSubject : 0);
  }

  void FollowPreposition(bool takes_infinitive) {
    group_ = 0;
    if (ExpectsVerb()) clause_ |= kUnclear;  // "te souviens tu de"
    clause_ &= ~kExpectsVerbForm;
    clause_ |= kBehindPreposition | kHasComplement | (takes_infinitive ? kInfinitive : 0);
  }

  void FollowDeterminer(const Word& word) {
    if (word.role == Role::kNumber && group_ & kSingularGroup) {  // "le trois octobre"
      group_ = 0;
      return;
    }
    const bool stands_before_verb =
        clause_ & (kInfinitive | kUnclear) ||
        (IsBehindNounSubject() && !(clause_ & (kBehindAnd | kBehindPreposition)));
    const bool may_be_object = word.role == Role::kArticle && stands_before_verb;
    const bool is_number =
        word.role != Role::kArticle && word.plural && group_ & kPluralGroup;  // "les deux"
    const bool has_article = word.role != Role::kNumber || group_ & kHasArticle;
    group_ = (has_article ? kHasArticle : 0) | (word.plural ? kPluralGroup : kSingularGroup) |
             (word.feminine ? kFeminineGroup : 0) | (word.masculine ? kMasculineGroup : 0) |
             (may_be_object || is_number ? kDoubtful : 0);
    if (may_be_object) {
      // "par le passé" is no infinitive, "il faut le signer" is one.
      if (clause_ & kBehindPreposition) clause_ &= ~kInfinitive;
      return;
    }
    clause_ &= ~kExpectsVerbForm;
    if (clause_ & (kBehindPreposition | kHasVerb | kUnclear) || is_number) return;
    if (clause_ & kBehindAnd) {
      clause_ = static_cast<int>(Person::kIls) | kNounSubject;
    } else if (clause_ & kNounSubject) {
      // A second noun. In "l'un des hommes" the first one stays the subject, but "cette nuit mon
      // frère" leaves it open which one is.
      if (word.text != "des") clause_ = kUnclear;
    } else {
      clause_ = static_cast<int>(word.plural ? Person::kIls : Person::kIl) | kNounSubject |
                (word.feminine ? kFeminineSubject : 0) | (word.masculine ? kMasculineSubject : 0);
    }
  }

  std::string FollowAuxiliary(const Word& word) {
    std::string text = word.text;
    bool fits = clause_ & kAgreesWithSubject;  // "elle a été"
    if (!(clause_ & kAfterAvoir)) {
      const bool is_finite = !(clause_ & (kInfinitive | kHasVerb));
      if (is_finite) text = AgreeVerb(word);
      fits = is_finite && ReadWord(text).person == person() &&
             !(clause_ & (kReflexiveVerb | kUnclear));
    }
    group_ = 0;
    clause_ &= ~(kExpectsVerbForm | kAgreesWithSubject | kBehindPreposition);
    clause_ |= kHasVerb | (fits ? kAgreesWithSubject : 0) | FormBehind(word.role);
    return text;
  }

  static int FormBehind(Role role) {
    return role == Role::kAvoir ? kAfterAvoir : role == Role::kEtre ? kAfterEtre : kInfinitive;
  }

  void FollowName() {
    group_ = 0;
    const bool is_subject = !(clause_ & (kBehindPreposition | kHasVerb | kUnclear));
    if (is_subject && clause_ & kBehindAnd) {
      clause_ = static_cast<int>(Person::kIls) | kNounSubject;
    } else if (is_subject && person() == Person::kNone) {
      clause_ = static_cast<int>(Person::kIl) | kNounSubject;
    }
    clause_ &= ~(kBehindPreposition | kExpectsVerbForm);
  }

  std::string FollowContent(const Word& word) {
    if (word.is_name) {
      FollowName();
      return word.text;
    }
    if (clause_ & kExpectsVerbForm && (group_ == 0 || group_ & kDoubtful)) {
      const std::string form = AgreeVerbForm(word);
      clause_ &= ~kExpectsVerbForm;
      if (form != word.text || word.IsOnly(kVerbBit) || group_ == 0) {
        clause_ &= ~kBehindPreposition;
        group_ = 0;
        return form;
      }
    }
    if (ExpectsVerb()) {
      const std::string verb = AgreeVerb(word);
      clause_ |= kHasVerb;
      return verb;
    }
    if (group_ != 0) return FollowGroup(word);
    clause_ &= ~kBehindPreposition;
    if (IsBehindNounSubject()) {
      const bool is_verb = word.IsOnly(kVerbBit);
      const std::string verb = is_verb ? AgreeVerb(word) : word.text;
      clause_ |= is_verb ? kHasVerb : kUnclear;
      return verb;
    }
    if (!(clause_ & kHasVerb)) clause_ |= kUnclear | (word.MayBe(kNounBit) ? 0 : kMayHaveVerb);
    return word.text;
  }

  /// The finite verb in the form that its subject asks for.
  std::string AgreeVerb(const Word& word) const {
    const std::string& text = word.text;
    if (clause_ & (kUnclear | kHasVerb) || person() == Person::kNone) return text;
    if (EndsIn(text, {"soussigné"}) || text.size() < 3) return text;
    if (clause_ & kNounSubject) {
      const bool is_sure =
          person() == Person::kIls && (text.ends_with("ait") || text.ends_with('e'));
      if (!is_sure) return text;
    }
    const std::string form = FormFor(person(), text);
    return !form.empty() && IsKnown(form) ? form : text;
  }

  /// The infinitive or participle in the form that the words before it ask for.
  std::string AgreeVerbForm(const Word& word) const {
    const std::string& text = word.text;
    const bool may_be_noun = group_ & kFeminineGroup && text.ends_with("té");  // "la cité"
    if (word.MayBe(kNounBit) || may_be_noun) return text;
    if (clause_ & kInfinitive) {
      const std::string form = EndsIn(text, {"é", "ez"}) ? Replace(text, 2, "er") : text;
      return IsKnown(form) ? form : text;
    }
    std::string form = text;
    const bool is_infinitive =
        clause_ & kAfterAvoir && text.ends_with("er") && word.IsOnly(kVerbBit);
    if (text.ends_with("ez") || is_infinitive) form = Replace(text, 2, "é");
    if (!IsKnown(form)) return text;
    if (!(clause_ & kAfterEtre) || !(clause_ & kAgreesWithSubject)) return form;
    return AgreeParticiple(form);
  }

  std::string AgreeParticiple(const std::string& participle) const {
    const bool is_plural = person() == Person::kIls || person() == Person::kNous;
    const bool has_gender = clause_ & (kFeminineSubject | kMasculineSubject);
    if (!has_gender || !EndsIn(participle, {"é", "i", "u"})) return participle;
    const std::string form =
        participle + (clause_ & kFeminineSubject ? "e" : "") + (is_plural ? "s" : "");
    return IsKnown(form) ? form : participle;
  }

  std::string FollowGroup(const Word& word) {
    const bool is_adjective = word.MayBe(kAdjectiveBit) && !word.MayBe(kNounBit);
    if (group_ & kBehindNoun) {
      if (is_adjective) return AgreeAdjective(word);
      group_ = 0;
      return FollowContent(word);
    }
    if (word.IsOnly(kVerbBit) || (group_ & kDoubtful && !word.MayBe(kNounBit))) {
      group_ = 0;
      return FollowContent(word);
    }
    if (is_adjective) {
      if (HasSilentFeminine(word.text)) {
        group_ |= kOpenAdjective;
        return word.text;
      }
      return group_ & kPluralGroup ? Pluralize(word.text) : word.text;
    }
    return FollowNoun(word);
  }

  std::string FollowNoun(const Word& word) {
    const bool is_known = word.MayBe(kNounBit);
    if (is_known) group_ |= word.MayBe(kFeminineBit) ? kFeminineGroup : kMasculineGroup;
    if (is_known && group_ & kOpenAdjective) {
      adjective_ending_ =
          std::string(group_ & kFeminineGroup ? "e" : "") + (group_ & kPluralGroup ? "s" : "");
    }
    group_ = (group_ & ~(kOpenAdjective | kDoubtful)) | kBehindNoun;
    const bool is_subject = clause_ & kNounSubject && !(clause_ & (kHasVerb | kBehindPreposition));
    if (is_subject && !(clause_ & (kFeminineSubject | kMasculineSubject)) && !IsInComplement()) {
      if (group_ & kFeminineGroup) clause_ |= kFeminineSubject;
      if (group_ & kMasculineGroup) clause_ |= kMasculineSubject;
    }
    if (is_subject && IsTime(word.text)) clause_ |= kUnclear;
    clause_ &= ~kBehindPreposition;
    if (!(group_ & kPluralGroup)) return word.text;
    if (!(group_ & kHasArticle) && IsNumberedThing(word.text)) {
      group_ = 0;
      clause_ |= kUnclear;
      return word.text;
    }
    const std::string plural = Pluralize(word.text);
    if (!EndsIn(plural, {"s", "x", "z"})) clause_ |= kUnclear;  // "les vaincre serait"
    return plural;
  }

  /// Whether the group only belongs to the subject: "l'une des femmes".
  bool IsInComplement() const {
    return (person() == Person::kIls) != ((group_ & kPluralGroup) != 0);
  }

  static std::string Pluralize(const std::string& text) {
    if (EndsIn(text, {"s", "x", "z", "al", "ail"}) || MayBeShaded(text)) return text;
    const std::string plural = Attach(text, "s");
    return IsKnown(plural) ? plural : text;
  }

  std::string AgreeAdjective(const Word& word) const {
    const std::string& text = word.text;
    const bool is_silent = HasSilentFeminine(text);
    const bool has_gender = group_ & (kFeminineGroup | kMasculineGroup);
    if (MayBeShaded(text) || (is_silent && !has_gender)) return text;
    // "des femmes grand" get "grandes", since "grands" would be wrong for sure.
    const bool takes_e =
        group_ & kFeminineGroup && !text.ends_with('e') && (is_silent || group_ & kPluralGroup);
    const std::string form = takes_e ? text + 'e' : text;
    const std::string agreed = group_ & kPluralGroup ? Pluralize(form) : form;
    return IsKnown(agreed) ? agreed : text;
  }

  int& group_;
  int& clause_;
  std::string adjective_ending_;
};

}  // namespace

void AgreeWord(CTranEntry& unit, GrammarState& grammar) {
  grammar.values = {grammar.flags, grammar.subject, 0};
  Sentence sentence(grammar);
  const std::string written = NarrowToUtf8(unit.text);
  const std::vector<std::string> words = SplitElided(NarrowToUtf8(ToLowerCase(unit.text)));
  for (std::size_t i = 0; i + 1 < words.size(); ++i) {
    if (!words[i].empty()) sentence.Follow(ReadWord(words[i]));
  }
  const std::string& last = words.back();
  if (last.empty()) return;
  Word word = ReadWord(last, words.size() == 1 ? unit.word_class : 0);
  word.is_name = IsUpperLetter(unit.text[unit.text.size() - Utf8ToNarrow(last).size()]);
  const std::string agreed = sentence.Follow(word);
  // A phrase that comes from one entry is right as it stands, and has its verb: "avez-vous".
  const bool is_phrase = written.find_first_of(" -") != std::string::npos;
  if (is_phrase) sentence.EndVerb();
  if (is_phrase || word.is_name) return;
  if (agreed != last) {
    const std::string start = written.substr(0, written.size() - last.size());
    unit.text = Utf8ToNarrow(start + agreed);
  }
  const std::string ending = sentence.TakeEndingOfAdjective();
  if (ending.empty() || written.size() != last.size()) return;
  unit.text.insert(0, '^' + ending + ' ');
  unit.code = TranCode::kSuffix;
  unit.space_before = false;
  unit.lead_text.clear();
}

void AgreeSuffix(std::string& suffix, const GrammarState& grammar) {
  const bool is_conditional = suffix == "^rait";
  switch (static_cast<Person>(grammar.subject & kPersonMask)) {
    case Person::kJe:
      if (is_conditional) suffix = "^rais";
      break;
    case Person::kTu:
      if (suffix == "^ra") suffix = "^ras";
      if (suffix == "^rai" || is_conditional) suffix = "^rais";
      break;
    case Person::kIl:
      if (suffix == "^rai") suffix = "^rait";
      break;
    case Person::kNous:
      if (suffix == "^ront") suffix = "^rons";
      break;
    case Person::kVous:
      if (suffix == "^rai" || is_conditional) suffix = "^rez";
      break;
    case Person::kIls:
      if (suffix == "^rai" || is_conditional) suffix = "^raient";
      break;
    default:
      break;
  }
}

void FollowPrefix(const CTranEntry& unit, GrammarState& grammar) {
  std::string text = NarrowToUtf8(ToLowerCase(unit.text));
  std::erase(text, '^');
  if (text.ends_with('\'')) Sentence(grammar).Follow(ReadWord(text));
}

}  // namespace quorvex::french
