#include "layout/lay_out_page.h"

#include <algorithm>
#include <cstdint>

#include "document/pages/pagination.h"
#include "layout/lines/pending_text.h"
#include "layout/pages/page_maker.h"

namespace quorvex {
namespace {

constexpr int kEdge = 90;  ///< the bars between pages in a window

void AddEdges(Page& page, LayoutOptions::Breaks breaks) {
  page.rules.push_back({{page.width, 0, kEdge, page.height}});
  if (breaks == LayoutOptions::Breaks::kCompact) page.height += kEdge;
  if (breaks != LayoutOptions::Breaks::kNone) {
    page.rules.push_back({{0, page.height - kEdge, page.width, kEdge}});
  }
}

}  // namespace

Page LayOutPage(const CDocHandle& at, const LayoutOptions& options, const TextMeasurer& measurer) {
  Page page = PageMaker(at, options, measurer).Make();
  page.top = 0;
  return page;
}

std::vector<Page> LayOutScreen(const CDocHandle& top, int height, const LayoutOptions& options,
                               const TextMeasurer& measurer) {
  std::vector<Page> pages;
  CDocHandle at(top);
  for (int y = 0;;) {
    Page page = PageMaker(at, options, measurer).Make(height - y);
    page.top += y;
    std::u16string left;
    LayoutOptions fitted = options;  // further lines are as high as those above them
    fitted.layout.line_height = static_cast<std::int16_t>(page.line_height);
    const LayoutContext context(at.GetDocument(), fitted, measurer);
    if (page.document_end) left = AddPendingText(context, page);
    AddEdges(page, options.breaks);
    y = page.top + page.height;
    const bool more = !page.document_end && y < height && MoveTo(at, page.next);
    pages.push_back(std::move(page));
    if (!left.empty() && y < height) {
      Page next = PageMaker(at, options, measurer).MakeNextEmpty();
      next.top = y;
      AddPendingText(context, next, std::move(left));
      AddEdges(next, options.breaks);
      pages.push_back(std::move(next));
    }
    if (!more) return pages;
  }
}

TextPosition FindFirstPage(CEngDoc& document, const LayoutOptions& options) {
  const CParagraph* at = &document.GetFirstParagraph();
  while (at->Next() && !IsShown(document, options, *at)) at = at->Next();
  return {at->GetId(), 0};
}

PagePosition GetPositionOnPage(const CDocHandle& at) {
  CParagraph& text = FindFirstText(at.GetDocument(), at.GetParagraph());
  if (&text == &at.GetParagraph()) return at.GetPagePosition();
  return at.GetDocument().pagination().GetFirstLine(text);
}

bool MoveTo(CDocHandle& at, const TextPosition& position) {
  if (!at.SetParagraphId(position.paragraph)) return false;
  at.SetCharIndex(std::min(position.index, at.GetParagraphLength()));
  return true;
}

}  // namespace quorvex
