#pragma once

#include <set>
#include <string>
#include <vector>

#include "document/model/paragraph.h"

namespace quorvex {

class CEngDoc;

/// The lines and pages of a document. They are worked out when asked for and remembered with the
/// paragraphs. An edit drops only what depends on it; later paragraphs are counted again just as
/// far as their first lines have moved. The effects of print commands are part of a position.
class Pagination {
 public:
  explicit Pagination(const CEngDoc& document);

  /// The number of the display line that holds the index, from 0 on. The end of the text belongs to
  /// the last line.
  int FindLine(const CParagraph& paragraph, int index);
  const std::vector<DisplayLines::Line>& GetLines(const CParagraph& paragraph);
  /// Whether the label has the first line for itself. No index is on that line.
  bool HasLabelLine(const CParagraph& paragraph);

  PagePosition GetFirstLine(const CParagraph& paragraph);
  PagePosition GetPosition(const CParagraph& paragraph, int index);
  /// Moves a position to the next line, which may have another spacing.
  void AdvanceLine(PagePosition& position, int spacing, int next_spacing, bool paragraph_end) const;

  // Called by the document. -----------------------------------------------------------------------

  /// Text or attributes of the paragraph have changed, or it is new.
  void OnChanged(const CParagraph& paragraph);
  /// The paragraph is about to be removed.
  void OnRemoving(const CParagraph& paragraph);
  /// Layout options, formats or labels have changed, or all paragraphs were replaced.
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
  /// Paragraphs behind which the next one's first line has to be worked out again. Everything
  /// before the first of them is up to date.
  std::set<const CParagraph*, InDocumentOrder> changed_;
};

/// Whether page numbers begin anew at this paragraph.
bool SetsPageNumber(const CParagraph& paragraph);

/// The line on which a page begins and the one that no longer fits, in half lines. A layout that
/// leaves no room for a line counts as one of the usual length.
int GetFirstLineOfPage(const CEngDoc& document);
int GetPageLength(const CEngDoc& document);

/// Stores the number of pages and lines in the document's information.
void UpdatePageCounts(CEngDoc& document);

}  // namespace quorvex
