#include "settings/rules/rule_lists.h"

#include <gmock/gmock.h>

#include "settings/user_set.h"

namespace quorvex {
namespace {

TEST(RuleLists, FindsTheClosestLine) {
  StringList lines = {
      "{U*}=style", "{U:*}=untranslate", "{U:x}=exact", "{.}=stop", "the", "ab=1", "ab!", "abc=2"};
  SortSettingsLines(lines);
  const struct {
    const char* key;
    const char* line;
  } cases[] = {{"{U:x}", "{U:x}=exact"},
               {"{U:y}", "{U:*}=untranslate"},
               {"{U3}", "{U*}=style"},
               {"{.}", "{.}=stop"},
               {"{.)}", ""},
               {"the", "the"},
               {"ab", "ab=1"},
               {"abc", "abc=2"},
               {"ab!", "ab!"},
               {"a", ""},
               {"", ""}};
  const auto line_at = [&](int place) {
    return place < 0 ? "" : lines[static_cast<std::size_t>(place)];
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.key);
    EXPECT_EQ(line_at(FindPatternLine(lines, c.key)), c.line);
    for (const bool sorted : {true, false}) {
      EXPECT_EQ(line_at(FindLine(lines, c.key, sorted)), LineKey(c.line) == c.key ? c.line : "");
    }
  }
}

TEST(RuleLists, DefaultsServeTheTranslator) {
  CUserSet user;
  const auto rule = [&](const char* text) {
    return user.FindValue(SettingsList::kEntryFormat, text).value_or("none");
  };
  EXPECT_EQ(rule("{Q}"), "{/\"Question/?PGH}");
  EXPECT_EQ(rule("{FLUSH}"), "{/?CCF}");
  EXPECT_EQ(rule("{S:MR. SMITH}"), "{/\"Speaker:%/?PGH}");
  EXPECT_EQ(rule("walk"), "none");
  for (const auto& line : user.List(SettingsList::kEntryFormat)) {
    const auto text = LineValue(line);
    EXPECT_EQ(std::count(text.begin(), text.end(), '{'), std::count(text.begin(), text.end(), '}'))
        << line;
    // If a rule named a format that doesn't exist, its paragraphs would get the fixed format.
    const auto end = text.find("/?PGH}");
    if (end == text.npos || text.find('%') != text.npos) continue;
    const auto name = text.substr(3, end - 3);
    const auto& formats = user.settings.document.pgh_formats;
    EXPECT_TRUE(std::any_of(formats.begin(), formats.end(), [&](const auto& format) {
      return format.name == name;
    })) << line;
  }
}

TEST(RuleLists, MistakesOfTheHandBecomeTheStrokeThatWasMeant) {
  CUserSet user;
  const auto written = [&](const char* steno) {
    TimedStroke stroke;
    stroke.stroke.keys = KeysAt(EncodeStenoText(kStandardLayout, steno), 0);
    user.ApplyStrokeSubstitution(stroke);
    return StrokeText(kStandardLayout, stroke.stroke.keys);
  };
  EXPECT_EQ(written("KAT"), "KAT");
  user.SetListText(SettingsList::kSlop, "KATD=KAT\r\n&-TSDZ=-TS\r\nno rule\r\n");
  EXPECT_EQ(written("KATD"), "KAT");
  EXPECT_EQ(written("-TSDZ"), "-TS");
  EXPECT_EQ(written("TOG"), "TOG");
  user.SetListText(SettingsList::kSlop, "KA*T=KAT\r\n*S=*\r\n");
  EXPECT_EQ(written("KA*T"), "KAT");
  EXPECT_EQ(written("*S"), "*");
  EXPECT_EQ(written("KAR"), "KAR") << "the asterisk is a key, no wildcard";
}

TEST(RuleLists, WhatIsWorkedOutFollowsTheLists) {
  CUserSet user;
  user.SetListText(SettingsList::kOnestroke, "^ing=-G,+-TG\r\nre^=R-\r\nbad\r\n");
  ASSERT_EQ(user.one_stroke_rules().size(), 2);
  const auto& ing = user.one_stroke_rules()[0];
  EXPECT_EQ(StrokeText(kStandardLayout, ing.others), "-T") << "without the added keys";
  EXPECT_TRUE(ing.others_required);
  EXPECT_TRUE(user.one_stroke_rules()[1].is_prefix);

  user.SetListText(SettingsList::kTranArdelis,
                   "={DELETE}\r\n<{M:\r\n>x\r\n+mid\r\n&-FRB\r\nSTPH-/*\r\n");
  for (const char* text : {"{DELETE}", "{M:Save}", "ax", "amidst"}) {
    EXPECT_TRUE(user.MatchStringPatterns(text)) << text;
  }
  EXPECT_FALSE(user.MatchStringPatterns("a{M:b"));
  EXPECT_EQ(user.excluded_strokes().size(), 2);
  EXPECT_THAT(user.excluded_steno(), testing::ElementsAre("-FRB"));

  user.RecordTrackedCorrection("there", "their");
  user.RecordTrackedCorrection("there", "they're");
  user.RecordTrackedCorrection("there", "their");
  EXPECT_EQ(user.FindValue(SettingsList::kLocalTrack, "there"), "their,they're");
  user.SetListText(SettingsList::kLocalTrack, "there=their!\r\n");
  user.RecordTrackedCorrection("there", "they're");
  EXPECT_EQ(user.FindValue(SettingsList::kLocalTrack, "there"), "their!") << "locked by the user";
}

}  // namespace
}  // namespace quorvex
