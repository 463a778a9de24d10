#pragma once

#include "layout/lines/line_parts.h"
#include "layout/pages/layout_context.h"
#include "layout/pages/running_paragraphs.h"

namespace quorvex {

/// Whether a paragraph has lines of its own: text does, print commands, headers and footers only
/// where they are shown among the text.
bool IsShown(const CEngDoc& document, const LayoutOptions& options, const CParagraph& paragraph);

/// The first paragraph with text on the page that begins with this one. Print commands may be shown
/// in front of it, and what they say holds for the whole page.
CParagraph& FindFirstText(CEngDoc& document, CParagraph& page_start);

/// Lays out one page from one of its lines on.
class PageMaker {
 public:
  static constexpr int kWholePage = 1'000'000'000;

  PageMaker(const CDocHandle& start, const LayoutOptions& options, const TextMeasurer& measurer);

  /// With a height, lines further down are left out, and with them the page's end. When the page
  /// begins in its middle, `top` says how much of it lies above the first line.
  Page Make(int height = kWholePage);
  /// The page behind this one, without text.
  Page MakeNextEmpty();

 private:
  struct Place {
    CParagraph* paragraph;
    std::size_t line;  ///< of the paragraph
  };

  // What the walk over the document sees.
  bool IsShown(const CParagraph& paragraph) const {
    return quorvex::IsShown(document_, options_, paragraph);
  }
  PagePosition GetPosition(const Place& place) const;
  bool IsOnPage(const PagePosition& position) const {
    return position.abs_page == page_.position.abs_page;
  }
  void TakeInLabelLine();
  void StepBackOverCommands();
  void Advance();
  bool IsInMiddleOfPage() const { return page_.position.line > first_line_; }

  void FitLines();
  int CountRows(const CParagraph* paragraph, int base) const;
  int CountFooterRows() const;
  void AddPageNumber();
  void AddHeader();
  void AddBody(int limit);
  void AddBodyLine(const PagePosition& position);
  void AddEmptyLines();
  void AddFooter();
  void AddFooterText();
  void AddBox();

  void FillLine(PageLine& line, CParagraph& paragraph, const PghFormatData& format,
                const PageFields* fields = nullptr);
  /// The lines of a header or footer, below the present place.
  void AddRunningLines(CParagraph* paragraph, LineKind kind);
  void AddPicture(const CParagraph& command, int top);
  /// What the fields stand for at this paragraph.
  PageFields MakeFields(CParagraph& paragraph) const;
  bool IsCutShort() const;
  int GetPageHeight() const;
  int HeightOf(const PghFormatData& format) const;
  int NumberOf(int half_line) const;

  CEngDoc& document_;
  LayoutOptions options_;
  LayoutContext context_;
  RunningParagraphs& running_;

  Page page_;
  Place at_;
  CParagraph* first_;           ///< the first paragraph with text on this page
  int first_index_ = 0;         ///< of its first character there
  int first_line_ = 0;          ///< of every page, in half lines
  int usual_line_height_ = 0;   ///< as the layout has it
  int y_ = 0;                   ///< where the next line begins
  CParagraph* last_ = nullptr;  ///< the last paragraph with a line that counts
  int last_line_ = -1;          ///< where that line stands, in half lines
};

}  // namespace quorvex
