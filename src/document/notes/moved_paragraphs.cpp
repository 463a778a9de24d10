#include "document/notes/moved_paragraphs.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "document/notes/begun_paragraphs.h"

namespace quorvex {
namespace {

constexpr int kNowhere = BegunParagraphs::kNone;

/// A paragraph and those behind it that have no strokes of their own.
struct Speech {
  std::vector<int> ids;
  int earlier = kNowhere;  ///< the one that has all of its words
  bool is_whole = false;   ///< and no others
};

/// The earlier paragraphs that have the words of this one, or the strokes that have begun it.
std::set<int> FindEarlier(const CParagraph& paragraph, const BegunParagraphs& earlier) {
  std::set<int> with_words, begun;
  for (int i = 0; i < paragraph.CountEntries(); ++i) {
    const BegunParagraphs::Place* const place = earlier.FindPlace(paragraph, i);
    if (!place || place->stands_in == kNowhere) continue;
    if (place->has_word) with_words.insert(place->stands_in);
    if (place->begins && i < paragraph.GetStrokes()) begun.insert(place->stands_in);
  }
  return with_words.empty() ? begun : with_words;
}

std::vector<Speech> ReadSpeeches(const CEngDoc& document, const BegunParagraphs& earlier) {
  std::vector<Speech> speeches;
  std::map<int, int> found;  // how many paragraphs have words of each earlier one
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (speeches.empty() || at->CountEntries() > 0) speeches.emplace_back();
    speeches.back().ids.push_back(at->GetId());
    if (at->CountEntries() == 0) continue;
    const std::set<int> numbers = FindEarlier(*at, earlier);
    for (const int number : numbers) ++found[number];
    if (numbers.size() == 1) speeches.back().earlier = *numbers.begin();
  }
  for (Speech& each : speeches) each.is_whole = found[each.earlier] == 1;
  return speeches;
}

/// Takes out as few as possible, so that the others stand in their earlier order.
std::vector<Speech> TakeMoved(std::vector<Speech>& speeches) {
  std::vector<int> last;  // of the best row of each length, the place at which it ends
  std::vector<int> before(speeches.size(), -1);
  for (int i = 0; i < std::ssize(speeches); ++i) {
    const int number = speeches[i].earlier;
    if (number == kNowhere) continue;
    const auto longer = std::ranges::upper_bound(
        last, number, {}, [&speeches](int place) { return speeches[place].earlier; });
    if (longer != last.begin()) before[i] = *(longer - 1);
    longer == last.end() ? last.push_back(i) : void(*longer = i);
  }
  std::set<int> staying;
  for (int i = last.empty() ? -1 : last.back(); i != -1; i = before[i]) staying.insert(i);
  std::vector<Speech> left, moved;
  for (int i = 0; i < std::ssize(speeches); ++i) {
    Speech& each = speeches[i];
    const bool is_moved = each.earlier != kNowhere && !staying.contains(i);
    // Words that somebody has put among others stay where they were said.
    if (is_moved && !each.is_whole) each.earlier = kNowhere;
    (is_moved && each.is_whole ? moved : left).push_back(std::move(each));
  }
  speeches = std::move(left);
  return moved;
}

}  // namespace

bool MoveParagraphsAgain(CEngDoc& document, const BegunParagraphs& earlier) {
  std::vector<Speech> speeches = ReadSpeeches(document, earlier);
  std::vector<Speech> moved = TakeMoved(speeches);
  if (moved.empty()) return false;
  for (Speech& each : moved) {
    // Behind the one that it has followed, or in front of the first one.
    auto place = std::find_if(speeches.rbegin(), speeches.rend(), [&each](const Speech& other) {
                   return other.earlier != kNowhere && other.earlier < each.earlier;
                 }).base();
    if (place == speeches.begin()) {
      place = std::ranges::find_if(speeches,
                                   [](const Speech& other) { return other.earlier != kNowhere; });
    }
    speeches.insert(place, std::move(each));
  }
  std::vector<int> ids;
  for (const Speech& each : speeches) ids.insert(ids.end(), each.ids.begin(), each.ids.end());
  document.ArrangeParagraphs(ids);
  return true;
}

}  // namespace quorvex
