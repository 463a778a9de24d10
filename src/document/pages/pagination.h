#pragma once

#include <set>
#include <string>
#include <vector>

#include "document/model/paragraph.h"

namespace quorvex {

class CEngDoc;

/// Lines and pages of a document. Answers are worked out when asked for and remembered with the
/// paragraphs; an edit drops what depends on it, and later pages are only counted anew as far as
/// their first lines really move. What print commands have set is counted along.
class Pagination {
 public:
  explicit Pagination(const CEngDoc& document);

  /// The display line of an index, from 0. The end of the text belongs to the last line.
  int FindLine(const CParagraph& paragraph, int index);
  const std::vector<DisplayLines::Line>& GetLines(const CParagraph& paragraph);

  PagePosition GetFirstLine(const CParagraph& paragraph);
  PagePosition GetPosition(const CParagraph& paragraph, int index);
  /// Goes on to the next line, which has a spacing of its own.
  void AdvanceLine(PagePosition& position, int spacing, int next_spacing, bool paragraph_end) const;

  // What the document tells it. -----------------------------------------------------------------

  /// Text or attributes have changed, or the paragraph is new.
  void OnChanged(const CParagraph& paragraph);
  /// To be called while the paragraph still stands in the document.
  void OnRemoving(const CParagraph& paragraph);
  /// Layout options, formats, labels or all paragraphs have changed.
  void ForgetAll();

 private:
  struct InDocumentOrder {
    bool operator()(const CParagraph* a, const CParagraph* b) const { return a->IsBefore(*b); }
  };

  void CountUpTo(const CParagraph& paragraph);
  PagePosition CountOver(const CParagraph& paragraph);
  void StartPage(PagePosition& position) const;
  void PassPrintCommand(const CParagraph& command, PagePosition& position) const;
  int SpacingFrom(const CParagraph& paragraph) const;
  const CEngDoc& document_;
  std::u16string break_characters_;
  unsigned epoch_ = 1;
  /// Paragraphs behind which the first line of the next may be wrong. What comes before the first
  /// of them is right.
  std::set<const CParagraph*, InDocumentOrder> changed_;
};

/// Whether pages are numbered anew from this paragraph on.
bool SetsPageNumber(const CParagraph& paragraph);

/// The line on which a page begins and the one that no longer fits, in half lines. A layout that
/// leaves no room for a line counts as one of the usual length.
int GetFirstLineOfPage(const CEngDoc& document);
int GetPageLength(const CEngDoc& document);

/// Stores pages and lines in the document's information, as they stand at its end.
void UpdatePageCounts(CEngDoc& document);

}  // namespace quorvex
