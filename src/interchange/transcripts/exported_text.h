#pragma once

#include <functional>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

// What every export takes its text from, so that none gives away what is redacted.

/// A stretch of a transcript from `start` up to, but not including, `end`.
struct ExportRange {
  explicit ExportRange(CEngDoc& document);
  ExportRange(const CDocHandle& from, const CDocHandle& to) : start(from), end(to) {}

  CEngDoc& document() const { return start.GetDocument(); }
  bool IsWhole() const { return start.IsAtDocumentStart() && end.IsAtDocumentEnd(); }

  CDocHandle start;
  CDocHandle end;
  bool leaves_out_deleted = false;  ///< strokes whose words were deleted
};

/// Characters of one look. What is redacted is one run, whatever codes stand in it.
struct VisibleRun {
  std::u16string text;  ///< may be empty where a translation begins
  int index = 0;        ///< in the paragraph
  int type = kPlainText;
  int font = 0;         ///< the format's where the text has none of its own
  StrokeRange strokes;  ///< of a translation that begins here; else none, as for redacted words
  bool concealed = false;
};

/// What a range holds of one paragraph, or of one of its display lines.
struct ExportedPart {
  CDocHandle at;  ///< its start
  int end = 0;
  bool leaves_out_deleted = false;

  const CParagraph& paragraph() const { return at.GetParagraph(); }
  /// Whether no text of the paragraph stands before it.
  bool IsFirst() const;
  CDocHandle GetLastCharacter() const;

  /// The text of the part as pages show it: with marks in place of what is redacted, and nothing in
  /// blanks of a form that aren't filled in.
  std::vector<VisibleRun> GetVisibleRuns() const;
  /// The same, but with the strokes of the part's own words only. In a paragraph a word's strokes
  /// stand in front of the blank before it, so those of the next word would come along.
  std::vector<VisibleRun> GetRunsWithOwnStrokes() const;
  std::vector<ExportedPart> SplitIntoLines() const;
};

/// Visits every paragraph of the range, and shows the progress. False when the user has cancelled.
bool ForEachParagraph(const ExportRange& range,
                      const std::function<void(const ExportedPart&)>& visit);

/// A run as plain text: layout characters become blanks or tabs, and text in literal marks keeps
/// its case. One object serves a paragraph.
class PlainCharacters {
 public:
  PlainCharacters(bool all_caps, char16_t tab) : all_caps_(all_caps), tab_(tab) {}
  std::u16string operator()(std::u16string_view text);

 private:
  bool all_caps_;
  char16_t tab_;
  bool literal_ = false;
};

/// The clock or the elapsed time, whichever the transcript shows, in milliseconds.
std::int32_t GetShownMilliseconds(const CDocHandle& at);

}  // namespace quorvex
