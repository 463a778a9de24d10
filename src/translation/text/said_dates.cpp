#include "translation/text/said_dates.h"

#include <algorithm>
#include <string>
#include <unordered_map>
#include <utility>

#include "core/language/language_rules.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_forms.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "translation/text/said_codes.h"
#include "translation/text/said_quantities.h"
#include "translation/text/said_rows.h"
#include "translation/text/tran_state.h"

namespace quorvex {

namespace {

constexpr BigNumber kFirstYear = 1900;
constexpr BigNumber kLastYear = 2099;

bool IsMonth(std::string_view word) {
  constexpr std::string_view kMonths =
      " January February March April May June July August September October November December "
      "Jan. Feb. Mar. Apr. Jun. Jul. Aug. Sep. Sept. Oct. Nov. Dec. ";
  return kMonths.find(' ' + std::string(word) + ' ') != kMonths.npos;
}

bool IsYear(std::string_view digits) {
  const auto value = ValueOf(digits);
  return value && *value >= kFirstYear && *value <= kLastYear;
}

/// "3", "3rd", "third"
bool IsDay(std::string_view word) {
  constexpr BigNumber kLastDay = 31;
  const NumberReading reading = ReadNumber(word);
  if (!reading.is_whole || reading.amounts.size() != 1) return false;
  const auto value = ValueOf(reading.amounts[0].Digits());
  return value && *value >= 1 && *value <= kLastDay;
}

/// "two", "15"
bool IsCount(const std::string& word) {
  constexpr BigNumber kHighestCounted = 99;
  const NumberReading reading = ReadNumber(word);
  if (!reading.is_whole || reading.is_ordinal || reading.amounts.size() != 1) return false;
  const Amount& amount = reading.amounts[0];
  if (amount.groups.size() != 1 || !amount.decimals.empty() || amount.currency >= 0) return false;
  const auto value = ValueOf(amount.groups[0].digits);
  return value && *value >= 1 && *value <= kHighestCounted;
}

/// Whether a word like "bill" and "price" is a person: "I called Bill at two ten".
bool NamesPerson(std::string_view word) { return word == "Bill" || word == "Price"; }

constexpr std::string_view kFormsOfBe = " am is are was were be been ";
constexpr std::string_view kShortFormsOfBe = " i'm he's she's it's we're you're they're ";

/// All that a word tells of the numbers behind it.
struct SaidWord {
  std::string_view words;
  DatePlace place = DatePlace::kNone;
  SentenceTopic topic = SentenceTopic::kNone;
  Question question = Question::kNone;
};

SaidWord FindWord(const std::string& word) {
  static constexpr SaidWord kWords[] = {
      {" in during throughout year years summer winter spring autumn fall ",
       DatePlace::kBeforeYear},
      {kDeterminers, DatePlace::kBeforeYearOrAmount},
      {" from between by through end beginning middle ", DatePlace::kBeforeYearOrAmount},
      {" start ", DatePlace::kBeforeYearOrAmount, SentenceTopic::kEvent},
      {" since until till before after ", DatePlace::kBeforeHourOrYear},
      {" here there home ", DatePlace::kBehindEvent},
      {" left called came met woke happened occurred leave call come meet wake happen occur "
       "work worked wait waited stay stayed broke sleep asleep bed ",
       DatePlace::kBehindEvent, SentenceTopic::kEvent},
      {" it it's back ", DatePlace::kBehindOpenEvent},
      // They may happen to an amount, too: "the bidding started at two ten".
      {" arrived started began ended finished returned arrive begin return ",
       DatePlace::kBehindOpenEvent, SentenceTopic::kEvent},
      {" where ", DatePlace::kNone, SentenceTopic::kEvent},  // "where were you at ten forty"
      {" monday tuesday wednesday thursday friday saturday sunday "
       "yesterday today tomorrow tonight morning afternoon evening night ",
       DatePlace::kBehindDayName},
      // Behind these, "at two ten" may be no hour.
      {" clocked measured rated speed weight weigh weighs weighed temperature fever pressure sugar "
       "glucose pulse capped peaked stood topped maxed level levels average limit scale gauge "
       "needle meter oven thermostat radar paced bake baked dial enrollment stands ",
       DatePlace::kBehindMeasure, SentenceTopic::kAmount, Question::kNamesAmount},
      {" live lives lived living address ", DatePlace::kBehindMeasure, SentenceTopic::kAmount},
      {" going driving traveling running look looks looked looking ", DatePlace::kBehindMeasure},
      // Behind these, a number may have cents, too.
      {" priced valued refinanced sales sold bought offered price prices rate rates stock stocks "
       "options shares bid bids bidding estimate estimates estimated appraised assessed settled "
       "listed traded trading value total damage damages balance salary salaries wage wages rent "
       "fee fees bonus bill bills bail bond fare premium payment payments deductible copay billed ",
       DatePlace::kBehindMeasure, SentenceTopic::kPrice, Question::kNamesAmount},
      {" pay pays paid paying earn earns earned earning cost costs charge charges charged charging "
       "owe owes owed borrowed lent loaned spent saved donated invested deposited withdrew fined ",
       DatePlace::kBehindSum, SentenceTopic::kNone, Question::kNamesAmount},
      {" make makes making put ", DatePlace::kBehindSum},
      {" check invoice loan deposit paycheck fine tip ticket quote repair ", DatePlace::kNone,
       SentenceTopic::kPaidThing},
      // Behind these, "by" and a number say how much: "it was reduced by two ten".
      {" reduce reduced increase increased decrease decreased exceed exceeded multiply multiplied "
       "divide divided ",
       DatePlace::kNone, SentenceTopic::kDifference},
      {" raise raised lower lowered ", DatePlace::kNone, SentenceTopic::kMove},
      {" vision eyesight acuity hindsight ", DatePlace::kNone, SentenceTopic::kVision},
      {" number ", DatePlace::kBehindCode, SentenceTopic::kNone, Question::kAsksCode},
      {" numbers code pin zip plate badge extension digits social account ",
       DatePlace::kBehindCode},
      {" time ", DatePlace::kBehindTime},
      {" birth birthday birthdate born ", DatePlace::kBehindDateName, SentenceTopic::kNone,
       Question::kAsksBirth},
      {" date dated ", DatePlace::kBehindDateName},
      {" midnight noon o'clock ", DatePlace::kBehindHour},
      {" what what's ", DatePlace::kNone, SentenceTopic::kNone, Question::kAsksWhat},
  };
  // Each word that is written is looked up, in a long day of testimony some 100,000 times.
  static const auto kPlaces = [] {
    std::unordered_map<std::string, const SaidWord*> places;
    for (const SaidWord& each : kWords) {
      for (std::string& one : SplitString(each.words, ' '))
        places.try_emplace(std::move(one), &each);
    }
    return places;
  }();
  if (word.empty() || NamesPerson(word)) return {};
  const auto found = kPlaces.find(ToLowerCase(word));
  return found == kPlaces.end() ? SaidWord{} : *found->second;
}

/// What a word says of a date by itself.
DatePlace OpenDate(const std::string& word) {
  if (IsMonth(word)) return DatePlace::kBehindMonth;
  return IsYear(word) ? DatePlace::kBehindYear : FindWord(word).place;
}

/// What two words say of a date that neither says by itself.
DatePlace OpenDate(std::string_view first, std::string_view second) {
  static constexpr struct {
    std::string_view first, second;
    DatePlace place;
  } kPairs[] = {
      {" as ", " of ", DatePlace::kBeforeYear},
      {" earlier later sooner ", " than ", DatePlace::kBeforeHourOrYear},
      {" clocked ", " in out ", DatePlace::kBehindEvent},
      {" last ", " four ", DatePlace::kBehindCode},    // digits of an account
      {" there ", kFormsOfBe, DatePlace::kBehindSum},  // "there was about two fifty in it"
      // "I put in two thousand"
      {" put took take bring brought pulled chipped ", " in ", DatePlace::kBeforeYearOrAmount},
      // "my taxes for two thousand sixteen"
      {" tax taxes return returns income earnings records statement statements budget report filed "
       "salary salaries wages compensation bonus rent ",
       " for ", DatePlace::kBeforeYearOrAmount},
  };
  const auto found = std::ranges::find_if(kPairs, [&](const auto& pair) {
    return IsAmong(second, pair.second) && IsAmong(first, pair.first);
  });
  return found == std::end(kPairs) ? DatePlace::kNone : found->place;
}

/// "At" tells an hour, but for amounts: "the stock stood at two ten", "we were at one ten", "it was
/// at one ten".
DatePlace FollowAt(DatePlace place, std::string_view before, SentenceTopic topic) {
  const bool is_behind_be = IsAmong(before, kFormsOfBe) || IsAmong(before, kShortFormsOfBe);
  const bool speaks_of_event = topic == SentenceTopic::kEvent;
  switch (place) {
    case DatePlace::kNone:
      return DatePlace::kBeforeHourOrAmount;
    case DatePlace::kBehindEvent:
      return DatePlace::kBeforeHour;
    case DatePlace::kBehindMeasure:
      // "I took his temperature at nine fifteen", "we got to that address at nine forty"
      if (IsAmong(before, " temperature pressure sugar glucose pulse weight ")) {
        return DatePlace::kBeforeReading;
      }
      return before == "address" ? DatePlace::kBeforeHour : DatePlace::kBeforeUnclear;
    case DatePlace::kBehindSum:  // "I'd put him at five ten"
      if (IsAmong(before, " him her them ")) return DatePlace::kBeforeReading;
      [[fallthrough]];
    default: {
      // "I sold two at", "we had 10,200 at", "his pulse was 130 at"
      const bool is_behind_count =
          place == DatePlace::kBehindCount ||
          (HasDigit(before) && (IsOfAmounts(topic) || before.find(',') != before.npos));
      // .. and "the house at"
      if (is_behind_count || topic == SentenceTopic::kSubject) return DatePlace::kBeforeReading;
      if (topic == SentenceTopic::kPrice) return DatePlace::kBeforeUnclear;  // "bail was set at"
      if (IsOfAmounts(topic)) return DatePlace::kBeforeQuarter;
      if (!is_behind_be || speaks_of_event) return DatePlace::kBeforeHour;
      if (place == DatePlace::kBehindOpenEvent) return DatePlace::kBeforeReading;
      return place == DatePlace::kBehindPronounBe ? DatePlace::kBeforeQuarter
                                                  : DatePlace::kBeforeHour;
    }
  }
}

/// Whether an hour may follow the word: "I left the house around six forty", "there from nine ten
/// to ten", "I was in bed by two ten", but not "it was reduced by two ten".
bool OpensHour(DatePlace place, const std::string& word, const std::string& before,
               SentenceTopic topic) {
  const bool may_differ = IsOfAmounts(topic) || topic == SentenceTopic::kDifference ||
                          topic == SentenceTopic::kMove ||
                          IsAmong(before, " down off short rose fell dropped grew won lost beat ");
  const bool tells_deadline = word == "by" && !may_differ;
  const bool has_event =
      topic == SentenceTopic::kEvent || place == DatePlace::kBehindEvent || tells_deadline;
  const bool tells_sum = before == "to";  // "it came to about two fifty"
  return has_event && !tells_sum && !MayBeBeforeHour(place) &&
         IsAmong(word, " about around approximately from between by ");
}

/// The hyphen of "I-5", "C5-6" and "ICD-10", in its own entry or behind what it joins. Behind
/// "five" it joins words.
bool IsHyphenOfCode(std::string_view before, std::string_view word) {
  constexpr std::size_t kLongest = 3;
  if (!word.ends_with('-')) return false;
  const std::string_view name = word == "-" ? before : word.substr(0, word.size() - 1);
  const auto is_sign = [](char c) { return IsUpperLetter(c) || IsDigitChar(c); };
  return !name.empty() && name.size() <= kLongest && std::ranges::all_of(name, is_sign) &&
         (IsDigitChar(name.back()) || ValueOfWords(name) == 0);
}

DatePlace FollowWord(DatePlace place, const std::string& word) {
  constexpr std::string_view kAbout = " about around exactly approximately like now ";
  constexpr std::string_view kMaybe = " just maybe probably ";
  constexpr std::string_view kWithinEvents = " was is would up me him them us you ";
  const bool is_about = IsAmong(word, kAbout), is_rough = is_about || IsAmong(word, kMaybe);
  if (IsAmong(word, " to or and through until ")) {
    if (place == DatePlace::kBehindDay) return DatePlace::kBehindMonth;  // "on May 4 and 5"
    if (place == DatePlace::kBehindYear) return DatePlace::kBeforeYear;
    if (place == DatePlace::kBehindHour || place == DatePlace::kBeforeHourOrAmount) {
      return DatePlace::kBeforeHour;
    }
    if (place == DatePlace::kBehindCount) return DatePlace::kWithinEstimate;
    // "210 through 220", "6/15/21 and"
    if (place == DatePlace::kBehindCode || place == DatePlace::kBehindDateName) return place;
  }
  // "March the third"
  if (IsBehindMonth(place) && word == "the") return place;
  // "The time on the monitor is ten oh two."
  if (place == DatePlace::kBehindTime && IsAmong(word, kFormsOfBe)) return DatePlace::kBeforeHour;
  if (IsBehindBe(place) && (is_rough || IsAmong(word, " only roughly or to "))) return place;
  if (const DatePlace opened = OpenDate(word); opened != DatePlace::kNone) return opened;
  if (MayBeBeforeHour(place) && is_rough) return place;
  const bool is_behind_amount = place == DatePlace::kBehindMeasure ||
                                place == DatePlace::kBehindSum || place == DatePlace::kBehindCode ||
                                place == DatePlace::kBehindDateName;
  const bool is_within = IsAmong(word, kWithinEvents) || IsAmong(word, kMaybe);
  if (is_behind_amount && (is_within || IsAmong(word, kFormsOfBe))) return place;
  if (place == DatePlace::kBehindCode && IsAmong(word, " dash hyphen slash ")) return place;
  if (place == DatePlace::kBehindSum && is_about) return place;
  if (place == DatePlace::kBehindEvent || place == DatePlace::kBehindOpenEvent) {
    if (is_about) return DatePlace::kBeforeHourOrAmount;
    if (is_within) return place;
  }
  if (IsClockTime(word)) return DatePlace::kBehindHour;
  if (place == DatePlace::kBeforeYear && (is_rough || IsAmong(word, " early mid late was is "))) {
    return place;
  }
  if (IsBehindMonth(place) && IsDay(word)) return DatePlace::kBehindDay;
  if (word == "," && place == DatePlace::kBehindHour) return DatePlace::kBeforeHourOrAmount;
  // "two, three hundred", "ten, maybe fifteen thousand"
  if (place == DatePlace::kBehindCount && word == ",") return DatePlace::kWithinEstimate;
  if (place == DatePlace::kWithinEstimate && IsAmong(word, " or maybe probably ")) return place;
  if (word == "," || word == "of") {
    return place == DatePlace::kBehindCount ? DatePlace::kBehindOther : place;
  }
  // "Yes, and at nine thirty he left."
  const bool is_mark = !IsLetter(word.front()) && !IsDigitChar(word.front());
  const bool is_opening = is_mark || IsAmong(word, " and but so then yes no well ");
  if (place == DatePlace::kNone && is_opening) return place;
  if (IsAmong(word, " i you he she we they ")) return DatePlace::kBehindPronoun;
  if (IsAmong(word, kShortFormsOfBe)) return DatePlace::kBehindPronounBe;
  if (IsAmong(word, kFormsOfBe)) {
    return place == DatePlace::kBehindPronoun ? DatePlace::kBehindPronounBe : DatePlace::kBehindBe;
  }
  if (std::ranges::count(word, '/') == 2) return DatePlace::kBehindDateName;  // "6/15/21"
  if (IsCount(word)) return DatePlace::kBehindCount;
  return IsDigitChar(word.front()) ? DatePlace::kBehindCode : DatePlace::kBehindOther;
}

/// "When did you leave?" "Two thousand, I think."
bool AnswersYear(const TranState& state) {
  return IsAnswerTo(Question::kAnswersYear, state) || IsAnswerTo(Question::kAnswersBirth, state);
}

/// "I think it was two thousand seven." Nobody counts that exactly without saying what, but for
/// money: "I sold it for two thousand ten".
bool IsYearByItself(std::string_view digits, const CTranEntry& next, const TranState& state) {
  constexpr BigNumber kRound = 2000, kLast = 2049;
  constexpr std::string_view kCounting =
      " had have has got need counted than only exactly another ";
  constexpr std::string_view kCounted = " of square cubic more other ";
  const BigNumber value = ValueOf(digits).value_or(0);
  if (GetLanguageRules().language != kEnglish || value < kRound || value > kLast) return false;
  if (state.question == Question::kAnswersAmount) return false;
  const bool follows_year = state.date == DatePlace::kBehindYear;  // "1999, 2000"
  if (value == kRound && !follows_year && !AnswersYear(state)) return false;
  const std::string before = WordBefore(state);
  const bool is_sum =
      state.date == DatePlace::kBehindSum || state.date == DatePlace::kBehindMeasure ||
      state.date == DatePlace::kBeforeUnclear ||
      (before == "for" &&
       (state.topic == SentenceTopic::kPrice || state.topic == SentenceTopic::kPaidThing));
  return !is_sum && !IsAmong(before, kCounting) && !NamesSeveral(next) && !NamesMeasure(next) &&
         !IsAmong(next.text.substr(0, next.text.find(' ')), kCounted);
}

/// Of lists of French and Italian words, whether the one of the user's language holds a word.
bool IsForeignWord(std::string_view word, std::string_view french, std::string_view italian) {
  const int language = GetLanguageRules().language;
  const std::string key = ' ' + NarrowToUtf8(ToLowerCase(word)) + ' ';
  return (language == kFrench && french.find(key) != std::string_view::npos) ||
         (language == kItalian && italian.find(key) != std::string_view::npos);
}

bool IsForeignMonth(std::string_view word) {
  return IsForeignWord(word,
                       " janvier février mars avril mai juin juillet août septembre octobre "
                       "novembre décembre ",
                       " gennaio febbraio marzo aprile maggio giugno luglio agosto settembre "
                       "ottobre novembre dicembre ");
}

/// "since two thousand nine things have changed"; "two thousand people" may come on any day.
bool IsSurelyYear(const std::string& digits, const TranState& state) {
  constexpr BigNumber kFirst = 2001, kLast = 2049;
  const BigNumber value = ValueOf(digits).value_or(0);
  const bool is_behind_date = IsBehindMonth(state.date) || state.date == DatePlace::kBehindDay;
  return value >= kFirst && value <= kLast &&
         (is_behind_date || IsAmong(WordBefore(state), " since year "));
}

/// Whether only "two fifteen", "two thirty" and "two forty five" are hours here. Other minutes tell
/// an amount, or nothing.
bool NeedsQuarter(DatePlace place) {
  return place == DatePlace::kBeforeQuarter || place == DatePlace::kBeforeReading;
}

/// Whether a number in front of a name is that of a house, as in "we were at nine thirty Main", or
/// counts people: "about nine thirty Americans". Others are hours: "at nine thirty John called". A
/// street that is named later is found then.
bool IsNumberOfName(const CTranEntry& next, DatePlace place, std::string_view before) {
  const std::string_view name = next.text;
  if (!IsName(next) || BelongsToHour(name)) return false;
  return NeedsQuarter(place) || NamesStreet(name.substr(name.rfind(' ') + 1)) ||
         IsCompassPoint(FirstWord(name)) ||  // "at two thirty West Sixth"
         (CountsPeople(name) && before != "at");
}

/// Whether a number behind "in two thousand one" is no "one fifty" without its hundred.
bool BeginsBehindYear(std::string_view said, DatePlace place, const CTranEntry& next) {
  const BigNumber value = ValueOfWords(next.text);
  const BigNumber last = ValueOfWords(LastWord(said));
  const bool may_lack_hundred = last > 0 && last < 10 && value >= 10 && value < 100;
  if (!may_lack_hundred || place == DatePlace::kBeforeYearOrAmount) return false;
  const NumberReading reading = ReadNumber(said);
  if (reading.amounts.size() != 1) return false;
  const std::vector<DigitGroup>& groups = reading.amounts[0].groups;
  return !groups.empty() && IsYear(groups.back().digits);  // "point one" has none
}

}  // namespace

bool IsAmong(std::string_view word, std::string_view words) {
  return words.find(' ' + ToLowerCase(word) + ' ') != std::string_view::npos;
}

SentenceTopic FollowTopic(const TranState& state, const CTranEntry& written) {
  SentenceTopic topic = state.topic;
  if (written.IsParagraph() || written.code == TranCode::kTerminalMark) return SentenceTopic::kNone;
  const auto opens_subject = [](const std::string& word) { return word == "the" || IsCount(word); };
  std::string before = WordBefore(state);
  for (const std::string& word : SplitString(written.text, ' ')) {
    const std::string last = std::exchange(before, ToLowerCase(word));
    if (topic == SentenceTopic::kSubject && word != "at") {
      topic = word == "time"        ? SentenceTopic::kTellsHour
              : opens_subject(last) ? SentenceTopic::kSubject
                                    : SentenceTopic::kNone;
    }
    const bool begins_clause =
        last.empty() || state.date == DatePlace::kNone || IsAmong(last, " and , -- so but okay ");
    if (opens_subject(before) && begins_clause && !IsOfAmounts(topic)) {
      topic = SentenceTopic::kSubject;
    }
    SentenceTopic told = FindWord(word).topic;
    if (told == SentenceTopic::kPaidThing && !IsAmong(last, kDeterminers)) continue;
    if (word == "up" && IsAmong(last, " go goes going gone went ")) {
      told = SentenceTopic::kDifference;
    }
    topic = std::max(topic, told);
  }
  return topic;
}

bool IsAnswerTo(Question question, const TranState& state) {
  const bool is_open =
      state.date == DatePlace::kNone || state.date == DatePlace::kBehindOpenEvent ||
      IsAmong(WordBefore(state),
              " think say guess believe maybe probably about around like was is be ");
  // "You gave him your number?" "About two thirty."
  const bool is_rough =
      question == Question::kAnswersCode && IsAmong(WordBefore(state), " about around like ");
  return state.question == question && is_open && !is_rough;
}

Question FollowQuestion(const TranState& state, const CTranEntry& written) {
  Question question = state.question;
  if (written.IsParagraph()) {
    const int place = static_cast<int>(question);
    const bool is_asked = question >= Question::kAsksHour && place % 2 == 0;
    return is_asked ? static_cast<Question>(place + 1) : Question::kNone;
  }
  if (written.code == TranCode::kTerminalMark) {
    const bool is_over =
        question == Question::kAnswersHour || question == Question::kAnswersYear ||
        (question == Question::kAnswersCode && state.date == DatePlace::kBehindCode) ||
        (AwaitsAmount(question) && question != Question::kAsksAmount &&
         state.topic == SentenceTopic::kEvent);
    return is_over ? Question::kNone : question;
  }
  constexpr std::string_view kSizes =
      " much many far fast long tall high heavy deep wide big large hot ";
  std::string before = WordBefore(state);
  for (const std::string& word : SplitString(written.text, ' ')) {
    Question told = FindWord(word).question;
    if (told == Question::kAsksCode && IsAmong(before, " a any ")) told = Question::kNone;
    if (word == "four" && before == "last") told = Question::kAsksCode;
    const bool asks_year = (word == "year" && IsAmong(before, " what which ")) ||
                           (before == "when" && IsAmong(word, " did was were "));
    const bool is_open = question == Question::kNone || question == Question::kFollowsAmount ||
                         question == Question::kAsksWhat ||
                         (question == Question::kAsksYear && told == Question::kAsksBirth);
    const bool is_number = HasDigit(word) || (before == "number" && ValueOfWords(word) != 0);
    if (before == "what" && word == "time") {
      question = Question::kAsksHour;
    } else if (asks_year) {
      question = Question::kAsksYear;
    } else if (is_number && (question == Question::kAsksBirth || question == Question::kAsksCode)) {
      question = Question::kNone;  // "my badge number is 4412"
    } else if ((before == "how" && IsAmong(word, kSizes)) ||
               (word == "of" && (before == "number" || before.empty()) &&
                question == Question::kAsksCode)) {
      question = Question::kAsksAmount;
    } else if ((IsAmong(word, " how ") && question == Question::kAsksYear) ||
               (before == "long" && IsAmong(word, " did do have has had were "))) {
      // "how long were you there", from which hour or year to which
      question = Question::kNone;
    } else if (is_open && told != Question::kNone) {
      const bool asks_amount = question == Question::kAsksWhat && told == Question::kNamesAmount;
      question = asks_amount ? Question::kAsksAmount : told;
    }
    before = ToLowerCase(word);
  }
  return question;
}

DatePlace FollowDate(const TranState& state, const CTranEntry& written) {
  DatePlace place = state.date;
  if (written.IsParagraph() || written.code == TranCode::kTerminalMark) return DatePlace::kNone;
  if (GetLanguageRules().language != kEnglish) {
    const std::string_view last =
        std::string_view(written.text).substr(written.text.rfind(' ') + 1);
    const bool is_before_year =
        IsForeignMonth(last) || IsForeignWord(last, " en depuis an l'an année ", " nel dal anno ");
    return is_before_year ? DatePlace::kBeforeYear : DatePlace::kNone;
  }
  std::string text = written.text;
  std::ranges::replace(text, static_cast<char>(kLockSpace), ' ');
  if (IsBehindBe(place) && IsHeight(text)) return place;  // "five ten, five eleven"
  std::string before = WordBefore(state);
  std::string_view said_before = LastWord(state.previous.text);
  for (std::string& word : SplitString(text, ' ')) {
    if (word.size() > 1 && word.ends_with(',')) word.pop_back();
    if (word.empty()) continue;
    const bool joins_code = IsHyphenOfCode(said_before, word);
    said_before = {};
    // In a stretch of capitals, "OR" joins hours, too.
    if (!IsMonth(word) && !NamesPerson(word)) word = ToLowerCase(word);
    if (joins_code || (HasDigit(word) && IsAnswerTo(Question::kAnswersCode, state))) {
      place = DatePlace::kBehindCode;
    } else if (IsMonth(word) && IsAmong(before, " in early mid late ")) {
      place = DatePlace::kWithinMonth;
    } else if (place == DatePlace::kBehindCode &&
               (word.front() == '(' || word == ")" || before == "(")) {
      place = DatePlace::kBehindCode;  // "Section 340.5 (c)"
    } else if (word == "at") {
      // "how fast were you going at three fifteen"
      place = state.question == Question::kAsksAmount ? DatePlace::kBeforeHour
                                                      : FollowAt(place, before, state.topic);
    } else if (state.topic == SentenceTopic::kTellsHour && place != DatePlace::kBehindPronoun &&
               IsAmong(word, kFormsOfBe)) {
      place = DatePlace::kBeforeHour;
    } else if (const DatePlace opened = OpenDate(before, word); opened != DatePlace::kNone) {
      place = opened;
    } else if (word == "for" && place == DatePlace::kNone) {
      place = DatePlace::kBeforeYearOrAmount;
    } else if (word == "by" && (place == DatePlace::kBehindCount || HasDigit(before))) {
      place = DatePlace::kWithinSize;
    } else if (word == "over" && HasDigit(before)) {
      place = DatePlace::kBehindMeasure;  // "120 over"
    } else if (OpensHour(place, word, before, state.topic)) {
      place = DatePlace::kBeforeHourOrYear;
    } else {
      place = FollowWord(place, word);
    }
    before = word;
  }
  return place;
}

bool IsEvent(const std::string& word) {
  const DatePlace place = OpenDate(word);
  return place == DatePlace::kBehindEvent || place == DatePlace::kBehindOpenEvent;
}

bool BelongsToHour(std::string_view name) {
  const std::string first(name.substr(0, name.find(' ')));
  const DatePlace place = OpenDate(first);
  return place == DatePlace::kBehindDayName || IsBehindMonth(place) ||
         IsAmong(first,
                 " am pm a.m. p.m. eastern central mountain pacific est edt et cst cdt ct mst mdt "
                 "mt pst pdt pt gmt utc ");
}

bool CountsPeople(std::string_view name) {
  constexpr std::size_t kLongestPerson = 5;  // "Evans"
  return name.ends_with("ans") && name.size() > kLongestPerson;
}

bool NamesStreet(std::string_view word) {
  return IsAmong(word,
                 " street avenue road boulevard drive lane court place way circle terrace parkway "
                 "highway route st. ave. rd. blvd. ");
}

bool IsCompassPoint(std::string_view word) {
  return IsAmong(word, " north south east west northeast northwest southeast southwest ");
}

bool IsClockTime(std::string_view text) {
  const auto mark = text.find(GetLanguageRules().numbers.time_symbol);
  return mark != text.npos && mark != 0 && IsDigitChar(text.front());
}

bool IsDayOfMonth(const CTranEntry& next) {
  return next.code == TranCode::kText && IsForeignMonth(next.text);
}

bool MayBeYear(std::string_view digits, DatePlace place) {
  switch (place) {
    case DatePlace::kBehindMonth:
    case DatePlace::kWithinMonth:
    case DatePlace::kBehindDay:
    case DatePlace::kBeforeYear:
    case DatePlace::kBeforeYearOrAmount:
    case DatePlace::kBeforeHourOrYear:
      return IsYear(digits);
    default:
      return false;
  }
}

bool IsDateComplete(std::string_view said, DatePlace place, const CTranEntry& next) {
  if (place == DatePlace::kNone || next.text.empty()) return false;
  // "in nineteen ninety dollars", the money of that year
  bool is_singular = false;
  const bool is_money = FindCurrency(next.text, &is_singular) >= 0;
  if (is_money && (is_singular || place != DatePlace::kBeforeYear)) return false;
  // Zeros go on with digits: "2000" "000".
  if (next.text.front() == '0') return false;
  const bool continues = ContinuesNumber(said, next.text) && !BeginsBehindYear(said, place, next);
  if (!is_money && continues) return false;
  // "between two thousand and three" goes on with "thousand".
  constexpr BigNumber kLowestMagnitude = 100;
  if (!IsDigitChar(next.text.front()) && ValueOfWords(next.text) >= kLowestMagnitude) return false;
  const NumberReading reading = ReadNumber(said);
  if (!reading.is_whole || reading.is_ordinal || reading.amounts.size() != 1) return false;
  const Amount& amount = reading.amounts[0];
  if (!amount.decimals.empty() || amount.currency >= 0) return false;
  if (is_money && amount.groups.size() < 2) return false;
  if (IsSaidHour(said, place, next)) {
    return amount.groups.size() == 2 && amount.groups[1].digits.size() == 2;
  }
  if (IsBehindMonth(place)) {
    // "June twenty nineteen" goes on with "ninety".
    const NumberReading longer = ReadNumber(std::string(said).append(" ").append(next.text));
    const DayAndYear date = SplitDayAndYear(longer.amounts[0].groups);
    if (!date.day.empty() && IsYear(date.year)) return false;
    // "20 19" may be the beginning of "20 1993".
    const DayAndYear now = SplitDayAndYear(amount.groups);
    const bool may_have_day = now.day.empty() && amount.groups.size() > 1 &&
                              IsDigitChar(said.back()) && IsDigitChar(next.text.front());
    return IsYear(now.year) && !may_have_day;
  }
  const bool goes_on = place == DatePlace::kBeforeYear
                           ? amount.groups[0].digits.size() == 1 && IsDigitChar(next.text.front())
                           : GoesOnInDigits(said, next.text);
  return MayBeYear(amount.Digits(), place) && !goes_on;
}

bool IsSaidYear(std::string_view number, const CTranEntry& next, const TranState& state) {
  const NumberReading reading = ReadNumber(number);
  if (!reading.is_whole || reading.is_ordinal || reading.amounts.size() != 1) return false;
  const Amount& amount = reading.amounts[0];
  const bool is_one_number = amount.groups.size() == 1 && amount.groups[0].from_words &&
                             amount.decimals.empty() && amount.unit == 1 && amount.currency < 0;
  if (!is_one_number) return false;
  const std::string& digits = amount.groups[0].digits;
  if (next.IsPluralEnding()) return IsYear(digits);  // "the early 2000s"
  if (!MayBeYear(digits, state.date)) return IsYearByItself(digits, next, state);
  // "from two thousand to three thousand"
  const bool is_doubtful = state.date == DatePlace::kBeforeYearOrAmount;
  if (is_doubtful && digits.ends_with("00")) {
    // "from two thousand on", "the end of two thousand"
    return IsAmong(next.text, " on onward forward ") ||
           (digits == "2000" && WordBefore(state) == "of" && !NamesSeveral(next));
  }
  // "the 2018 and 2019 returns"
  const bool follows_year = state.date == DatePlace::kBeforeYear && !digits.ends_with("00") &&
                            IsAmong(WordBefore(state), " and or ");
  return follows_year || IsSurelyYear(digits, state) || !NamesSeveral(next);
}

std::string ReadDateInNumbers(std::string_view number, const CTranEntry& next,
                              const TranState& state) {
  constexpr BigNumber kLastMonth = 12, kLastDay = 31;
  constexpr std::size_t kFewestGroups = 3, kMostGroups = 4;
  constexpr std::string_view kOpeners =
      " on from to until till through since by before after effective ";
  // "the letter of six fifteen twenty one", but not "a code of" and "a total of"
  const bool is_of_date = IsAmong(WordBefore(state), " of between ") && !IsOfAmounts(state.topic) &&
                          !BearsDigits(state);
  const bool is_date = IsAmong(WordBefore(state), kOpeners) || is_of_date ||
                       state.date == DatePlace::kBehindDateName ||
                       state.date == DatePlace::kBehindEvent ||
                       IsAnswerTo(Question::kAnswersBirth, state);
  if (!is_date || IsName(next) || IsSurelyCounted(number, next)) return {};
  const NumberReading reading = ReadNumber(number);
  if (!reading.is_whole || reading.is_ordinal || reading.amounts.size() != 1) return {};
  const Amount& amount = reading.amounts[0];
  const std::vector<DigitGroup>& groups = amount.groups;
  if (!amount.decimals.empty() || amount.currency >= 0 || amount.unit != 1) return {};
  if (groups.size() < kFewestGroups || groups.size() > kMostGroups) return {};
  // Digits are no date: "through 2118" has a stroke for each of 2, 1 and 18.
  if (std::ranges::none_of(groups, &DigitGroup::from_words)) return {};
  const std::string& month = groups[0].digits;
  const std::string& day = groups[1].digits;
  const std::string year = amount.Digits().substr(month.size() + day.size());
  const auto is_between = [](const std::string& digits, BigNumber last) {
    const BigNumber value = ValueOf(digits).value_or(0);
    return value >= 1 && value <= last;
  };
  // "twenty one" and "oh four", but not "five two"
  const bool is_short = year.size() == 2 && (groups.size() == kFewestGroups || year[0] == '0');
  const bool is_year = is_short || IsYear(year);
  if (!is_between(month, kLastMonth) || !is_between(day, kLastDay) || !is_year) return {};
  return month + '/' + day + '/' + year;
}

bool IsSaidHour(std::string_view number, DatePlace place, const CTranEntry& next,
                std::string_view before) {
  constexpr BigNumber kLastHour = 12;
  constexpr BigNumber kLastMinute = 59;
  if (!MayBeBeforeHour(place) || place == DatePlace::kBeforeUnclear) return false;
  const NumberReading reading = ReadNumber(number);
  if (!reading.is_whole || reading.is_ordinal || reading.amounts.size() != 1) return false;
  const Amount& amount = reading.amounts[0];
  // "at two oh five", but not the "five five five" of a telephone number
  const std::vector<DigitGroup>& groups = amount.groups;
  const bool are_minutes = (groups.size() == 2 && groups[1].digits.size() == 2) ||
                           (groups.size() == 3 && groups[1].digits == "0");
  if (!are_minutes || !amount.decimals.empty() || amount.currency >= 0) return false;
  if (!std::ranges::all_of(amount.groups, &DigitGroup::from_words)) return false;
  // "about one forty over ninety", "at six fifty an ounce"
  if (next.text == "over" || IsRate(next)) return false;
  const std::string& hour = amount.groups[0].digits;
  const std::string minutes = amount.Digits().substr(hour.size());
  const bool is_quarter = minutes == "15" || minutes == "30" || minutes == "45";
  if (NeedsQuarter(place) && !is_quarter) return false;
  // "at two thirty officers came", but "around two thirty officers"
  const bool tells_hour =
      before == "at" && !NamesMeasure(next) && next.text != "times" &&
      (place == DatePlace::kBeforeHour || place == DatePlace::kBeforeHourOrAmount);
  return ValueOf(hour) <= kLastHour && minutes.size() == 2 && ValueOf(minutes) <= kLastMinute &&
         !IsNumberOfName(next, place, before) && (tells_hour || !NamesSeveral(next));
}

}  // namespace quorvex
