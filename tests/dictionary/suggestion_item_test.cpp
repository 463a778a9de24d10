#include "dictionary/suggestion_item.h"

#include <gtest/gtest.h>

#include "command_ids.h"
#include "string_ids/suggest.h"

namespace quorvex {
namespace {

TEST(SuggestionItem, IsNamedByItsTextItsStringOrItsCommand) {
  SuggestionItem item;
  item.command = cmd::kAddDictionaryEntry;
  EXPECT_EQ(item.GetCommandText().text, u"Add dictionary entry");
  item.label_id = str::kSuggestComma;
  EXPECT_EQ(item.GetCommandText().WithoutShortcut(), u"...a comma");
  EXPECT_EQ(item.GetCommandText().shortcut, u"[,]");
  item.label = u"Own";
  EXPECT_EQ(item.GetCommandText().text, u"Own");

  SuggestionItem word;
  word.code = str::kSuggestMainDictionary;
  word.label = u"Mr.\x10Smith";
  EXPECT_EQ(word.GetCommandText().text, u"Main: Mr. Smith");
  EXPECT_EQ(word.GetCommandText().icon_command, 0);
}

}  // namespace
}  // namespace quorvex
