#include "document/editing/translated_text.h"

#include <gmock/gmock.h>

#include "document/editing/text_edit.h"
#include "document/markup.h"

namespace quorvex {
namespace {

/// Writes the text of entries unchanged, with a code for their strokes, and records the context
/// that it was given.
class PlainWriter : public EntryWriter {
 public:
  EntryEffect WriteEntry(CDocHandle& at, std::string_view entry, const EntryContext& context,
                         const ParagraphTime&, int strokes, int type) override {
    told = std::string(1, static_cast<char>(context.previous_char)) +
           static_cast<char>(context.next_char) + (context.capitalize ? "^" : "");
    InsertStrokeCountCode(at, strokes);
    InsertTypedText(at, entry, type);
    return {.separator = u" "};
  }

  std::string told;
};

TEST(InsertTranslatedText, FitsAnEntryIntoTheTextAroundIt) {
  constexpr struct {
    const char* before;
    const char* end;  ///< where the replaced range ends: in front of this text
    const char* entry;
    const char* after;
    const char* told;
  } kCases[] = {
      {"<1>one |<2>two <1>three", "three", "2", "<1>one <2>2 <1>|three", "et"},
      {"<1>one.  |<2>two<1> three", " three", "so", "<1>one.  <2>so<1>| three", ". ^"},
      {"<1>one |<1>two<1>, three", ", three", "so{,?}", "<1>one <1>so<1>|, three", "e,"},
      {"|<1>two <1>three", "three", "{,?}so", "<1>so <1>|three", " t"},
      {"<1>1 |<1>two <1>three", "three", "2{#field}3", "<1>1 <1>{^}2 3 <1>|three", "1t"},
      // Text that was typed at the end of the replaced range stays.
      {"<1>one |<1>two[type]X[txt]<1>three", "three", "so", "<1>one <1>so[type]|X[txt]<1>three",
       "eX"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.before);
    const MarkedTranscript t = FromMarkup(c.before);
    CDocHandle end(*t.at);
    while (!end.GetParagraph()
                .GetPlainText(end.GetCharIndex())
                .starts_with(StdStringToWString(c.end))) {
      ASSERT_TRUE(end.MoveChars(1));
    }
    end.SetCharIndex(end.GetParagraph().text().BackOverCodes(end.GetCharIndex()));
    const std::string strokes = StrokesOf(*t.document);
    PlainWriter writer;
    InsertTranslatedText(*t.at, c.entry, &end, kPlainText, writer);
    EXPECT_EQ(ToMarkup(t), c.after);
    EXPECT_EQ(writer.told, c.told);
    EXPECT_EQ(StrokesOf(*t.document), strokes);
  }
}

TEST(InsertTranslatedText, ShowsNothingThatWasRedacted) {
  constexpr struct {
    const char* before;
    int length;  ///< characters that are replaced
    const char* entry;
    const char* after;  ///< the result, with "#" for each redacted character
  } kCases[] = {
      {"<1>a [redact]<1>b |<1>name <1>c[txt] d", 5, "Smith", "a ######### d"},
      {"<1>a |<1>[redact]name[txt] <1>d", 5, "Smith", "a ##### d"},
      {"<1>a |<1>Mr. [redact]name[txt] <1>d", 8, "Smith", "a ##### d"},
      {"[redact]<1>a |<1>name", 4, "Smith", "#######"},
      {"|<1>[redact]name[txt]<1> d", 4, "Smith", "##### d"},
      {"[redact]<1>a[txt] |<1>name <1>[redact]d", 5, "Smith", "# Smith #"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.before);
    const MarkedTranscript t = FromMarkup(c.before);
    CDocHandle end(*t.at);
    end.SkipToTextChar();
    end.MoveChars(c.length);
    end.SetCharIndex(end.GetParagraph().text().BackOverCodes(end.GetCharIndex()));
    PlainWriter writer;
    InsertTranslatedText(*t.at, c.entry, &end, kPlainText, writer);
    std::string shown;
    CDocHandle at(*t.document);
    for (at.SkipToTextChar(); !at.IsAtParagraphEnd(); at.MoveChars(1)) {
      shown += at.GetTextType() == kRedactedText ? '#' : static_cast<char>(at.GetChar());
    }
    EXPECT_EQ(shown, c.after);
  }
}

}  // namespace
}  // namespace quorvex
