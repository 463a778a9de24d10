#include "translation/grammar/french_endings.h"

#include <algorithm>
#include <initializer_list>

#include "core/language/words.h"
#include "core/text/code_page.h"
#include "translation/grammar/agreement.h"

namespace quorvex::french {

namespace {

using Texts = std::initializer_list<std::string_view>;

/// Later rules overrule earlier ones.
class EndingChoice {
 public:
  EndingChoice(std::string_view text, const Word& word, TranState& state)
      : text_(NarrowToUtf8(text)), word_(word), state_(state), person_(word.context & kPerson) {}

  std::string Choose() {
    if (Sees(kPlural)) ChoosePlural();
    if (Sees(kPlural) && (person_ == 0 || person_ == kThirdPerson)) ChooseForAuxiliary();
    if (word_.verb && person_ != 0) ChooseForPerson();
    if (word_.verb) ChooseParticipleOrInfinitive();
    ChooseForNous();
    if (word_.adjective) ChooseFeminine();
    // "-aux" sounds different, so the reporter has written what was said.
    const bool names = word_.noun || word_.adjective;
    if (names && !word_.feminine && ending_ == "^s" && EndsIn({"al"})) ending_.clear();
    return ending_;
  }

 private:
  bool Sees(int flag) const { return (word_.context & flag) != 0; }
  bool EndsIn(Texts endings) const {
    return std::ranges::any_of(endings, [this](auto ending) { return text_.ends_with(ending); });
  }
  int& flags() { return state_.grammar.flags; }

  void ChoosePlural() {
    if (word_.adjective && !Sees(kAfterAnd)) ending_ = Sees(kFeminine) ? "^es" : "^s";
    if (word_.noun && !word_.adjective) ending_ = "^s";
    if (!word_.verb || (word_.noun && !Sees(kSubject)) || !EndsIn({"e", "ait"})) return;
    // "nous" is plural too, but its ending is heard.
    if (person_ != 0 && person_ != kThirdPerson && EndsIn({"e"})) return;
    ending_ = "^ent";
    word_.verb = word_.feminine = false;
    word_.context &= ~kFeminine;
    flags() &= ~kFeminine;
  }

  void ChooseForAuxiliary() {
    const std::string_view verb = std::string_view(text_).substr(ElidedLength(text_));
    const auto is = [verb](Texts forms) { return std::ranges::find(forms, verb) != forms.end(); };
    const bool is_of_etre = is({"serez", "serais", "serait", "étais", "était"});
    if (is_of_etre || is({"avez", "avais", "avait", "aurez", "aurais", "aurait"}))
      ending_ = "^aient";
    if (verb == "soit") ending_ = "^ent";
    if (is_of_etre || verb == "soit") flags() |= kPlural;
  }

  void ChooseForPerson() {
    const bool speaks_or_hears = person_ == kFirstPerson || person_ == kSecondPerson;
    const bool is_singular = !word_.plural && !Sees(kPlural);
    const bool ends_silently =
        (EndsIn({"t", "d", "i"}) && !EndsIn({"ai"})) || (person_ == kSecondPerson && EndsIn({"e"}));
    if (ends_silently && is_singular) {
      if (speaks_or_hears) ending_ = "^z";
      if (person_ == kThirdPerson && !EndsIn({"t"}) && !FollowsAuxiliary()) ending_ = "^t";
    }
    if (EndsIn({"é", "ez"}) && Sees(kSubject)) ChooseImperfect();
    const bool is_only_verb = (word_.word_class & kKindBits) == kVerbBit;
    if (person_ == kSecondPerson && (EndsIn({"ra"}) || (EndsIn({"a"}) && is_only_verb)))
      ending_ = "^s";
    if (EndsIn({"rait"}) && speaks_or_hears) ending_ = "^ais";
    if (EndsIn({"rait"}) && !speaks_or_hears && Sees(kPlural)) ending_ = "^aient";
    if (person_ == kVous && EndsIn({"ais", "ait"})) ending_ = "^ez";
  }

  void ChooseImperfect() {
    if (Sees(kPlural)) {
      if (person_ == kThirdPerson) ending_ = "^aient";
    } else {
      ending_ = person_ == kVous ? "^ez" : person_ == kThirdPerson ? "^ait" : "^ais";
    }
  }

  bool FollowsAuxiliary() const {
    const int before = LookUpClass(state_.previous);
    return before == kFormOfEst || before == kFormOfAvoir || before == kFormOfSont;
  }

  void ChooseParticipleOrInfinitive() {
    if (Sees(kParticiple) && EndsIn({"i", "u", "é"})) {
      if (Sees(kFeminine)) ending_ = "^e";
      if (Sees(kPlural) || person_ == kFirstPerson) ending_ = "^s";
      if (Sees(kFeminine) && Sees(kPlural)) ending_ = "^es";
    }
    if (Sees(kInfinitive) && EndsIn({"é", "ez"})) {
      ending_ = "^er";
      flags() &= ~(kPerson | kSubject | kPlural);
    }
  }

  void ChooseForNous() {
    const bool is_verb =
        word_.verb || word_.word_class == kFormOfAvoir || word_.word_class == kFormOfSont;
    const bool after_nous = person_ == kFirstPerson && Sees(kSubject) && Sees(kPlural);
    if (is_verb && after_nous && EndsIn({"ont"}) && text_ != "ont" && text_ != "sont")
      ending_ = "^ons";
  }

  /// An "e" that would be heard is the reporter's to write.
  void ChooseFeminine() {
    if (ending_.empty() && Sees(kFeminine)) ending_ = "^e";
    const bool would_be_heard = EndsIn({"d", "m", "n", "x", "t", "er"}) && !EndsIn({"ct"});
    if ((ending_ == "^e" || ending_ == "^es") && would_be_heard) ending_.clear();
  }

  const std::string text_;  ///< in UTF-8, as this file is
  Word word_;
  TranState& state_;
  const int person_;
  std::string ending_;
};

}  // namespace

void AgreeSuffix(std::string& suffix, int subject) {
  const int person = subject & kSubject ? subject & kPerson : 0;
  if (suffix == "^rai" || suffix == "^rait") {
    if (subject & kPlural) {
      suffix = "^raient";
    } else if (person & kVous) {
      suffix = "^rez";
    } else if (person == kSecondPerson || (person == kFirstPerson && suffix == "^rait")) {
      suffix = "^rais";
    } else if (person != kFirstPerson) {
      suffix = "^rait";
    }
  } else if (suffix == "^ra" && person == kSecondPerson) {
    suffix = "^ras";
  } else if (suffix == "^ront" && person == kFirstPerson && subject & kPlural) {
    suffix = "^rons";
  }
}

void AgreeWord(std::string& text, const Word& word, TranState& state) {
  const std::string ending = EndingChoice(text, word, state).Choose();
  if (ending.empty()) return;
  const std::size_t start = text.rfind(' ') + 1;
  const std::string written = text.substr(start);
  const std::string agreed = WithEnding(written, ending);
  // A class is often guessed from the ending, and a guess must not make a word into none.
  if (SpellCheckWord(agreed) || !SpellCheckWord(written))
    text.replace(start, written.size(), agreed);
}

}  // namespace quorvex::french
