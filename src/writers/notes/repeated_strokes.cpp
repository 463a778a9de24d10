#include "writers/notes/repeated_strokes.h"

#include <algorithm>
#include <string>

#include "core/prompts.h"
#include "settings/user_set.h"
#include "string_ids/notes.h"
#include "writers/notes/note_doc.h"
#include "writers/notes/stroke_places.h"

namespace quorvex {
namespace {

/// Strokes as the translator takes them: those of the job were changed by rules of misstrokes when
/// they were written live.
void ApplyRules(std::vector<TimedStroke>& strokes) {
  for (TimedStroke& stroke : strokes) {
    if (!(stroke.stroke.flags & kRulesApplied)) GetUserSet().ApplyStrokeSubstitution(stroke);
  }
}

}  // namespace

std::vector<bool> AskWhatToLeaveOut(std::vector<TimedStroke> job, std::vector<TimedStroke> file) {
  ApplyRules(job);
  ApplyRules(file);
  const std::vector<int> places = FindPlaces(job, file);
  if (places.empty()) return {};
  const std::string count =
      std::to_string(places.size()) + " of these " + std::to_string(file.size());
  if (ShowAlert(str::kStrokesAreInNotes, Buttons::kYesNo, count) == Answer::kNo) return {};
  std::vector<bool> left_out(file.size());
  for (const int place : places) left_out[place] = true;
  // Some machines keep one file for days. What is left out can still be read from there.
  const auto job_begin = left_out.begin() + places.front();
  const std::string older = std::to_string(std::count(left_out.begin(), job_begin, false));
  if (older != "0" &&
      ShowAlert(str::kStrokesAreOlder, Buttons::kYesNoSafe, older) != Answer::kYes) {
    std::fill(left_out.begin(), job_begin, true);
  }
  return left_out;
}

std::vector<TimedStroke> LeaveOut(const std::vector<bool>& left_out,
                                  const std::vector<TimedStroke>& strokes) {
  std::vector<TimedStroke> left;
  for (std::size_t i = 0; i < strokes.size(); ++i) {
    if (i < left_out.size() && left_out[i]) continue;
    left.push_back(strokes[i]);
    if (i > 0 && i <= left_out.size() && left_out[i - 1]) {
      left.back().stroke.flags |= kBeginsSitting;
    }
  }
  return left;
}

void OfferToLeaveOut(CNoteDoc& notes, int added) {
  const std::vector<TimedStroke> strokes = notes.ReadStrokes(added, notes.GetStrokeCount() - added);
  const std::vector<bool> left_out = AskWhatToLeaveOut(notes.ReadStrokes(0, added), strokes);
  if (left_out.empty()) return;
  // Those that stay are written in their place first, so that none is lost.
  int at = added;
  for (const TimedStroke& stroke : LeaveOut(left_out, strokes)) {
    if (!notes.WriteStroke(at++, stroke)) return;
  }
  notes.TruncateStrokes(at);
}

}  // namespace quorvex
