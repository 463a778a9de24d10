#include "core/steno/steno.h"

#include <random>

#include <gmock/gmock.h>

#include "core/language/language_rules.h"
#include "core/steno/steno_codec.h"
#include "core/steno/stroke_typing.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

std::string Hex(std::string_view run) {
  std::string text;
  for (const char byte : run) text += ByteToHex(static_cast<std::uint8_t>(byte));
  return text;
}

StenoKeys Keys(LayoutId layout, std::string_view text) {
  return KeysAt(EncodeStenoText(layout, text), 0);
}

/// Keys as writers send them, and sometimes keys that no writer could send.
StenoKeys RandomKeys(std::mt19937_64& random) {
  std::uint64_t bits = random();
  if (const int sparse = static_cast<int>(random() % 4); sparse > 0) bits &= random();
  switch (random() % 4) {
    case 0:
      bits &= 0x7FFFFF000000;
      break;  // keys of the standard keyboard
    case 1:
      bits &= 0x80FFFF000000;
      break;  // keys of commands
    case 2:
      bits &= 0x3FFFFFFFFFC2;
      break;  // keys of words
    default:
      break;
  }
  StenoKeys keys;
  for (int i = 0; i < 6; ++i) keys.bytes[i] = static_cast<std::uint8_t>(bits >> (40 - 8 * i));
  return keys;
}

TEST(Steno, NoKeyIsLostInText) {
  std::mt19937_64 random(1);
  for (const int layout : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 13, 16, 255}) {
    SCOPED_TRACE(layout);
    const auto id = static_cast<LayoutId>(layout);
    for (int i = 0; i < 70'000; ++i) {
      std::string run = KeyBytes(RandomKeys(random));
      if (i % 4 == 0) AppendKeys(run, RandomKeys(random));
      const std::string text = KeysToStenoText(id, run, i % 2 == 0 ? '/' : ' ');
      ASSERT_EQ(Hex(EncodeStenoText(id, text)), Hex(run)) << text;
      ASSERT_TRUE(IsWholeSteno(id, text)) << text;
    }
  }
}

TEST(Steno, IsWholeWhenEachCharacterHasItsKey) {
  for (const char* text : {"KAT", "kat/-G", "#1-9", "1-9", "-", "TO/TKAEU ", "M1234"})
    EXPECT_TRUE(IsWholeSteno(kStandardLayout, text)) << text;
  for (const char* text : {"cat", "KAT/dog", "K*AT", "KK", "KAT,", "KAT="})
    EXPECT_FALSE(IsWholeSteno(kStandardLayout, text)) << text;
}

TEST(Steno, TextOfStrokes) {
  const struct {
    int layout;
    const char* text;
    const char* keys;
    const char* written;
  } cases[] = {
      {0, "S-RZ", "200101000000", "S-RZ"},
      {0, "#1-RZ", "600101000000", "1-RZ"},
      {0, "1-RZ", "600101000000", "1-RZ"},
      {0, "kat", "084008000000", "KAT"},
      {0, "-FPLT", "0002A8000000", "-FPLT"},
      {0, "*", "001000000000", "*"},
      {0, "#*", "401000000000", "#*"},
      {0, "M1234", "801234000000", "M1234"},
      {0, "M800102", "800102000000", "M0102"},
      {0, "STKPWHR", "3F8000000000", "STKPWHR-"},
      {0, "#", "400000000000", "#-"},
      {0, "-", "000000000000", "-"},
      {0, "KAT/-S  TO", "084008000000000004000000102000000000", "KAT/-S/TO"},
      {0, "//KAT/?/", "084008000000", "KAT"},
      {0, "", "", ""},
      {5, "KATS", "08400C000000", "KATS"},
      {7, "SKP-ST", "2C0003000000", "SKP-ST"},
      {9, "*", "3C0000000000", "*"},
      {9, "Don't", "08F76E800000", "DON'T"},
      {9, "caf\xE9", "061314000000", "CAFE"},
      {9, "consequently yes", nullptr, "CONSEQUENTLY/YES"},
      {9, "the 2nd of 7:30", nullptr, "THE/2ND/OF/7:30"},
      {9, "ABCDEFGH+", nullptr, "ABCDEFGH+"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    const auto layout = static_cast<LayoutId>(c.layout);
    const std::string run = EncodeStenoText(layout, c.text);
    if (c.keys != nullptr) {
      EXPECT_EQ(Hex(run), c.keys);
    }
    EXPECT_EQ(KeysToStenoText(layout, run), c.written);
  }
  EXPECT_EQ(StrokeCount(EncodeStenoText(kTextLayout, "consequently")), 2);
  EXPECT_TRUE(Keys(kTextLayout, "consequently").Test(46));
}

TEST(Steno, TapeHasAColumnForEachKey) {
  const auto tape = [](const char* text, LayoutId layout = 0) {
    return StrokeToStenoText({0, layout, Keys(layout, text)}, StenoForm::kTape);
  };
  EXPECT_EQ(tape("KAT"), "  K    A          T   ");
  EXPECT_EQ(tape("1-RZ"), "1            R       Z");
  EXPECT_EQ(tape("#"), "#                     ");
  EXPECT_EQ(tape("#*"), "#        *            ");
  EXPECT_EQ(tape("KAT", 10).size(), 46);
}

TEST(Steno, TypedCharactersPressTheirKeys) {
  const auto typed = [](std::string_view text, LayoutId layout) {
    return StrokeText(layout, DigitsToNumberStroke(text, layout));
  };
  EXPECT_EQ(typed("skwr", 0), "SKWR-");
  EXPECT_EQ(typed("123", 0), "123-");
  EXPECT_EQ(typed("tt", 0), "T-T");
  EXPECT_EQ(typed("rp", 0), "R-P");
  EXPECT_EQ(typed("12", 10), "12-");

  StenoKeys right;
  EXPECT_TRUE(TypeIntoStroke(right, 't', 0, GetLayoutInfo(0).first_centre_key));
  EXPECT_EQ(StrokeText(0, right), "-T");
  EXPECT_FALSE(TypeIntoStroke(right, '?', 0));

  LanguageRules rules;
  rules.phonetics = {"TK=d|", "PW=b*|"};
  SetLanguageRules(rules);
  EXPECT_EQ(typed("d", 0), "TK-");
  SetLanguageRules({});
}

}  // namespace
}  // namespace quorvex
