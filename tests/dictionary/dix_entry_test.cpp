#include "dictionary/dix_entry.h"

#include <gtest/gtest.h>

#include "made_entries.h"

namespace quorvex {
namespace {

TEST(DixEntry, KeepsCommentAndAIDataApart) {
  const struct {
    const char* before;
    const char* comment;
    const char* ai_data;
    const char* with_comment_n;
    const char* with_data_xyz;
  } cases[] = {
      {"", "", "", "N", "\xFFxyz"},
      {"note", "note", "", "N", "note\xFFxyz"},
      {"note\xFF"
       "abcdef",
       "note", "abcdef",
       "N\xFF"
       "abcdef",
       "note\xFFxyz"},
      {"\xFF"
       "abc",
       "", "abc",
       "N\xFF"
       "abc",
       "\xFFxyz"},
      {"note\xFF"
       "a\xFF"
       "b",
       "note",
       "a\xFF"
       "b",
       "N\xFF"
       "a\xFF"
       "b",
       "note\xFFxyz"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.before);
    DixEntry entry;
    entry.remarks = c.before;
    EXPECT_EQ(entry.GetComment(), c.comment);
    EXPECT_EQ(entry.GetAIData(), c.ai_data);
    DixEntry changed = entry;
    changed.SetComment("N");
    EXPECT_EQ(changed.remarks, c.with_comment_n);
    changed = entry;
    changed.SetAIData("xyz");
    EXPECT_EQ(changed.remarks, c.with_data_xyz);
    changed.SetAIData("");
    EXPECT_EQ(changed.remarks, c.comment);
  }
}

TEST(DixEntry, NamesTheTargetOfARedirection) {
  const struct {
    const char* text;
    bool redirects;
    const char* target;
    const char* tail;
  } cases[] = {
      {"{", false, "", ""},       {"{=", true, "", ""},        {"{=KAT}s", true, "KAT", "s"},
      {"{=KAT", true, "KAT", ""}, {"a {=KAT}", false, "", ""}, {"{=KAT/-S}", true, "KAT/-S", ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    const DixEntry entry = Entry("TKOG", c.text);
    EXPECT_EQ(entry.IsRedirect(), c.redirects);
    EXPECT_EQ(entry.GetRedirectTarget(), c.target);
    EXPECT_EQ(entry.GetRedirectTail(), c.tail);
  }
}

TEST(DixEntry, TakesTheLayoutOfItsLastStroke) {
  DixEntry entry;
  entry.flags = DixEntry::kDeletedBit | DixEntry::kTextKeyBit;
  StenoStroke stroke;
  for (const int layout : {3, 1}) {
    stroke.layout = static_cast<LayoutId>(layout);
    entry.AppendStroke(stroke);
  }
  EXPECT_EQ(entry.GetLayout(), 1);
  EXPECT_EQ(entry.key.size(), 12u);
  EXPECT_TRUE(entry.IsDeleted());
  EXPECT_TRUE(entry.IsTextKey());

  EXPECT_EQ(Entry("KAT TKOG", "cat dog").FormatListLine(), "KAT TKOG  =  cat dog");
  EXPECT_EQ(Entry("\"teh\"", "the").FormatListLine(), "\"teh\"  =  the");
}

}  // namespace
}  // namespace quorvex
