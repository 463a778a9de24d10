#pragma once

#include <string>
#include <string_view>

#include "translation/entries/tran_entry.h"

namespace quorvex {

struct TranState;

/// What has been said of a date or an hour, which tells years from quantities: "in March, two
/// thousand four".
enum class DatePlace {
  kNone,  ///< nothing but "and" or "yes" in this sentence
  kBehindMonth,
  kWithinMonth,  ///< "in March", which no day follows
  kBehindDay,
  kBehindYear,
  kBeforeYear,          ///< "in", "since", "the year", or "to" behind another year
  kBeforeYearOrAmount,  ///< "from", "by", "the end of", or "the" and "a" in front of a thing
  kBeforeHour,          ///< "he left at", "on Monday at about"
  kBeforeHourOrYear,    ///< "until"
  kBehindEvent,         ///< "he left"
  kBeforeHourOrAmount,  ///< "it was about", or "at" in front of a sentence
  kBehindHour,          ///< "4:15"
  kBehindCount,         ///< "two"
  kWithinEstimate,      ///< "two or" and "two,", behind which "three hundred" stays in words
  kWithinSize,          ///< "ten by", behind which "two thirty" may be a length or an hour
  kBehindOther,         ///< any other word
  kBehindOpenEvent,     ///< "it was", "we arrived"
  kBehindDayName,       ///< "Monday", "that morning"
  kBehindMeasure,       ///< "clocked", "his temperature was"
  kBeforeUnclear,       ///< "clocked at": the number is written as it was said
  kBeforeQuarter,       ///< "we were at": a quarter, half or three quarters past, or an amount
  kBeforeReading,       ///< "his pulse at", "it was at": the same, but other numbers may be either
  kBehindTime,          ///< "the time"
  kBehindPronoun,       ///< "we"
  kBehindPronounBe,     ///< "we were", whose "at" may tell an amount
  kBehindBe,            ///< "the man was about"
  kBehindDateName,      ///< "my date of birth is"
  kBehindCode,          ///< "his badge number is", "room 210"
  kBehindSum,           ///< "I paid him": nobody says where the cents begin
};

/// What a sentence speaks of, which tells hours from amounts: "we came in around two ten". Of two
/// topics the later one in this list counts.
enum class SentenceTopic {
  kNone,
  kSubject,     ///< "the" or "two" as the first word, and "house" or "house at" behind it
  kPaidThing,   ///< "the check", which may be for a sum
  kEvent,       ///< "came", "happened"
  kTellsHour,   ///< "the time" and what comes between it and "is"
  kMove,        ///< "lowered", which may be said of an amount or of blinds
  kDifference,  ///< "reduced"
  kVision,      ///< "his vision was twenty forty"
  kAmount,      ///< "speed", "address"
  kPrice,       ///< "sold"
};

/// What was asked for, so that a number without any unit tells it: "How much was that?" "It was
/// about two fifty." Right behind each question stands what it becomes in the next paragraph.
enum class Question {
  kNone,
  kAsksWhat,       ///< "what", until a word tells more
  kAsksHour,       ///< "what time"
  kAnswersHour,    ///< the first sentence of the next paragraph
  kAsksYear,       ///< "when did you leave"
  kAnswersYear,    ///< the same
  kAsksBirth,      ///< "your date of birth"
  kAnswersBirth,   ///< the next paragraph
  kAsksCode,       ///< "your badge number"
  kAnswersCode,    ///< the next paragraph, until it has told it
  kAsksAmount,     ///< "how much", "what did you pay"
  kAnswersAmount,  ///< the next paragraph, until something has happened
  kNamesAmount,    ///< "I paid him": what follows may speak of that
  kFollowsAmount,  ///< the next paragraph
};

/// Whether "it was about two fifty" tells an amount, or may do so.
constexpr bool AwaitsAmount(Question question) { return question >= Question::kAsksAmount; }

/// What the words around a number have made it.
enum class NumberSense {
  kOpen,
  kHour,    ///< "at nine thirty"
  kAmount,  ///< "two fifty people", "two fifty a month"
};

/// Whether the sentence speaks of amounts, so that the number behind "at" may be no hour.
constexpr bool IsOfAmounts(SentenceTopic topic) {
  return topic == SentenceTopic::kAmount || topic == SentenceTopic::kPrice;
}

constexpr bool IsBehindMonth(DatePlace place) {
  return place == DatePlace::kBehindMonth || place == DatePlace::kWithinMonth;
}

/// Whether a height may stand there: "five ten".
constexpr bool IsBehindBe(DatePlace place) {
  return place == DatePlace::kBehindBe || place == DatePlace::kBehindPronounBe;
}

constexpr bool MayBeBeforeHour(DatePlace place) {
  return place == DatePlace::kBeforeHour || place == DatePlace::kBeforeHourOrYear ||
         place == DatePlace::kBeforeHourOrAmount || place == DatePlace::kBeforeUnclear ||
         place == DatePlace::kBeforeQuarter || place == DatePlace::kBeforeReading;
}

/// Whether a list like " to or " has the word, in small or capital letters.
bool IsAmong(std::string_view word, std::string_view words);

constexpr std::string_view kDeterminers = " a an the my your his her our their this that ";

/// What the sentence has said of a date once `written` has been added to it.
DatePlace FollowDate(const TranState& state, const CTranEntry& written);

SentenceTopic FollowTopic(const TranState& state, const CTranEntry& written);

/// What has been asked for. It looks at the sentence's topic before `written` has changed that.
Question FollowQuestion(const TranState& state, const CTranEntry& written);

/// Whether a number that stands here is the answer to such a question: "I think it was" may precede
/// it.
bool IsAnswerTo(Question question, const TranState& state);

/// Whether an hour may stand behind the word: "left", "there", "it".
bool IsEvent(const std::string& word);

/// "Monday", "PM" and "Eastern" behind an hour
bool BelongsToHour(std::string_view name);

/// "Americans", but not "James"
bool CountsPeople(std::string_view name);

/// "Street", "Avenue", "Blvd."
bool NamesStreet(std::string_view word);

/// "North", "southeast"
bool IsCompassPoint(std::string_view word);

/// Whether it looks like "4:15".
bool IsClockTime(std::string_view text);

/// Whether a number stands before its month, as in "le 5 octobre".
bool IsDayOfMonth(const CTranEntry& next);

/// Whether digits are a year if a date goes on here.
bool MayBeYear(std::string_view digits, DatePlace place);

/// Whether the date or hour said so far is complete, so that `next` begins a number of its own:
/// "in 1992 two men", "at ten fifteen two men".
bool IsDateComplete(std::string_view said, DatePlace place, const CTranEntry& next);

/// Whether a number that ends before `next` is a year. "In two thousand four cases" is none.
bool IsSaidYear(std::string_view number, const CTranEntry& next, const TranState& state);

/// "on four nine twenty one" as 4/9/21; empty for other numbers.
std::string ReadDateInNumbers(std::string_view number, const CTranEntry& next,
                              const TranState& state);

/// "at nine thirty", but not "we were at nine thirty Main". `before` is the word before the number.
bool IsSaidHour(std::string_view number, DatePlace place, const CTranEntry& next,
                std::string_view before = {});

}  // namespace quorvex
