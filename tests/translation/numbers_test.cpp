#include <cmath>
#include <map>
#include <random>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/language/language_rules.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

/// Splits a line into entries: "see [Exhibit 5] {.)}" has three.
std::vector<std::string> SplitEntries(std::string_view line) {
  std::vector<std::string> entries;
  while (!line.empty()) {
    const bool is_phrase = line.front() == '[';
    const std::size_t end = std::min(line.find(is_phrase ? ']' : ' '), line.size());
    entries.emplace_back(line.substr(is_phrase, end - is_phrase));
    line.remove_prefix(end);
    line.remove_prefix(std::min(line.find_first_not_of("] "), line.size()));
  }
  return entries;
}

std::vector<std::string> ReadLines(const std::string& path) {
  std::string data;
  EXPECT_TRUE(ReadWholeFile(path, data)) << path;
  return SplitString(data, '\n');
}

/// Words that ask for the form of the number behind them in every new user's dictionary, with their
/// entries: "May{#DY}", "page{#N}".
std::map<std::string, std::string> ReadStarterLabels() {
  std::map<std::string, std::string> labels;
  for (const std::string& line : ReadLines(TEST_DATA "/../../resources/dictionary/starter.txt")) {
    const auto text = line.find('\t') + 1, command = line.find("{#", text);
    if (command == line.npos || command == text) continue;
    labels[line.substr(text, command - text)] = line.substr(text);
  }
  return labels;
}

// Testimony with numbers of every kind. The expected text was written by hand before the code.
TEST(Numbers, ReadAsAClerkTypesThem) {
  std::vector<std::string> lines = ReadLines(TEST_DATA "/numbers/english.txt");
  std::ranges::copy(ReadLines(TEST_DATA "/numbers/spoken.txt"), std::back_inserter(lines));
  const std::map<std::string, std::string> starter = ReadStarterLabels();
  ASSERT_GT(starter.size(), 12U);
  for (const auto& labels : {std::map<std::string, std::string>(), starter}) {
    Road road;
    std::vector<std::string> expected;
    for (const std::string& line : lines) {
      const auto equals = line.find(" = ");
      if (line.starts_with("//") || equals == std::string::npos) continue;
      std::vector<std::string> entries = SplitEntries(std::string_view(line).substr(0, equals));
      for (std::size_t i = 0; i < entries.size(); ++i) {
        // "{#DY}" makes "May 3" of "May third".
        const std::vector<std::string> next(entries.begin() + i + 1,
                                            entries.begin() + std::min(i + 3, entries.size()));
        const bool is_before_order = ReadNumber(JoinStrings(next, ' ')).is_ordinal;
        const auto label = labels.find(entries[i]);
        if (label != labels.end() && !is_before_order) entries[i] = label->second;
      }
      road.WriteEntries({"{A}"});
      road.WriteEntries(entries);
      expected.push_back("A " + line.substr(equals + 3));
    }
    ASSERT_GT(expected.size(), 300U);
    road.WriteEntries({"{A}"});  // makes the last paragraph end too
    road.End();
    const std::vector<std::string> written = road.Paragraphs();
    ASSERT_EQ(written.size(), expected.size() + 1);
    for (std::size_t i = 0; i < expected.size(); ++i) EXPECT_EQ(written[i], expected[i]);
  }
}

TEST(Numbers, AnswerWhatTimeItWas) {
  Road road;
  road.WriteEntries(
      SplitEntries("{Q} what time was that {?} {A} I think about two ten {.} I paid two ten {.} "
                   "{Q} how much {?} {A} two ten {.}"));
  road.End();
  EXPECT_EQ(road.Text(),
            "Q What time was that? | A I think about 2:10.  I paid two ten. | Q How much? | A Two "
            "ten.");
}

TEST(Numbers, HaveTheDecimalMarkOfTheirCountry) {
  Road road;
  road.user.settings.numbers.decimal_symbol = ',';
  road.user.settings.numbers.thousands_symbol = '.';
  road.user.RebuildDerived();
  road.WriteEntries(SplitEntries("{A} it was 3 {DECIMAL} 5 percent on 24 {^.^} 12 {^.^} 2023 {.}"));
  road.End();
  EXPECT_EQ(road.Text(), "A It was 3,5 percent on 24.12.2023.");
}

TEST(Numbers, AnswerHowMuchItWas) {
  Road road;
  road.WriteEntries(
      SplitEntries("{Q} how much was it {?} {A} I think it was about two fifty {.} "
                   "{Q} what did he weigh {?} {A} it was about two fifteen {.} "
                   "{Q} how many came {?} {A} two thousand ten {.} "
                   "{Q} how much did you drink {?} {A} we left at two thirty {.} "
                   "{Q} when did you pay him {?} {A} it was about two thirty {.}"));
  road.End();
  EXPECT_EQ(road.Text(),
            "Q How much was it? | A I think it was about two fifty. | Q What did he weigh? | A It "
            "was about two fifteen. | Q How many came? | A 2,010. | Q How much did you drink? | A "
            "We left at 2:30. | Q When did you pay him? | A It was about 2:30.");
}

TEST(Numbers, AnswerWhatYearItWas) {
  Road road;
  road.WriteEntries(
      SplitEntries("{Q} when did you leave {?} {A} two thousand {.} I had two thousand {.} "
                   "{Q} how much {?} {A} two thousand {.} "
                   "{Q} what year was that {?} {A} I think it was two thousand {.}"));
  road.End();
  EXPECT_EQ(road.Text(),
            "Q When did you leave? | A 2000.  I had 2,000. | Q How much? | A 2,000. | Q What year "
            "was that? | A I think it was 2000.");
}

TEST(Numbers, AnswerWhichNumberItWas) {
  Road road;
  road.WriteEntries(
      SplitEntries("{Q} what is your date of birth {?} {A} sure {.} six twelve seventy nine {.} "
                   "{Q} when were you born {?} {A} it's ten ten oh four {.} "
                   "{Q} your badge number {?} {A} forty four twelve {.} two thirty was later {.} "
                   "{Q} the case number {?} {A} twenty two {-} one five six {.} "
                   "{Q} the number of men {?} {A} two thousand ten {.} "
                   "{Q} the room number {?} {A} we left at two fifteen {.} "
                   "{Q} your bar number {?} {A} oh nine one two {.}"));
  road.End();
  EXPECT_EQ(road.Text(),
            "Q What is your date of birth? | A Sure.  6/12/79. | Q When were you born? | A It's "
            "10/10/04. | Q Your badge number? | A 4412.  Two thirty was later. | Q The case "
            "number? | A 22-156. | Q The number of men? | A 2,010. | Q The room number? | A We "
            "left at 2:15. | Q Your bar number? | A 0912.");
}

TEST(Numbers, HaveNoSignOfAnotherCurrency) {
  Road road;
  road.user.settings.numbers.currencies = {CCurrency::FromText("E/euro/euros/\x80^/1.0")};
  road.user.RebuildDerived();
  road.WriteEntries(SplitEntries(
      "{A} five dollars {.} two hundred fifty dollars {.} {#ME} two hundred {.} fifty cents {.}"));
  road.End();
  EXPECT_EQ(road.Text(),
            "A Five dollars.  250 dollars.  \x80"
            "200.  Fifty cents.");
}

// Later words may change how a number is written. If they are taken back, the number must be as it
// was.
TEST(Numbers, AreWhatTheyWereWhenAStrokeIsTakenBack) {
  for (const char* const sentence : {"it was two thirty in the afternoon",
                                     "from two thirty to four fifteen {,} sir",
                                     "ten {-} fifteen people",
                                     "I paid fifty or sixty dollars {.} yes",
                                     "he has forty to fifty thousand cars",
                                     "he is five foot eleven or so",
                                     "it was point oh eight {,} sir",
                                     "an {&M} {&R} {&I} three or four times",
                                     "at that point five men came",
                                     "around two twenty I left",
                                     "it was two ten or two twenty when the police came",
                                     "I saw between one sixty and two hundred people",
                                     "on four nine twenty one {,} sir",
                                     "I called nine one one five times",
                                     "at 3 {^:^} 30 two men came",
                                     "at nine thirty Oak Street {,} sir",
                                     "it was nine thirty Oak Street {,} sir",
                                     "around two fifteen James was there",
                                     "in two thousand nine sales were down",
                                     "one twenty by two fifty feet",
                                     "in nineteen eighty one of them left",
                                     "at nine thirty twelfth Street {,} sir",
                                     "between one forty and one fifty people"}) {
    const std::vector<std::string> entries = SplitEntries(sentence);
    std::vector<std::string> written;
    for (const std::string& entry : entries) {
      Road road;
      road.WriteEntries(written);
      road.End();
      const std::string text = road.Text();
      road.StartAgain();
      road.WriteEntries(written);
      road.WriteEntries({entry, "*"});
      road.End();
      EXPECT_EQ(road.Text(), text) << entry;
      written.push_back(entry);
    }
  }
}

TEST(Numbers, BeginAnAnswerAlikeWhoeverGivesIt) {
  const std::pair<std::string, std::string> labels[] = {
      {"{A}", "A "}, {"{S:MR. LEE}", "MR. LEE:  "}, {"{S:ATTORNEY 1}", "ATTORNEY 1:  "}};
  for (const auto& [entry, label] : labels) {
    Road road;
    road.WriteEntries(
        {entry, "two", "cats", "{.}", entry, "2", "cats", "{.}", entry, "1975", "{.}"});
    road.WriteEntries({entry, "12", "{.}", entry, "555", "Main", "Street"});
    road.End();
    const std::vector<std::string> answers = {label + "Two cats.", label + "Two cats.",
                                              label + "1975.", label + "Twelve.",
                                              label + "555 Main Street"};
    EXPECT_EQ(road.Paragraphs(), answers);
  }
}

TEST(Numbers, EndAnAnswerAlikeWhoeverSpeaksNext) {
  for (const char* const next : {"{Q}", "{S:MR. LEE}", "{S:JUROR 3}", "{S:MS. ASH/ELM}"}) {
    Road road;
    road.WriteEntries({"{A}", "one", next, "so", "{.}", "{A}", "5", next, "so"});
    road.End();
    EXPECT_EQ(road.Paragraphs().at(0), "A One.") << next;
    EXPECT_EQ(road.Paragraphs().at(2), "A Five.") << next;
  }
}

TEST(Numbers, StayInWordsWhenTheUserWantsAll) {
  Road road;
  road.user.settings.numbers.write_out.fill(7);
  road.user.RebuildDerived();
  road.WriteEntries({"in", "two", "thousand", "four", "we", "left", "at", "5", "{^:^}", "30"});
  road.End();
  EXPECT_EQ(road.Text(), "In two thousand four we left at 5:30");

  road.StartAgain();
  road.WriteEntries(
      {"we", "saw", "thirty", "forty", "people", "{,}", "a", "fifty", "fifty", "mix"});
  road.End();
  EXPECT_EQ(road.Text(), "We saw thirty, forty people, a fifty-fifty mix");
}

TEST(Numbers, StayInDigitsWhenTheUserWantsNoWords) {
  Road road;
  road.user.settings.numbers.write_out.fill(0);
  road.user.RebuildDerived();
  road.WriteEntries({"I", "paid", "thirty", "forty", "dollars", "two", "three", "times", "{,}"});
  road.WriteEntries({"then", "four", "five", "hundred", "for", "two", "ten", "hour", "days"});
  road.End();
  EXPECT_EQ(road.Text(), "I paid $30, $40 2, 3 times, then four, five hundred for 2 10 hour days");
}

// What no digits can tell stays in words.
TEST(Numbers, KeepPartsAndCapitalsWhenTheUserWantsNoWords) {
  Road road;
  road.user.settings.numbers.write_out.fill(0);
  road.user.settings.numbers.write_out_at_start.fill(0);
  road.user.RebuildDerived();
  road.WriteEntries(
      SplitEntries("{A} one third or one half of it {.} three or four hundred {.} "
                   "the third time it was two or three hundred {.}"));
  road.End();
  EXPECT_EQ(road.Text(),
            "A One third or one half of it.  Three or four hundred.  The 3rd time it was two or "
            "three hundred.");
}

TEST(Numbers, KeepTheirPointWithoutNumberRules) {
  Road road;
  road.user.settings.numbers.use_number_rules = false;
  road.user.RebuildDerived();
  road.WriteEntries(SplitEntries("{A} I gave her {DECIMAL} 5 and 2 {DECIMAL} 5 milligrams {.}"));
  road.End();
  EXPECT_EQ(road.Text(), "A I gave her .5 and 2.5 milligrams.");
}

// In French, the digit 1 doesn't tell whether it means "un" or "une".
TEST(Numbers, StayInDigitsWhereTheLanguageHasNoWordForThem) {
  for (const bool has_words : {false, true}) {
    Road road;
    road.user.settings.translation.language = kFrench;
    auto& words = road.user.settings.numbers.words;
    if (has_words) words[1] = "un", words[2] = "deux", words[20] = "vingt";
    road.user.RebuildDerived();
    road.WriteEntries({"il", "a", "1", "voiture", "{,}", "2", "motos", "et", "6", "clefs", "{.}"});
    road.WriteEntries({"21", "hommes", "en", "1992", "{,}", "puis", "en", "1993", "2", "femmes"});
    road.WriteEntries({"le", "2", "octobre"});
    road.End();
    EXPECT_EQ(road.Text(), has_words
                               ? "Il a 1 voiture, deux motos et 6 clefs.  21 hommes en 1992, puis "
                                 "en 1993 deux femmes le 2 octobre"
                               : "Il a 1 voiture, 2 motos et 6 clefs.  21 hommes en 1992, puis en "
                                 "1993 2 femmes le 2 octobre");
  }
}

const std::vector<std::string> kSmall = SplitString(
    "zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen "
    "sixteen seventeen eighteen nineteen",
    ' ');
const std::vector<std::string> kTens =
    SplitString("- - twenty thirty forty fifty sixty seventy eighty ninety", ' ');
const std::vector<std::string> kOrdinals = SplitString(
    "- first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth "
    "thirteenth "
    "fourteenth fifteenth sixteenth seventeenth eighteenth nineteenth",
    ' ');

/// Adds the words of a number below a million, with an "and" where `with_and` allows it.
void Say(int value, bool with_and, std::vector<std::string>& words) {
  for (const auto& [size, name] : {std::pair(1000, "thousand"), std::pair(100, "hundred")}) {
    if (value < size) continue;
    Say(value / size, false, words);
    words.emplace_back(name);
    value %= size;
    if (value == 0) return;
    if (with_and && size == 100) words.emplace_back("and");
  }
  if (value >= 20) words.push_back(kTens[value / 10]);
  if (value < 20) words.push_back(kSmall[value]);
  if (value > 20 && value % 10 != 0) words.push_back(kSmall[value % 10]);
}

std::string Grouped(int value) {
  std::string digits = IntToString(value);
  if (digits.size() > 3) digits.insert(digits.size() - 3, ",");
  return digits;
}

std::string Ordinal(int value) {
  const int last = value % 10;
  const bool is_teen = value % 100 / 10 == 1;
  return Grouped(value) + (is_teen || last == 0 || last > 3 ? "th"
                           : last == 1                      ? "st"
                           : last == 2                      ? "nd"
                                                            : "rd");
}

TEST(Numbers, OfAnySizeReadRight) {
  std::mt19937 random(5);
  const auto pick = [&random](int first, int last) {
    return std::uniform_int_distribution(first, last)(random);
  };
  Road road;
  std::vector<std::string> expected;
  const auto write = [&](const char* before, const std::vector<std::string>& words,
                         const char* behind, const std::string& number) {
    road.WriteEntries({"{A}"});
    road.WriteEntries(SplitString(before, ' '));
    road.WriteEntries(words);
    road.WriteEntries(SplitString(behind, ' '));
    expected.push_back("A " + std::string(before) + ' ' + number + ' ' + behind + '.');
    expected.back()[2] = ToUpperChar(expected.back()[2]);
  };
  for (int i = 0; i < 300; ++i) {
    const int value = pick(11, pick(0, 1) == 0 ? 999 : 999'999);
    std::vector<std::string> words;
    Say(value, pick(0, 1) == 0, words);
    write("we sold", words, "cars today", Grouped(value));

    const int last = pick(1, 19);
    const int rank = pick(1, 99) * 100 + last;
    words.clear();
    Say(rank - last, false, words);
    words.push_back(kOrdinals[last]);
    write("the", words, "call was short", Ordinal(rank));

    const int year = pick(2001, 2099);
    words.clear();
    Say(year, false, words);
    constexpr const char* kBeforeYears[] = {"in", "since April", "by", "until", "at the end of"};
    write(kBeforeYears[pick(0, 4)], words, "he has left", IntToString(year));

    const int low = pick(11, 50) * 2;
    const int high = low + pick(1, 4);
    const int born = pick(1950, 1999);
    words = {"nineteen"};
    Say(born - 1900, false, words);
    Say(low, false, words);
    if (low < 100 && high < 100) {
      write("in", words, "men left", IntToString(born) + ' ' + IntToString(low));
      words.clear();
      Say(low, false, words);
      Say(high, false, words);
      write("we saw", words, "men", IntToString(low) + ", " + IntToString(high));
    }

    const std::string code = IntToString(pick(100, 9'999'999));
    words.clear();
    for (const char digit : code) words.push_back(digit == '0' ? "oh" : kSmall[digit - '0']);
    write("my code is", words, "as he said", code);
  }
  road.End();
  const std::vector<std::string> written = road.Paragraphs();
  ASSERT_EQ(written.size(), expected.size());
  for (std::size_t i = 0; i + 1 < written.size(); ++i) EXPECT_EQ(written[i], expected[i]);
}

TEST(Numbers, AreTwoWhenTheyAreSaidInARow) {
  std::mt19937 random(4);
  const auto pick = [&random](int first, int last) {
    return std::uniform_int_distribution(first, last)(random);
  };
  Road road;
  std::vector<std::pair<int, int>> said;
  for (int i = 0; i < 300; ++i) {
    const int low = pick(0, 1) == 0 ? pick(101, 989) : pick(1001, 8999);
    const int high = low + pick(1, 10);
    const bool with_and = pick(0, 1) == 0;
    std::vector<std::string> words = {"{A}", "we", "sold"};
    Say(low, with_and, words);
    Say(high, with_and, words);
    words.emplace_back("cars");
    road.WriteEntries(words);
    said.emplace_back(low, high);
  }
  road.End();
  const std::vector<std::string> written = road.Paragraphs();
  ASSERT_EQ(written.size(), said.size());
  for (std::size_t i = 0; i < said.size(); ++i) {
    const auto& [low, high] = said[i];
    EXPECT_THAT(written[i],
                testing::ContainsRegex("sold " + Grouped(low) + ",? " + Grouped(high) + " cars"));
  }
}

/// The digits of all numbers in a text, without zeros and magnitudes: "twenty, 30 people" gives
/// "23".
std::string SaidDigits(std::string_view text) {
  std::string digits;
  std::string word;
  const auto take_word = [&] {
    const auto small = std::ranges::find(kSmall, word);
    const auto tens = std::ranges::find(kTens, word);
    if (small != kSmall.end()) digits += IntToString(small - kSmall.begin());
    if (tens != kTens.end() && word != "-") digits += IntToString(tens - kTens.begin());
    word.clear();
  };
  for (const char c : text) {
    if (IsLetter(c)) {
      word += ToLowerChar(c);
      continue;
    }
    take_word();
    if (IsDigitChar(c)) digits += c;
  }
  take_word();
  std::erase(digits, '0');
  return digits;
}

// Whatever numbers follow each other, each must be written exactly once.
TEST(Numbers, InAnyRowKeepTheirDigits) {
  std::mt19937 random(9);
  const auto pick = [&random](const std::vector<std::string>& words) {
    return words[std::uniform_int_distribution<std::size_t>(0, words.size() - 1)(random)];
  };
  const std::vector<std::string> before = {"we saw", "in",     "about",       "at",
                                           "a",      "in May", "on May fifth"};
  const std::vector<std::string> behind = {"people", "dollars",    "dollar bills",      "miles",
                                           "today",  "Elm Street", "milligram tablets", "a.m."};
  const std::vector<std::string> magnitudes = {"hundred", "thousand"};
  const std::vector<std::string> tens(kTens.begin() + 2, kTens.end());
  const std::vector<std::string> small(kSmall.begin() + 1, kSmall.end());
  Road road;
  std::vector<std::string> said;
  for (int i = 0; i < 1000; ++i) {
    std::string text = pick(before);
    int kind = 0;
    for (int length = std::uniform_int_distribution(1, 5)(random); length > 0; --length) {
      // Nobody says "thousand hundred".
      kind = std::uniform_int_distribution(kind == 0 ? 1 : 0, 5)(random);
      text += ' ' + pick(kind == 0 ? magnitudes : kind < 3 ? tens : small);
    }
    said.push_back(text + ' ' + pick(behind));
    road.WriteEntries({"{A}"});
    road.WriteEntries(SplitString(said.back(), ' '));
  }
  road.End();
  const std::vector<std::string> written = road.Paragraphs();
  ASSERT_EQ(written.size(), said.size());
  for (std::size_t i = 0; i < said.size(); ++i) {
    EXPECT_EQ(SaidDigits(written[i]), SaidDigits(said[i])) << said[i] << '\n' << written[i];
  }
}

// The number bar has its keys in one order, so a number takes a stroke for every few digits.
TEST(Numbers, InDigitsAreTheSameInAnyStrokes) {
  const std::vector<std::string> before = {"it rose to", "by",      "from",         "through",
                                           "since",      "on",      "see page",     "after",
                                           "we saw",     "in July", "in July{#DY}", "until July"};
  Road road;
  std::vector<std::string> expected;
  for (const unsigned seed : RandomSeeds(400)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int first, int last) {
      return std::uniform_int_distribution(first, last)(random);
    };
    const std::string& context = before[seed % before.size()];
    std::string digits = IntToString(pick(11, static_cast<int>(std::pow(10, pick(2, 8))) - 1));
    std::string text = digits;
    if (context.find("July") != context.npos) {
      const std::string day = IntToString(pick(1, 31));
      const std::string year = IntToString(pick(1900, 2049));
      digits = day + year;
      text = day + ", " + year;
    }
    std::vector<std::string> entries = SplitString(context, ' ');
    bool ends = true;
    for (const char digit : digits) {
      constexpr std::string_view kKeys = "1234506789";
      if (ends || kKeys.find(digit) <= kKeys.find(entries.back().back())) entries.emplace_back();
      entries.back() += digit;
      ends = pick(0, 2) == 0;
    }
    road.WriteEntries({"{A}"});
    road.WriteEntries(entries);
    road.WriteEntries({"{.}"});
    expected.push_back("A " + context.substr(0, context.find('{')) + ' ' + text + '.');
    expected.back()[2] = ToUpperChar(expected.back()[2]);
  }
  road.End();
  const std::vector<std::string> written = road.Paragraphs();
  ASSERT_EQ(written.size(), expected.size());
  for (std::size_t i = 0; i < written.size(); ++i) EXPECT_EQ(written[i], expected[i]);
}

}  // namespace
}  // namespace quorvex
