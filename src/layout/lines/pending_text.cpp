#include "layout/lines/pending_text.h"

#include <algorithm>

#include "document/model/text_codes.h"

namespace quorvex {
namespace {

/// Takes what fits between two places off the text: words as long as they fit, or nothing.
std::u16string TakeWords(std::u16string& text, std::size_t room) {
  std::size_t length = text.size();
  if (length > room) {
    const std::size_t blank = room == 0 ? text.npos : text.rfind(u' ', room);
    length = blank == text.npos ? 0 : blank + 1;
  }
  std::u16string taken = text.substr(0, length);
  text.erase(0, length);
  return taken;
}

}  // namespace

void AddPendingText(const LayoutContext& context, Page& page) {
  std::u16string text = context.options().pending_text;
  const auto last = std::find_if(page.lines.rbegin(), page.lines.rend(),
                                 [](const PageLine& line) { return line.kind == LineKind::kText; });
  if (text.empty() || last == page.lines.rend()) return;

  const CParagraph* paragraph = context.document().GetParagraphById(last->start.paragraph);
  const int format = paragraph ? paragraph->GetFormat() : 0;
  const int right =
      context.text_left() + context.FormatDistance(context.document().GetPghFormat(format).right);
  const auto room_from = [&](int x) {
    return static_cast<std::size_t>(std::max(right - x, 0) / context.layout().twips_per_unit);
  };
  const auto add = [&](PageLine& line, std::u16string words, int x) {
    if (words.empty()) return;
    line.units.push_back(context.MakeUnit(std::move(words), kUntranslated, 0, x, line.bottom()));
    context.Finish(line.units.back());
  };

  PageLine& line = *last;
  const int end = line.places.empty() ? line.text_left : line.places.back().x;
  add(line, TakeWords(text, room_from(end)), end);
  std::vector<PageLine> more;
  int top = line.bottom();
  while (!text.empty()) {
    PageLine next;
    next.kind = LineKind::kPending;
    next.position = line.position;
    next.text_left = line.text_left;
    next.top = top;
    next.height = context.layout().line_height;
    top = next.bottom();
    std::u16string words = TakeWords(text, std::max<std::size_t>(room_from(line.text_left), 1));
    if (words.empty()) words.swap(text);
    add(next, std::move(words), line.text_left);
    more.push_back(std::move(next));
  }
  page.lines.insert(last.base(), std::make_move_iterator(more.begin()),
                    std::make_move_iterator(more.end()));
}

}  // namespace quorvex
