#include <gmock/gmock.h>

#include "core/language/language_rules.h"
#include "dictionary/dix_doc.h"
#include "dictionary/files/dix_text_lines.h"
#include "made_entries.h"
#include "settings/rules/one_stroke_rule.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

class Lookup : public testing::Test {
 protected:
  Lookup() {
    SetSpellChecker([](std::string_view word) {
      return word == "walling" || word == "making" || word == "redo" || word == "redoing";
    });
    EXPECT_TRUE(dictionary.OnOpenDocument(folder / "a.dix"));
  }
  ~Lookup() override {
    SetSpellChecker({});
    SetLanguageRules({});
  }

  void Define(std::string_view lines) {
    for (DixEntry& entry : EntriesFromText(lines)) dictionary.StoreEntry(std::move(entry));
  }
  void UseRules(StringList rules, bool mark_composed = false) {
    auto options = std::make_shared<DixOptions>();
    options->one_stroke_rules = ParseOneStrokeRules(rules, kStandardLayout);
    options->mark_composed = mark_composed;
    dictionary.SetOptions(options);
  }
  /// The text that is found; "text!" if the key isn't there. "+" at the end marks a composed entry.
  std::string Exact(std::string_view steno, unsigned flags) {
    DixEntry entry = Entry(steno, "before");
    bool composed = false;
    const bool found = dictionary.Lookup(entry, flags, &composed);
    return entry.text + (found ? "" : "!") + (composed ? "+" : "");
  }
  /// The number of strokes and the text that is found: "2 text". "+" at the end marks a composed
  /// entry, ".." that there are longer entries.
  std::string Prefix(std::string_view steno) {
    DixEntry entry = Entry(steno, "before");
    bool longer = false;
    bool composed = false;
    const int strokes = dictionary.LookupPrefix(entry, longer, true, false, composed);
    return std::to_string(strokes) + " " + entry.text + (longer ? ".." : "") +
           (composed ? "+" : "");
  }

  ScriptedPrompts user;
  TempFolder folder;
  CDixDoc dictionary;
};

TEST_F(Lookup, FollowsRedirections) {
  Define(
      "KAT\tcat\n"
      "KAT TKOG\tcatalogue\n"
      "TPHRO\t{=KAT}\n"
      "TPHROS\t{=KAT}s\n"
      "TPHRO TWO\t{=KAT/TKOG}\n"
      "PHEUS\t{=KAT/KAT}\n"
      "HROP\t{=HRAP}\n"
      "HRAP\t{=HROP}\n"
      "KHAEUPB\t{=PHEUS}\n");
  constexpr unsigned kCopy = CDixDoc::kCopyText;
  constexpr unsigned kFollow = CDixDoc::kFollow;
  const struct {
    const char* steno;
    unsigned flags;
    const char* answer;
  } cases[] = {
      {"KAT", 0, "cat"},
      {"TPHRO", 0, "{=KAT}"},
      {"TPHRO", kCopy, "cat"},
      {"TPHROS", kCopy, "s"},
      {"TPHRO TWO", kCopy, "catalogue"},
      {"PHEUS", kCopy, "{=KAT/KAT}!"},
      {"KHAEUPB", kFollow, "{=PHEUS}!"},  // it refers to an entry that refers to a missing one
      {"TPHRO", kFollow, "{=KAT}"},
      {"HROP", kFollow, "{=HRAP}"},
      {"TKOG", kCopy, "!"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.steno);
    EXPECT_EQ(Exact(c.steno, c.flags), c.answer);
  }

  EXPECT_EQ(Prefix("TPHRO KAT"), "1 cat");
  EXPECT_EQ(Prefix("TPHRO"), "1 cat..");
  EXPECT_EQ(Prefix("TPHRO TWO KAT"), "2 catalogue");
  EXPECT_EQ(Prefix("PHEUS"), "1 ") << "the first stroke of a missing target is no answer";
  EXPECT_EQ(Prefix("HROP").substr(0, 4), "1 {=");

  DixEntry entry = Entry("TPHRO");
  EXPECT_TRUE(dictionary.Lookup(entry, CDixDoc::kCopyText | CDixDoc::kCopyKey));
  EXPECT_EQ(entry.key, Entry("KAT").key);
}

TEST_F(Lookup, TellsHowFarAKeyGoes) {
  Define("KAT\tcat\nKAT TKOG KAT\tlong\nTKOG TKOG\tdogs\n");
  EXPECT_EQ(Prefix("KAT"), "1 cat..");
  EXPECT_EQ(Prefix("KAT TKOG"), "1 cat..");
  EXPECT_EQ(Prefix("KAT TKOG KAT"), "3 long");
  EXPECT_EQ(Prefix("KAT KAT"), "1 cat");
  EXPECT_EQ(Prefix("TKOG"), "0 ..");
  EXPECT_EQ(Prefix("TPEURB"), "0 ");
}

TEST_F(Lookup, ComposesByOneStrokeRules) {
  Define("WAUL\twall\nPHAEUB\tmake\nTKO\tdo\nPWOS\tboss\n");
  EXPECT_EQ(Exact("WAULG", CDixDoc::kCompose), "before") << "no rules";

  UseRules({"^ing=-G", "re^=S-", "in the =*"});
  const struct {
    const char* steno;
    const char* exact;
    const char* prefix;
  } cases[] = {
      {"WAULG", "walling+", "1 walling+"},
      {"PHAEUBG", "making+", "1 making+"},  // joined by the rules of spelling
      {"WAULG WAUL", "before", "1 walling+"},
      {"WAULG WAULG", "before", "1 walling+"},
      {"PHAEUB", "make", "1 make"},  // a word that the dictionary has isn't taken apart
      {"WAUBLG", "before", "0 "},    // without -G this is no word
      {"STKO", "redo+", "1 redo+"},
      {"STKOG", "before", "0 "},                    // only one rule is applied
      {"TKOG", "before", "0 "},                     // this test's speller doesn't know "doing"
      {"PWO*S", "in the boss+", "1 in the boss+"},  // texts with blanks aren't checked
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.steno);
    EXPECT_EQ(Exact(c.steno, CDixDoc::kCompose), c.exact);
    EXPECT_EQ(Prefix(c.steno), c.prefix);
  }

  UseRules({"re^=S-,+T"});
  EXPECT_EQ(Exact("STKO", CDixDoc::kCompose), "redo+");
  UseRules({"re^=S-,T"});
  EXPECT_EQ(Exact("STKO", CDixDoc::kCompose), "before");
  UseRules({"re^=S-"}, true);
  EXPECT_EQ(Exact("STKO", CDixDoc::kCompose), "{U:redo}+");
  EXPECT_EQ(Prefix("STKO"), "1 {U:redo}+");
}

TEST_F(Lookup, KnowsWhatFrenchPutsBeforeAVowel) {
  LanguageRules french;
  french.language = kFrench;
  SetLanguageRules(french);
  UseRules({"l'=S-"});
  Define("TKO\tami\nKAT\tchat\nPWO\til est\n");
  EXPECT_EQ(Exact("STKO", CDixDoc::kCompose), "l'ami+");
  EXPECT_EQ(Exact("SKAT", CDixDoc::kCompose), "before");
  EXPECT_EQ(Exact("SPWO", CDixDoc::kCompose), "before");
}

TEST_F(Lookup, AnswersOnlyExactlyFromTheBuiltInDictionary) {
  auto options = std::make_shared<DixOptions>();
  options->built_in = [] { return EntriesFromText("KAT\tcat\n\"teh\"\tthe\r\nbad line\n"); };
  CDixDoc built_in(options);
  ASSERT_TRUE(built_in.OnOpenDocument(CDixDoc::kBuiltInPath));
  built_in.StoreEntry(Entry("TKOG", "dog"));
  EXPECT_EQ(built_in.GetIndex().GetCount(), 2);
  DixEntry entry = Entry("KAT");
  EXPECT_TRUE(built_in.Lookup(entry));
  bool longer = true;
  bool composed = true;
  EXPECT_EQ(built_in.LookupPrefix(entry, longer, true, true, composed), 0);
  EXPECT_TRUE(longer && composed) << "left alone";
  EXPECT_TRUE(built_in.SaveDictionary());
}

}  // namespace
}  // namespace quorvex
