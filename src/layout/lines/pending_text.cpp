#include "layout/lines/pending_text.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "core/text/chars.h"
#include "document/model/text_codes.h"
#include "document/pages/pagination.h"
#include "layout/lines/justify.h"

namespace quorvex {
namespace {

constexpr char16_t kFeeds[] = u"\n\f";

bool IsAtParagraphEnd(std::u16string_view text) {
  return text.empty() || text.front() == u'\n' || text.front() == u'\f';
}

/// Takes what fits between two places off the text: words as long as they fit, or nothing.
std::u16string TakeWords(std::u16string& text, std::size_t room) {
  const std::size_t paragraph = std::min(text.find_first_of(kFeeds), text.size());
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
        format_(&context.document().GetPghFormat(last ? last->GetFormat() : 0)),
        spacing_(last ? last->GetSpacing() : 2) {}

  std::size_t RoomFrom(int x) const {
    return static_cast<std::size_t>(std::max(GetRight() - x, 0) / context_.layout().twips_per_unit);
  }

  /// Adds words behind the text of a line, which is then aligned together with them.
  void AddWords(PageLine& line, std::u16string& text, int x) {
    if (!IsAtParagraphEnd(text)) format_ = &FindFormat(text);
    Add(line, TakeWords(text, RoomFrom(x)), x);
    const auto words =
        std::stable_partition(line.units.begin(), line.units.end(),
                              [](const CTextUnit& unit) { return !unit.IsRunningText(); });
    Align(line, static_cast<std::size_t>(words - line.units.begin()), IsAtParagraphEnd(text));
  }

  /// Makes the line below and fills it; none when the page is full.
  std::optional<PageLine> AddLine(const PageLine& above, std::u16string& text) {
    if (text.starts_with(u'\f')) return std::nullopt;
    PageLine line;
    const int spacing = spacing_;
    const std::size_t feeds = std::min(text.find_first_not_of(u'\n'), text.size());
    if (feeds > 0) spacing_ = static_cast<int>(feeds);
    line.position = above.position;
    context_.document().pagination().AdvanceLine(line.position, spacing, spacing_, feeds > 0);
    if (line.position.abs_page != above.position.abs_page) return std::nullopt;
    line.top = above.bottom();
    if (context_.options().spacing) {
      line.space_above = (line.position.line - above.position.line - 1) * LineHeight();
    }
    line.height = line.space_above + LineHeight();
    Fill(line, text);
    return line;
  }

  /// Fills a line with words. It gets at least one, however long that is.
  void Fill(PageLine& line, std::u16string& text) {
    line.kind = LineKind::kPending;
    line.text_left = context_.text_left();
    const bool begins = IsAtParagraphEnd(text);  // with its label, which has its own place
    text.erase(0, text.find_first_not_of(begins ? kFeeds : u" "));
    format_ = &FindFormat(text);
    const int x = line.text_left + (begins ? 0 : context_.FormatDistance(format_->left));
    std::u16string words = TakeWords(text, std::max<std::size_t>(RoomFrom(x), 1));
    if (words.empty()) {
      const std::size_t end = std::min(text.find_first_of(kFeeds), text.size());
      words = text.substr(0, end);
      text.erase(0, end);
    }
    const std::size_t first_unit = line.units.size();
    Add(line, std::move(words), x);
    Align(line, first_unit, begins || IsAtParagraphEnd(text));
  }

 private:
  int GetRight() const { return context_.text_left() + context_.FormatDistance(format_->right); }
  int LineHeight() const {
    return format_->line_height >= 20 ? format_->line_height : context_.layout().line_height;
  }
  /// The format of the paragraph to which the text's beginning belongs.
  const PghFormatData& FindFormat(std::u16string_view text) const {
    const std::vector<int>& formats = context_.options().pending_text.formats;
    std::size_t further = 0;
    for (std::size_t i = 1; i < text.size(); ++i) {
      if (IsAtParagraphEnd(text.substr(i)) && !IsAtParagraphEnd(text.substr(i - 1))) ++further;
    }
    return further < formats.size()
               ? context_.document().GetPghFormat(formats[formats.size() - 1 - further])
               : *format_;
  }
  void Align(PageLine& line, std::size_t first_unit, bool ends_paragraph) const {
    const bool was_last = std::exchange(line.last, ends_paragraph);
    AlignText(context_, line, first_unit, static_cast<TextAlignment>(format_->align), GetRight());
    line.last = was_last;
  }
  void Add(PageLine& line, std::u16string words, int x) const {
    if (words.find_first_not_of(u' ') == words.npos) return;
    for (char16_t& letter : words) {
      if (letter == kLockSpace) letter = context_.options().print_commands ? u'~' : u' ';
      if (context_.options().all_caps || format_->caps != 0) letter = ToUpperChar(letter);
    }
    line.units.push_back(context_.MakeUnit(std::move(words), kUntranslated, 0, x, line.bottom()));
    context_.Finish(line.units.back());
  }

  const LayoutContext& context_;
  const PghFormatData* format_;
  int spacing_;
};

/// Takes the letters from a place on off a line and says where they began.
int TakeBack(PageLine& line, std::size_t from) {
  if (line.places.empty()) return line.text_left;
  const int x = line.places[from].x;
  for (CTextUnit& unit : line.units) {
    if (!unit.IsRunningText() || unit.index < 0) continue;
    while (!unit.text.empty() && unit.PlaceOf(unit.text.size() - 1) >= x) unit.text.pop_back();
  }
  return x;
}

/// Where the word begins that ends at a place of a line.
std::size_t FindWord(const PageLine& line, const std::u16string& text, std::size_t end) {
  const auto letter = [&](std::size_t at) {
    return text[static_cast<std::size_t>(line.places[at].index)];
  };
  while (end > 0 && letter(end - 1) != u' ') --end;
  return end;
}

}  // namespace

std::u16string AddPendingText(const LayoutContext& context, Page& page) {
  const PendingText& pending = context.options().pending_text;
  std::u16string text = pending.words;
  const auto last = std::find_if(page.lines.rbegin(), page.lines.rend(),
                                 [](const PageLine& line) { return line.kind == LineKind::kText; });
  if (text.empty() || last == page.lines.rend()) return {};

  const CParagraph* const paragraph = context.document().GetParagraphById(last->start.paragraph);
  PendingLines lines(context, paragraph);
  const auto letters = static_cast<int>(last->places.size()) - 1;
  auto from = static_cast<std::size_t>(std::max(letters - pending.replaced, 0));
  // What joins a word and finds no room takes it along to the next line.
  const std::size_t joined = std::min(text.find_first_of(u" \n\f"), text.size());
  if (letters > 0 && joined > lines.RoomFrom(last->places[from].x)) {
    const std::size_t word = FindWord(*last, paragraph->GetText(), from);
    for (std::size_t at = from; word > 0 && at > word; --at) {
      const auto index = static_cast<std::size_t>(last->places[at - 1].index);
      text.insert(text.begin(), paragraph->GetText()[index]);
    }
    if (word > 0) from = word;
  }
  const int x = TakeBack(*last, from);
  if (pending.has_new_label) std::erase_if(last->units, std::mem_fn(&CTextUnit::IsLabel));
  const bool goes_on = !paragraph->Next();  // no command such as a page break follows
  if (goes_on) lines.AddWords(*last, text, pending.has_new_label ? last->text_left : x);
  std::vector<PageLine> more;
  while (!text.empty()) {
    std::optional<PageLine> next = lines.AddLine(more.empty() ? *last : more.back(), text);
    if (!next) break;
    more.push_back(*std::move(next));
  }
  if (!more.empty()) {
    page.height = std::max(page.height, more.back().bottom() + context.layout().line_height);
  }
  page.lines.insert(last.base(), std::make_move_iterator(more.begin()),
                    std::make_move_iterator(more.end()));
  return text;
}

void AddPendingText(const LayoutContext& context, Page& page, std::u16string words) {
  auto first = std::ranges::find(page.lines, LineKind::kEmpty, &PageLine::kind);
  if (first == page.lines.end()) {  // the window shows no empty ones
    PageLine line;
    line.position = page.position;
    line.height = context.layout().line_height;
    const bool has_footer = page.footer_top > 0;
    line.top =
        has_footer ? page.footer_top - context.layout().footer_margin : page.height - line.height;
    page.height = std::max(page.height, line.bottom() + line.height);
    first = page.lines.insert(first, std::move(line));
  }
  PendingLines(context, nullptr).Fill(*first, words);
}

}  // namespace quorvex
