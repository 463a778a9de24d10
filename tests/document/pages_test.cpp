#include <gmock/gmock.h>

#include "document/editing/text_edit.h"
#include "document/markup.h"
#include "document/model/print_command.h"
#include "document/pages/pagination.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

/// Gives the document a single format without labels, which is this many columns wide.
void SetWidth(CEngDoc& document, int columns) {
  document.EditHeader().formats = {{.right = columns * kTwipsPerColumn}};
}

std::vector<std::string> LinesOf(const CDocHandle& start) {
  std::vector<std::string> lines;
  CDocHandle at(start);
  do {
    lines.push_back(WStringToStdString(at.GetTextToLineEnd()));
  } while (at.FindNextLineStart() < at.GetParagraphLength() && at.MoveLine(true));
  return lines;
}

TEST(DisplayLines, BreakBehindBlanksAndCutLongWords) {
  using Lines = std::vector<std::string>;
  const struct {
    const char* text;
    Lines lines;
  } kCases[] = {
      {"ab cd efgh", {"ab cd ", "efgh"}},
      {"ab cdef gh", {"ab ", "cdef ", "gh"}},
      {"abcde f", {"abcde ", "f"}},
      {"abcdefg", {"abcde", "fg"}},
      {"abcde", {"abcde"}},
      {"ab   cdefg h", {"ab   ", "cdefg ", "h"}},
      {"a<1>b [un]c<2>d[txt]e fgh", {"ab ", "cde ", "fgh"}},
      {"", {""}},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.text);
    const MarkedTranscript t = FromMarkup(c.text);
    SetWidth(*t.document, 5);
    EXPECT_EQ(LinesOf(CDocHandle(*t.document)), c.lines);
  }
}

TEST(DisplayLines, StartBehindLabelsAndJumpWithTabs) {
  const MarkedTranscript t = FromMarkup("|12345 67890");
  PghFormatData format{
      .left = 2 * kTwipsPerColumn, .right = 12 * kTwipsPerColumn, .text = 4 * kTwipsPerColumn};
  format.tab_stops[0] = 8 * kTwipsPerColumn;
  t.document->EditHeader().formats = {format};
  EXPECT_EQ(t.at->CountLines(), 2);  // the label takes eight columns
  t.document->EditHeader().labels = {u"", u"THE WITNESS"};
  t.at->GetParagraph().SetLabel(1);
  EXPECT_EQ(LinesOf(*t.at), (std::vector<std::string>{"1", "2345 67890"}));
  t.document->EditHeader().formats[0].indent = -2 * kTwipsPerColumn;
  EXPECT_EQ(LinesOf(*t.at), (std::vector<std::string>{"12345 ", "67890"})) << "a hidden label";
  t.document->EditHeader().formats[0].indent = 0;

  // A blank behind the label lets the line end there. No position is on the label's line.
  t.document->EditHeader().labels[1] = u"WITNESS:  ";
  EXPECT_EQ(LinesOf(*t.at), (std::vector<std::string>{"12345 ", "67890"}));
  EXPECT_EQ(std::pair(t.at->CountLines(), t.at->GetAbsLine()), std::pair(3, 1));
  EXPECT_FALSE(CDocHandle(*t.at).MoveLine(false));
  t.at->GetParagraph().SetText(u"1234567890123");
  EXPECT_EQ(LinesOf(*t.at), (std::vector<std::string>{"12", "3456789012", "3"})) << "too long";

  t.at->GetParagraph().SetLabel(0);
  t.at->GetParagraph().SetText(
      u"1\u0011"
      u"234 5");
  EXPECT_EQ(t.at->FindNextLineStart(), 6);
}

TEST(DisplayLines, AlwaysGoOn) {
  // Extreme settings: no blank among the characters that break lines, room for a single letter,
  // tabs beyond the margin.
  CUserSet user;
  user.settings.document.word_wrap_chars = "";
  CEngDoc document(user);
  PghFormatData format{.left = 4 * kTwipsPerColumn, .right = 5 * kTwipsPerColumn};
  format.tab_stops[0] = 99 * kTwipsPerColumn;
  document.EditHeader().formats = {format};
  CDocHandle at(document);
  InsertText(at, u"ab \u0011\u0011 c\u0011d\u0012ef\u0013\u0014g.h");
  EXPECT_GT(at.CountLines(), 1);
  at.MoveToDocumentEnd();
  int lines = 1;
  while (at.MoveLine(false)) ++lines;
  EXPECT_EQ(lines, at.CountLines());

  // More extremes: a page without room for a line, and lines without width.
  TranscriptHeader& header = document.EditHeader();
  header.layout.lines_per_page = 0;
  header.formats = {{}};
  EXPECT_EQ(at.CountLines(), 1);
  at.MoveToDocumentEnd();
  EXPECT_EQ(at.GetPage(), 1);
}

TEST(Pages, CountHalfLinesAndPrintCommands) {
  // A page of ten half lines, which holds five double-spaced ones.
  const MarkedTranscript t = FromMarkup("1\n2\n3\n4\n5\n6\n7\n8");
  SetWidth(*t.document, 5);
  t.document->EditHeader().layout.lines_per_page = 10;
  for (CDocHandle at(*t.document);;) {
    at.GetParagraph().SetSpacing(2);
    if (!at.StepParagraph(true)) break;
  }
  const auto place_of = [&](char16_t text) {
    CDocHandle at(*t.document);
    while (at.GetChar() != text && at.MoveChars(1)) {
    }
    const PagePosition place = at.GetPagePosition();
    return std::tuple(place.abs_page, place.page, place.line, place.abs_line);
  };
  EXPECT_EQ(place_of(u'5'), std::tuple(1, 1, 8, 4));
  EXPECT_EQ(place_of(u'6'), std::tuple(2, 2, 0, 5));

  const auto insert = [&](char16_t before, int command, int argument) {
    CDocHandle at(*t.document);
    while (at.GetChar() != before && at.MoveChars(1)) {
    }
    InsertPrintCommand(at, command, argument);
    EXPECT_EQ(at.GetChar(), before);
    return at.GetPagePosition();
  };
  // Two lines are left on the page, so a conditional break for two does nothing, and one for three
  // begins a new page.
  EXPECT_EQ(insert(u'4', kConditionalPageBreak, 2).abs_page, 1);
  EXPECT_EQ(insert(u'4', kConditionalPageBreak, 3).abs_page, 2);
  insert(u'4', kPageBreak, 0);  // the paragraph is already at the top of a page
  EXPECT_EQ(place_of(u'4'), std::tuple(2, 2, 0, 6));
  EXPECT_EQ(insert(u'1', kNewPageNumber, 201).page, 201);
  EXPECT_EQ(place_of(u'4'), std::tuple(2, 202, 0, 7));

  EXPECT_TRUE(insert(u'7', kBeginExcerpt, 0).in_excerpt);
  EXPECT_FALSE(insert(u'8', kEndExcerpt, 0).in_excerpt);
  insert(u'2', kNewVolumeNumber, 7);
  insert(u'2', kOmitElements, kOmitHeader | kOmitFooter);
  insert(u'3', kResumeElements, kOmitFooter);
  CDocHandle at(*t.document);
  at.MoveToDocumentEnd();
  EXPECT_EQ(at.GetVolumeNumber(), 7);
  EXPECT_EQ(at.GetPagePosition().omitted & (kOmitHeader | kOmitFooter), kOmitHeader);

  UpdatePageCounts(*t.document);
  EXPECT_EQ(t.document->GetInfoInt(DocInfoKey::kPagesBilled), at.GetAbsPage());
  EXPECT_EQ(t.document->GetInfoInt(DocInfoKey::kPages), at.GetPage());
}

TEST(Pages, LeadToLinesAndColumns) {
  const MarkedTranscript t = FromMarkup("ab cd ef\ngh ij kl\nmn op qr");
  SetWidth(*t.document, 3);
  t.document->EditHeader().layout.lines_per_page = 4;
  CDocHandle at(*t.document);
  at.GoToAbsLine(4);
  EXPECT_EQ(at.GetChar(), u'i');
  at.GoToAbsLine(99);
  EXPECT_EQ(at.GetChar(), u'q');
  at.GoToAbsLine(2);
  EXPECT_EQ(at.GetChar(), u'e');
  at.GoToPageLine(2, 3);
  EXPECT_EQ(at.GetChar(), u'o');
  at.GoToPageLine(1, 1);
  EXPECT_EQ(at.GetChar(), u'c');
  at.MoveToColumn(1);
  EXPECT_EQ(at.GetChar(), u'd');
  at.MoveToColumn(9);
  EXPECT_EQ(at.GetChar(), u' ');
  at.MoveToLineEnd();
  EXPECT_EQ(at.GetCharIndex(), 5);

  // An index item in front of a line has none itself.
  at.MoveToDocumentEnd();
  at.MoveToParagraphStart();
  at.SkipToTextChar();
  const PagePosition place = at.GetPagePosition();
  CDocHandle item = InsertPrintCommand(at, kIndexCommand, 0);
  InsertText(item, u"EXBT|Exhibit 1|");
  at.GoToPageLine(1, 1);
  at.GoToPageLine(place.page, place.line);
  EXPECT_EQ(at.GetChar(), u'm');
}

}  // namespace
}  // namespace quorvex
