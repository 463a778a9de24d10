#include <set>

#include <gmock/gmock.h>

#include "core/language/affixes.h"
#include "core/language/language_rules.h"
#include "core/language/phonetics.h"
#include "core/language/word_class.h"
#include "core/language/words.h"
#include "core/numbers/num_str.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::Pair;

/// Restores the language rules and the speller after each test.
class Language : public testing::Test {
 protected:
  Language() {
    SetSpellChecker([](std::string_view word) {
      static const std::set<std::string_view> known = {
          "city",   "toe", "to",  "potato", "house",  "safe", "cafe", "cave",
          "belief", "mr",  "dog", "the",    "avocat", "cake", "bak",  "vehicle"};
      return known.contains(word);
    });
  }
  ~Language() override {
    SetLanguageRules({});
    SetSpellChecker({});
  }

  LanguageRules rules_;
};

// Words

TEST_F(Language, Capitals) {
  EXPECT_EQ(CapitalizeWords("the end of the 'long' road"), "The End of the 'Long' Road");
  EXPECT_EQ(CapitalizeWords(" the end"), " the End") << "the first word only without a blank";
  EXPECT_EQ(CapitalizeWords("don't x-ray \xE9tat"), "Don't X-ray \xC9tat");
  EXPECT_EQ(CapitalizeWords(u"\u010Capek and son"), u"\u010Capek and Son");
  EXPECT_EQ(CapitalizeWordStarts("MR. O'BRIEN-JONES"), "Mr. O'Brien-Jones");
  EXPECT_TRUE(KeepsCapitalization("I'll"));
  EXPECT_TRUE(KeepsCapitalization("Smith"));
  EXPECT_FALSE(KeepsCapitalization("Dog"));
}

TEST_F(Language, SpellingOfWordsInText) {
  for (const char* word : {"", "dog", "'dog'", "dog's", "dog\x92s", "dogs2", "1,000"}) {
    EXPECT_TRUE(SpellCheckWord(word)) << word;
  }
  EXPECT_FALSE(SpellCheckWord("dgo"));
  EXPECT_FALSE(SpellCheckWord("dgo2", false));
  EXPECT_TRUE(SpellCheckWord("1,000", false));
  EXPECT_FALSE(SpellCheckWord("l'avocat"));
  rules_.language = kFrench;
  SetLanguageRules(rules_);
  EXPECT_TRUE(SpellCheckWord("l'avocat"));
}

TEST_F(Language, Singulars) {
  const std::pair<const char*, const char*> cases[] = {
      {"cities", "city"},  {"toes", "toe"},       {"potatoes", "potato"},
      {"houses", "house"}, {"caves", "cave"},     {"wolves", "wolf"},
      {"lives", "life"},   {"beliefs", "belief"}, {"motor vehicles", "motor vehicle"},
      {"this", "this"},    {"does", "does"},      {"zorgs", "zorgs"},
  };
  for (const auto& [plural, singular] : cases) EXPECT_EQ(GetSingular(plural), singular);
}

TEST_F(Language, NamesKeepTheirY) {
  const struct {
    std::string word, suffix, joined;
  } cases[] = {
      {"Kennedy", "^s", "Kennedys"}, {"Mary", "^ish", "Maryish"}, {"City", "^s", "Cities"}};
  for (auto [word, suffix, joined] : cases) {
    word.resize(word.size() - AttachSuffix(word, suffix));
    EXPECT_EQ(word + suffix, joined);
  }
}

TEST_F(Language, Punctuation) {
  for (const char* text :
       {" ", ", ", ".  ", "?  ", " -- ", "-", ",\" ", " (", ") ", "._x", "\x10--"}) {
    EXPECT_TRUE(IsAcceptedPunctuation(text, false)) << text;
  }
  for (const char* text : {"  ", ",, ", "( ", " .", " \" "}) {
    EXPECT_FALSE(IsAcceptedPunctuation(text, false)) << text;
  }
  for (const char* text : {".", "?\"", ".  ", "--", ".)"}) {
    EXPECT_TRUE(IsAcceptedPunctuation(text, true)) << text;
  }
  for (const char* text : {"", ",", "; ", "\""}) {
    EXPECT_FALSE(IsAcceptedPunctuation(text, true)) << text;
  }
}

TEST_F(Language, WordClasses) {
  const std::pair<const char*, int> cases[] = {
      {"the", kArticle},          {"He", kPronoun},         {"that", kThat},
      {"was", kFormOfBe},         {"dog's", kPossessive},   {"it's", kContraction},
      {"couldn't", kContraction}, {"five", kWrittenNumber}, {"25", kDigits},
      {"Smith", kProperNoun},     {"quickly", kAdverb},     {"happiness", kNoun},
      {"zzz", kUnknownClass},
  };
  for (const auto& [word, word_class] : cases) EXPECT_EQ(GuessWordClass(word), word_class) << word;
  EXPECT_EQ(WordClassName(kNoun | kVerb), "Noun+Verb");
  EXPECT_EQ(WordClassName(kPossessive), "Possessive");
  EXPECT_EQ(WordClassName(0), "Unknown");

  rules_.grammar_data =
      "\x80zzz\x01\x06\x80the\x01\x80\x80"
      "cut";
  rules_.class_frequencies = std::string("\x01\x02\x80\x07\x01", 5);
  SetLanguageRules(rules_);
  EXPECT_EQ(GuessWordClass("zzz"), kNoun | kVerb);
  EXPECT_EQ(GuessWordClass("the"), kStatementEdge) << "a class may look like the start of a word";
  EXPECT_EQ(FindWordFrequency(kArticle, kNoun, kStatementEdge), 7);
  EXPECT_EQ(FindWordFrequency(kNoun, kNoun, kStatementEdge), 0);

  rules_ = {};
  rules_.language = kFrench;
  SetLanguageRules(rules_);
  EXPECT_EQ(GuessWordClass("\xE0"), 132);
  EXPECT_EQ(GuessWordClass("l'habitation"), 2 | 32);
  EXPECT_EQ(WordClassName(66), "66");
}

// Numbers

constexpr int kWords = 100;     ///< added to a form's number: in words
constexpr int kNumerals = 200;  ///< added to a form's number: in numerals

std::string Number(const char* text, int form) {
  CNumStr number(text);
  number.style = form / 100;
  return number.Convert(form % 100);
}

TEST_F(Language, Numbers) {
  const struct {
    const char* text;
    int form;
    const char* written;
  } cases[] = {
      // By the rules of a new user: up to ten in words, and "million" as a word
      {"five", 0, "five"},
      {"5", 0, "five"},
      {"eleven", 0, "11"},
      {"five hundred and twenty", 0, "520"},
      {"two thousand five", 0, "2,005"},
      {"nineteen ninety-five", 0, "1995"},
      {"five five five one two three four", 0, "5551234"},
      {"five million", 0, "5 million"},
      {"five point two million", 0, "5.2 million"},
      {"five point. two five", 0, "5.25"},
      {"three point oh five", 0, "3.05"},
      {"5 hundred 20", 0, "520"},
      {"12 34", 0, "1234"},
      {"five thousand six thousand", 0, "50006000"},
      {"520", kWords, "five hundred twenty"},
      {"2024", kWords, "two thousand twenty-four"},
      {"1,000,000", kWords, "one million"},
      {"4.2.1", kWords, "four point two point one"},
      {"3.05", kWords, "three point zero five"},
      {"5", kNumerals, "5"},
      // Money
      {"five dollars", 1, "five dollars"},
      {"one dollar", 1, "one dollar"},
      {"twenty dollars", 1, "$20"},
      {"five dollars and five cents", 1, "$5.05"},
      {"twenty-five cents", 1, "25 cents"},
      {"five million dollars", 1, "$5 million"},
      {"520", 1, "$520"},
      {"$5.25", 1, "$5.25"},
      {"25 000 dollars", 1, "$25,000"},
      {"fifty dollars twenty", 1, "$50 20"},
      {"five dollars twenty cents", 1 + kWords, "five dollars and twenty cents"},
      // Ordinals
      {"twenty fifth", 2, "25th"},
      {"third", 2, "third"},
      {"112", 2, "112th"},
      {"22nd", 2, "22nd"},
      {"one hundred first", 2 + kWords, "one hundred first"},
      {"20", 2 + kWords, "twentieth"},
      // Roman numerals, telephone numbers and the like
      {"nineteen ninety-four", 3, "MCMXCIV"},
      {"4000", 3, "4000"},
      {"fourteen", 19, "xiv"},
      {"1,234.50", 4, "1234.50"},
      {"8005551234", 5, "(800)555-1234"},
      {"five five five one two three four", 5, "555-1234"},
      {"18005551234", 5, "1(800)555-1234"},
      {"123456789", 6, "123-45-6789"},
      {"90210", 7, "90210"},
      {"902101234", 7, "90210-1234"},
      {"nine thirty", 8, "9:30"},
      {"nine oh five", 8, "9:05"},
      {"nine", 8, "9:00"},
      {"fourteen hundred", 8, "14:00"},
      {"six five twenty-four", 9, "6/5/24"},
      {"060524", 9, "06/05/24"},
      {"06052024", 9, "06/05/2024"},
      {"five twenty twenty-four", 20, "5, 2024"},
      {"twenty two thousand four", 20, "20, 2004"},
      {"five", 20, "5"},
      {"two thousand four", 20, "2004"},
      {"five nineteen ninety-five", 21, "5th, 1995"},
      {"123", 10, "123"},
      // Text that isn't a number in this form must not be lost
      {"about five", 0, "about five"},
      {"dollars", 1, "dollars"},
      {"5.25", 5, "5.25"},
      {"", 0, ""},
      {"1234567890123456789012345678901234567890", 0,
       "1,234,567,890,123,456,789,012,345,678,901,234,567,890"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Number(c.text, c.form), c.written) << c.text << " in form " << c.form;
  }
}

TEST_F(Language, NumbersAsTheUserWantsThem) {
  rules_.numbers.write_out_at_start[0] = 7;
  rules_.numbers.raise_ordinals = true;
  rules_.numbers.hour_format = 2;
  rules_.numbers.templates[3] = "Exhibit ##-#";
  rules_.numbers.currencies.push_back(CCurrency::FromText("P/pound/pounds/\xA3^/1.0"));
  rules_.numbers.currencies.push_back(CCurrency::FromText("S/shilling/shillings//0.05"));
  rules_.numbers.currencies.push_back(CCurrency::FromText("K/krona/kronor/^ kr/1.0"));
  SetLanguageRules(rules_);
  EXPECT_EQ(CNumStr("520", true).Convert(0), "five hundred twenty");
  EXPECT_EQ(CNumStr("21").Convert(2), "21{xord}st");
  EXPECT_EQ(CNumStr("nine").Convert(8), "9 o'clock");
  EXPECT_EQ(CNumStr("123").Convert(12), "Exhibit 12-3");
  EXPECT_EQ(CNumStr("twenty pounds").Convert(1),
            "\xA3"
            "20");
  EXPECT_EQ(CNumStr("twenty pounds fifteen shillings").Convert(1),
            "\xA3"
            "20 15 shillings");
  EXPECT_EQ(CNumStr("fifty kronor").Convert(1), "50 kr");
  EXPECT_EQ(CNumStr("50kr").Convert(1), "50 kr");

  CNumStr date("six five twenty twenty-four");
  date.month_names = true;
  EXPECT_EQ(date.Convert(9), "June 5, 2024");
  CNumStr bill("twenty dollar");
  bill.currency = 2;
  EXPECT_EQ(bill.Convert(1),
            "\xA3"
            "20");

  CNumStr number("five thousand");
  EXPECT_EQ(number.digits(), "5000");
  EXPECT_FALSE(number.IsInRange());
  EXPECT_EQ(CNumStr("fifth").kind, NumberRules::kOrdinal);

  for (const char* word : {"five", "Fifth", "x2", "pounds", "point"}) {
    EXPECT_TRUE(IsListedWord(word)) << word;
  }
  EXPECT_FALSE(IsListedWord("and"));
  bool singular = false;
  EXPECT_EQ(FindCurrency("POUND", &singular), 2);
  EXPECT_TRUE(singular);
}

TEST_F(Language, CentsWithoutAUsableRateStayApart) {
  const std::pair<const char*, const char*> cases[] = {
      {"0,01", "$20.10"}, {"0", "$20 10 cents"}, {"", "$20 10 cents"}, {"nan", "$20 10 cents"}};
  for (const auto& [rate, written] : cases) {
    rules_.numbers.currencies[1].rate = rate;
    SetLanguageRules(rules_);
    EXPECT_EQ(Number("twenty dollars ten cents", CNumStr::kMoney), written) << rate;
  }
}

// Phonetics

TEST_F(Language, StrokesAsTheySound) {
  rules_.phonetics = {"K=k|c", "PW=b|", "AEU=a|aE,ai", "-BG=k|ck,c", "A=a|",
                      "P=p*|", "W=w|",  "-B=b|",       "-G=g|"};
  SetLanguageRules(rules_);
  StrokeReadings readings;
  ExpandStenoSpellings("KAEUBG", readings, ReadingMode::kBasic);
  EXPECT_THAT(readings, ElementsAre(Pair(0, "kak")));
  readings.clear();
  ExpandStenoSpellings("KAEUBG", readings, ReadingMode::kAll);
  EXPECT_EQ(readings.size(), 2 * 3 * 3);
  EXPECT_THAT(readings, testing::Contains(Pair(2, "cake")));

  const auto phonetic = [](const char* steno, StenoForm form) {
    return StrokeToStenoText({0, 0, KeysAt(EncodeStenoText(0, steno), 0)}, form);
  };
  EXPECT_EQ(phonetic("KAEUBG", StenoForm::kPhoneticChecked), "cake");
  EXPECT_EQ(phonetic("PWAEUBG", StenoForm::kPhonetic), "bak") << "PW is one sound";
  EXPECT_EQ(phonetic("KAT", StenoForm::kPhonetic), "KAT") << "no rule for the T";
  EXPECT_EQ(StenoOfTypedLetter('B'), "-B");
  EXPECT_EQ(StenoOfTypedLetter('p'), "") << "not for the keyboard";
}

}  // namespace
}  // namespace quorvex
