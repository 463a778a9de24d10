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
  /// At the start of the first paragraph.
  explicit CDocHandle(CEngDoc& document);
  CDocHandle(CEngDoc& document, CParagraph& paragraph, int index = 0);
  CDocHandle(const CDocHandle& other);
  CDocHandle& operator=(const CDocHandle& other);

  CEngDoc& GetDocument() const { return *document_; }
  CParagraph& GetParagraph() const { return *paragraph(); }
  int GetParagraphId() const { return GetParagraph().GetId(); }
  /// False, and nothing changes, when the document has no such paragraph.
  bool SetParagraphId(int id);
  int GetCharIndex() const { return index(); }
  void SetCharIndex(int index) { SetIndex(index); }

  // The same paragraph and index.
  bool operator==(const CDocHandle& other) const {
    return paragraph() == other.paragraph() && index() == other.index();
  }
  bool IsBefore(const CDocHandle& other) const;
  bool IsAfter(const CDocHandle& other) const { return other.IsBefore(*this); }
  bool IsAtOrBefore(const CDocHandle& other) const { return !other.IsBefore(*this); }
  bool IsAtOrAfter(const CDocHandle& other) const { return !IsBefore(other); }

  // Where it stands -------------------------------------------------------------------------------

  bool IsBeforeParagraphStart() const { return index() == -1; }
  bool IsAtParagraphEnd() const { return index() >= GetParagraphLength(); }
  /// Whether no text stands before it in its paragraph. False before the paragraph's start.
  bool IsAtParagraphTextStart() const;
  bool IsFirstParagraph() const { return GetParagraph().Previous() == nullptr; }
  bool IsLastParagraph() const { return GetParagraph().Next() == nullptr; }
  bool IsAtDocumentStart() const;
  bool IsAtDocumentEnd() const { return IsLastParagraph() && IsAtParagraphEnd(); }
  int GetNextParagraphId() const { return GetParagraph().GetNextId(); }

  // Text ------------------------------------------------------------------------------------------

  int GetParagraphLength() const { return GetParagraph().GetTextLength(); }
  /// A blank outside the text.
  char16_t GetChar() const { return GetCharAt(index()); }
  char16_t GetCharAt(int index) const { return GetParagraph().GetCharAt(index); }
  /// The text unit before the position: a blank before the paragraph's start, a period when there
  /// is none, so that a paragraph's start reads like that of a sentence.
  char16_t GetPreviousChar() const;
  bool IsTextCharAt(int index) const { return GetParagraph().text().IsTextAt(index); }
  RunAttributes GetRunAttributes() const { return GetParagraph().GetRunAttributesAt(index()); }
  int GetTextType() const { return GetRunAttributes().type; }
  /// The text of the paragraph without codes.
  std::u16string GetParagraphText() const { return GetParagraph().GetPlainText(); }
  /// With codes, up to an index of the paragraph.
  std::u16string GetTextToIndex(int end) const;

  // Strokes ---------------------------------------------------------------------------------------

  StrokeRange GetStrokeRange() const { return GetParagraph().GetStrokeNumberAt(index()); }
  int GetStrokeCount() const { return GetParagraph().CountEntries(); }
  ParagraphUnit GetStrokeUnit(int stroke) const { return GetParagraph().GetStrokeUnit(stroke); }
  /// When the stroke behind the text was written; the paragraph's own time where there is none.
  ParagraphTime GetTime() const;

  // Paragraph -------------------------------------------------------------------------------------

  int GetParagraphFormat() const { return GetParagraph().GetFormat(); }
  int GetParagraphLabel() const { return GetParagraph().GetLabel(); }
  int GetParagraphFont() const { return GetParagraph().GetFont(); }
  int GetParagraphLabelFont() const { return GetParagraph().GetLabelFont(); }
  int GetParagraphSpacing() const { return GetParagraph().GetSpacing(); }
  int GetParagraphStrokes() const { return GetParagraph().GetStrokes(); }
  bool IsPrintCommand() const { return GetParagraph().IsPrintCommand(); }
  /// What lays the paragraph out. All print commands share one format.
  const PghFormatData& GetFormatDefinition() const;
  /// Whether its paragraph is a header or footer, whose lines don't count on the page.
  bool IsLinelessFormat() const;
  /// What stands in front of the first line: a speaker, "Q.", or a print command in words.
  std::u16string GetLabelText() const;
  /// Up to a "{T" in the label.
  int GetLabelLength() const;

  // Lines and pages -------------------------------------------------------------------------------

  PagePosition GetPagePosition() const;
  int GetAbsPage() const { return GetPagePosition().abs_page; }
  int GetPage() const { return GetPagePosition().page; }
  /// In half lines.
  int GetLine() const { return GetPagePosition().line; }
  int GetAbsLine() const { return GetPagePosition().abs_line; }
  int GetVolumeNumber() const { return GetPagePosition().volume; }
  bool IsElementOmitted(int flags) const { return (GetPagePosition().omitted & flags) != 0; }
  bool IsAtPageTop() const;
  /// Lines on a page, in half lines.
  int GetPageLength() const;
  int GetLineHeight() const;

  /// Where the display line that holds the position begins.
  int GetLineStart() const;
  /// Where the next one begins; the paragraph's length on its last line.
  int FindNextLineStart() const;
  int CountLines() const;
  /// The text from the position to the end of its line, without codes.
  std::u16string GetTextToLineEnd() const;

  // Moving. Answers false, and stays, where the document ends. ------------------------------------

  void SetBeforeParagraphStart() { SetIndex(-1); }
  void MoveToParagraphStart() { SetIndex(0); }
  void MoveToParagraphEnd() { SetIndex(GetParagraphLength()); }
  void MoveToDocumentStart();
  void MoveToDocumentEnd();
  /// Onto the next text unit, unless it stands on one.
  void SkipToTextChar();

  /// To index 0 of the next or previous paragraph. When the position is the cursor, the paragraph
  /// it leaves goes to those who wait for it; `resend` also sends it to the realtime outputs anew.
  bool StepParagraph(bool forward, bool resend = true);
  /// By characters, across lines and paragraphs. A paragraph's end is a place of its own.
  bool MoveChars(int count);
  /// To the start of the next or previous display line.
  bool MoveLine(bool down);
  void MoveToLineStart();
  /// To the last character of the line, or the end of the paragraph on its last line.
  void MoveToLineEnd();
  /// On the same line, to the character in this column of the page.
  void MoveToColumn(int column);
  void GoToAbsLine(int line);
  void GoToPageLine(int page, int line);

 private:
  /// Elsewhere, after what the cursor leaves has gone out.
  void GoTo(CParagraph& paragraph, int index, bool resend = true);

  CEngDoc* document_;
};

/// A position that is to be found again where it was made, such as a marker. At its paragraph's end
/// it stays in front of what is written there, where any other goes along. A copy that is no such
/// position does so too.
class StayingPosition : public CDocHandle {
 public:
  explicit StayingPosition(const CDocHandle& at) : CDocHandle(at) { StayAtEnd(); }
  StayingPosition(const StayingPosition& other)
      : StayingPosition(static_cast<const CDocHandle&>(other)) {}
  StayingPosition& operator=(const StayingPosition&) = default;
};

}  // namespace quorvex
