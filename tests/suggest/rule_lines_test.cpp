#include "suggest/rules/rule_lines.h"

#include <gmock/gmock.h>

#include "suggest/rules/affix_shortcuts.h"
#include "suggest/rules/meta_rule.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

template <class Rule>
void ExpectRewritten(std::initializer_list<std::pair<const char*, const char*>> cases) {
  for (const auto& [line, written] : cases) EXPECT_EQ(Rule::Read(line).Line(), written) << line;
}

TEST(RuleLines, ComeBackWholeOrInTheirRegularForm) {
  ExpectRewritten<TextSubstitution>({{"eq=a=b", "eq=a=b"}, {"to=too!", "to=too!"}, {"", "="}});
  ExpectRewritten<SuffixSpelling>(
      {{"-[bt]y+s=^ies", "-[bt]y+s=^ies"}, {"go+ed=^^went", "go+ed=^^went"}, {"", "-+="}});
  ExpectRewritten<AffixDefinition>({{"^ing=^,,&,,", "^ing=^,,&"}, {"re^=", "re^="}, {"x", "^="}});
  ExpectRewritten<IntegralAffix>({{"^s=-Z", "^s=-Z,"}, {"re^=R,+ST", "re^=R,+ST"}});
  ExpectRewritten<PhoneticSpelling>(
      {{"K=c*|ck", "K=c*|ck"}, {"T=t", "T=t|"}, {"TH=th*|", "TH=th|"}});
}

TEST(RuleLines, APrefixHasItsPartsInMirrorOrder) {
  for (const auto& [text, side] :
       {std::pair{"^^[=ie]&y", AffixSide::kSuffix}, std::pair{"y&[=ie]^^", AffixSide::kPrefix}}) {
    SCOPED_TRACE(text);
    const SpellingVariation read = SpellingVariation::Read(text, side);
    EXPECT_EQ(read.deleted_letters, 2);
    EXPECT_EQ(read.condition, SpellingVariation::Condition::kEqualTo);
    EXPECT_EQ(read.condition_text, "ie");
    EXPECT_TRUE(read.doubles_letter);
    EXPECT_EQ(read.inserted, "y");
    EXPECT_EQ(read.Text(side), text);
  }
}

TEST(MetaRule, SplitsRowsOnlyAtBracesThatAreNotEscaped) {
  const MetaRule rule = MetaRule::Read(R"({X*}={/"a_}b}{.}1=_{2{/?PGD})");
  EXPECT_EQ(rule.match, "X*");
  EXPECT_THAT(rule.rows, ElementsAre(R"({/"a_}b})", "{.}", "1=_{2", "{/?PGD}"));
}

TEST(MetaRow, ShowsTextsAsMeantAndWritesThemAsTheTranslatorReads) {
  const struct {
    const char* row;
    const char* text;
  } cases[] = {
      {R"({/"and_/or _{a__b_}})", "and/or {a_b}"},
      {R"({/"_[/>/|-})", "_["},
      {R"({/<^^[,]/"x/'y_/z/>  /|</|./?TPC})", "x"},
      {R"({/<~/"%/></?RDO})", "%"},
      {"{.}", "{.}"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(MetaRow::Read(c.row).text, c.text);
    EXPECT_EQ(MetaRow::Read(c.row).Text(), c.row);
  }
}

TEST(AffixShortcuts, AreChangedInPlaceAndRemovedByTheirLetter) {
  StringList lines = {"s:^s", "r:re^"};
  SetAffixShortcut(lines, "s", "^ship");
  SetAffixShortcut(lines, "u", "un^");
  SetAffixShortcut(lines, "x", "");
  RemoveAffixShortcut(lines, "r");
  RemoveAffixShortcut(lines, "");
  EXPECT_THAT(lines, ElementsAre("s:^ship", "u:un^"));
}

}  // namespace
}  // namespace quorvex
