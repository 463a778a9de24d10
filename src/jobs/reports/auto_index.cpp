#include "jobs/reports/auto_index.h"

#include <algorithm>
#include <iterator>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/pages/line_numbers.h"
#include "layout/pages/running_paragraphs.h"

namespace quorvex {
namespace {

constexpr std::u16string_view kDigits = u"0123456789";

/// Whether the item lacks the column that the location begins with.
bool HasRoomFor(const AutoIndexItem& item, std::u16string_view location) {
  if (location.empty()) return false;
  if (location.front() != u'{') return true;
  const std::size_t end = location.find(u'}');
  return item.GetLocation().find(location.substr(0, end == location.npos ? 1 : end)) ==
         location.npos;
}

struct SortKey {
  AutoIndexItem* item;
  std::int64_t number;

  explicit SortKey(AutoIndexItem& of)
      : item(&of),
        number(WideTextToInt64(std::u16string_view(of.text).substr(
            std::min(of.text.find_first_of(kDigits), of.text.size())))) {}

  bool ComesBefore(const SortKey& other, AutoIndex::Sorting sorting) const {
    using enum AutoIndex::Sorting;
    const bool by_number =
        sorting == kByNumber || (sorting == kMixed && number != 0 && other.number != 0);
    const auto order = by_number ? number <=> other.number : item->text <=> other.item->text;
    return order != 0 ? order < 0 : item < other.item;
  }
};

/// Where the number goes in the code at `start`: behind its letter and an "R" for Roman numerals.
std::size_t NumberPlace(std::u16string_view text, std::size_t start) {
  const std::size_t place = start + 2;
  return place < text.size() && (text[place] == u'R' || text[place] == u'r') ? place + 1 : place;
}

void FillCode(std::u16string& location, std::u16string_view code, int number) {
  const std::size_t start = location.find(code);
  if (start == location.npos) return;
  // A page stays a code in any case, so that it can be moved behind the index's own pages.
  if (code != u"{P" && location.compare(start + code.size(), 1, u"}") == 0) {
    location.replace(start, code.size() + 1, IntToWideText(number));
  } else {
    location.insert(NumberPlace(location, start), IntToWideText(number));
  }
}

/// Where pages have Roman numerals, or letters at their numbers, so has the index.
void NamePageCode(std::u16string& location, const PageName& page) {
  const std::size_t code = location.find(u"{P");
  const std::size_t end = location.find(u'}', code);
  if (code == location.npos || end == location.npos) return;
  location.insert(end + 1, StdStringToWString(page.after));
  const char first = page.number.front();
  if (!IsDigitChar(first) && NumberPlace(location, code) == code + 2) {
    location.insert(code + 2, 1, IsLowerLetter(first) ? u'r' : u'R');
  }
  location.insert(code, StdStringToWString(page.before));
}

/// Adds to the number in every "{P5}" and "{PR5}".
std::u16string ShiftPageCodes(std::u16string text, int pages) {
  for (std::size_t at = text.find(u"{P"); at != text.npos; at = text.find(u"{P", at + 1)) {
    const std::size_t begin = NumberPlace(text, at);
    const std::size_t digits =
        std::min(text.find_first_not_of(kDigits, begin), text.size()) - begin;
    if (digits == 0) continue;
    const std::int64_t page = WStringToInt(text.substr(begin, digits));
    text.replace(begin, digits, IntToWideText(page + pages));
  }
  return text;
}

}  // namespace

std::u16string AutoIndexItem::GetLocation(int added_pages) const {
  std::u16string whole;
  for (const IndexLocation& location : locations) {
    whole += location.moves ? ShiftPageCodes(location.text, added_pages) : location.text;
  }
  return whole;
}

void AutoIndex::Add(AutoIndexItem item) {
  const std::u16string location = item.GetLocation();
  auto taker = items.end();
  if (!item.text.empty()) {
    taker = std::ranges::find_if(items, [&](const AutoIndexItem& known) {
      return known.text == item.text && HasRoomFor(known, location);
    });
  } else if (item.description.empty() && !items.empty() && HasRoomFor(items.back(), location)) {
    --taker;
  }
  if (taker == items.end()) {
    items.push_back(std::move(item));
    return;
  }
  taker->description += item.description;
  std::ranges::move(item.locations, std::back_inserter(taker->locations));
}

// The mixed order can go round in a circle ("A 10" < "B" < "C 9" < "A 10"), which the library's
// sorting must not be given. An index has a few hundred lines.
void AutoIndex::Sort() {
  if (sorting == Sorting::kNone) return;
  std::vector<SortKey> keys(items.begin(), items.end());
  for (auto first = keys.begin(); first != keys.end(); ++first) {
    for (auto later = first + 1; later != keys.end(); ++later) {
      if (later->ComesBefore(*first, sorting)) std::iter_swap(first, later);
    }
  }
  std::vector<AutoIndexItem> sorted;
  for (const SortKey& key : keys) sorted.push_back(std::move(*key.item));
  items = std::move(sorted);
}

std::u16string FormatLocation(std::u16string location, const CDocHandle& at) {
  const PagePosition position = at.GetPagePosition();
  NamePageCode(location, at.GetDocument().Get<RunningParagraphs>().NamePage(at));
  FillCode(location, u"{P", position.page);
  FillCode(location, u"{L", GetLineNumber(at));
  FillCode(location, u"{V", position.volume);
  return location;
}

}  // namespace quorvex
