#include "core/language/affixes.h"

#include <gtest/gtest.h>

#include "core/language/language_rules.h"
#include "core/text/code_page.h"
#include "spelling/speller.h"

namespace quorvex {
namespace {

/// Joins word and affix as callers do.
std::string Join(std::string_view word, std::string affix) {
  const bool is_suffix = affix.starts_with('^');
  const int cut = AttachSuffix(word, affix);
  EXPECT_EQ(affix.find('^'), std::string::npos);
  return is_suffix ? std::string(word.substr(0, word.size() - cut)) + affix
                   : affix + std::string(word.substr(cut));
}

class Affixes : public testing::Test {
 protected:
  static void SetUpTestSuite() { ASSERT_TRUE(ConfigureSpeller({})); }
  static void TearDownTestSuite() { CloseSpeller(); }
  ~Affixes() override { SetLanguageRules({}); }
};

constexpr struct {
  const char* word;
  const char* affix;
  const char* joined;
} kEnglish[] = {
    {"walk", "^ing", "walking"},
    {"make", "^ing", "making"},
    {"mind", "^ing", "minding"},
    {"agree", "^ing", "agreeing"},
    {"agree", "^ed", "agreed"},
    {"die", "^ing", "dying"},
    {"dye", "^ing", "dyeing"},
    {"singe", "^ing", "singeing"},
    {"see", "^ing", "seeing"},
    {"argue", "^ing", "arguing"},
    {"stop", "^ed", "stopped"},
    {"hop", "^ing", "hopping"},
    {"hope", "^ing", "hoping"},
    {"star", "^ed", "starred"},
    {"quit", "^ing", "quitting"},
    {"begin", "^ing", "beginning"},
    {"refer", "^ed", "referred"},
    {"offer", "^ed", "offered"},
    {"visit", "^ed", "visited"},
    {"equip", "^ed", "equipped"},
    {"travel", "^ed", "traveled"},
    {"control", "^er", "controller"},
    {"panic", "^ing", "panicking"},
    {"traffic", "^ed", "trafficked"},
    {"fix", "^ed", "fixed"},
    {"show", "^ing", "showing"},
    {"happy", "^ness", "happiness"},
    {"carry", "^ed", "carried"},
    {"carry", "^ing", "carrying"},
    {"play", "^ed", "played"},
    {"pay", "^ed", "paid"},
    {"day", "^ly", "daily"},
    {"beauty", "^ful", "beautiful"},
    {"dry", "^ness", "dryness"},
    {"love", "^ly", "lovely"},
    {"true", "^ly", "truly"},
    {"simple", "^ly", "simply"},
    {"whole", "^ly", "wholly"},
    {"full", "^ly", "fully"},
    {"final", "^ly", "finally"},
    {"basic", "^ly", "basically"},
    {"public", "^ly", "publicly"},
    {"argue", "^ment", "argument"},
    {"judge", "^ment", "judgment"},
    {"notice", "^able", "noticeable"},
    {"use", "^able", "usable"},
    {"able", "^ity", "ability"},
    {"curious", "^ity", "curiosity"},
    {"electric", "^ity", "electricity"},
    {"decide", "^ion", "decision"},
    {"act", "^ion", "action"},
    {"permit", "^ion", "permission"},
    {"apply", "^ation", "application"},
    {"cancel", "^ation", "cancellation"},
    {"different", "^ce", "difference"},
    {"agent", "^cy", "agency"},
    {"church", "^s", "churches"},
    {"city", "^s", "cities"},
    {"boy", "^s", "boys"},
    {"potato", "^s", "potatoes"},
    {"piano", "^s", "pianos"},
    {"wife", "^s", "wives"},
    {"belief", "^s", "beliefs"},
    {"quiz", "^s", "quizzes"},
    {"house", "^es", "houses"},
    {"witness", "^es", "witnesses"},
    {"friend", "^'s", "friend's"},
    {"A4", "^s", "A4s"},
    {"child", "^-like", "child-like"},
    {"do", "re^", "redo"},
    {"enter", "re^", "reenter"},
    {"Stop", "^ed", "Stopped"},
};

TEST_F(Affixes, JoinAsEnglishIsSpelled) {
  for (const auto& c : kEnglish) EXPECT_EQ(Join(c.word, c.affix), c.joined);
}

TEST_F(Affixes, WordsThatTheSpellerLacksFollowTheRules) {
  EXPECT_EQ(Join("flurge", "^ing"), "flurging");
  EXPECT_EQ(Join("blog", "^ed"), "blogged");
  EXPECT_EQ(Join("zorby", "^s"), "zorbies");
  EXPECT_EQ(Join("Trask", "^s"), "Trasks");
}

TEST_F(Affixes, UserRulesComeFirst) {
  LanguageRules rules;
  rules.prefix_suffix = {"^ing=^,&", "^ed=&[l]", "in^=[=p]m^", "un^="};
  rules.suffix_rules = {"go+ed=^^went", "-[xz]+s=%%"};
  SetLanguageRules(rules);
  EXPECT_EQ(Join("mind", "^ing"), "minding") << "not mining";
  EXPECT_EQ(Join("run", "^ing"), "running");
  EXPECT_EQ(Join("go", "^ed"), "went");
  EXPECT_EQ(Join("zax", "^s"), "zaxss");
  EXPECT_EQ(Join("do", "un^"), "undo");
}

TEST_F(Affixes, FrenchEndingsFitTheFormThatWasWritten) {
  LanguageRules rules;
  rules.language = kFrench;
  SetLanguageRules(rules);
  SetSpellChecker({});
  const struct {
    const char* word;
    const char* affix;
    const char* joined;
  } cases[] = {
      {"parle", "^ent", "parlent"},  {"parlait", "^aient", "parlaient"},
      {"avez", "^aient", "avaient"}, {"parlé", "^er", "parler"},
      {"prend", "^z", "prends"},     {"finit", "^z", "finis"},
      {"fini", "^t", "finit"},       {"parleront", "^ons", "parlerons"},
      {"rouge", "^es", "rouges"},    {"heureux", "^e", "heureuse"},
      {"petit", "^e", "petite"},     {"parlera", "^s", "parleras"},
      {"pris", "^es", "prises"},     {"petits", "^es", "petites"},
      {"appel", "^er", "appeler"},   {"quel", "^es", "quelles"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(NarrowToUtf8(Join(Utf8ToNarrow(c.word), c.affix)), c.joined);
  }
  rules.language = kItalian;
  SetLanguageRules(rules);
  EXPECT_EQ(Join("libro", "^i"), "libri");
  EXPECT_EQ(Join("amica", "^e"), "amiche");
  ASSERT_TRUE(ConfigureSpeller({}));
}

}  // namespace
}  // namespace quorvex
