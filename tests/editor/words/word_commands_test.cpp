#include "editor/words/word_commands.h"

#include <random>

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/paragraph_style.h"
#include "editor/fonts/run_fonts.h"
#include "editor/keyboard.h"
#include "editor/numbers/number_conversion.h"
#include "editor/typing/replacing.h"
#include "editor/utilities/document_utilities.h"
#include "editor/utilities/print_commands.h"
#include "string_ids/edit_commands.h"
#include "string_ids/editor.h"
#include "suggest/list/number_forms.h"
#include "suggest/number_words.h"

namespace quorvex {
namespace {

TEST(WordCommands, ChangeTheTextAndAreUndoneInOneStep) {
  const struct {
    const char *before, *keys, *after;
  } cases[] = {
      {"a |The cat", "<Lower>", "a the |cat"},
      {"a <1>d|og <1>the, end", "<Flip>", "a |the dog, end"},
      {"i|t, 3/4 of", "<Flip>", "|3/4, it of"},
      {"at 12:3|0 in", "<Flip>", "at |in 12:30"},
      {"|pay $1,200.50.", "<Flip>", "|$1,200.50 pay."},
      {"see |5\xB0 then", "<Flip>", "see |then 5\xB0"},
      {"So.  |The cat", "<Flip>", "So.  |Cat the"},
      {"|I went", "<Flip>", "|Went I"},
      {"<1>You <1>wi|ll go", "<'s>", "|You'll go"},
      {"so |you'll go", "<'s>", "so |you will go"},
      {"so will |not", "<'s>", "so |won't"},
      {"so its |not", "<'s>", "so |it's not"},
      {"I CAN |NOT", "<'s>", "I |CAN'T"},
      {"I |shoulda", "<'s>", "I |should have"},
      {"I should |have", "<'s>", "I |shoulda"},
      {"his, |will", "<'s>", "his, |will's"},
      {"to John|", "<'s>", "to |John's"},
      {"so J.|D. told me", "<'s>", "so |J.D.'s told me"},
      {"so J.D|.'s mother", "<'s>", "so |J.D. mother"},
      {"That is J.D|.", "<'s>", "That is |J.D.'s."},
      {"so |J.D. told me", "<DelWord>", "so |told me"},
      {"I saw |J.D.  He left", "<DelWord>", "I saw|.  He left"},
      {"ask |Mr. Lee", "<Flip>", "ask |Lee Mr."},
      {"|One.  Two. 3:  four.  ", "<Script>", "|One.  \nTwo. 3:  \nfour.  "},
  };
  Desk desk;
  desk.user.RebuildDerived();
  desk.prompts.Answer(str::kWhichForm, 1);
  for (const auto& c : cases) {
    SCOPED_TRACE(c.before);
    Keyboard keyboard(c.before);
    const auto before = keyboard.Content();
    EXPECT_EQ(keyboard.Press(c.keys).Shown(), c.after);
    EXPECT_EQ(keyboard.Press("<Undo>").Content(), before);
  }
}

TEST(WordCommands, NoWordIsFlippedIntoAnotherParagraph) {
  Desk desk;
  EXPECT_EQ(Keyboard("said |no\nYes").Press("<Flip>").Shown(), "said |no\nYes");
}

TEST(WordCommands, AWordThatIsSealedInPartStaysSealed) {
  Desk desk;
  Keyboard flipped("the |pre[redact]Quetzal[txt] car");
  EXPECT_EQ(ToMarkup(flipped.Press("<Flip>").document()),
            "the [redact]car[txt] [redact]preQuetzal");
  Keyboard replaced("the |Mr. [redact]Quetzel[txt] car");
  ReplaceChars(replaced.edit.cursor, 11, u"Mr. Quetzal", kTypedText);
  EXPECT_EQ(ToMarkup(replaced.document()), "the [redact]Mr. Quetzal[txt] car");
  Keyboard joined("they |ru[redact]n[txt] far");
  AttachAffix(joined.edit, "^ing");
  EXPECT_EQ(ToMarkup(joined.document()), "they ru[redact]n[txt][redact]ning[txt] far");
}

TEST(WordCommands, PossessivesGoRoundAndThenOfferTheVerb) {
  Desk desk;
  Keyboard keyboard("the |dogs ran");
  for (const std::string form : {"dog's", "dogs'", "dogs's", "dogs", "dog's"}) {
    EXPECT_EQ(keyboard.Press("<'s>").Shown(), "the |" + form + " ran");
  }
  desk.prompts.Answer(str::kWhichForm, 2);
  EXPECT_EQ(keyboard.Press("<'s>").Shown(), "the |dog has ran");
}

TEST(WordCommands, TheCaseOfABlockGoesRoundAndCanBeUndone) {
  Desk desk;
  Keyboard keyboard("in <1>new <1>york|\nand so on");
  keyboard.Mark("new york");
  for (const std::string form : {"New York", "NEW YORK", "new york"}) {
    EXPECT_EQ(keyboard.Press("<Case>").Shown(), "in " + form + "|\nand so on");
  }
  const auto before = keyboard.Content();
  EXPECT_EQ(keyboard.Mark("york", "and").Press("<Upper>").Shown(), "in new YORK\nAND| so on");
  EXPECT_EQ(keyboard.Press("<Undo>").Content(), before);
}

TEST(WordCommands, AffixesFollowSpellingAndStayInARedaction) {
  Desk desk;
  Keyboard plain("to ma|ke it");
  AttachAffix(plain.edit, "^ing");
  EXPECT_EQ(plain.Shown(), "to making| it");
  Keyboard hidden("to [redact]Jo|n[txt] it");
  AttachAffix(hidden.edit, "ex-^");
  AttachAffix(hidden.edit, "^'s");
  for (CDocHandle at(hidden.edit.cursor); at.GetChar() != u' '; at.MoveChars(1)) {
    EXPECT_EQ(at.GetTextType(), kRedactedText) << ToMarkup(hidden.document());
  }
}

TEST(Quoting, GoesThereAndBackWithTheSpeaker) {
  Desk desk;
  Keyboard keyboard("|Who?\nObjection.\nGo on.");
  keyboard.Formats({kQuestionFormat, kSpeakerFormat, kAnswerFormat});
  CDocHandle speaker(keyboard.document(), *keyboard.document().GetFirstParagraph().Next());
  SetSpeakerLabel(speaker, u"MR. LEE");
  const auto before = keyboard.Content();
  keyboard.Mark("Who", "Objection").Press("<Quote>");
  EXPECT_EQ(speaker.GetFormatDefinition().name, "3 Style");
  EXPECT_TRUE(speaker.GetLabelText().starts_with(u"\"MR. LEE:"));
  EXPECT_EQ(keyboard.document().GetLastParagraph().GetFormat(), kAnswerFormat);
  EXPECT_EQ(keyboard.Mark("Who", "Go on").Press("<Unquote>").Content(), before);
}

TEST(Runs, ATypeOrFontEndsWithTheBlock) {
  Desk desk;
  Keyboard keyboard("|a b[un]c[txt] d\ne [un]fg");
  SetBlockTextType(keyboard.Mark("b", "f").edit, kRedactedText);
  EXPECT_EQ(ToMarkup(keyboard.document()), "a [redact]bc d[txt]\n[redact]e f[un]g");

  Keyboard fonts("|ab\ncd\nef");
  const auto count = std::ssize(fonts.document().header().fonts);
  const FontEntry raised =
      WithAttributes(GetRunFont(fonts.edit), {.superscript = true}, desk.user.settings.document);
  ChangeRunFont(fonts.Mark("b", "e").edit, raised);
  std::string changed;
  for (CDocHandle at(fonts.document()); !at.IsAtDocumentEnd(); at.MoveChars(1)) {
    at.SkipToTextChar();
    if (!at.IsAtParagraphEnd() && GetFontAt(at) == raised) changed += char(at.GetChar());
  }
  EXPECT_EQ(changed, "bcde");
  EXPECT_EQ(std::ssize(fonts.document().header().fonts), count + 1);
}

/// Labels aren't hidden, so the user hears whose name is left though nothing else of them is.
TEST(Runs, ARedactionTellsWhoIsStillNamed) {
  Desk desk;
  desk.prompts.Answer(str::kWhichTextType, kRedactedText);
  Keyboard keyboard("|one\ntwo\nthree\nfour");
  keyboard.Formats({kSpeakerFormat, kSpeakerFormat, kSpeakerFormat, kSpeakerFormat});
  CParagraph* paragraph = &keyboard.document().GetFirstParagraph();
  for (const char* const name : {"ANN", "LUCY", "JUDGE", "JUDGE"}) {
    CDocHandle at(keyboard.document(), *paragraph);
    SetSpeakerLabel(at, name);
    paragraph = paragraph->Next();
  }
  AskAndSetTextType(keyboard.Mark("two", "three").edit);
  ASSERT_EQ(desk.prompts.Asked().back(), str::kNamesAreNotRedacted);
  EXPECT_EQ(desk.prompts.questions().back().extra, "LUCY");
}

TEST(PrintCommands, APreviewLeavesNoTraceNotEvenInUndo) {
  Desk desk;
  for (const char* markup : {"|one\ntwo", "one\n|two"}) {
    Keyboard keyboard(markup);
    const auto before = keyboard.Content();
    const auto typed = keyboard.Press("x").Content();
    GraphicPreview(keyboard.edit.cursor).Show({.image = "a.png", .size = 100});
    EXPECT_EQ(keyboard.Content(), typed);
    AddPrintCommand(keyboard.edit, kGraphicCommand, 0, u"a.png,0,0,100,0");
    EXPECT_FALSE(keyboard.edit.cursor.IsPrintCommand());
    EXPECT_EQ(GetDocumentText(keyboard.document()).find(u"png"), std::u16string::npos);
    EXPECT_EQ(keyboard.Press("<Undo><Undo>").Content(), before);
  }
}

TEST(Numbers, TheNumberAtTheCursorIsConverted) {
  const struct {
    const char* before;
    NumberChoice choice;
    const char* after;
  } cases[] = {
      {"one, two hun|dred twenty-one cats", {.style = CNumStr::kNumerals}, "one, 221| cats"},
      {"paid $|5 then", {CNumStr::kMoney, CNumStr::kWrittenOut}, "paid five dollars| then"},
      {"part 14|.  Two", {CNumStr::kRoman}, "part XIV|.  Two"},
      {"for |3/4 mile", {CNumStr::kMoney}, "for 3/4| mile"},
      {"at |-5 degrees", {CNumStr::kTime}, "at -5| degrees"},
      {"lost -$|5 then", {CNumStr::kMoney, CNumStr::kWrittenOut}, "lost -$5| then"},
      {"paid $5-$1|0 then", {CNumStr::kMoney}, "paid $5-$10| then"},
      {"is .0|8 then", {.style = CNumStr::kWrittenOut}, "is point zero eight| then"},
      {"for $.5|0 then", {CNumStr::kMoney}, "for $.50| then"},
      {"is -.|5 then", {.style = CNumStr::kWrittenOut}, "is -.5| then"},
      {"No.1|4 then", {CNumStr::kRoman}, "No.XIV| then"},
      {"so--1|4 then", {CNumStr::kRoman}, "so--XIV| then"},
      {"I-9|5 north", {CNumStr::kRoman}, "I-XCV| north"},
      {"one and o|ne-half", {.style = CNumStr::kNumerals}, "one and 1|-half"},
      {"fi|ve and six", {.style = CNumStr::kNumerals}, "5| and six"},
      {"five |and six", {.style = CNumStr::kNumerals}, "five and 6|"},
      {"ages twenty and fi|ve", {.style = CNumStr::kNumerals}, "ages twenty and 5|"},
      {"five - s|ix", {.style = CNumStr::kNumerals}, "five - 6|"},
      {"four/fi|ve", {.style = CNumStr::kNumerals}, "four/5|"},
      {"two hundred and f|ive", {.style = CNumStr::kNumerals}, "205|"},
      {"six and one-fou|rth", {CNumStr::kOrdinal}, "six and one-fourth|"},
      {"th|ree-quarters of it", {CNumStr::kTime}, "three-quarters| of it"},
      {"the twenty-fou|rth", {CNumStr::kOrdinal, CNumStr::kNumerals}, "the 24th|"},
      {"a fifty-fi|fty mix", {.style = CNumStr::kNumerals}, "a fifty-50| mix"},
      {"call (619) 55|5-0143 now", {CNumStr::kPhone}, "call (619)555-0143| now"},
  };
  Desk desk;
  for (const auto& c : cases) {
    Keyboard keyboard(c.before);
    ASSERT_TRUE(MarkNumber(keyboard.edit));
    const std::string text = WStringToStdString(GetBlockText(keyboard.edit.block));
    const std::string converted = PreviewNumber(ConvertNumber(text, c.choice));
    ReplaceNumber(keyboard.edit, converted);
    EXPECT_EQ(keyboard.Shown(), c.after);
    EXPECT_EQ(keyboard.edit.Undo(), converted != text);
  }
  const struct {
    const char *text, *marked, *number;
  } blocks[] = {{"for 3/4 mile", "3", "3/4"},
                {"at 12:30 he", "30", "12:30"},
                {"pay $1,250.50 now", "250", "$1,250.50"},
                {"one in 3 000", "3 ", "3 "},
                {"ten-twelve", "ten", "ten"},
                {"one two three", "two", "two"}};
  for (const auto& c : blocks) {
    Keyboard keyboard(std::string("|") + c.text);
    ASSERT_TRUE(MarkNumber(keyboard.Mark(c.marked).edit));
    EXPECT_EQ(WStringToStdString(GetBlockText(keyboard.edit.block)), c.number);
  }
  // In these sums, "million dollars" isn't a number by itself, so nothing may be marked
  for (const char* const sum : {"two and a half mil|lion dollars", "a hundred dol|lars",
                                "a few thou|sand cats", "half-a-mil|lion dollars"}) {
    Keyboard keyboard(sum);
    ASSERT_TRUE(MarkNumber(keyboard.edit));
    EXPECT_TRUE(keyboard.edit.block.IsEmpty()) << sum;
  }
  for (const char16_t* const share : {u"10%", u"5%-10%", u"7.5%"}) {
    Keyboard keyboard("for | of it");
    ReplaceChars(keyboard.edit.cursor, 0, share);
    const NumberWords number = MarkNumberWords(keyboard.edit.cursor);
    EXPECT_EQ(number.GetText(), share);
    const std::string text = WStringToStdString(share);
    EXPECT_EQ(ConvertNumber(text, {.style = CNumStr::kWrittenOut}), text);
  }
  EXPECT_EQ(GuessNumberForm("21st"), CNumStr::kOrdinal);
  EXPECT_EQ(GuessNumberForm("twenty-First"), CNumStr::kOrdinal);
  EXPECT_EQ(GuessNumberForm("five dollars"), CNumStr::kMoney);

  Keyboard ordinal("the |first day");
  MarkNumber(ordinal.edit);
  ReplaceNumber(ordinal.edit, "1{xord}st");
  CDocHandle at(ordinal.edit.cursor);
  for (const int vertical : {0, 100, 100, 0}) {
    EXPECT_EQ(GetFontAt(at).vertical, vertical);
    at.MoveChars(-1);
  }
  EXPECT_FALSE(MarkNumber(Keyboard("|five\nsix").Mark("five", "six").edit));
}

/// The groups of digits in a text: "7/4/2026" has 7, 4 and 2026.
std::vector<std::string> DigitGroupsIn(std::string_view text) {
  std::vector<std::string> groups;
  bool goes_on = false;
  for (const char c : text) {
    if (IsDigitChar(c)) {
      if (!goes_on) groups.emplace_back();
      groups.back() += c;
    }
    goes_on = IsDigitChar(c);
  }
  return groups;
}

TEST(Numbers, MarksAmongDigitsKeepTheirMeaning) {
  Desk desk;
  const std::vector<std::string> patterns = {
      "#/#",        "# #/#",    "##/##", "#/#/####", "##/##/##", "####-##",      "##-##",
      "#:##",       "##:##:##", "-#",    "-##",      "###-####", "###-###-####", "###-##-####",
      "#####-####", "#,#",      "#,##",  "##,#",     "#.#.#"};
  std::mt19937 random;
  for (int i = 0; i < 2000; ++i) {
    std::string text = patterns[random() % patterns.size()];
    for (char& c : text) {
      if (c == '#') c = static_cast<char>('1' + random() % 9);
    }
    const NumberChoice choice{.form = static_cast<int>(random() % 20),
                              .style = static_cast<int>(random() % 3)};
    SCOPED_TRACE(text + " as " + std::to_string(choice.form));
    const std::string converted = PreviewNumber(ConvertNumber(text, choice));
    ASSERT_EQ(DigitGroupsIn(converted), DigitGroupsIn(text)) << converted;
    ASSERT_EQ(converted.starts_with('-'), text.starts_with('-')) << converted;
    SuggestionList list;
    AddNumberForms(list, text, false, desk.user);
    for (const SuggestionItem& item : list.items()) {
      if (item.code != SuggestionList::kNumber) continue;
      ASSERT_EQ(DigitGroupsIn(WStringToStdString(item.label)), DigitGroupsIn(text));
    }
  }
  EXPECT_EQ(ConvertNumber("555-123-4567", {.form = CNumStr::kPhone}), "(555)123-4567");
  EXPECT_EQ(ConvertNumber("1234", {.form = CNumStr::kTime}), "12:34");
}

TEST(Numbers, AmountsKeepTheirValue) {
  Desk desk;
  std::mt19937 random;
  const auto value = [](std::string text) {
    std::erase_if(text, [](char c) { return c == ',' || c == '$'; });
    char* end = nullptr;
    const double number = std::strtod(text.c_str(), &end);
    return *end == '\0' ? number : -1.0;
  };
  for (int i = 0; i < 2000; ++i) {
    std::string text = IntToString(static_cast<int>(random() % 100000));
    if (text.size() > 3 && random() % 2 == 0) text.insert(text.size() - 3, 1, ',');
    text += '.' + std::to_string(random() % 1000);
    if (random() % 3 == 0) text.insert(0, 1, '$');
    const int form = static_cast<int>(random() % 20);
    SCOPED_TRACE(text + " as " + std::to_string(form));
    const NumberChoice choice{.form = form, .style = CNumStr::kNumerals};
    const std::string converted = PreviewNumber(ConvertNumber(text, choice));
    ASSERT_EQ(value(converted), value(text)) << converted;
  }
}

}  // namespace
}  // namespace quorvex
