#include "translation/text/entry_insertion.h"

#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

/// Replaces the text between the brackets by the entry and returns the result.
std::string Replace(std::string_view marked, std::string_view entry) {
  const auto open = marked.find('[');
  const auto close = marked.find(']');
  std::string text(marked);
  text.erase(close, 1).erase(open, 1);
  CEngDoc document;
  CDocHandle at(document);
  InsertStrokeCountCode(at, 1);
  InsertTypedText(at, text, kPlainText);
  at.SetCharIndex(1 + static_cast<int>(open));
  CDocHandle end(document, at.GetParagraph(), static_cast<int>(close));
  EntryInsertion writer;
  InsertTranslatedText(at, entry, &end, kPlainText, writer);
  std::string result;
  for (const CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    if (paragraph->Previous()) result += '|';
    result += WStringToStdString(paragraph->GetPlainText());
  }
  return result;
}

TEST(EntryInsertion, FitsEntriesIntoTheTextAroundThem) {
  ScriptedPrompts prompts;
  CUserSet user;
  UserSetReplacement use(user);
  constexpr struct {
    const char* before;
    const char* entry;
    const char* after;
  } kCases[] = {
      {"we saw [the cat ]there", "a dog", "we saw a dog there"},
      {"we saw [the cat ]there", "it{,}", "we saw it, there"},
      {"we saw[ the cat ]there", "{.}it was", "we saw.  It was there"},
      {"we left.  [The cat] stayed", "a dog", "we left.  A dog stayed"},
      {"we saw [the cat ]there", "it{.}", "we saw it.  There"},
      {"we saw [the cat], there", "it{,?}", "we saw it, there"},
      {"at [ten ]there", "five hundred", "at five hundred there"},
      {"we saw [the cat ]there", "\\two\\too", "we saw \\two\\too there"},
      {"we saw. [the cat ]there", "{N}it", "we saw.|it there"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(std::string(c.before) + " + " + c.entry);
    EXPECT_EQ(Replace(c.before, c.entry), c.after);
  }
}

TEST(EntryInsertion, LeavesNothingOfARedactionOpen) {
  ScriptedPrompts prompts;
  CUserSet user;
  UserSetReplacement use(user);
  for (const char* entry : {"Mary Smith", "\\two\\too", "it{.}so", "it{N}so", "{^ing}", "{Q}so"}) {
    SCOPED_TRACE(entry);
    CEngDoc document;
    CDocHandle at(document);
    InsertTypedText(at, "we make name there", kRedactedText);
    CDocHandle end(at);
    end.MoveChars(-5);
    at.MoveChars(-10);
    EntryInsertion writer;
    InsertTranslatedText(at, entry, &end, kPlainText, writer);
    at.MoveToDocumentStart();
    do {
      at.SkipToTextChar();
      if (at.IsAtParagraphEnd()) continue;
      EXPECT_EQ(at.GetTextType(), kRedactedText) << WStringToStdString(at.GetTextToLineEnd());
    } while (at.MoveChars(1));
  }
}

}  // namespace
}  // namespace quorvex
