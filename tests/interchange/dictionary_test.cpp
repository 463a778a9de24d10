#include "string_ids/dictionary.h"

#include <random>

#include <gmock/gmock.h>

#include "core/files/paths.h"
#include "core/language/language_rules.h"
#include "core/log.h"
#include "core/text/code_page.h"
#include "dictionary/made_entries.h"
#include "interchange/desk.h"
#include "interchange/dictionaries/dictionary_export.h"
#include "interchange/dictionaries/dictionary_import.h"
#include "interchange/dictionaries/entry_texts.h"
#include "interchange/dictionaries/rtf_dictionary.h"
#include "interchange/dictionaries/text_dictionary.h"
#include "interchange/rtf_layouts.h"
#include "string_ids/interchange.h"
#include "string_ids/writers.h"
#include "support/full_disk.h"
#include "support/random_runs.h"
#include "translation/output_stage.h"
#include "writers/dictionaries/steno_dict.h"
#include "writers/dictionaries/stentura_dix.h"

namespace quorvex {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

std::string FromCre(const std::string& text, const std::string& system = "Another") {
  const std::string head = "{\\rtf1\\ansi\\cxdict{\\*\\cxsystem " + system +
                           "}{\\stylesheet{\\s8 Centered;}}{\\*\\cxs KAT}";
  const auto read = ReadRtfDictionary(head + text + "\r\n}", {});
  return read.entries.empty() ? "" : read.entries.front().text;
}

TEST(EntryTexts, ComeBackFromRtfAsTheyWere) {
  for (const char* text : {"plain words",
                           "{^ing}",
                           "{^.com}",
                           "{^,000}",
                           "{re^}",
                           "{^}",
                           "{.}",
                           "{,}",
                           "{?}",
                           "{--}",
                           "{ \"}",
                           "{\" }",
                           "{-|}",
                           "Mr.{-|}",
                           "{Q}",
                           "{A}Yes",
                           "{S:MR. KIRBY}",
                           "{S:THE COURT}Go on",
                           "{P}",
                           "{N}",
                           "{F}",
                           "{&a}",
                           "{&-b}",
                           "{#M}",
                           "{DELETE}",
                           "{DECIMAL}",
                           "{<caption}",
                           "a{~}b",
                           "john_smith",
                           "+1",
                           "C:\\temp",
                           "<sic>",
                           "{CAPON}",
                           "CAPON",
                           "x{F}",
                           "{F}x",
                           "\\there\\their",
                           "\\line\\lien\\tab",
                           "\\{^ing}\\thing",
                           "{^.com}{^}",
                           "{Q}well{^}",
                           "caf\xE9"}) {
    EXPECT_EQ(FromCre(InternalEntryTextToCre(text), "Quorvex"), text)
        << InternalEntryTextToCre(text);
  }
}

TEST(EntryTexts, OfOtherSystemsAreUnderstood) {
  const std::pair<const char*, const char*> cases[] = {
      {"foot\\cxds ball", "football"},
      {"smith\\cxds @\\cxds aol\\cxds .\\cxds com", "smith@aol.com"},
      {"\\cxds .\\cxds com", "{^.com}"},
      {"\\cxds .\\cxfl com", "{^.com}"},
      {"www\\cxds .\\cxds ", "{www.^}"},
      {"12\\cxds ,\\cxds 000", "12,000"},
      {"a\\cxds .\\cxds m\\cxds .", "a.m."},
      {"\\cxds .\\cxds ", "{DECIMAL}"},
      {"caf\\'e9", "caf\xE9"},
      {"caf{\\upr{\\{?}{\\*\\ud{\\u233 ?}}} au lait", "caf\xE9 au lait"},
      {"{\\'E9}lan", "\xE9lan"},
      {"\\cxds . \\cxfc ", "{.}"},
      {"\\par\\s12 x", "{N}x"},
      {"\\par\\s0 A, B,\\par c\\line d\\par\\s1 ", "{F}A{,}B,{F}c{F}d{Q}"},
      {"\\par\\s8 A\\par B\\par\\pard C", "{C}A{C}B{N}C"},
      {"\\cxfing b", "{&b}"},
      {"{\\*\\cxkeys x}", "{M:V8 Macro}"},
      {"<NIK 3>", "{CMD3}"},
      {"3:\\cxds ", "3{#T}"},
      {"\\plain\\ul a\\ul0", "{u}a{n}"},
      {"\\cxfl a", "{l1}a{l0}"},
      {"x{\\*\\cxsvatfoo 1}{\\*\\cxcomment Ask}", "x"},
      {"{Roe} v. {Wade}", "Roe v. Wade"},
      {"Yes.  ", "Yes{.}"},
      {"the {\\cxconf [{\\cxc to}|{\\cxc two}]} of us", "\\the to of us\\the two of us"},
      {"\\{x\\}", "_{x_}"},
      {"\\tab ", "{/?TAB/</>}"},
      {"{\\cxp \\ldblquote}", "{\x93^}"},
      {"\\'ab\\cxds ", "{\xAB^}"},
      {"\\'ab\\~", "{\xAB^}{~}"},
      {"\\cxds \\~?", "{~}{?}"},
      {"{\\cxp \\rdblquote  }", "{^\x94}"},
      {"Yes.\\tab No", "Yes. No"},
      {"name\\'09address", "name address"},
      {"\\par", "{N}"},
      {"\\par \\tab ", "{N}"},
      {"\\par >> \\cxfc ", "{N}>>{-|}"},
      {"{\\cxp .}\\par >> ", "{.}{N}>>"},
      {"{\\cxp .}\\par\\s4 >> \\cxfc ", "{.}{N}>>{-|}"},
      {",", "{,}"},
      {"john_smith ._", "john__smith ."},
      {".", "{.}"},
      {"?  ", "{?}"},
      {"\\cxds ?  \\cxfc ", "{?}"},
      {"\\cxds !  \\cxfc What", "{!}{-|}What"},
      {"\\cxds ?  What", "{?}What"},
      {"Okay.  \\cxfc ", "Okay{.}"},
      {"I see.  \\cxfc ", "I see{.}"},
      {"and Mr. \\cxfc ", "and Mr.{-|}"},
      {"the Hon.\\cxfc ", "the Hon.{-|}"},
      {"\\cxfc Mr. \\cxfc Fox{\\cxp ,} Dr. \\cxfc ", "{-|}Mr.{-|}Fox{,}Dr.{-|}"},
      {"\\emdash  ", "\x97"},
      {"$\\cxds ", "{$^}"},
      {"{\\cxp 's}", "{^'s}"},
      {"\\cxfl", "{/</></|.}"},
      {"____", "________"},
      {"{\\v hidden}x{\\xe y}", "x"},
      {"{\\cxp .}\\par\\s3 {\\cxa {\\b MR. LEE:}  }", "{.}{S:MR. LEE}"},
      {"\\par\\s3 {\\cxa JUROR 5: MS. ASH:  }", "{S:JUROR 5: MS. ASH}"},
      {"\\par\\s3 MS. ASH: I said: no", "{S:MS. ASH}I said: no"},
      {"\\par\\s3 MR. FOX\\par\\s1 Q.", "{S:MR. FOX}{Q}"},
      {"{\\cxconf [{\\cxc \\par\\s3 {\\cxa FOX, JR.:  }}|{\\cxc Fox, too}]}",
       "\\{S:FOX, JR.}\\Fox{,}too"},
      {"\\par\\s3 (Off the record.)", "{N}(Off the record.)"},
      {"{\\cxinc fees, day 1}", "{<fees, day 1}"},
      {"{\\cxp .}\\cxinc stip \\par\\s1 {\\cxa Q.\\tab }", "{.}{<stip}{Q}"},
      {"\\cxinc stip{\\cxp .}", "{<stip}{.}"},
      {"\\par\\pard\\s2 A.\\tab Yes", "{A}Yes"},
      {"\\par\\s2 {\\cxa A.\\tab }A. Smith", "{A}A. Smith"},
      {"\\par\\s2 {\\cxa R\\~:  }Oui", "{A}Oui"}};
  for (const auto& [cre, ours] : cases) EXPECT_EQ(FromCre(cre), ours) << cre;

  const std::pair<const char*, const char*> old_cases[] = {
      {"QUESTION+Did+you", "{Q}Did you"},
      {"R+&+D", "R & D"},
      {"^ing", "{^ing}"},
      {"to\\two", "\\to\\two"},
      {"S:MR.~FOX, JR.+Yes", "{S:MR.~FOX, JR.}Yes"},
      {"Mr.|", "Mr.{-|}"},
      {"#M", "{#D}"},
      {"\x02loud\x02", "{A:bold}loud{A:normal}"},
      {"caf\x82", "caf\xE9"}};
  for (const auto& [old, ours] : old_cases) {
    std::string text = old;
    TextDixEntryToInternal(text, true);
    EXPECT_EQ(text, ours);
  }
}

TEST(EntryTexts, HaveBlanksWhereOtherSystemsHaveThem) {
  const std::pair<const char*, const char*> cases[] = {
      {"({\\i sic}), {\\i Id}., [{\\b a}]", "One (sic), Id., [a] two"},
      {"{\\ul Wade}\\rquote s", "One Wade\x92s two"},
      {"the {\\i Wall Street} times", "One the Wall Street times two"},
      {"$3.50\\cxds ", "One $3.50two"},
      {"{\\cxp $}", "One $ two"},
      {"{\\cxp #}", "One # two"},
      {"{\\cxp & }", "One & two"},
      {"McDonald\\rquote s\\cxds ", "One McDonald\x92stwo"},
      {"\\cxds st.", "Onest. two"},
      {"\\cxds ing?", "Oning? two"},
      {"\\cxds s\\rquote", "Ones\x92 two"},
      {"\\cxds .com/a", "One.com/a two"},
      {"\\cxds .\\cxds gov\\cxds /", "One.gov/ two"},
      {"\\cxds ?\\cxds x", "One?x two"},
      {"\\cxds .\\cxds 5", "1.5 two"},
      {"at 10\\cxds :\\cxds 30", "One at 10:30 two"},
      {"the (\\cxds ph\\cxds .\\cxds )", "One the (ph.) two"},
      {"\"\\cxds a\\cxds \"", "One \"a\" two"},
      {"over\\cxds .  \\cxfc ", "One over.  Two"},
      {"\\cxds  percent", "One percent two"},
      {"\\cxds  \\cxds ", "One two"},
      {"\\cxds  -- \\cxds ", "One -- two"},
      {"re\\cxds  ", "One retwo"},
      {"\\cxds _\\cxds ", "One_two"},
      {"\\cxds .)", "One.)  Two"},
      {"C:\\\\Temp{\\cxp .}", "One C:\\Temp.  Two"},
      {"mac\\cxfc arthur", "One macArthur two"},
      {"PaCO{\\sub 2} level", "One PaCO2 level two"},
      {"1, 2, 3", "One 1, 2, 3 two"},
      {"Class {\\b 2} felony", "One Class 2 felony two"},
      {"the {\\ul 3rd} time", "One the 3rd time two"},
      {"{\\cxp .}\\cxds com", "One.com two"},
      {"\\cxds {\\cxp .}\\cxds com", "One.com two"},
      {"court{\\cxp .}\\cxds gov{\\cxp .}", "One court.gov.  Two"},
      {"COVID{\\cxp -}19", "One COVID-19 two"},
      {". And", "One.  And two"},
      {"\\i Roe\\i0 {\\cxp ,}", "One Roe, two"},
      {"{\\cxp  [}{\\i sic}{\\cxp ]}", "One [sic] two"},
      {"{\\cxp ),}", "One), two"},
      {"{\\cxp ; \"}", "One; \"two"},
      {"{\\cxp ...}", "One... two"},
      {"at 9{\\cxp :}30", "One at 9:30 two"},
      {"1{\\cxp ,}000{\\cxp , }so", "One 1,000, so two"},
      {"{\\cxp %}", "1% two"},
      {"{\\cxp .}\\rdblquote ", "One.\x94  Two"},
      {"\\cxds .\\'94", "One.\x94  Two"},
      {"{\\cxp ?}\\rquote ", "One?\x92  Two"},
      {"\\cxds ,\\'94", "One,\x94 two"},
      {"{\\cxp ;}\\rdblquote ", "One;\x94 two"},
      {"{\\cxp ;}\"", "One;\" two"},
      {"\\par\\s1 {\\cxa Q.\\tab (BY MR. ADAMS)  }did", "One\n[Q](BY MR. ADAMS) Did two"},
      {"\\par\\s2 {\\cxa A.\\tab THE WITNESS:  }\\cxfc so", "One\n[A]THE WITNESS: So two"},
      {"\\cxds {\\cxp \"}", "One\" two"},
      {"\\cxds {\\cxp )}", "One) two"},
      {"the \\cxfc court{\\cxp .}\\par\\s1 {\\cxa Q.\\tab }", "One the Court.\n[Q]Two"}};
  for (const auto& [cre, written] : cases) {
    EXPECT_EQ(Written({"one", FromCre(cre), "two"}), written) << cre;
  }
  for (const std::string mark : {"|", "<", "^", "_", "//", "@", "\\{", "\\\\"}) {
    const std::string shown = mark.substr(mark.size() == 2 && mark[0] == '\\');
    EXPECT_EQ(Written({"one", FromCre("{\\cxp " + mark + "}"), "two"}), "One " + shown + " two");
  }
  for (const std::string mark :
       {"{\\cxp \"}", "{\\cxp  \"}", "\"", "{\\cxp (}", "(", "{\\cxp [}"}) {
    const std::string text = Written({"{A}", FromCre(mark + "\\cxds "), "yes"});
    EXPECT_THAT(text, testing::EndsWith("Yes")) << mark;
    EXPECT_EQ(text.size(), std::string("[A](Yes").size()) << mark;
  }
  const std::string dollar = FromCre("$\\cxds ");
  EXPECT_EQ(Written({"paid", dollar, "12", "million", "dollars"}), "Paid $12 million");
  EXPECT_EQ(Written({"paid", dollar, "five", "dollars"}), "Paid $5");
  EXPECT_EQ(FromCre("{\\i x}{\\cxconf{\\cxc a}|{\\cxc b}}"), "\\{i}{x^}{n}a\\{i}{x^}{n}b");
}

// An entry that only begins an answer must still end the question before it with a question mark,
// whoever was asking.
TEST(EntryTexts, EndAQuestionOfAnybodyWithItsMark) {
  for (const char* cre :
       {"{\\cxp ?}\\par\\s2 {\\cxa A.\\tab }", "\\cxp ?\\par\\s2 {\\cxa A.\\tab }",
        "?\\par\\s2 {\\cxa A.\\tab }", "\\cxds ? \\par\\s2 {\\cxa A.\\tab }"}) {
    for (const char* before : {"{Q}", "{S:MR. LEE}", "{F}"}) {
      EXPECT_THAT(Written({before, "did you", FromCre(cre), "yes"}), HasSubstr("id you?\n[A]Yes"))
          << before << cre;
    }
  }
  EXPECT_EQ(Written({"{S:MR. LEE}Lee", FromCre("& Co.\\line Denver")}),
            "[MR. LEE:  ]Lee & Co.\nDenver");
}

TEST(EntryTexts, KeepTheirWordsApartInOtherPrograms) {
  const std::pair<const char*, const char*> cases[] = {
      {"the{i}Wall Street{n}times", "the\\i  Wall Street\\i0  times"},
      {"Roe v.{u}Wade{n}", "Roe v.\\ul  Wade\\ul0 "},
      {"a {b}b{n}{,}c", "a \\b b\\b0 {\\cxp, }c"},
      {"{^th}of", "\\cxds th of"},
      {"{^th}{^}", "\\cxds th\\cxds "},
      {"{^:30}{~}", "\\cxds :30\\~"},
      {"{m^}{superon}2{n}", "m\\cxds \\super 2\\nosupersub "},
      {"Class{b}{2}{n}felony", "Class\\b  2\\b0  felony"},
      {"{S:MR.~FOX, JR.}", "\\par\\s3 {\\cxa MR.\\~FOX, JR.:  }"},
      {"{S:A_/B{,}C", "\\par\\s3 {\\cxa A\\'2FB,:  }C"},
      {"\\a{i}b{n}\\c", "{\\cxconf [{\\cxc a\\i  b\\i0 }|{\\cxc c}]}"}};
  for (const auto& [ours, cre] : cases)
    EXPECT_THAT(InternalEntryTextToCre(ours), testing::StartsWith(cre));
}

// Texts in front of their steno have another spelling in version 8, and only a command tells ours.
TEST(EntryTexts, AreReadAsVersion8WhereNoLineHoldsACommand) {
  const auto read = [](const std::string& lines) {
    return ReadTextDictionary(lines, kStandardLayout, {}).entries.front().text;
  };
  for (const auto& [ours, old] : {std::pair{"A+B", "A B"}, {"#1", "{#1}"}, {"x^2", "{x^2}"}}) {
    const std::string line = ours + std::string(" = KAT\n");
    EXPECT_EQ(read(line + "{,} = -RBGS\n"), ours);
    EXPECT_EQ(read(line), old);
  }
}

// A writer has codes for few of our commands. What they can't say is left out, and no letter of a
// command becomes a word.
TEST(EntryTexts, ComeBackFromWritersAsFarAsTheseHoldThem) {
  const Desk desk;
  const std::pair<const char*, const char*> cases[] = {
      {"{S:MR.~FOX, JR.}Yes: so", "{S:MR.~FOX, JR.}Yes: so"},
      {"{S:A_/B}", "{S:A/B}"},
      {"{S:A: B}", "{S:A}B:"},  // the colon ends a name
      {"\\{S:FOX}\\{S:ELM}", "\\{S:FOX}\\{S:ELM}"},
      {"{&a}", "{&a}"},
      {"R&D", "R&D"},
      {"May{~}5", "May{~}5"},
      {"john__smith", "john__smith"},
      {"{--}", "{--}"},
      {"{^ing}", "{^ing}"},
      {"Roe{i}v. Wade{n}{,}", "Roe v. Wade,"},
      {"{-|}mac", "mac"},
      {"{DECIMAL}", "{^}.{^}"},
      {"{F}x", "{N}x"},
      {"{M:K:DEL}", ""}};
  for (const auto& [ours, back] : cases) {
    std::string text =
        FormatExportLine(DixExportFormat::kStentura, Entry("S", ours), desk.user.settings);
    CStenturaDix::ConvertWriterText(text);
    EXPECT_EQ(text, back) << ours;
  }
}

TEST(EntryTexts, HaveTheDecimalMarkOfTheirCountry) {
  LanguageRules rules;
  rules.numbers.decimal_symbol = ',';
  SetLanguageRules(rules);
  EXPECT_EQ(FromCre("\\cxds ,\\cxds ", "Other"), "{DECIMAL}");
  EXPECT_EQ(FromCre("\\cxds .\\cxds ", "Other"), "{^.^}");
  SetLanguageRules({});
}

// What stands there must stand here: each mark in a name is a letter of it and no command.
TEST(RtfDictionaries, KeepTheNamesOfSpeakers) {
  constexpr std::u16string_view kPieces[] = {
      u"MR. ", u"FOX", u", JR.",  u" (MS. ASH)", u"-SMITH", u"O'NEIL", u" & ", u" - ", u"/",
      u"?",    u"; ",  u"“DUKE”", u"\"AL\" ",    u"JOSÉ ",  u"3RD ",   u"\\",  u"{X}", u"_",
      u"[",    u"]",   u"^",      u"|",          u"<",      u"#",      u"+",   u"...", u"--",
      u"!",    u" = ", u"%",      u"$5",         u"1,000",  u"’",      u" OF "};
  for (unsigned seed = 0; seed < 600; ++seed) {
    RtfLayout in(seed);
    std::mt19937 random(seed);
    std::vector<std::string> names;
    std::vector<std::string> rtf;
    while (names.size() < 6) {
      std::u16string name = u"J";
      for (auto n = random() % 5; n > 0; --n) name += kPieces[random() % std::size(kPieces)];
      name += u"B";
      const std::string label = in.Text(name);
      const std::string cre[] = {"{\\cxa " + label + ":  }Go on",
                                 "{\\cxa {\\b " + label + ":}\\~\\~}Go on",
                                 "{\\cxa " + label + "}{\\cxp :  }Go on",
                                 "{\\b " + label + ":}  Go on",
                                 label + "{\\cxp :  }Go on",
                                 label + ":  Go on"};
      rtf.push_back(in.Entry(MadeSteno(int(names.size()) + 1), in.Style(3) + cre[names.size()]));
      names.push_back(WStringToStdString(name));
    }
    const ReadDictionary read = ReadRtfDictionary(in.File(rtf), {});
    ASSERT_EQ(read.entries.size(), names.size()) << in.File(rtf);
    for (std::size_t i = 0; i < names.size(); ++i) {
      EXPECT_EQ(Written({read.entries[i].text}), "[" + names[i] + ":  ]Go on") << rtf[i];
    }
  }
}

TEST(RtfDictionaries, TakeTheEndOfEveryEntryForNoParagraph) {
  const std::string end = "{\\*\\cxs KR}\\par{\\*\\cxs KAT}cat";
  EXPECT_EQ(ReadRtfDictionary("{\\rtf1" + end + "}", {}).entries.size(), 2u);
  EXPECT_EQ(ReadRtfDictionary("{\\rtf1" + end + "\\par}", {}).entries.size(), 1u);
  const auto styled =
      ReadRtfDictionary("{\\rtf1{\\*\\cxs KR}\\cxfing b\\par\\pard\\s0{\\*\\cxs KAT}cat\\par}", {});
  ASSERT_EQ(styled.entries.size(), 2u);
  EXPECT_EQ(styled.entries.front().text, "{&b}");
  const auto recess = ReadRtfDictionary(
      "{\\rtf1{\\*\\cxs KR}\\par\\s7 (Recess.)\\par\\s0{\\*\\cxs KAT}cat{\\*\\cxs -G}\\cxds ing"
      "{\\*\\cxs TKOG}dog\\par}",
      {});
  ASSERT_EQ(recess.entries.size(), 4u);
  EXPECT_EQ(recess.entries.front().text, "{P}(Recess.){F}");
  EXPECT_EQ(recess.entries.back().text, "dog");
}

TEST(RtfDictionaries, OfOurOwnOnceHadCommandsInPlainBraces) {
  const ReadDictionary read = ReadRtfDictionary(
      "{\\rtf1\\ansi\\cxdict{\\*\\cxsystem {\\i Total Quorvex} Rev 4}\r\n{\\*\\cxs ROE}{u}Roe v. "
      "Wade{n}\r\n{\\*\\cxs KAPS}{ALLCAPS}\r\n}",
      {});
  ASSERT_EQ(read.entries.size(), 2u);
  EXPECT_EQ(read.entries[0].text, "{u}Roe v. Wade{n}");
  EXPECT_EQ(read.entries[1].text, "{ALLCAPS}");
}

TEST(RtfDictionaries, HoldTheSameInEveryLayout) {
  for (unsigned seed = 0; seed < 400; ++seed) {
    RtfLayout in(seed);
    const auto text = [&](std::u16string_view words) { return in.Text(words); };
    const std::pair<std::string, const char*> entries[] = {
        {text(u"ladies and gentlemen of the jury"), "ladies and gentlemen of the jury"},
        {text(u"don’t"), "don\x92t"},
        {text(u"café in Nuñoa"), "caf\xE9 in Nu\xF1oa"},
        {text(u"1999–2001"),
         "1999\x96"
         "2001"},
        {text(u"“Élan”"), "\x93\xC9lan\x94"},
        {text(u"Dr. "), "Dr."},
        {in.Word("cxds") + "ing", "{^ing}"},
        {in.Word("cxds") + text(u"’s"), "{^\x92s}"},
        {"re" + in.Word("cxds"), "{re^}"},
        {"foot" + in.Word("cxds") + "ball", "football"},
        {in.Word("cxds") + ". " + in.Word("cxfc"), "{.}"},
        {"{\\cxp. }", "{.}"},
        {"{\\cxconf[{\\cxc to}|{\\cxc two}|{\\cxc too}]}", "\\to\\two\\too"},
        {in.Group("\\i Id."), "{i}Id.{n}"},
        {"2" + in.Group("\\super nd"), "{2^}{superon}nd{n}"},
        {in.Group("\\b\\ul " + in.Group("Roe")) + " v. Wade", "{b}{u}Roe{n}v. Wade"},
        {in.Style(1) + "{\\cxa Q.\\~\\~}Did you", "{Q}Did you"},
        {in.Style(2) + "{\\cxa A\\tab}", "{A}"},
        {in.Style(1) + "{\\cxa Q.\\tab (BY MR. SMITH)}", "{Q}(BY MR. SMITH){-|}"},
        {in.Style(3) + "{\\cxa MR. ADLER:\\~\\~}", "{S:MR. ADLER}"},
        {in.Style(3) + "{\\cxa THE COURT:  }Go on", "{S:THE COURT}Go on"},
        {in.Style(5) + "(Recess.)", "{P}(Recess.)"}};
    std::vector<std::string> rtf;
    for (int i = 0; const auto& [cre, ours] : entries) rtf.push_back(in.Entry(MadeSteno(++i), cre));
    const std::string file = in.File(rtf);
    const ReadDictionary read = ReadRtfDictionary(file, {});
    ASSERT_EQ(read.entries.size(), std::size(entries)) << seed << '\n' << file;
    for (int i = 0; const DixEntry& entry : read.entries) {
      ASSERT_EQ(entry.text, entries[i].second) << seed << '\n' << file;
      ASSERT_EQ(DixEntryStenoText(entry), MadeSteno(++i)) << seed << '\n' << file;
    }
    ASSERT_FALSE(read.is_cut_off || !read.not_understood.all.empty()) << file;
  }
}

TEST(EntryTexts, LeaveNoCommandInTheTranscript) {
  for (const char* cre :
       {"<NIK 9>", "\\cxtbreak", "\\cxnoend", "\\cxsgcaptionflush ", "\\cxsgoops ", "\\ul \\ul0 ",
        "\\super \\nosupersub ", "\\par\\s32", "\\cxfc ", "\\page"}) {
    EXPECT_THAT(Written({"one way", FromCre(cre), "back"}),
                testing::Not(testing::ContainsRegex("[{}|$]|CMD|NULL|FLUSH|PGH|untran|super")))
        << cre;
  }
}

TEST(EntryTexts, RandomLinesDoNoHarm) {
  const char* pieces[] = {"{",     "}",    "\\",         "\\s",     "3",
                          " ",     "^",    "{S:",        "\\'",     "\\cxds",
                          "\\par", ":",    "{\\cxa ",    "\\cxfl ", "+",
                          " = ",   "\"",   "\xFF",       "[M:",     "]",
                          "<",     "{\\s", "{\\*\\cxs ", "a",       "{\\*\\cxaidata ",
                          ".",     ",",    "_",          "-",       "{.}",
                          "{i}",   "{n}",  "caf\xE9",    "?\"",     "{Q}",
                          "{^x}",  "|",    "\x10",       "\n",      "{C}"};
  std::mt19937 random(1);
  const auto is_dos = [] { return true; };
  const auto count_open_groups = [](std::string_view rtf) {
    int open = 0;
    for (std::size_t i = 0; i < rtf.size(); ++i) {
      if (rtf[i] == '\\') {
        ++i;
      } else {
        open += (rtf[i] == '{') - (rtf[i] == '}');
      }
    }
    return open;
  };
  for (int i = 0; i < 6000; ++i) {
    std::string line = i % 2 != 0 ? "{\\*\\cxs KAT}" : "";
    for (auto n = random() % 10; n > 0; --n) line += pieces[random() % std::size(pieces)];
    EXPECT_EQ(FromCre(InternalEntryTextToCre(line), "Quorvex"), StorableText(line));
    EXPECT_EQ(count_open_groups(InternalEntryTextToCre(line)), 0) << line;
    for (const auto& read : {ReadRtfDictionary(line, {.is_dos_text = is_dos}),
                             ReadTextDictionary(line, kStandardLayout, is_dos),
                             ReadSdfDictionary(line, kStandardLayout, is_dos)}) {
      for (const DixEntry& entry : read.entries) ASSERT_FALSE(entry.text.empty()) << line;
    }
  }
}

struct DictionaryFiles : testing::Test, Desk {
  DictionaryFiles() { prompts.Answer(str::kTrimRedundantEntries, Answer::kNo); }

  bool Import(const char* name, std::string_view content) {
    return ImportDictionary(*dix, folder.Write(name, content), registry.dictionaries, {});
  }
  bool Export(const DictionaryExport& job) {
    return ExportDictionary(*dix, job, user, registry.dictionaries);
  }
  std::vector<std::string> Lines() {
    std::vector<std::string> lines;
    for (DixEntry e; dix->GetIndex().GetEntryAt(int(lines.size()), e) == DixResult::kDone;) {
      lines.push_back(e.FormatListLine());
    }
    std::ranges::sort(lines);
    return lines;
  }

  DixRegistry::Lease dix = registry.dictionaries.Open(folder / "main.dix");
};

TEST_F(DictionaryFiles, RtfCarriesKeysTextsAndWhatConflictsHaveLearned) {
  DixEntry conflict = Entry("THR", "\\there\\their");
  conflict.SetAIData("\x01\x02\x31");
  for (const DixEntry& entry : {conflict, Entry("KAT HROG", "catalog"),
                                Entry("\"b t w\"", "by the way"), Entry("KHROG", "{=KAT HROG}")}) {
    dix->StoreEntry(entry);
  }
  ASSERT_TRUE(Export({folder / "out.rtf"}));
  dix = registry.dictionaries.Open(folder / "other.dix");
  ASSERT_TRUE(Import("in.rtf", folder.Read("out.rtf")));
  EXPECT_THAT(Lines(), ElementsAre("\"b t w\"  =  by the way", "KAT HROG  =  catalog",
                                   "KHROG  =  catalog", "THR-  =  \\there\\their"));
  DixEntry found = Entry("THR");
  dix->Lookup(found);
  EXPECT_EQ(found.AIData(), "\x01\x02\x31");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kTrimRedundantEntries));
}

TEST_F(DictionaryFiles, ImportAsksOnceAndConvertsOnce) {
  prompts.Answer(str::kTrimRedundantEntries, Answer::kYes);
  prompts.Answer(str::kWindowsOrDos, 1);
  Import("a.txt",
         "caf\x82 = KAF\r\nTPHAOEF  =  na\x8Bve\r\nOF T  =  of the\r\nOFT  =  of the\r\nno entry");
  EXPECT_THAT(prompts.Asked(),
              ElementsAre(str::kTrimRedundantEntries, str::kWindowsOrDos, str::kImportReport));
  Import("b.SDF", "[S:TKPWO/-G]going\nelse");
  Import("c.rtf",
         "{\\rtf1{\\stylesheet{\\s5 Colloquy;}{\\s6 By Line;}}\n{\\*\\cxt1}{\\*\\cxs "
         "KORT}\\par\\s5 THE COURT:  "
         "\n{\\*\\cxs PWAO}\\par\\s6 BY MR. FOX:\\par\\s1 {\\cxa Q.\\tab }\n}");
  EXPECT_THAT(Lines(), ElementsAre("KAF  =  caf\xE9", "KORT  =  {S:THE COURT}", "OFT  =  of the",
                                   "PWAO  =  {S:BY MR. FOX}{Q}", "TKPWO -G  =  going",
                                   "TPHAOEF  =  na\xEFve"));
}

TEST_F(DictionaryFiles, ImportSaysWhatWentWrong) {
  EXPECT_FALSE(Import("a.txt", "Steno\tText\nKAT\tcat"));
  EXPECT_FALSE(Import("old.dix", "something else"));
  EXPECT_TRUE(Import("cut.rtf", "{\\rtf1\n{\\*\\cxs KAT}cat\n{\\*\\cxs TK"));
  EXPECT_THAT(prompts.Asked(), testing::IsSupersetOf({str::kNoEntriesToImport, str::kImportReport,
                                                      str::kNothingToImport}));
  EXPECT_THAT(Lines(), ElementsAre("KAT  =  cat"));
}

TEST_F(DictionaryFiles, ImportTakesNothingAwayThatIsKnown) {
  DixEntry known = Entry("KAT", "cat");
  known.SetComment("the animal");
  known.use_count = 7;
  DixEntry conflict = Entry("THR", "\\there\\their");
  conflict.SetAIData("\x01\x02\x31");
  conflict.SetComment("mine");
  for (const DixEntry& entry : {known, conflict, Entry("TKOG", "dog")}) dix->StoreEntry(entry);
  ASSERT_TRUE(Import("a.txt", "KAT  =  cat\nTHR  =  \\there\\their\nTKOG  =  doge\n"));
  ASSERT_TRUE(dix->store().FindExact(known) && dix->store().FindExact(conflict));
  EXPECT_EQ(known.GetComment() + std::to_string(known.use_count), "the animal7");
  EXPECT_EQ(conflict.AIData(), "\x01\x02\x31");
  EXPECT_EQ(NarrowToUtf8(prompts.questions().back().extra),
            "Texts that were replaced: 1\n    TKOG: dog %u2192 doge");

  // What the file knows fills a gap.
  ASSERT_TRUE(
      Import("b.rtf", "{\\rtf1\\ansi\\cxdict{\\*\\cxs TKOG}doge{\\*\\cxcomment {\\i of} Venice}}"));
  DixEntry dog = Entry("TKOG");
  ASSERT_TRUE(dix->store().FindExact(dog));
  EXPECT_EQ(dog.GetComment(), "of Venice");

  // A conflict that has learned something itself adds that, in whatever order its choices come.
  ASSERT_TRUE(Import("c.rtf",
                     "{\\rtf1\\ansi\\cxdict{\\*\\cxs THR}{\\cxconf [{\\cxc their}|{\\cxc there}]}"
                     "{\\*\\cxaidata 030431}{\\*\\cxcomment theirs}}"));
  ASSERT_TRUE(dix->store().FindExact(conflict));
  EXPECT_EQ(conflict.FormatListLine(), "THR-  =  \\their\\there");
  EXPECT_EQ(conflict.remarks,
            "mine\xFF\1\2"
            "2\3\4"
            "1");
}

TEST_F(DictionaryFiles, ImportRefusesWhatIsNoDictionary) {
  dix->StoreEntry(Entry("KAT", "cat"));
  EXPECT_FALSE(Import("job.rtf", "{\\rtf1\\ansi\\cxtranscript \r\n{\\*\\cxs KAT}cat?\\par }"));
  EXPECT_FALSE(Import("scan.dix", "%PDF-1.7\n" + std::string(5000, '\x81')));
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kRtfIsTranscript, str::kNothingToImport));
  EXPECT_THAT(Lines(), ElementsAre("KAT  =  cat"));
}

TEST_F(DictionaryFiles, ImportNamesLettersThatTheCodePageLacks) {
  ASSERT_TRUE(Import("a.txt", "KAF  =  café\nHROPBLG  =  Łódź\n"));
  EXPECT_THAT(Lines(), ElementsAre("KAF  =  caf\xE9"));
  EXPECT_EQ(NarrowToUtf8(prompts.questions().back().extra),
            "Not understood and left out: 1\n    HROPBLG  =  %u0141ód%u017A");

  OpenLog(folder / "log");  // the message names a few of many
  ASSERT_TRUE(Import("b.txt", "KAT = cat\nA = Ł1\nE = Ł2\nO = Ł3\nU = Ł4\nAO = Ł5\nEU = Ł6\n"));
  CloseLog();
  EXPECT_THAT(folder.Read("log"), testing::AllOf(HasSubstr("Ł1"), HasSubstr("Ł6")));
}

TEST_F(DictionaryFiles, ImportStoresNothingUnderAnotherSteno) {
  // Without the letters that aren't keys, "dog" would be -D and "K*AT" the entry K*T.
  ASSERT_TRUE(
      Import("a.rtf", "{\\rtf1\\cxdict{\\*\\cxs KAT}cat{\\*\\cxs K*AT}Kate{\\*\\cxs dog}hound\n}"));
  EXPECT_THAT(prompts.Asked(), Contains(str::kImportReport));
  ASSERT_TRUE(Import("b.txt", "TKOG = dog\nAT = at\nTKPWO/-G = going\n"));
  EXPECT_THAT(Lines(),
              ElementsAre("AT  =  at", "KAT  =  cat", "TKOG  =  dog", "TKPWO -G  =  going"));
}

TEST_F(DictionaryFiles, ImportReadsWhatWindowsCallsUnicode) {
  std::string file = "\xFF\xFE";
  for (const char c : std::string_view("KAF  =  caf\xE9\r\n")) file += {c, '\0'};
  ASSERT_TRUE(Import("a.txt", file));
  EXPECT_THAT(Lines(), ElementsAre("KAF  =  caf\xE9"));
}

TEST_F(DictionaryFiles, EveryOwnFormComesBack) {
  const std::vector<DixEntry> entries = {
      Entry("KAT", "{-|}"),      Entry("TKOG", "a+b"),      Entry("PWOG", "#1"),
      Entry("TPOG", "<b>"),      Entry("SKOG", "a = b"),    Entry("HOG", "{, \"}"),
      Entry("WOG", "x^2"),       Entry("ROG", "a  =  b"),   Entry("\"and/or\"", "and / or"),
      Entry("SOG", "{u}Roe{n}"), Entry("TOG", "{M:K:DEL}"), Entry("POG", " edge ")};
  for (const DixEntry& entry : entries) dix->StoreEntry(entry);
  DixEntry old = Entry("OELD", "old");
  old.SetComment("caf\xE9 {x}\nsecond line");
  old.created = 1000;
  old.use_count = 3;
  dix->StoreEntry(old);
  const std::vector<std::string> before = Lines();
  for (const auto& [format, name] : {std::pair{DixExportFormat::kRtf, "a.rtf"},
                                     {DixExportFormat::kTextFirst, "a.txt"},
                                     {DixExportFormat::kStenoFirst, "b.txt"},
                                     {DixExportFormat::kExtendedSteno, "c.dix"}}) {
    ASSERT_TRUE(Export({folder / name, format}));
    const auto own =
        std::exchange(dix, registry.dictionaries.Open(folder / (name + std::string("2.dix"))));
    ASSERT_TRUE(ImportDictionary(*dix, folder / name, registry.dictionaries, {}));
    EXPECT_EQ(Lines(), before) << name;
    DixEntry back = old;
    EXPECT_TRUE(dix->store().FindExact(back));
    if (format != DixExportFormat::kTextFirst && format != DixExportFormat::kStenoFirst) {
      EXPECT_EQ(back.GetComment(), old.GetComment());
    }
    if (format == DixExportFormat::kExtendedSteno) {
      EXPECT_EQ(std::pair(back.created, back.use_count), std::pair(old.created, old.use_count));
    }
    dix = own;
  }
  EXPECT_THAT(folder.Read("a.rtf"), HasSubstr("}\\ul Roe\\ul0 \r\n"));
}

TEST_F(DictionaryFiles, AnotherSystemsDictionaryStandsAlone) {
  const std::vector<DixEntry> first = {Entry("PHU/THER", "mother"), Entry("KAT", "cat"),
                                       Entry("TKOG", "dog")};
  for (const DixEntry& entry : first) dix->StoreEntry(entry);
  dix->StoreEntry(Entry("TKOG", "Doug"));  // the user's own by now
  prompts.Answer(str::kFirstEntriesStay, Answer::kYes);
  const auto import = [&](std::string_view name, std::string_view content) {
    ASSERT_TRUE(ImportDictionary(*dix, folder.Write(std::string(name), content),
                                 registry.dictionaries, {.first_entries = first}));
  };
  import("names.txt", "STPHO = snow\r\n");
  EXPECT_EQ(std::ssize(Lines()), 4) << "a list of words is no dictionary";
  import("all.txt", "PHU = grieves\r\nTHER = nanny's\r\nKAT = cat\r\nRED = red\r\n");
  EXPECT_THAT(Lines(), testing::Not(testing::Contains(HasSubstr("mother"))));
  EXPECT_EQ(std::ssize(Lines()), 6);
}

/// Of any entry that the program can hold, each form brings back all that it has a place for, and
/// whoever imports it again loses nothing.
TEST_F(DictionaryFiles, AnyEntryComesBack) {
  constexpr const char* kPieces[] = {"a",
                                     "cat",
                                     "Roe",
                                     " ",
                                     " ",
                                     "{~}",
                                     "\x10",
                                     "\x11",
                                     "{Q}",
                                     "{S:MR. X}",
                                     ".",
                                     ",",
                                     "_{",
                                     "_}",
                                     "\\",
                                     " = ",
                                     "  =  ",
                                     "/",
                                     "\"",
                                     "caf\xE9",
                                     "{^}",
                                     "{^s}",
                                     "{S:X, JR.}",
                                     "{S:~_/: A}",
                                     "{u}",
                                     "{n}",
                                     "<b>",
                                     "{<x}",
                                     "+",
                                     "#1",
                                     "&",
                                     "{/?TAB/</>}",
                                     "|",
                                     "~",
                                     "{M:K",
                                     "{. }",
                                     "{}",
                                     "[M:x]",
                                     "\x92s",
                                     "{DELETE}",
                                     "KAT",
                                     "{=KAT",
                                     "{?}",
                                     "{\xAB^}",
                                     "{^\xBB}",
                                     "\x84",
                                     "\x93",
                                     "\xBF",
                                     "s\x9Cur \xDF",
                                     "{;}",
                                     "\xAB",
                                     "\xBB",
                                     "{S:M. L\xC9}",
                                     "{&\xE0}",
                                     "\xA0",
                                     "\x85"};
  std::mt19937 random;
  const auto pick = [&](auto count) { return int(random() % unsigned(count)); };
  const auto make_text = [&] {
    std::string text;
    for (int n = 1 + pick(5); n > 0; --n) text += kPieces[pick(std::size(kPieces))];
    return text.starts_with("{=") || text.starts_with("\\\\") ? "x" + text : text;
  };
  for (const unsigned round : RandomSeeds(8)) {
    random.seed(round);
    const auto own = registry.dictionaries.Open(folder / (std::to_string(round) + ".dix"));
    for (int i = 0; i < 150; ++i) {
      DixEntry entry = Entry(i % 9 == 0 ? "\"k" + std::to_string(i) + "/b t\"" : MadeSteno(i));
      entry.text = i % 5 == 0 ? "\\to" + std::to_string(i) + "\\two" : make_text();
      if (entry.IsConflict()) entry.SetAIData(std::string("\x02\x04") + char('1' + pick(2)));
      if (pick(3) == 0) entry.SetComment(make_text() + "\nsecond line");
      entry.created = 1000 + i;
      entry.use_count = pick(50);
      own->StoreEntry(entry);
    }
    const std::vector<DixEntry> before = own->store().Snapshot();
    for (const auto& [format, name] : {std::pair{DixExportFormat::kRtf, "a.rtf"},
                                       {DixExportFormat::kTextFirst, "a.txt"},
                                       {DixExportFormat::kStenoFirst, "b.txt"},
                                       {DixExportFormat::kExtendedSteno, "c.dix"}}) {
      const auto file = folder / (std::to_string(round) + name);
      ASSERT_TRUE(ExportDictionary(*own, {file, format}, user, registry.dictionaries));
      for (const bool is_known : {false, true}) {
        const auto into =
            is_known ? own : registry.dictionaries.Open(file.string() + std::string(".dix"));
        ASSERT_TRUE(ImportDictionary(*into, file, registry.dictionaries, {}));
        for (const DixEntry& entry : before) {
          SCOPED_TRACE(name + (": " + entry.FormatListLine()));
          DixEntry back = entry;
          ASSERT_TRUE(into->store().FindExact(back));
          EXPECT_EQ(back.text, entry.text);
          const bool is_dix = format == DixExportFormat::kExtendedSteno;
          const bool is_whole = is_known || is_dix;
          EXPECT_EQ(is_whole ? back : entry, entry);
          if (format == DixExportFormat::kRtf) {
            EXPECT_EQ(back.remarks, entry.remarks);
          }
        }
        EXPECT_EQ(into->store().Snapshot().size(), before.size());
      }
    }
  }
  EXPECT_THAT(prompts.Asked(), testing::Not(Contains(str::kImportReport)));
}

TEST_F(DictionaryFiles, ExportFollowsFilterOrderAndStart) {
  Import("a.txt", "SAT  =  sat\nTAT  =  tat\nKAT  =  cat\nHAT  =  hat\nPOT  =  pot\n");
  DixSortIndex& rows = dix->store().CreateIndex();
  const auto words = [&](DixSortKind kind, bool ascending, const char* start) {
    rows.SetSort({kind, ascending, "", "at"});
    Export({folder / "out.txt", DixExportFormat::kWordList, &rows, Entry(start).key});
    return folder.Read("out.txt");
  };
  EXPECT_EQ(words(DixSortKind::kText, true, "HAT"), "hat\r\nsat\r\ntat\r\n");
  const std::string up = words(DixSortKind::kSteno, true, "KAT");
  const std::string down = words(DixSortKind::kSteno, false, "KAT");
  EXPECT_TRUE(up.starts_with("cat") && down.starts_with("cat"));
  EXPECT_EQ(up.size() + down.size(), 5 * std::string("cat\r\n").size());

  const FullDisk full(8);
  EXPECT_FALSE(Export({folder / "out.txt"}));
  EXPECT_EQ(folder.Read("out.txt"), down);
}

TEST_F(DictionaryFiles, GoToWritersAndOtherDictionaries) {
  Import("a.txt", "KAT  =  cat\n\"teh\"  =  the\n");
  ASSERT_TRUE(Export({folder / "p.pdx", DixExportFormat::kPassport}));
  StenoDict passport;
  ASSERT_TRUE(passport.Open(user.ResolveFolder("WRITER", "p.pdx")));
  EXPECT_EQ(passport.GetCount(), 1);

  ASSERT_TRUE(Export({folder / "copy.dix", DixExportFormat::kExtendedSteno}));
  EXPECT_EQ(registry.dictionaries.Open(folder / "copy.dix")->GetIndex().GetCount(), 2);

  ASSERT_TRUE(Export({{}, DixExportFormat::kStentura}));
  EXPECT_TRUE(IsRegularFile(user.ResolveFolder("WRITER", "BOOT.SYS")));
  EXPECT_EQ(prompts.Asked().back(), str::kWriterFilesAreIn) << "a folder is no disk to insert";

  user.settings.translation.stentura_memory = 16;
  EXPECT_FALSE(Export({{}, DixExportFormat::kStentura}));
  EXPECT_THAT(prompts.Asked(), Contains(str::kWriterDictionaryTooLarge));
  EXPECT_EQ(FormatExportLine(DixExportFormat::kStentura, Entry("S", "{S:JO}{^x}"), user.settings),
            "\x16\x02JO:\x15x");
  user.settings.document.page_layout.all_caps_print = 1;
  EXPECT_THAT(FormatExportLine(DixExportFormat::kRtf, Entry("S", "{i}a{n}"), user.settings),
              HasSubstr("\\i A\\i0 "));
}

}  // namespace
}  // namespace quorvex
