#include "translation/text/said_rows.h"

#include <algorithm>
#include <array>

#include "core/language/language_rules.h"
#include "core/language/word_class.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "translation/text/said_codes.h"
#include "translation/text/said_quantities.h"

namespace quorvex {

namespace {

constexpr BigNumber kHundred = 100;

/// One of the numbers in a row.
struct Part {
  explicit Part(std::string_view text) : value(ValueOfWords(text)), count(value) {
    std::vector<std::string> words = SplitString(text, ' ');
    if (words.size() > 1 && FindCurrency(words.back()) >= 0) words.pop_back();
    const BigNumber unit = ValueOfWords(words.back());
    const auto is_larger = [unit](const std::string& word) {
      return TakesGroupWord(word) && ValueOfWords(word) > unit;
    };
    // "five hundred", "one fifty thousand", but not "one thousand five hundred"
    const bool is_product =
        words.size() > 1 && unit >= kHundred && std::ranges::none_of(words, is_larger);
    if (is_product) count = value / unit;
    goes_on_behind_magnitude = !HasMagnitude() && std::ranges::any_of(words, TakesGroupWord);
    const BigNumber ten = ValueOfWords(words[0]);
    const BigNumber digit = words.size() > 1 ? ValueOfWords(words[1]) : 0;
    may_end_behind_ten =
        ten >= 20 && ten < kHundred && digit < 10 && digit > (words.size() > 2 ? 0 : 1);
  }

  bool HasMagnitude() const { return count != value; }
  bool IsDigit() const { return value < 10; }
  bool HasTwoDigits() const { return value >= 10 && value < kHundred; }
  bool IsRoundTen() const { return HasTwoDigits() && value % 10 == 0; }

  BigNumber value;
  BigNumber count;                        ///< of "five hundred" the five
  bool goes_on_behind_magnitude = false;  ///< "five hundred ten"
  bool may_end_behind_ten = false;        ///< "thirty five", whose five may count what follows
};

/// "two, three", "ten, fifteen", "four, five hundred", but not "sixteen thirty"
bool IsGuess(const Part& low, const Part& high) {
  constexpr BigNumber kSmall = 10, kNear = 4;
  const BigNumber least = high.HasMagnitude() && !low.HasMagnitude() ? low.value : low.count;
  const bool are_rounded = least % 5 == 0 && high.count % 5 == 0;
  return least != 0 && least < high.count && high.count <= 2 * least &&
         (least <= kSmall || are_rounded || high.count - least <= kNear);
}

bool AreFeetAndInches(const Part& feet, const Part& inches) {
  constexpr BigNumber kFewestFeet = 4, kMostFeet = 7, kMostInches = 11;
  return feet.value >= kFewestFeet && feet.value <= kMostFeet && inches.value >= 1 &&
         inches.value <= kMostInches;
}

/// Number words, which may be several numbers, with what stands around them. The first of the rules
/// below that holds decides what they are.
class Row {
 public:
  Row(std::string_view words, const std::vector<std::string>& numbers, const Amount& amount,
      const CTranEntry& next, const TranState& state)
      : words_(SplitString(words, ' ')),
        parts_(numbers.begin(), numbers.end()),
        digits_(amount.Digits()),
        counted_(WhatIsCounted(amount, next, state)),
        next_(next),
        state_(state),
        before_(WordBefore(state)) {
    is_sum_ = FindCurrency(words_.back()) >= 0;
    if (is_sum_ && words_.size() > 1) words_.pop_back();
  }

  SaidRow::Kind GetKind() const;
  bool IsCounted() const { return counted_ != Counted::kNothing; }
  /// Whether an unclear row is more likely two numbers than one. Then a word and digits are written
  /// as such: "in phase one 12 patients got it".
  bool AreSeveral() const {
    return !IsOne() && !IsLong() &&
           (MayEndSize() || (!IsOfCode() && (MayEndLabel() || CountsHundreds() || NamesSize())));
  }

 private:
  struct Rule {
    bool (Row::*holds)() const;
    SaidRow::Kind kind;
  };
  static const Rule kRules[];

  // What the words are by themselves
  const Part& low() const { return parts_[parts_.size() - 2]; }
  const Part& high() const { return parts_.back(); }
  bool IsOne() const { return parts_.size() == 1; }
  bool IsLong() const { return parts_.size() > 2; }

  bool IsRising() const {
    const auto falls = [](const Part& low, const Part& high) { return !IsGuess(low, high); };
    return std::ranges::adjacent_find(parts_, falls) == parts_.end();
  }

  bool IsReadOut() const { return IsLong() && std::ranges::all_of(parts_, &Part::IsDigit); }

  /// "five two" and "five ten", which are 52 and 510 only in a code
  bool EndsInDigit() const { return high().IsDigit() || (high().value == 10 && IsRising()); }

  bool AreYears() const {
    return quorvex::MayBeYear(DigitsOf(low().value), DatePlace::kBeforeYear) &&
           high().value == low().value % kHundred + 1;
  }

  bool AreShares() const {
    return low().IsRoundTen() && high().IsRoundTen() && low().value + high().value == kHundred;
  }

  // What stands in front of them
  bool IsBehindArticle() const { return before_ == "a" || before_ == "an"; }

  bool IsBehindSum() const { return state_.date == DatePlace::kBehindSum; }
  bool IsOfPrice() const { return state_.topic == SentenceTopic::kPrice; }

  // What follows them
  bool IsBeforeName() const {
    return IsName(next_) && next_.text.size() > 1 && !BelongsToHour(next_.text);
  }

  /// "line" and "page" ask for digits.
  bool IsOfCode() const {
    return IsBehindCodeName(state_) || state_.number_style != CNumStr::kByRange;
  }

  bool IsBeforeTime() const { return NamesTime(next_); }

  bool IsRate() const { return quorvex::IsRate(next_); }

  bool LooksLikeHour() const {
    constexpr BigNumber kLastHour = 12, kLastMinute = 59;
    return !IsLong() && low().value >= 1 && low().value <= kLastHour && high().HasTwoDigits() &&
           high().value <= kLastMinute;
  }

  // The rules for all numbers, also for one

  /// In digits the lower number would be another one: "two or 300".
  bool EndsEstimate() const {
    if (state_.date != DatePlace::kWithinEstimate) return false;
    const auto is_magnitude = [](const std::string& word) {
      return ValueOfWords(word) >= kHundred;
    };
    const auto magnitude = std::ranges::find_if(words_, is_magnitude);
    // In "ninety to one hundred" the first number has a magnitude of its own.
    return magnitude != words_.begin() && magnitude != words_.end() &&
           ValueOfWords(words_[0]) > 1 && std::all_of(magnitude + 1, words_.end(), is_magnitude);
  }

  bool IsOneOfOtherLanguage() const { return IsOne() && GetLanguageRules().language != kEnglish; }

  bool CountsNumbers() const {
    const bool is_part =
        words_.size() == 1 && words_[0] == "one" &&
        (next_.code == TranCode::kOrdinalWord || IsAmong(next_.text, " half quarter "));
    return (NamesNumbers(next_) || is_part) && !IsDigitChar(words_[0].front());
  }

  bool CountsBills() const {
    static constexpr std::array<BigNumber, 7> kBills = {1, 2, 5, 10, 20, 50, 100};
    return is_sum_ && IsOne() && words_.size() > 1 && state_.singular_currency &&
           IsAmong(next_.text, " bill bills ") &&
           std::ranges::find(kBills, high().value) == kBills.end();
  }

  bool CountsHundredsAlone() const {
    return next_.IsPluralEnding() && words_.size() == 2 && words_[1] == "hundred" &&
           high().count < 10 && !IsAmong(before_, " the low mid high upper ");
  }

  /// What stands behind the hundreds may belong to the next words.
  bool MayEndAtMagnitude() const {
    constexpr BigNumber kLastCount = 15, kLastWithRest = 200;  // "102 years old"
    constexpr std::string_view kBehindOne =
        " for at in from that who which had cost came went did ";
    const std::string& link = GetLanguageRules().numbers.group_word;
    auto end = std::find(words_.rbegin(), words_.rend(), link).base();
    const bool has_link = end != words_.begin();
    if (!has_link) end = std::find_if(words_.rbegin(), words_.rend(), TakesGroupWord).base();
    if (end == words_.begin() || end == words_.end() || BearsDigits(state_)) return false;
    const BigNumber rest = ValueOfWords(JoinStrings({end, words_.end()}, ' '));
    const std::string_view word = FirstWord(next_.text);
    // "she got one hundred two times a day", "he took two hundred fifty three times a day"
    const BigNumber last = ValueOfWords(words_.back());
    if (word == "times" && !has_link && last > 1 && last <= kLastCount) return true;
    if (rest > kLastCount && rest < kHundred) return false;
    if (has_link && (IsAmong(word, " of was were ") || (rest == 1 && IsAmong(word, kBehindOne)))) {
      return true;
    }
    if (rest > kLastCount) return false;
    // "in two thousand and three people were hurt"
    const bool may_be_year = has_link && state_.date == DatePlace::kBeforeYear && rest > 1;
    if (may_be_year && NamesSeveral(next_)) return true;
    const bool is_singular = IsAmong(word, " year month week day hour minute time ");
    return ValueOfWords(JoinStrings(words_, ' ')) >= kLastWithRest &&
           ((rest == 1 && is_singular) || IsAmong(word, " years months weeks days hours minutes "));
  }

  /// "she got two point five three times a day", "it was three point five ten days ago", but "two
  /// point two five hours" and "three point one twenty five inches"
  bool MayEndInDecimals() const {
    const auto point = std::ranges::find(words_, GetLanguageRules().numbers.decimal_word);
    if (words_.end() - point < 3) return false;
    const std::vector<std::string> places =
        SplitGroups(JoinStrings({point + 1, words_.end()}, ' '));
    const Part last(places.back());
    if (places.size() < 2 || last.value == 0) return false;
    if (IsAmong(FirstWord(next_.text), " times people men women children ")) return true;
    if (!last.IsDigit()) return IsBeforeTime() || counted_ == Counted::kThings;
    const bool is_quarter = last.value == 5 && IsAmong(places[0], " two seven ");
    const bool is_length = next_.text == "seconds" ||
                           (is_quarter && (next_.text == "hours" || !IsBehindReading())) ||
                           IsAmong(before_, " worked billed charged spent waited lasted for ");
    return IsBeforeTime() && !is_length;
  }

  /// "we had thirty five hundred milliliter bottles", but "a thirty five hundred gallon tank"
  bool MayCountSizes() const {
    return IsOne() && counted_ == Counted::kSize && words_.size() > 2 &&
           parts_[0].may_end_behind_ten && !IsBehindDeterminer();
  }

  /// "his temperature was one hundred two hours later"
  bool MayEndInReading() const {
    return IsOne() && IsBehindReading() && state_.date == DatePlace::kBehindMeasure &&
           IsBeforeTime() && words_.size() > 1 && !TakesGroupWord(words_.back());
  }

  bool IsVision() const {
    const bool is_vision = state_.topic == SentenceTopic::kVision || next_.text == "vision";
    return is_vision && words_.size() > 1 && words_[0] == "twenty";
  }

  bool IsMillionWithDigit() const {
    constexpr BigNumber kMillion = 1'000'000;
    const BigNumber last = ValueOfWords(words_.back());
    return words_.size() > 1 && ValueOfWords(words_[words_.size() - 2]) >= kMillion && last >= 1 &&
           last <= 9;
  }

  /// Others are decimals: "it closed at one point two million".
  bool IsPointInTime() const {
    const bool is_moment = before_ == "at" && !IsOfAmounts(state_.topic) && !NamesMeasure(next_) &&
                           !TakesGroupWord(words_.back()) && !is_sum_;
    return words_.size() > 2 && words_[0] == "one" &&
           words_[1] == GetLanguageRules().numbers.decimal_word &&
           (is_moment || (before_ == "by" && IsBeforeTime()));
  }

  // The rules for several
  bool CountsSeconds() const {
    return !IsLong() && low().IsDigit() && high().HasMagnitude() && high().value == 1000;
  }

  bool CountsSomethings() const { return next_.text.starts_with("something"); }

  bool IsBesideHour() const {
    return next_.text == "at" && state_.date == DatePlace::kBeforeHour && before_ == "and";
  }

  /// "one two three go"
  bool CountsUp() const {
    return IsReadOut() && parts_[0].value != 0 && AreConsecutive() && !BearsDigits(state_) &&
           !IsBeforeName() && !IsBehindArticle() && before_ != "the";
  }

  bool CountsUpThings() const { return counted_ == Counted::kThings && CountsUp(); }

  /// The last digits of a card and an answer may count up by themselves.
  bool CountsAloud() const { return before_.empty() && !IsOfCode() && CountsUp(); }

  /// "at two oh three two oh five and two ten"
  bool AreHours() const {
    constexpr std::size_t kOfTwoHours = 6;
    return before_ == "at" && parts_.size() == kOfTwoHours && parts_[1].value == 0 &&
           parts_[4].value == 0;
  }

  /// "the oh eight oh nine school year", but "the oh six hundred note"
  bool AreShortYears() const {
    return before_ == "the" && words_[0] == "oh" && !TakesGroupWord(words_.back());
  }

  /// "it was ten oh five" and "I paid ten oh five", which may be an hour, 10.05 or 1005
  bool IsUnclearWithZero() const {
    constexpr BigNumber kLastHour = 12;
    const DatePlace place = PlaceOfNumber(state_, next_);
    const bool may_be_reading = place == DatePlace::kBeforeReading || parts_[0].value >= 10;
    const bool is_clear = BearsDigits(state_) || IsBeforeName() || before_ == "check" ||
                          state_.number_style != CNumStr::kByRange ||
                          (MayBeBeforeHour(place) && place != DatePlace::kBeforeReading);
    return parts_.size() == 3 && parts_[0].value >= 1 && parts_[0].value <= kLastHour &&
           parts_[1].value == 0 && high().IsDigit() && !IsCounted() &&
           (state_.date == DatePlace::kBehindOpenEvent || IsBehindSum() ||
            (may_be_reading && !is_clear));
  }

  bool CountsOnPage() const { return !IsLong() && BearsLabel(next_, state_); }

  /// "page one twelve lines four to ten", but "page six two names"
  bool MayNameLines() const {
    return CountsOnPage() && LeavesHundredOut() &&
           IsAmong(FirstWord(next_.text), " lines paragraphs ");
  }

  bool AreConsecutive() const {
    const auto leaps = [](const Part& low, const Part& high) {
      return high.value != low.value + 1;
    };
    return std::ranges::adjacent_find(parts_, leaps) == parts_.end();
  }

  bool IsBehindLabels() const {
    // "the last four digits were one two and three"
    const bool may_be_code = state_.date == DatePlace::kBehindCode && low().IsDigit();
    return before_.size() > 3 && before_.ends_with('s') && !may_be_code &&
           IsAmong(next_.text, " and or ");
  }

  /// "exhibits one two and three"
  bool ListsNumbers() const { return IsBehindLabels() && AreConsecutive() && low().value != 0; }

  /// "units two five and two six", "sections two oh four two oh five and", but "rooms two oh four"
  bool MayListNumbers() const {
    constexpr std::size_t kLongestNumber = 4;
    return IsBehindLabels() && std::ranges::all_of(parts_, &Part::IsDigit) &&
           (parts_.size() > kLongestNumber || std::ranges::count(parts_, 0, &Part::value) == 0);
  }

  /// "a five one ARM"
  bool AreDigitsOfThing() const { return IsBehindArticle() && low().IsDigit() && high().IsDigit(); }

  /// "that one twenty years ago", "no one ten feet away"
  bool BeginsWithPronoun() const {
    return !IsLong() && low().value == 1 && !low().HasMagnitude() &&
           (counted_ == Counted::kMeasure || counted_ == Counted::kThings) &&
           IsAmong(before_, " that this each every no the other another last next first ");
  }

  /// "we saw one fifty feet ahead"
  bool IsDistance() const {
    constexpr std::string_view kAmounts =
        " about around approximately roughly maybe like is was by than over under to almost nearly "
        "least went drove driven walked ran ";
    return counted_ == Counted::kMeasure && !IsLong() && LeavesHundredOut() &&
           IsAmong(FirstWord(next_.text), " feet yards miles ") && !IsAmong(before_, kAmounts) &&
           !before_.empty();
  }

  /// "his sugar was two fifty four hours later"
  bool IsBehindReading() const {
    const DatePlace place = state_.date;
    return IsAmong(before_, " was is were weighed measured read over ") &&
           (place == DatePlace::kBehindMeasure || place == DatePlace::kBehindBe ||
            place == DatePlace::kBehindOpenEvent);
  }

  /// "he left two twenty years ago": nobody counts years without their hundred.
  bool IsTime() const {
    return counted_ == Counted::kMeasure && LeavesHundredOut() &&
           (IsAmong(FirstWord(next_.text), " years months weeks days minutes seconds percent ") ||
            ((before_ == "at" || IsBehindReading()) && IsAmong(FirstWord(next_.text), " hours ")));
  }

  /// "at nine thirty five milligrams were given", "he took two fifty three times a day"
  bool MayCountDigit() const {
    if (IsLong() || !high().may_end_behind_ten || is_sum_) return false;
    const std::string_view word = FirstWord(next_.text);
    const bool may_be_hour = before_ == "at" && low().value <= 12 && !IsOfAmounts(state_.topic) &&
                             MayBeBeforeHour(PlaceOfNumber(state_, next_)) &&
                             !IsAmong(word, " miles feet pounds degrees percent ");
    return IsCounted() && (may_be_hour || word == "times");
  }

  /// "a two by six sixteen feet long", but "fifty by one twenty feet"
  bool MayEndSize() const {
    constexpr BigNumber kWidest = 12, kLongest = 24;
    return state_.date == DatePlace::kWithinSize && !IsLong() && counted_ == Counted::kMeasure &&
           low().value > 1 && low().value <= kWidest && high().value <= kLongest;
  }

  /// "in phase one twelve patients got the drug", "from bay nine forty sheets fell"
  bool MayEndLabel() const {
    constexpr std::string_view kLabels =
        " phase stage group team class grade level cohort arm study trial test round session shift "
        "step area zone district site building wing aisle row lane bay gate dock pod plant camp "
        "batch table type number ";
    const bool is_label = IsAmong(before_, kLabels);
    const bool may_bear_digits =
        counted_ == Counted::kThings && next_.text != "of" && BearsDigits(state_);
    return !IsLong() && !high().IsDigit() && IsCounted() && counted_ != Counted::kSize &&
           (is_label || may_bear_digits);
  }

  /// "by two thirty kids were out", "around six forty two shots rang out"
  bool IsHourOrCount() const {
    const bool is_exact = high().value % 5 != 0 && IsAmong(before_, " about around ");
    return counted_ == Counted::kThings && LooksLikeHour() &&
           (is_exact ||
            (MayBeBeforeHour(state_.date) && IsAmong(before_, " by before after until ")));
  }

  /// "of the fifty ten were broken"
  bool CountsPart() const {
    return !IsLong() && before_ == "the" && IsAmong(next_.text, " were are have had ");
  }

  /// "he bought one two years ago", "I was there at nine ten minutes later"
  bool IsCountOrEstimate() const {
    return !IsLong() && IsBeforeTime() && IsRising() &&
           ((before_ == "at" && low().value <= 12) ||
            (low().value == 1 &&
             !IsAmong(before_, " for about took takes maybe like in within least around was ")));
  }

  /// "he stood about five eleven", "no taller than five eleven", "between five ten and six feet"
  bool IsHeightOrAmount() const {
    return AreFeetAndInches(low(), high()) &&
           (before_ == "than" || (before_ == "between" && state_.topic != SentenceTopic::kEvent) ||
            (state_.topic == SentenceTopic::kAmount &&
             IsAmong(before_, " at about around like maybe probably ")));
  }

  /// "two five hundred page reports", "ten two hundred fifty unit vials": only the first number can
  /// lack its hundred.
  bool CountsHundreds() const {
    return !IsLong() && low().value > 0 && high().value >= kHundred && !LeavesHundredOut() &&
           !IsRising() && !BearsDigits(state_) && (low().IsDigit() || IsCounted() || NamesSize());
  }

  /// "we had twenty fifty page reports", but "the nineteen ninety crash"
  bool NamesSize() const {
    const std::string_view word = FirstWord(next_.text);
    const int word_class = GuessWordClass(word);
    return next_.code == TranCode::kText && !IsName(next_) && !IsCounted() && word != "sir" &&
           !IsBehindDeterminer() && (word_class == kUnknownClass || word_class == kNoun);
  }

  /// "two dogs, one forty pounds and one sixty pounds"
  bool MayBeOneOfSeveral() const {
    return !IsLong() && low().value == 1 && high().HasTwoDigits() &&
           counted_ == Counted::kMeasure && IsAmong(before_, " , and ");
  }

  /// "two nine one one calls"
  bool CountsCalls() const {
    constexpr std::size_t kParts = 4;
    return parts_.size() == kParts && digits_.ends_with("911") && IsCounted() &&
           !BearsDigits(state_);
  }

  /// "three ten ninety nine forms"
  bool IsLongCount() const { return IsLong() && IsCounted() && !BearsDigits(state_); }

  /// "after nine eleven", "at the seven eleven", but not "at nine eleven" and "room seven eleven"
  bool IsNameOfOther() const {
    const bool is_day = low().value == 9 && (!MayBeBeforeHour(PlaceOfNumber(state_, next_)) ||
                                             IsAmong(before_, " since before after until till "));
    return !IsLong() && high().value == 11 && (is_day || low().value == 7) &&
           !BearsDigits(state_) && !NamesMeasure(next_);
  }

  bool IsHourOfEvent() const {
    return before_ == "at" &&
           IsSaidHour(JoinStrings(words_, ' '), PlaceOfNumber(state_, next_), next_, before_);
  }

  bool IsHourOfArmy() const {
    return IsAmong(FirstWord(next_.text), " hour hours ") && !IsCounted() &&
           ValueOf(digits_) < BigNumber(2400);
  }

  bool IsYearOrCount() const {
    return IsAmong(next_.text, " times ") && quorvex::MayBeYear(digits_, state_.date) && !IsLong();
  }

  bool IsYear() const {
    const bool is_measured =
        counted_ == Counted::kMeasure ||
        (counted_ == Counted::kSize && (IsRising() || FirstWord(next_.text) == "year"));
    return !is_measured && quorvex::MayBeYear(digits_, state_.date);
  }

  bool GuessesCount() const {
    // "ten twenty dollar bills" may be ten of them.
    return IsCounted() && IsRising() && (counted_ != Counted::kSize || IsBehindArticle()) &&
           // "section ten twelve of the code", but "I read that section ten twelve times"
           (!IsBehindCodeName(state_) || counted_ == Counted::kMeasure ||
            IsSurelyCounted(digits_, next_));
  }

  /// "a two fifty five hundred policy", which pays 250 for one and 500 for all
  bool AreLimits() const {
    return !IsLong() && low().IsDigit() && high().count > 9 &&
           high().value == high().count * kHundred;
  }

  /// "two fifty", "ten fifty" and "one fifty thousand" are said without their hundred. Nobody says
  /// "thirty hundred" or "one fifteen hundred".
  bool LeavesHundredOut() const {
    const bool may_count_hundreds =
        low().value < 20 || (low().value < kHundred && !low().IsRoundTen());
    return may_count_hundreds && high().count >= 10 && high().count < kHundred &&
           high().value != high().count * kHundred;
  }

  /// "twelve packs", which are things of this size
  bool IsPackSize() const {
    static constexpr std::array<BigNumber, 4> kSizes = {12, 18, 24, 30};
    return IsAmong(next_.text.substr(0, next_.text.find(' ')), " pack packs ") &&
           std::ranges::find(kSizes, high().value) != kSizes.end();
  }

  /// "two twenty three caliber", but "two forty caliber casings"
  bool IsRifleCaliber() const {
    static constexpr std::array<BigNumber, 8> kOfPistols = {22, 25, 32, 38, 40, 44, 45, 50};
    return FirstWord(next_.text) == "caliber" &&
           std::ranges::find(kOfPistols, high().value) == kOfPistols.end();
  }

  /// In "two fifty dollar bills" there are two.
  bool CountsLast() const {
    if (low().value == 0 || high().value == 0) return false;
    switch (counted_) {
      case Counted::kSize:
        return !LeavesHundredOut() || !(IsBehindArticle() || IsRifleCaliber());
      case Counted::kMeasure:
        return !LeavesHundredOut();
      case Counted::kThings:
        return high().IsDigit() || IsPackSize();
      default:
        return false;
    }
  }

  /// "three hundred forty nine ninety five" may have cents, and "one million two fifty" thousands.
  bool IsUnclearAmount() const {
    const bool are_years = AreYears() && !IsCounted();
    return counted_ != Counted::kSize && high().HasTwoDigits() && !are_years &&
           std::ranges::any_of(parts_, &Part::goes_on_behind_magnitude);
  }

  /// "he was about five seven five eight"
  bool AreTheirHeights() const { return IsBehindPerson() && AreHeights(); }

  bool AreHeights() const {
    if (parts_.size() % 2 != 0 || IsBeforeName()) return false;
    for (std::size_t i = 0; i < parts_.size(); i += 2) {
      if (!AreFeetAndInches(parts_[i], parts_[i + 1])) return false;
    }
    return IsBehindBe(state_.date) || IsBehindArticle() ||
           IsAmong(before_, " , stood stands measured measures ");
  }

  /// A number with cents may stand there: "seventeen fifty an hour", "I paid two fifty".
  bool MayBeSum() const {
    return (IsRate() && !IsBehindNoun(state_)) || IsBehindSum() || IsOfPrice() ||
           before_ == "for" || state_.question == Question::kAnswersAmount ||
           state_.date == DatePlace::kBehindBe;
  }

  /// Others may be amounts with cents or dates: "I paid one twenty nine ninety nine", "four nine
  /// twenty one".
  bool IsLongCode() const {
    // "oh two thirty", "nineteen oh five"
    const bool has_zero = parts_[0].value == 0 || (parts_.size() == 3 && parts_[1].value == 0);
    const bool may_be_sum = MayBeSum() || state_.date == DatePlace::kBehindOpenEvent;
    // "one twenty fifteen Main", but not "two nineteen ninety nine Fords"
    const bool is_house = IsBeforeName() && !next_.text.ends_with('s');
    return IsLong() && (IsOfCode() || (!may_be_sum && (has_zero || is_house)));
  }

  bool IsRoundTheClock() const {
    return low().value == 24 && high().value == 7 && !IsBehindCodeName(state_);
  }

  bool IsHourOrHouse() const {
    const bool is_open =
        state_.date == DatePlace::kNone || state_.date == DatePlace::kBehindOpenEvent ||
        (IsAmong(before_, " about around approximately roughly like maybe probably ") &&
         !IsOfAmounts(state_.topic));
    const std::string_view name = next_.text;
    return is_open && LooksLikeHour() && IsBeforeName() && !CountsPeople(name) &&
           !NamesStreet(name.substr(name.rfind(' ') + 1));
  }

  bool GuessesDigit() const { return high().IsDigit() && IsRising() && !IsOfCode(); }

  bool IsCodeWithDigit() const {
    // "Highway nine two or three miles", "page twelve one through nineteen"
    return EndsInDigit() && IsOfCode() && !IsAmong(next_.text, " or to through ");
  }

  bool IsReadingOrHour() const {
    return state_.date == DatePlace::kBeforeReading && !IsNoSaidPair();
  }

  bool IsHour() const {
    constexpr BigNumber kLastHour = 12, kFirstFullMinute = 10;
    const bool may_be_price = IsOfPrice() && state_.date != DatePlace::kBeforeHour;
    return MayBeBeforeHour(PlaceOfNumber(state_, next_)) && low().value <= kLastHour &&
           high().value >= kFirstFullMinute && !high().HasMagnitude() && !IsRate() && !may_be_price;
  }

  bool MayBeGuess() const { return IsRising() && !IsRate(); }
  bool IsNumbered() const { return IsBehindNoun(state_) || IsBehindNumberedThing(state_); }

  /// Few pairs are guesses without a word for what is counted.
  bool GuessesAlone() const {
    constexpr BigNumber kLastCentury = 20;
    if (!MayBeGuess()) return false;
    // "thirty five thirty six", but "nineteen twenty" is a year. Nobody is one: "I was twenty
    // twenty one".
    const bool may_be_year = low().value == kLastCentury - 1 || low().value == kLastCentury;
    const bool is_next = high().value == low().value + 1 && (!may_be_year || IsBehindPerson());
    const bool are_tens = low().IsRoundTen() && high().IsRoundTen();
    // "sixty sixty five", but not "room sixty sixty five"; "fifty five sixty" may have cents
    const bool tells_no_price = state_.topic == SentenceTopic::kAmount && !IsBehindSum();
    const bool are_fives = (low().IsRoundTen() || (low().value % 5 == 0 && tells_no_price)) &&
                           high().value == low().value + 5;
    const bool is_numbered = IsNumbered();
    return high().HasMagnitude() || (is_next && !is_numbered) ||
           ((are_tens || (are_fives && !is_numbered)) && low().value > kLastCentury);
  }

  // Nothing may tell if "two fifty" is an hour, a sum with cents or a number of hundreds. Such a
  // pair stays as it was said, since each other form may be wrong. Later words may tell more.

  bool IsNoSaidPair() const {
    const bool is_pair = low().value < kHundred && high().HasTwoDigits();
    return !is_pair || state_.number_style != CNumStr::kByRange || next_.text == "over";
  }

  bool IsAmount() const {
    const bool is_named = state_.topic == SentenceTopic::kAmount && !IsBehindSum();
    return !IsRate() && (is_named || (IsOfPrice() && low().value == 1));
  }

  bool IsBehindPerson() const { return state_.date == DatePlace::kBehindPronounBe; }

  bool MayBeYear() const {
    return !NamesSize() && !IsBehindPerson() &&
           quorvex::MayBeYear(DigitsOf(low().value * kHundred + high().value),
                              DatePlace::kBeforeYear);
  }

  bool IsBehindLabel() const {
    const bool is_letter =
        before_.size() == 1 && IsLetter(before_.front()) && !IsAmong(before_, " I a ");
    // "in ten sixty six", but "I ran a mile in six thirty"
    const bool may_be_year = state_.date == DatePlace::kBeforeYear && !low().IsDigit();
    return IsBehindCodeName(state_) || state_.date == DatePlace::kBehindMeasure || may_be_year ||
           is_letter;
  }

  bool IsAlone() const {
    return state_.date == DatePlace::kNone || state_.date == DatePlace::kBehindDayName ||
           state_.date == DatePlace::kWithinEstimate;
  }

  bool IsBehindDeterminer() const { return IsAmong(before_, kDeterminers); }

  bool IsHourOrAmount() const {
    const bool is_quarter = high().value == 15 || high().value == 30 || high().value == 45;
    const bool may_end_size =
        state_.date == DatePlace::kWithinSize &&
        (is_quarter || state_.number_style != CNumStr::kByRange);  // "on page 3 by two ten"
    return (state_.topic == SentenceTopic::kMove || may_end_size) && before_ == "by" &&
           LooksLikeHour();
  }

  bool IsHourOfThing() const {
    return IsBehindDeterminer() && LooksLikeHour() && high().value % 5 == 0;
  }

  bool IsNumberOfThing() const {
    // "of two fifty", but "a score of twenty eight thirty" and "a thirty two thirty four"
    const bool may_be_size = IsRising() && low().value > 12;
    return (IsBehindDeterminer() && !may_be_size) || IsBehindNoun(state_) ||
           (low().IsDigit() && IsAmong(before_, " by over under above below of than "));
  }

  std::vector<std::string> words_;
  std::vector<Part> parts_;
  bool is_sum_ = false;
  std::string digits_;
  Counted counted_;
  const CTranEntry& next_;
  const TranState& state_;
  std::string before_;
};

const Row::Rule Row::kRules[] = {
    {&Row::EndsEstimate, SaidRow::kUnclear},  // "two or three hundred"
    {&Row::IsOneOfOtherLanguage, SaidRow::kOneNumber},
    {&Row::CountsNumbers, SaidRow::kUnclear},        // "both thirty eights", "one third"
    {&Row::CountsBills, SaidRow::kUnclear},          // "two hundred dollar bills"
    {&Row::CountsHundredsAlone, SaidRow::kUnclear},  // "two hundreds and three fifties"
    {&Row::MayEndAtMagnitude, SaidRow::kUnclear},    // "one for two hundred and one for three"
    {&Row::IsVision, SaidRow::kUnclear},             // "his vision is twenty one hundred"
    {&Row::IsMillionWithDigit, SaidRow::kUnclear},   // "it cost two million five"
    {&Row::IsPointInTime, SaidRow::kUnclear},        // "at one point two men came"
    {&Row::MayEndInDecimals, SaidRow::kUnclear},     // "two point five three times a day"
    {&Row::MayEndInReading, SaidRow::kUnclear},      // "his fever was one hundred two hours later"
    {&Row::MayCountSizes, SaidRow::kUnclear},        // "thirty five hundred milliliter bottles"
    {&Row::IsOne, SaidRow::kOneNumber},
    // From here on there are several numbers.
    {&Row::CountsSeconds, SaidRow::kUnclear},     // "he counted one one thousand, two one thousand"
    {&Row::IsBesideHour, SaidRow::kUnclear},      // "it was one ten at nine and one twenty at ten"
    {&Row::MayNameLines, SaidRow::kUnclear},      // "page one twelve lines four to ten"
    {&Row::CountsOnPage, SaidRow::kCount},        // "on page six two names"
    {&Row::ListsNumbers, SaidRow::kEstimate},     // "exhibits one two and three"
    {&Row::MayListNumbers, SaidRow::kUnclear},    // "units two five and two six"
    {&Row::CountsSomethings, SaidRow::kUnclear},  // "two twenty somethings"
    {&Row::BeginsWithPronoun, SaidRow::kCount},   // "that one twenty years ago"
    {&Row::CountsUpThings, SaidRow::kEstimate},   // "one two three times"
    {&Row::CountsAloud, SaidRow::kUnclear},       // "one two three go"
    {&Row::MayBeOneOfSeveral, SaidRow::kUnclear},  // "and one sixty pounds"
    {&Row::CountsCalls, SaidRow::kUnclear},        // "two nine one one calls"
    {&Row::AreHours, SaidRow::kUnclear},           // "at two oh three two oh five"
    {&Row::AreShortYears, SaidRow::kUnclear},      // "the oh eight oh nine school year"
    {&Row::IsUnclearWithZero, SaidRow::kUnclear},  // "it was ten oh five"
    {&Row::AreTheirHeights, SaidRow::kHeights},    // "he was five seven five eight"
    {&Row::IsReadOut, SaidRow::kOneNumber},        // "two oh five", "five five five"
    {&Row::IsNameOfOther, SaidRow::kUnclear},      // "after nine eleven", "at the seven eleven"
    {&Row::MayCountDigit, SaidRow::kUnclear},      // "at nine thirty five milligrams were given"
    {&Row::IsHourOfEvent, SaidRow::kOneNumber},    // "at ten fifteen shots were fired"
    {&Row::IsHourOfArmy, SaidRow::kOneNumber},     // "at sixteen forty five hours"
    {&Row::IsYearOrCount, SaidRow::kUnclear},      // "since nineteen ninety three times a year"
    {&Row::IsYear, SaidRow::kOneNumber},           // "the twenty twenty five elections"
    {&Row::IsHourOrCount, SaidRow::kUnclear},      // "by two thirty kids were out"
    {&Row::IsCountOrEstimate, SaidRow::kUnclear},  // "he bought one two years ago"
    {&Row::MayEndSize, SaidRow::kUnclear},         // "a two by six sixteen feet long"
    {&Row::GuessesCount, SaidRow::kEstimate},      // "thirty forty people"
    {&Row::IsUnclearAmount, SaidRow::kUnclear},    // "three hundred forty nine ninety five"
    {&Row::CountsLast, SaidRow::kCount},           // "two fifty milligram tablets"
    {&Row::MayEndLabel, SaidRow::kUnclear},        // "in phase one twelve patients got it"
    {&Row::IsDistance, SaidRow::kUnclear},         // "we saw one fifty feet ahead"
    {&Row::IsTime, SaidRow::kUnclear},             // "he left two twenty years ago"
    {&Row::IsLongCount, SaidRow::kUnclear},        // "three ten ninety nine forms"
    {&Row::AreLimits, SaidRow::kUnclear},          // "two fifty five hundred limits"
    {&Row::CountsHundreds, SaidRow::kUnclear},     // "four two hundred fifty unit vials"
    {&Row::IsCounted, SaidRow::kOneNumber},        // "two fifty dollars"
    {&Row::AreHeights, SaidRow::kHeights},         // "he was about five ten five eleven"
    {&Row::IsLongCode, SaidRow::kOneNumber},       // "my code is forty one twelve nine"
    {&Row::IsLong, SaidRow::kUnclear},             // "four nine twenty one"
    // From here on there are two numbers, and nothing that is counted follows.
    {&Row::AreYears, SaidRow::kYears},             // "two thousand twelve thirteen"
    {&Row::IsRoundTheClock, SaidRow::kUnclear},    // "open twenty four seven"
    {&Row::CountsPart, SaidRow::kUnclear},         // "of the fifty ten were broken"
    {&Row::GuessesDigit, SaidRow::kUnclear},       // "three four Americans"
    {&Row::IsHourOrHouse, SaidRow::kUnclear},      // "it was nine thirty Mary"
    {&Row::AreDigitsOfThing, SaidRow::kUnclear},   // "a five one ARM"
    {&Row::IsBeforeName, SaidRow::kOneNumber},     // "forty fifty Elm Street"
    {&Row::AreShares, SaidRow::kShares},           // "a sixty forty split"
    {&Row::IsHeightOrAmount, SaidRow::kUnclear},   // "he stood about five eleven"
    {&Row::IsReadingOrHour, SaidRow::kUnclear},    // "I took his pulse at one ten"
    {&Row::IsHour, SaidRow::kOneNumber},           // "we left around six ten"
    {&Row::IsCodeWithDigit, SaidRow::kOneNumber},  // "unit five two"
    {&Row::EndsInDigit, SaidRow::kUnclear},        // "the motion passed five two"
    {&Row::GuessesAlone, SaidRow::kEstimate},      // "she is thirty five thirty six"
    {&Row::IsHourOrAmount, SaidRow::kUnclear},     // "I lowered the blinds by eight thirty"
    {&Row::IsNoSaidPair, SaidRow::kOneNumber},     // "one forty over ninety"
    {&Row::IsAmount, SaidRow::kOneNumber},         // "the speed was one ten", "it sold for one ten"
    {&Row::MayBeSum, SaidRow::kUnclear},           // "it sold for two fifty"
    {&Row::MayBeYear, SaidRow::kOneNumber},        // "nineteen ninety"
    {&Row::IsBehindLabel, SaidRow::kOneNumber},    // "my badge number is twelve fourteen"
    {&Row::IsAlone, SaidRow::kUnclear},            // "seventeen fifty"
    {&Row::IsHourOfThing, SaidRow::kUnclear},      // "a two fifteen appointment"
    {&Row::IsNumberOfThing, SaidRow::kOneNumber},  // "a seven thirty seven"
};

SaidRow::Kind Row::GetKind() const {
  const auto rule = std::ranges::find_if(
      kRules, [this](const Rule& candidate) { return (this->*candidate.holds)(); });
  return rule == std::end(kRules) ? SaidRow::kUnclear : rule->kind;
}

std::vector<std::string> JoinPairs(const std::vector<std::string>& numbers) {
  std::vector<std::string> pairs;
  for (std::size_t i = 0; i < numbers.size(); i += 2) {
    pairs.push_back(numbers[i] + ' ' + numbers[i + 1]);
  }
  return pairs;
}

/// Of "eight hundred five five five" the end of the "eight hundred"; npos for other numbers.
std::size_t FindDigitsBehindHundred(std::string_view words, const std::vector<DigitGroup>& groups) {
  constexpr std::size_t kFewestDigits = 3;
  const std::string& hundred = GetLanguageRules().numbers.words[NumberRules::kHundred];
  const auto is_digit = [](const DigitGroup& group) { return group.digits.size() == 1; };
  const bool are_read_out = groups.size() > kFewestDigits && groups[0].digits.ends_with("00") &&
                            std::all_of(groups.begin() + 1, groups.end(), is_digit);
  const std::size_t start = are_read_out ? words.find(hundred) : words.npos;
  return start == words.npos ? start : start + hundred.size();
}

}  // namespace

SaidRow SplitRow(std::string_view said, const CTranEntry& next, const TranState& state) {
  // "two" and the strokes 3 and 25 are two of 325.
  const std::string words = JoinDigits(said, IsLetter(said.front()));
  const NumberReading reading = ReadNumber(words);
  if (reading.amounts.size() != 1 || reading.is_ordinal || !reading.is_whole) return {};
  const Amount& amount = reading.amounts[0];
  const auto from_words = std::ranges::count_if(amount.groups, &DigitGroup::from_words);
  const bool is_fraction = amount.groups.empty() && !HasDigit(words);  // "point five three"
  if (from_words == 0 && !is_fraction) return {};
  const bool has_digits = from_words != std::ssize(amount.groups);
  const auto has_zero_in_front = [](const DigitGroup& group) {
    return !group.from_words && group.digits.starts_with('0');
  };
  if (std::ranges::any_of(amount.groups, has_zero_in_front)) return {};  // "two 0 5 pounds"

  std::size_t cut = FindDigitsBehindHundred(words, amount.groups);
  SaidRow row{SaidRow::kCount, {}};
  if (cut == words.npos) {
    row.numbers = amount.groups.size() > 1 ? SplitGroups(words) : std::vector{words};
    const Row numbers(words, row.numbers, amount, next, state);
    row.kind = numbers.GetKind();
    // Digits are an hour or a code unless something is counted, and "nine 1 1 calls" are no nine.
    if (has_digits && (row.kind == SaidRow::kUnclear || !numbers.IsCounted())) {
      if (row.kind != SaidRow::kUnclear || !numbers.AreSeveral()) return {};
      row.kind = SaidRow::kCount;
    }
    if (row.kind == SaidRow::kHeights) row.numbers = JoinPairs(row.numbers);
    if (row.kind != SaidRow::kCount) return row;
    cut = words.size() - row.numbers.back().size() - 1;
  }
  row.numbers = {words.substr(0, cut), words.substr(cut + 1)};
  return row;
}

SaidRow SplitHours(std::string_view words) {
  if (std::ranges::any_of(words, IsDigitChar)) return {};  // "1 2 30 a.m." is half past twelve
  const std::vector<std::string> texts = SplitGroups(words);
  const std::vector<Part> parts(texts.begin(), texts.end());
  const auto is_quarter = [&](std::size_t i) {
    const BigNumber minutes = parts[i].value;
    return minutes == 15 || minutes == 30 || minutes == 45;
  };
  const auto follows = [&](std::size_t i, bool may_be_same) {
    const BigNumber hour = parts[0].value;
    return hour >= 1 && hour <= 12 &&
           (parts[i].value == hour % 12 + 1 || (may_be_same && parts[i].value == hour));
  };
  std::size_t second = 0;
  if (parts.size() == 3 && is_quarter(2) && follows(1, true)) second = 1;
  if (parts.size() == 3 && is_quarter(1) && follows(2, false)) second = 2;
  if (parts.size() == 4 && is_quarter(1) && is_quarter(3) && follows(2, true)) second = 2;
  if (second == 0) return {};
  const std::size_t cut = texts[0].size() + (second == 2 ? texts[1].size() + 1 : 0);
  return {SaidRow::kHours, {std::string(words.substr(0, cut)), std::string(words.substr(cut + 1))}};
}

bool IsHeight(std::string_view words) {
  const std::vector<std::string> said = SplitString(words, ' ');
  return said.size() == 2 && AreFeetAndInches(Part(said[0]), Part(said[1]));
}

bool MakeEstimate(std::string_view low, std::string_view high) {
  return IsGuess(Part(low), Part(high));
}

}  // namespace quorvex
