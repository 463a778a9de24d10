#include "interchange/text/running_titles.h"

#include <algorithm>
#include <deque>
#include <map>
#include <optional>

#include "core/text/chars.h"

namespace quorvex {
namespace {

/// The text without its digits and blanks, which is the same for "Page 2" and "Page 3".
std::u16string WithoutDigits(std::u16string_view text) {
  std::u16string common(text);
  std::erase_if(common, [](char16_t c) { return c == u' ' || IsDigitChar(c); });
  return common;
}

using Page = std::deque<ForeignLine*>;
constexpr int kMostTitles = 4;  ///< at the head, and as many at the foot

std::vector<Page> CutIntoPages(std::vector<ForeignLine>& lines) {
  std::vector<Page> pages(1);
  for (ForeignLine& line : lines) {
    if (line.begins_page && !pages.back().empty()) pages.emplace_back();
    if (!line.text.empty()) pages.back().push_back(&line);
  }
  return pages;
}

constexpr bool IsNearlyAll(std::ptrdiff_t count, std::ptrdiff_t all) {
  return count * 4 >= all * 3;
}

std::ptrdiff_t CountLines(const std::vector<Page>& pages, const std::u16string& title) {
  std::ptrdiff_t count = 0;
  for (const Page& page : pages) {
    count += std::ranges::count(page, title, [](auto* line) { return WithoutDigits(line->text); });
  }
  return count;
}

/// The title that nearly all pages have as their first line, or as their last. Hardly another line
/// may be like it, since an answer may come back by chance.
std::optional<std::u16string> FindCommonTitle(const std::vector<Page>& pages, bool at_head) {
  constexpr int kFewestPages = 3;
  std::map<std::u16string, std::ptrdiff_t> times;
  for (const Page& page : pages) {
    if (!page.empty()) ++times[WithoutDigits((at_head ? page.front() : page.back())->text)];
  }
  for (const auto& [title, count] : times) {
    if (count < kFewestPages || !IsNearlyAll(count, std::ssize(pages))) continue;
    const bool is_spoken = title.starts_with(u"Q.") || title.starts_with(u"A.");
    if (!is_spoken && IsNearlyAll(count, CountLines(pages, title))) return title;
  }
  return std::nullopt;
}

void DropCommonTitle(std::vector<Page>& pages, bool at_head) {
  const std::optional<std::u16string> title = FindCommonTitle(pages, at_head);
  if (!title) return;
  for (Page& page : pages) {
    if (page.empty()) continue;
    ForeignLine& line = at_head ? *page.front() : *page.back();
    if (WithoutDigits(line.text) != *title) continue;
    line.text.clear();
    at_head ? page.pop_front() : page.pop_back();
  }
}

using Titles = std::vector<std::u16string>;

/// The titles before, between and behind the pages, which are the lines without a number. Nothing
/// when such a line stands within a page.
std::vector<Titles> FindTitles(const std::vector<ForeignLine>& lines) {
  std::vector<Titles> found(1);
  int next = 1;
  for (auto line = lines.rbegin(); line != lines.rend(); ++line) {
    std::u16string words = WithoutDigits(line->text);
    // Before the first line of a page, a number by itself is the page's.
    if (words.empty() && (!line->number || next == 1)) continue;
    if (!line->number) {
      found.back().push_back(std::move(words));
    } else if (next <= *line->number) {
      found.emplace_back();
    } else if (!found.back().empty()) {
      return {};
    }
    next = line->number.value_or(next);
  }
  return found;
}

}  // namespace

void DropTitlesOfUnnumberedPages(std::vector<ForeignLine>& lines) {
  if (std::ranges::any_of(lines, [](auto& line) { return line.number.has_value(); })) return;
  std::vector<Page> pages = CutIntoPages(lines);
  for (int title = 0; title < kMostTitles; ++title) DropCommonTitle(pages, /*at_head=*/true);
  for (int title = 0; title < kMostTitles; ++title) DropCommonTitle(pages, /*at_head=*/false);
}

bool HasRunningTitles(std::u16string_view text) {
  const std::vector<Titles> titles = FindTitles(ReadForeignLines(text, false));
  constexpr std::size_t kTwoPages = 3;
  if (titles.size() < kTwoPages) return false;

  std::map<std::u16string_view, int> times;
  std::vector<std::size_t> counts;
  for (const Titles& page : titles) {
    counts.push_back(page.size());
    for (const std::u16string& title : page) ++times[title];
  }
  const auto comes_back = [&](const std::u16string& title) { return times[title] > 1; };
  const auto middle = counts.begin() + std::ssize(counts) / 2;
  std::ranges::nth_element(counts, middle);
  std::ptrdiff_t all = 0;
  std::ptrdiff_t repeated = 0;
  for (const Titles& page : titles) {
    const std::ptrdiff_t here = std::ranges::count_if(page, comes_back);
    // "Cross - Smith" may stand on one page only, but not beside all that stands on others.
    if (here < std::ssize(page) && page.size() > *middle) return false;
    all += std::ssize(page);
    repeated += here;
  }
  return repeated > 0 && repeated * 2 >= all;
}

}  // namespace quorvex
