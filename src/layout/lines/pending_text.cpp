#include "layout/lines/pending_text.h"

#include <algorithm>
#include <optional>

#include "document/model/text_codes.h"
#include "document/pages/pagination.h"

namespace quorvex {
namespace {

/// Takes what fits between two places off the text: words as long as they fit, or nothing.
std::u16string TakeWords(std::u16string& text, std::size_t room) {
  const std::size_t paragraph = std::min(text.find(u'\n'), text.size());
  std::size_t length = paragraph;
  if (length > room) {
    const std::size_t blank = room == 0 ? text.npos : text.rfind(u' ', room);
    length = blank == text.npos ? 0 : blank + 1;
  }
  std::u16string taken = text.substr(0, length);
  text.erase(0, length);
  return taken;
}

class PendingLines {
 public:
  PendingLines(const LayoutContext& context, const CParagraph* last)
      : context_(context),
        format_(context.document().GetPghFormat(last ? last->GetFormat() : 0)),
        spacing_(last ? last->GetSpacing() : 2),
        right_(context.text_left() + context.FormatDistance(format_.right)) {}

  void AddWords(PageLine& line, std::u16string& text, int x) const {
    Add(line, TakeWords(text, RoomFrom(x)), x);
  }

  /// The line below; none when the page is full.
  std::optional<PageLine> AddLine(const PageLine& above, std::u16string& text) const {
    PageLine line;
    line.position = above.position;
    line.position.line += spacing_;
    if (line.position.line >= GetPageLength(context_.document())) return std::nullopt;
    line.top = above.bottom();
    if (context_.options().spacing) line.space_above = (spacing_ - 1) * LineHeight();
    line.height = line.space_above + LineHeight();
    Fill(line, text);
    return line;
  }

  /// At least a word, however long it is.
  void Fill(PageLine& line, std::u16string& text) const {
    line.kind = LineKind::kPending;
    line.text_left = context_.text_left();
    const bool begins = text.starts_with(u'\n');  // with its label, which has its own place
    if (begins) text.erase(0, 1);
    const int x = line.text_left + (begins ? 0 : context_.FormatDistance(format_.left));
    std::u16string words = TakeWords(text, std::max<std::size_t>(RoomFrom(x), 1));
    if (words.empty()) {
      const std::size_t end = std::min(text.find(u'\n'), text.size());
      words = text.substr(0, end);
      text.erase(0, end);
    }
    Add(line, std::move(words), x);
  }

 private:
  int LineHeight() const {
    return format_.line_height >= 20 ? format_.line_height : context_.layout().line_height;
  }
  std::size_t RoomFrom(int x) const {
    return static_cast<std::size_t>(std::max(right_ - x, 0) / context_.layout().twips_per_unit);
  }
  void Add(PageLine& line, std::u16string words, int x) const {
    if (words.empty()) return;
    line.units.push_back(context_.MakeUnit(std::move(words), kUntranslated, 0, x, line.bottom()));
    context_.Finish(line.units.back());
  }

  const LayoutContext& context_;
  const PghFormatData& format_;
  int spacing_;
  int right_;
};

/// Takes letters off a line's end and says where they began.
int TakeBack(PageLine& line, int letters) {
  if (line.places.empty()) return line.text_left;
  const auto last = static_cast<int>(line.places.size()) - 1;
  const CharPlace& end = line.places[static_cast<std::size_t>(std::max(last - letters, 0))];
  for (CTextUnit& unit : line.units) {
    if (letters == 0 || !unit.IsRunningText() || unit.index < 0) continue;
    const int left = std::max(end.index - unit.index, 0);
    if (left < static_cast<int>(unit.text.size())) unit.text.resize(static_cast<std::size_t>(left));
  }
  return end.x;
}

}  // namespace

std::u16string AddPendingText(const LayoutContext& context, Page& page) {
  const PendingText& pending = context.options().pending_text;
  std::u16string text = pending.words;
  const auto last = std::find_if(page.lines.rbegin(), page.lines.rend(),
                                 [](const PageLine& line) { return line.kind == LineKind::kText; });
  if (text.empty() || last == page.lines.rend()) return {};

  const PendingLines lines(context, context.document().GetParagraphById(last->start.paragraph));
  lines.AddWords(*last, text, TakeBack(*last, pending.replaced));
  std::vector<PageLine> more;
  while (!text.empty()) {
    std::optional<PageLine> next = lines.AddLine(more.empty() ? *last : more.back(), text);
    if (!next) break;
    more.push_back(*std::move(next));
  }
  page.lines.insert(last.base(), std::make_move_iterator(more.begin()),
                    std::make_move_iterator(more.end()));
  return text;
}

void AddPendingText(const LayoutContext& context, Page& page, std::u16string words) {
  const auto first = std::ranges::find(page.lines, LineKind::kEmpty, &PageLine::kind);
  if (first == page.lines.end()) return;
  PendingLines(context, nullptr).Fill(*first, words);
}

}  // namespace quorvex
