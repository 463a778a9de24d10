#include <gtest/gtest.h>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/nearest_letters.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

class CodePageTest : public testing::TestWithParam<CodePage> {
 protected:
  void SetUp() override { SetCodePage(GetParam()); }
  void TearDown() override { SetCodePage(CodePage::kWindows1252); }
};
INSTANTIATE_TEST_SUITE_P(All, CodePageTest,
                         testing::Values(CodePage::kWindows1252, CodePage::kWindows1251));

TEST_P(CodePageTest, EveryByteSurvivesAndHasOneClassNarrowAndWide) {
  for (int i = 0; i < 256; ++i) {
    SCOPED_TRACE(i);
    const auto byte = static_cast<unsigned char>(i);
    const char16_t wide = ByteToWide(byte);
    EXPECT_EQ(WideToByte(wide), byte);
    EXPECT_EQ(Utf8ToNarrow(NarrowToUtf8(std::string(1, i))), std::string(1, i));
    EXPECT_EQ(ByteToWide(ToUpperChar(byte)),
              WideToByte(ToUpperChar(wide), 0) ? ToUpperChar(wide) : wide);
    EXPECT_EQ(ToLowerChar(ToUpperChar(ToLowerChar(byte))), ToLowerChar(byte));
    EXPECT_EQ(IsWordChar(byte), IsWordChar(wide));
    EXPECT_FALSE(IsUpperLetter(byte) && IsLowerLetter(byte));
    EXPECT_TRUE(i >= 32 || ToUpperChar(byte) == byte);
  }
}

TEST(CodePage, WhatItLacksBecomesOneQuestionMark) {
  EXPECT_EQ(WStringToStdString(u"a\u20AC\u4E2D\U0001F600z\xD83D"), "a\x80??z?");
  EXPECT_EQ(Utf8ToWide("a\xC3\xA9\xFF\xF0\x9F\x98\x80"), u"a\u00E9\uFFFD\U0001F600");
  EXPECT_EQ(WideToUtf8(u"\U0001F600\xD83D!"), "\xF0\x9F\x98\x80\xEF\xBF\xBD!");
}

TEST(CodePage, NamesStayReadableOutsideOfTheProgram) {
  EXPECT_EQ(ToNearestLetters(u"Łódź, Nguy\u1EC5n-\u0110\u1EE9c \u2212 5\u202F\u20AC"),
            "L\xF3"
            "dz, Nguyen-Duc - 5 \x80");
  std::u16string lost = u"\uFB01";
  EXPECT_EQ(ToNearestLetters(u"a?\u4E2D\U0001F600\u4E2D\uFB01", &lost), "a?????");
  EXPECT_EQ(lost, u"\uFB01\u4E2D\U0001F600") << "each once";
  EXPECT_EQ(ToNearestLetters(u"\u266A la"), "\xB6 la") << "the sign for music in captions";
  EXPECT_EQ(ToNearestLetters(u"5 \u03BCg \u2248 6\u2033, 1 \u2260 2 \u2264 3 \u2192 4"),
            "5 \xB5g ~ 6\", 1 ? 2 ? 3 ? 4")
      << "no sign that says something else";
}

TEST(Chars, LettersOfWindows1252) {
  EXPECT_EQ(ToUpperCase("na\xEFve \x9C\x9A\x9E\xFF \xDF\xF7 it's"),
            "NA\xCFVE \x8C\x8A\x8E\x9F \xDF\xF7 IT'S");
  EXPECT_EQ(ToLowerCase("\xC9T\xC9 \x8C\x9F\xD7\xDF"), "\xE9t\xE9 \x9C\xFF\xD7\xDF");
  EXPECT_TRUE(IsLowerLetter('\'') && IsLowerLetter('\xDF') && IsLowerLetter('\xB5'));
  EXPECT_FALSE(IsUpperLetter('\xD7') || IsLowerLetter('\xF7') || IsUpperLetter('1'));
  EXPECT_TRUE(IsVowelLetter('e') && IsVowelLetter('\xFC') && IsVowelLetter('\xC6'));
  EXPECT_FALSE(IsVowelLetter('y') || IsVowelLetter('\xC7') || IsVowelLetter('\xDD'));
  for (const char c : std::string(".?-:!)]>;\x92\x94\x96\x97\xB6")) {
    EXPECT_TRUE(IsClosingPunctuation(c) && IsPunctuationChar(c)) << c;
  }
  EXPECT_FALSE(IsClosingPunctuation(',') || IsClosingPunctuation('(') || IsPunctuationChar(' '));
}

TEST(Chars, NamesOfAnyScriptHaveCapitals) {
  EXPECT_EQ(ToUpperW(u"Ștefan Nguyễn Ioniță Γιάννης"), u"ȘTEFAN NGUYỄN IONIȚĂ ΓΙΆΝΝΗΣ");
  EXPECT_EQ(ToLowerW(u"ȘȚỄΆ"), u"șțễά");
  EXPECT_EQ(ToUpperW(u"5 \u00B5g"), u"5 \u00B5G") << "no milligrams";
  EXPECT_TRUE(IsLetter(u'ễ') && IsLetter(u'\u0301') && IsLetter(u'\u4E2D') && IsLetter('\xDF'));
  EXPECT_FALSE(IsLetter('\'') || IsLetter('\x88') || IsLetter(u'\u060C') || IsLetter('7'));
}

TEST(Chars, WordCharactersAreTheUsersChoice) {
  SetWordChars("'@");
  EXPECT_TRUE(IsWordChar('@') && IsWordChar('7') && IsWordChar('\xE9') && IsWordChar('\x15'));
  EXPECT_FALSE(IsWordChar('-') || IsWordChar(' ') || IsWordChar('.'));
  SetWordChars("'-");
  EXPECT_TRUE(IsWordChar('-') && IsWordChar(u'\u0142'));
  EXPECT_FALSE(IsWordCharNotHyphen('-') || IsWordChar('@') || IsWordChar(u'\u2014'));
}

TEST(Strings, SplittingKeepsEmptyPieces) {
  EXPECT_EQ(SplitString("", ','), std::vector<std::string>{""});
  EXPECT_EQ(SplitString(",a,,b", ','), (std::vector<std::string>{"", "a", "", "b"}));
  EXPECT_EQ(JoinStrings({"", "a", "", "b"}, ','), ",a,,b");
  std::string fields = "one/two//";
  EXPECT_EQ(TakeBeforeSlash(fields), "one");
  EXPECT_EQ(fields, "two//");
  std::string last = "rest";
  EXPECT_EQ(TakeBeforeSlash(last), "rest");
  EXPECT_EQ(last, "");
}

TEST(Strings, ReplacingGoesOnBehindEachReplacement) {
  struct {
    std::string text, find, replacement;
    bool whole_words;
    std::string result;
  } cases[] = {
      {"aaa", "a", "aa", false, "aaaaaa"},
      {"cat concat cat's cat", "cat", "dog", true, "dog concat cat's dog"},
      {"ababa", "aba", "x", false, "xba"},
      {"text", "", "x", false, "text"},
  };
  for (const auto& c : cases) {
    std::string text = c.text;
    EXPECT_EQ(ReplaceAll(text, c.find, c.replacement, c.whole_words), c.result != c.text);
    EXPECT_EQ(text, c.result);
  }
}

TEST(Strings, NumbersAtTheStartOfAText) {
  struct {
    const char* text;
    int value;
  } cases[] = {{"", 0},
               {"  -12abc", -12},
               {"+7", 7},
               {"x1", 0},
               {"- 1", 0},
               {"0012", 12},
               {"99999999999", INT_MAX},
               {"-99999999999", INT_MIN},
               {"-2147483648", INT_MIN}};
  for (const auto& c : cases) EXPECT_EQ(StringToInt(c.text), c.value) << c.text;
  EXPECT_EQ(WideTextToInt64(u"-9223372036854775808"), INT64_MIN);
}

TEST(Strings, NumbersAsText) {
  EXPECT_EQ(FormatTwoDigits(7), "07");
  EXPECT_EQ(FormatTwoDigits(112), "12");
  EXPECT_EQ(FormatPercent(1, 3), "33.33%");
  EXPECT_EQ(FormatPercent(0, 5), ".00%");
  EXPECT_EQ(FormatPercent(5, 0), "100%");
  EXPECT_EQ(FormatPercent(3'000'000'000, 3'000'000'000), "100.00%");
  EXPECT_EQ(CountWords(" One,  two ; three? "), 3);
  EXPECT_EQ(CountWords(" ?. "), 0);
}

TEST(Strings, BytesAsText) {
  EXPECT_EQ(ByteToHex(0x0F), "0F");
  EXPECT_EQ(ByteToHex(0x03, true), "83");
  EXPECT_EQ(ByteToHex(0x87, true), "07");
  EXPECT_EQ(HexPairToByte("aF5"), 0xAF);
  EXPECT_GT(HexPairToByte("0x"), 15);
  EXPECT_EQ(ReverseBits(0b0100'0011), 0b1100'0010);
  EXPECT_EQ(DecodeControlEscapes("a\\x1Bb^C^c\\xZ0^"),
            "a\x1B"
            "b\x03^c\\xZ0^");
}

TEST(Strings, PageRanges) {
  struct {
    const char* range;
    std::vector<int> in, out;
  } cases[] = {
      {"", {1, 999}, {}},
      {"all", {1, 999}, {}},
      {"3", {3}, {2, 4, 33}},
      {"1-3, 7 9:10", {1, 3, 7, 9, 10}, {4, 8, 11}},
      {"5-", {5, 999}, {4}},
      {"-5, 8", {1, 5, 8}, {6, 9}},
      {"4 thru 6", {4, 5, 6}, {3, 7}},
      {"9.7", {7, 8, 9}, {6, 10}},
      {"even", {2, 10}, {3}},
      {"Odd 1-4", {1, 3}, {2, 5}},
      {"2|5", {2}, {5}},
      {"iii-v, XII", {3, 4, 5, 12}, {1, 2, 6, 11}},
      {"even iv-", {4, 6}, {2, 5}},
      {"i-iii, 5", {1, 3, 5}, {4, 6}},
  };
  for (const auto& c : cases) {
    for (const int page : c.in) EXPECT_TRUE(PageInRange(c.range, page)) << c.range << ": " << page;
    for (const int page : c.out)
      EXPECT_FALSE(PageInRange(c.range, page)) << c.range << ": " << page;
  }
  struct {
    const char* range;
    std::vector<const char*> in, out;
  } const printed[] = {
      {"ii-iv", {"ii", "IV"}, {"i", "2", "4", "v"}},
      {"2-4", {"2", "4"}, {"ii", "5"}},
      {"iii-2, 7", {"iii", "xii", "1", "2", "7"}, {"ii", "3", "6"}},
      {"ii-", {"ii", "1", "900"}, {"i"}},
      {"odd", {"i", "1"}, {"ii", "2"}},
      {"all", {"i", "1"}, {}},
      {"113A, 120", {"113A", "120"}, {"113", "113B", "114", "120A"}},
      {"112-113, 113b-114", {"112A", "113", "113B", "114"}, {"113A", "114A"}},
      {"4to6", {"4", "5A", "6"}, {"7"}},
      {"iia-iii", {"iiA", "iii"}, {"ii", "2"}},
  };
  for (const auto& c : printed) {
    for (const char* page : c.in)
      EXPECT_TRUE(PageInRange(c.range, page)) << c.range << ": " << page;
    for (const char* page : c.out)
      EXPECT_FALSE(PageInRange(c.range, page)) << c.range << ": " << page;
  }
}

TEST(BitString, CountsFromTheHighestBit) {
  std::string bits("\x80\x01", 2);
  EXPECT_TRUE(BitString::Test(bits, 0) && BitString::Test(bits, 15));
  EXPECT_FALSE(BitString::Test(bits, 1) || BitString::Test(bits, 16) || BitString::Test(bits, -1));
  BitString::Toggle(bits, 0);
  BitString::Toggle(bits, 9);
  BitString::Toggle(bits, 16);
  EXPECT_EQ(bits, std::string("\x00\x41", 2));
  EXPECT_EQ(BitString::CountSetBits(bits), 2);
}

}  // namespace
}  // namespace quorvex
