#include "layout/index/printed_pages.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/index_command.h"
#include "document/model/paragraph_label.h"

namespace quorvex {
namespace {

/// The words of a text in capitals, with a blank around each.
std::u16string ListWords(std::u16string_view text) {
  std::u16string words = u" ";
  for (const char16_t character : ToUpperW(text)) {
    const bool is_in_word = IsLetter(character) || IsDigitChar(character);
    if (is_in_word || words.back() != u' ') words += is_in_word ? character : u' ';
  }
  return words.back() == u' ' ? words : words + u' ';
}

/// The items that an index has for the text which begins with a paragraph.
std::vector<std::u16string> ListMarkedItems(const CParagraph& paragraph) {
  std::vector<std::u16string> items;
  for (const CParagraph* at = paragraph.Previous(); at && at->IsPrintCommand();
       at = at->Previous()) {
    if (!IsIndexItem(*at) || !MarksText(*at)) continue;
    const std::u16string item = ListWords(IndexCommand(at->GetPlainText()).item);
    if (item != u" ") items.push_back(item);
  }
  return items;
}

/// How well a page fits an entry. Its number says most: "No. 7" may be spoken of as "Exhibit 7".
int CountCommonWords(std::u16string_view page, std::u16string_view entry) {
  constexpr int kWorthOfNumber = 100;
  int count = 0;
  for (std::size_t end; (end = entry.find(u' ', 1)) != entry.npos; entry.remove_prefix(end)) {
    if (page.find(entry.substr(0, end + 1)) == page.npos) continue;
    count += std::ranges::any_of(entry.substr(0, end), IsDigitChar) ? kWorthOfNumber : 1;
  }
  return count;
}

}  // namespace

void PrintedPages::Add(const Page& page) {
  std::u16string text;
  std::vector<std::u16string> items;
  for (const PageLine& line : page.lines) {
    if (line.kind != LineKind::kText) continue;
    const CParagraph* const paragraph = document_.GetParagraphById(line.start.paragraph);
    const bool is_of_index =
        paragraph && GetLabelText(document_, *paragraph).find(u"{P") != std::u16string::npos;
    if (is_of_index) continue;
    if (paragraph && std::exchange(last_paragraph_, paragraph->GetId()) != paragraph->GetId()) {
      std::ranges::move(ListMarkedItems(*paragraph), std::back_inserter(items));
    }
    for (const CTextUnit& unit : line.units) {
      if (unit.IsRunningText() || unit.IsLabel()) text += unit.text;
    }
    text += u' ';
  }
  pages_.push_back({page.position.page, page.position.abs_page, ListWords(text), std::move(items)});
}

int PrintedPages::Find(int number, const std::u16string& entry, int from) const {
  const std::u16string words = ListWords(entry);
  constexpr int kWorthOfItem = 1'000'000;
  const PrintedPage* best = nullptr;
  int most = 0;
  for (const PrintedPage& page : pages_) {
    if (page.number != number) continue;
    const bool has_item = std::ranges::any_of(
        page.items, [&](const std::u16string& item) { return words.starts_with(item); });
    const int common = has_item ? kWorthOfItem : CountCommonWords(page.words, words);
    const bool comes_nearer = best && best->abs_page < from;
    if (best && common < most) continue;
    if (!best || common > most || comes_nearer) best = &page;
    most = common;
  }
  return best ? best->abs_page : 0;
}

int PrintedPages::FindStartOfNumbers(int abs_page) const {
  int start = 0;
  int offset = 0;
  for (const PrintedPage& page : pages_) {
    if (page.abs_page > abs_page) break;
    if (start == 0 || page.abs_page - page.number != offset) start = page.abs_page;
    offset = page.abs_page - page.number;
  }
  return start;
}

}  // namespace quorvex
