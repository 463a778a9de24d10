// Characters that take two 16-bit units, and characters that the code page lacks.

#include <gtest/gtest.h>

#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/names_in_labels.h"
#include "document/model/speakers.h"
#include "document/search/search.h"

namespace quorvex {
namespace {

TEST(Characters, APairIsNeverTakenApart) {
  CEngDoc document;
  CDocHandle at(document);
  InsertText(at, u"a\U0001F600\U0001F601b");
  CFindObj search;
  search.printable_only = true;
  for (const char16_t* wanted : {u"\U0001F600\U0001F601", u"??b"}) {
    search.find_text = wanted;
    EXPECT_EQ(FindInParagraph(at.GetParagraph(), search, 0), 1);
  }
  at.MoveChars(-2);
  DeleteChars(at, 1);
  EXPECT_EQ(at.GetParagraphText(), u"a\U0001F600b");
  InsertTypeCode(at, kPlainText);
  InsertTypedText(at, u"x", kTypedText);
  EXPECT_EQ(at.GetParagraphText(), u"a\U0001F600xb");
  at.MoveToParagraphStart();
  at.MoveChars(2);
  EXPECT_EQ(at.GetChar(), u'x');
}

TEST(Characters, ASpeakerIsListedOnceWhateverTheName) {
  for (const std::u16string name : {u"MR. NGUY\u1EC4N", u"MR._SMITH"}) {
    for (const std::u16string& master : {std::u16string(), name}) {
      CEngDoc document;
      UpdateSpeaker(document, master, name);
      UpdateSpeaker(document, master, name);
      ASSERT_EQ(document.header().speakers.size(), 1u);
      document.EditHeader().speakers[0].group = 2;
      EXPECT_EQ(GetSpeakerGroup(document, name), 2);
      EXPECT_EQ(FindSpeakerGroupInText(document, u"BY " + name), 2);
    }
  }
}

}  // namespace
}  // namespace quorvex
