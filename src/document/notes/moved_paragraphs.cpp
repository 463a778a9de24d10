#include "document/notes/moved_paragraphs.h"

#include <algorithm>
#include <set>
#include <vector>

#include "document/model/stroke_identity.h"
#include "document/notes/begun_paragraphs.h"

namespace quorvex {
namespace {

constexpr int kNowhere = BegunParagraphs::kNone;

/// A paragraph and those behind it that have no strokes of their own.
struct Speech {
  std::vector<int> ids;
  int earlier = kNowhere;  ///< the one that has all of its words
  // Where these begin and end among the earlier strokes:
  int first = kNowhere;
  int last = kNowhere;

  bool Overlaps(const Speech& other) const { return first <= other.last && other.first <= last; }
};

/// Finds the earlier paragraph that has all words of this one, or the strokes that have begun it.
/// Nobody has moved what was read in: it has its place now.
void FindEarlier(const CParagraph& paragraph, const BegunParagraphs& earlier, Speech& speech) {
  std::vector<const BegunParagraphs::Place*> with_words, begun;
  for (int i = 0; i < paragraph.CountEntries(); ++i) {
    const BegunParagraphs::Place* const place = earlier.FindPlace(paragraph, i);
    if (!place || place->paragraph == kNowhere) continue;
    if (earlier.read_in().contains(IdentifyStroke(paragraph.GetStrokeUnit(i)))) continue;
    if (place->has_word) with_words.push_back(place);
    const bool begins = place->begins || place->was_beginning;
    if (begins && i < paragraph.GetStrokes()) begun.push_back(place);
  }
  const auto& places = with_words.empty() ? begun : with_words;
  const auto number = [](const BegunParagraphs::Place* place) { return place->paragraph; };
  if (places.empty()) return;
  const auto [from, to] = std::ranges::minmax(places, {}, number);
  if (number(from) != number(to)) return;
  speech.earlier = number(from);
  const auto order = [](const BegunParagraphs::Place* place) { return place->order; };
  speech.first = order(std::ranges::min(places, {}, order));
  speech.last = order(std::ranges::max(places, {}, order));
}

std::vector<Speech> ReadSpeeches(const CEngDoc& document, const BegunParagraphs& earlier,
                                 const std::set<int>& lines) {
  std::vector<Speech> speeches;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (lines.contains(at->GetId()) && at->GetPlainText().empty()) continue;
    if (speeches.empty() || at->CountEntries() > 0) speeches.emplace_back();
    speeches.back().ids.push_back(at->GetId());
    if (at->CountEntries() > 0) FindEarlier(*at, earlier, speeches.back());
  }
  return speeches;
}

/// Takes out as few as possible, so that the others stand in their earlier order.
std::vector<Speech> TakeMoved(std::vector<Speech>& speeches) {
  std::vector<int> last;  // of the best row of each length, the place at which it ends
  std::vector<int> before(speeches.size(), -1);
  for (int i = 0; i < std::ssize(speeches); ++i) {
    if (speeches[i].earlier == kNowhere) continue;
    const auto longer = std::ranges::upper_bound(
        last, speeches[i].first, {}, [&speeches](int place) { return speeches[place].first; });
    if (longer != last.begin()) before[i] = *(longer - 1);
    longer == last.end() ? last.push_back(i) : void(*longer = i);
  }
  std::set<int> staying;
  for (int i = last.empty() ? -1 : last.back(); i != -1; i = before[i]) staying.insert(i);
  std::set<int> moving;
  for (int i = 0; i < std::ssize(speeches); ++i) {
    if (speeches[i].earlier == kNowhere || staying.contains(i)) continue;
    // Words that somebody has put among others stay where they were said.
    const bool is_among_others =
        std::ranges::count_if(speeches, [&](const Speech& other) {
          return other.earlier == speeches[i].earlier && other.Overlaps(speeches[i]);
        }) > 1;
    if (!is_among_others) moving.insert(i);
  }
  std::vector<Speech> left, moved;
  for (int i = 0; i < std::ssize(speeches); ++i) {
    Speech& each = speeches[i];
    const bool is_moved = moving.contains(i);
    if (!is_moved && !staying.contains(i)) each.earlier = kNowhere;
    (is_moved ? moved : left).push_back(std::move(each));
  }
  speeches = std::move(left);
  return moved;
}

}  // namespace

bool MoveParagraphsAgain(CEngDoc& document, const BegunParagraphs& earlier,
                         const std::set<int>& lines) {
  std::vector<Speech> speeches = ReadSpeeches(document, earlier, lines);
  std::vector<Speech> moved = TakeMoved(speeches);
  if (moved.empty()) return false;
  for (Speech& each : moved) {
    // Behind the one that it has followed, or in front of the first one.
    auto place = std::find_if(speeches.rbegin(), speeches.rend(), [&each](const Speech& other) {
                   return other.earlier != kNowhere && other.first < each.first;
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
