#include "document/notes/deleted_sittings.h"

#include <algorithm>
#include <set>
#include <string>

#include "document/eng_doc.h"
#include "document/model/stroke_identity.h"
#include "document/notes/redacted_strokes.h"
#include "writers/notes/repeated_strokes.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

/// Strokes of deleted words may stay in the paragraph in which the deletion began.
void AddWithText(const CParagraph& paragraph, std::set<std::string>& strokes) {
  std::vector<bool> has_text = FindStrokesWithText(paragraph);
  // The first ones may only have begun the paragraph.
  const bool is_empty = std::ranges::find(has_text, true) == has_text.end();
  if (!is_empty) std::fill_n(has_text.begin(), paragraph.GetStrokes(), true);
  std::size_t next = 0;
  for (const ParagraphUnit& stroke : paragraph.units().all()) {
    if (stroke.IsCounted()) ++next;
    if (next > 0 && next <= has_text.size() && has_text[next - 1]) {
      strokes.insert(IdentifyStroke(stroke));
    }
  }
}

std::vector<bool> FindStrokesWithoutText(const CEngDoc& transcript,
                                         std::vector<TimedStroke> notes) {
  std::set<std::string> written;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    AddWithText(*at, written);
  }
  ApplyRules(notes);
  std::vector<bool> lack_text;
  for (const TimedStroke& stroke : notes) {
    lack_text.push_back(!written.contains(IdentifyStroke(ParagraphUnit(stroke))));
  }
  return lack_text;
}

}  // namespace

std::vector<bool> FindDeletedSittings(const CEngDoc& transcript,
                                      const std::vector<TimedStroke>& notes) {
  std::vector<bool> lack_text = FindStrokesWithoutText(transcript, notes);
  const auto begins_sitting = [](const TimedStroke& stroke) {
    return (stroke.stroke.flags & kBeginsSitting) != 0;
  };
  for (auto first = notes.begin(); first != notes.end();) {
    const auto end = std::find_if(first + 1, notes.end(), begins_sitting);
    const auto begin_of_flags = lack_text.begin() + (first - notes.begin());
    const auto lost = std::count(begin_of_flags, begin_of_flags + (end - first), true);
    if (2 * lost <= end - first) {
      // What is left of the earlier ones, such as appearances, comes again.
      lack_text.erase(begin_of_flags, lack_text.end());
      return lack_text;
    }
    first = end;
  }
  return {};
}

}  // namespace quorvex
