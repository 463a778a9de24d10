#pragma once

#include <string>

#include "document/model/paragraph.h"
#include "document/model/text_place.h"

namespace quorvex {

class CEngDoc;
struct PghFormatData;

/// A position in a transcript: a paragraph and an index into its text, codes included. Index -1
/// stands before the first character and differs from 0; the text's length is the paragraph's end.
///
/// A position stays on its character while the document is edited. Its page, line and the start of
/// its display line are worked out when asked for, so they are the same whatever way it got there.
///
/// What changes the document at a position are functions of their own: text_edit.h, delete_range.h,
/// split_join.h, print_command.h, paragraph_style.h and their neighbours.
class CDocHandle : public TextPlace {
 public:
  /// A position at the start of the first paragraph.
  explicit CDocHandle(CEngDoc& document);
  CDocHandle(CEngDoc& document, CParagraph& paragraph, int index = 0);
  CDocHandle(const CDocHandle& other);
  CDocHandle& operator=(const CDocHandle& other);

  CEngDoc& GetDocument() const { return *document_; }
  CParagraph& GetParagraph() const { return *paragraph(); }
  int GetParagraphId() const { return GetParagraph().GetId(); }
  /// Moves to the paragraph with this id. If there is none, it returns false and nothing changes.
  bool SetParagraphId(int id);
  int GetCharIndex() const { return index(); }
  void SetCharIndex(int index) { SetIndex(index); }

  // Whether both are at the same index of the same paragraph.
  bool operator==(const CDocHandle& other) const {
    return paragraph() == other.paragraph() && index() == other.index();
  }
  bool IsBefore(const CDocHandle& other) const;
  bool IsAfter(const CDocHandle& other) const { return other.IsBefore(*this); }
  bool IsAtOrBefore(const CDocHandle& other) const { return !other.IsBefore(*this); }
  bool IsAtOrAfter(const CDocHandle& other) const { return !IsBefore(other); }

  // Where the position is -------------------------------------------------------------------------

  bool IsBeforeParagraphStart() const { return index() == -1; }
  bool IsAtParagraphEnd() const { return index() >= GetParagraphLength(); }
  /// Whether there is no text before the position in its paragraph. False in front of the
  /// paragraph.
  bool IsAtParagraphTextStart() const;
  bool IsFirstParagraph() const { return GetParagraph().Previous() == nullptr; }
  bool IsLastParagraph() const { return GetParagraph().Next() == nullptr; }
  bool IsAtDocumentStart() const;
  bool IsAtDocumentEnd() const { return IsLastParagraph() && IsAtParagraphEnd(); }
  int GetNextParagraphId() const { return GetParagraph().GetNextId(); }

  // Text ------------------------------------------------------------------------------------------

  int GetParagraphLength() const { return GetParagraph().GetTextLength(); }
  /// The unit at the position; outside the text a blank.
  char16_t GetChar() const { return GetCharAt(index()); }
  char16_t GetCharAt(int index) const { return GetParagraph().GetCharAt(index); }
  /// The text unit before the position. In front of the paragraph it is a blank. At the start of
  /// the text it is a period, so that the place looks like the start of a sentence.
  char16_t GetPreviousChar() const;
  bool IsTextCharAt(int index) const { return GetParagraph().text().IsTextAt(index); }
  RunAttributes GetRunAttributes() const { return GetParagraph().GetRunAttributesAt(index()); }
  int GetTextType() const { return GetRunAttributes().type; }
  /// The text of the paragraph without codes.
  std::u16string GetParagraphText() const { return GetParagraph().GetPlainText(); }
  /// The text from the position to this index, with codes.
  std::u16string GetTextToIndex(int end) const;

  // Strokes ---------------------------------------------------------------------------------------

  StrokeRange GetStrokeRange() const { return GetParagraph().GetStrokeNumberAt(index()); }
  int GetStrokeCount() const { return GetParagraph().CountEntries(); }
  ParagraphUnit GetStrokeUnit(int stroke) const { return GetParagraph().GetStrokeUnit(stroke); }
  /// When the stroke of the text behind the position was written. Without one, it is the
  /// paragraph's own time.
  ParagraphTime GetTime() const;

  // Paragraph -------------------------------------------------------------------------------------

  int GetParagraphFormat() const { return GetParagraph().GetFormat(); }
  int GetParagraphLabel() const { return GetParagraph().GetLabel(); }
  int GetParagraphFont() const { return GetParagraph().GetFont(); }
  int GetParagraphLabelFont() const { return GetParagraph().GetLabelFont(); }
  int GetParagraphSpacing() const { return GetParagraph().GetSpacing(); }
  int GetParagraphStrokes() const { return GetParagraph().GetStrokes(); }
  bool IsPrintCommand() const { return GetParagraph().IsPrintCommand(); }
  /// The format by which the paragraph is laid out. All print commands share one.
  const PghFormatData& GetFormatDefinition() const;
  /// Whether its paragraph is a header or footer, whose lines don't count on the page.
  bool IsLinelessFormat() const;
  /// What stands in front of the first line: a speaker, "Q.", or a print command in words.
  std::u16string GetLabelText() const;
  /// The length of the label, up to a "{T" in it.
  int GetLabelLength() const;

  // Lines and pages -------------------------------------------------------------------------------

  PagePosition GetPagePosition() const;
  int GetAbsPage() const { return GetPagePosition().abs_page; }
  int GetPage() const { return GetPagePosition().page; }
  /// The line on its page, counted in half lines.
  int GetLine() const { return GetPagePosition().line; }
  int GetAbsLine() const { return GetPagePosition().abs_line; }
  int GetVolumeNumber() const { return GetPagePosition().volume; }
  bool IsElementOmitted(int flags) const { return (GetPagePosition().omitted & flags) != 0; }
  bool IsAtPageTop() const;
  /// The length of a page in half lines.
  int GetPageLength() const;
  int GetLineHeight() const;

  /// The index at which the position's display line begins.
  int GetLineStart() const;
  /// The column in which the text of that line begins.
  int GetLineColumn() const;
  /// The index at which the next display line begins; on the last line the paragraph's length.
  int FindNextLineStart() const;
  int CountLines() const;
  /// The text from the position to the end of its line, without codes.
  std::u16string GetTextToLineEnd() const;

  // Moving. At the end of the document these return false and don't move. -------------------------

  void SetBeforeParagraphStart() { SetIndex(-1); }
  void MoveToParagraphStart() { SetIndex(0); }
  void MoveToParagraphEnd() { SetIndex(GetParagraphLength()); }
  void MoveToDocumentStart();
  void MoveToDocumentEnd();
  /// Moves forward over codes to the next text unit, unless the position is on one.
  void SkipToTextChar();

  /// Moves to index 0 of the next or previous paragraph. If the position is the cursor, peers get
  /// the edits of the paragraph that it leaves; with `resend` the realtime outputs get them too.
  bool StepParagraph(bool forward, bool resend = true);
  /// Moves by characters, across lines and paragraphs. The end of a paragraph counts as a place.
  bool MoveChars(int count);
  /// Moves to the start of the next or previous display line.
  bool MoveLine(bool down);
  void MoveToLineStart();
  /// Moves to the last character of the line; on the last line to the paragraph's end.
  void MoveToLineEnd();
  /// Moves to the character in this column of the page, on the same line.
  void MoveToColumn(int column);
  void GoToAbsLine(int line);
  void GoToPageLine(int page, int line);

 private:
  /// Moves to any place. If the position is the cursor, the edits that it leaves are sent first.
  void GoTo(CParagraph& paragraph, int index, bool resend = true);

  CEngDoc* document_;
};

/// A position that is to stay where it was made, such as a marker. When text is written at the end
/// of its paragraph, an ordinary position there moves behind that text; this one stays in front. A
/// copy as a CDocHandle is an ordinary position again.
class StayingPosition : public CDocHandle {
 public:
  explicit StayingPosition(const CDocHandle& at) : CDocHandle(at) { SetStaysAtEnd(true); }
  StayingPosition(const StayingPosition& other)
      : StayingPosition(static_cast<const CDocHandle&>(other)) {}
  StayingPosition& operator=(const StayingPosition&) = default;
};

/// The last character of a text that somebody may edit. Its end goes back where it is erased, and
/// takes in what is written in place of that.
class EndOfText : public CDocHandle {
 public:
  explicit EndOfText(const CDocHandle& at) : CDocHandle(at) { SetEndsText(true); }
  EndOfText(const EndOfText& other) : EndOfText(static_cast<const CDocHandle&>(other)) {}
  EndOfText& operator=(const EndOfText&) = default;
};

}  // namespace quorvex
