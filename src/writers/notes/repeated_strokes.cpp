#include "writers/notes/repeated_strokes.h"

#include <algorithm>
#include <filesystem>
#include <string>
#include <utility>

#include "core/prompts.h"
#include "core/time/time_text.h"
#include "settings/user_set.h"
#include "string_ids/notes.h"
#include "writers/notes/file_clock.h"
#include "writers/notes/gaps.h"
#include "writers/notes/later_sittings.h"
#include "writers/notes/note_doc.h"
#include "writers/notes/stroke_places.h"

namespace quorvex {
namespace {

/// A few strokes that were read in before are only known beside those that they follow.
StrokePlaces FindWithRules(std::vector<TimedStroke> job, std::vector<TimedStroke> file) {
  ApplyRules(job);
  ApplyRules(file);
  const NotesInOrder in_order = PutIntoGaps(std::move(job));
  StrokePlaces found = FindPlaces(in_order.strokes, file);
  const std::vector<int> places = std::exchange(found.of_job, in_order.places);
  for (int& place : found.of_job) place = places[place];
  return found;
}

/// With which stroke the sitting of this one has begun. 0 without times.
int FindSitting(const std::vector<TimedStroke>& file, int index) {
  int first = HasOwnTimes(file) ? index : 0;
  while (first > 0 && !FollowsLongPause(file, first)) --first;
  return first;
}

/// With which stroke of the file a break of the job began, if that ended with the stroke in this
/// place. Without times, all may have been written in it that there was time for.
int FindBreak(const std::vector<TimedStroke>& job, const StrokePlaces& places,
              const std::vector<TimedStroke>& file, int end) {
  const int index = static_cast<int>(std::ranges::find(places.of_job, end) - places.of_job.begin());
  if (index == 0 || index == std::ssize(job) || !IsBehindGap(job[index])) return end;
  constexpr int kShortestStroke = 100;
  int left = CountMsBetween(job[index - 1], job[index]) + FileClock::kTolerance;
  if (!HasOwnTimes(file)) return left / kShortestStroke >= end ? 0 : end;
  int first = end;
  while (first > 0 && (left -= CountMsBetween(file[first - 1], file[first])) >= 0) --first;
  return first;
}

/// Some machines keep one file for days, and a job may lack its beginning, or that of a sitting.
/// What is left out can still be read from the machine.
void AskForSittings(const std::vector<TimedStroke>& job, const StrokePlaces& places,
                    const std::vector<TimedStroke>& file, const LaterSittings& later,
                    std::vector<bool>& left_out) {
  const auto ask = [&](int question, Buttons buttons, int first, int end) {
    if (first == end) return false;
    std::string which = std::to_string(end - first);
    if (HasOwnTimes(file)) {
      which += " (" + FormatClockTime(file[first].time, 2) + " to " +
               FormatClockTime(file[end - 1].time, 2) + ")";
    }
    const bool are_wanted = ShowAlert(question, buttons, which) == Answer::kYes;
    std::fill(left_out.begin() + first, left_out.begin() + end, !are_wanted);
    return are_wanted;
  };
  const auto last = std::ranges::find(left_out.rbegin(), left_out.rend(), true).base();
  int sitting_behind = later.FindNext(static_cast<int>(last - left_out.begin()));
  std::fill(left_out.begin() + sitting_behind, left_out.end(), true);
  const int known = static_cast<int>(std::ranges::find(left_out, true) - left_out.begin());
  const int job_break = FindBreak(job, places, file, known);
  const int sitting = FindSitting(file, job_break);
  ask(str::kStrokesAreOlder, Buttons::kYesNoSafe, 0, sitting);
  ask(str::kStrokesAreOlder, Buttons::kYesNoSafe, sitting, job_break);
  ask(str::kStrokesAreOfBreak, Buttons::kYesNo, job_break, known);
  for (bool goes_on = true; goes_on && sitting_behind < std::ssize(file);) {
    const int end = later.FindNext(sitting_behind + 1);
    goes_on = ask(str::kStrokesAreLater, Buttons::kYesNoSafe, sitting_behind, end);
    sitting_behind = end;
  }
}

/// `notes` are those of the job, if others may lie beside them.
std::vector<bool> Ask(const std::vector<TimedStroke>& job, const StrokePlaces& places,
                      const std::vector<TimedStroke>& file,
                      const std::filesystem::path& notes = {}) {
  std::vector<bool> left_out(file.size());
  const auto leave_out = [&](int question, const std::vector<int>& which) {
    const std::string count =
        std::to_string(which.size()) + " of these " + std::to_string(file.size());
    if (which.empty() || ShowAlert(question, Buttons::kYesNo, count) == Answer::kNo) return false;
    for (const int place : which) left_out[place] = true;
    return true;
  };
  const bool is_known = leave_out(str::kStrokesAreInNotes, places.known);
  if (!is_known && !places.known.empty()) return {};
  if (!leave_out(str::kStrokesMayBeInNotes, places.doubtful) && !is_known) return {};
  const LaterSittings later(job, places, file, notes);
  AskForSittings(job, places, file, later, left_out);
  return left_out;
}

}  // namespace

void ApplyRules(std::span<TimedStroke> strokes) {
  for (TimedStroke& stroke : strokes) {
    if (!(stroke.stroke.flags & kRulesApplied)) GetUserSet().ApplyStrokeSubstitution(stroke);
  }
}

std::vector<bool> AskWhatToLeaveOut(const std::vector<TimedStroke>& job,
                                    const std::vector<TimedStroke>& file) {
  return Ask(job, FindWithRules(job, file), file);
}

std::vector<TimedStroke> LeaveOut(const std::vector<bool>& left_out,
                                  const std::vector<TimedStroke>& strokes) {
  std::vector<TimedStroke> left;
  for (std::size_t i = 0; i < strokes.size(); ++i) {
    if (i < left_out.size() && left_out[i]) continue;
    left.push_back(strokes[i]);
    const bool follows_known = i > 0 && i <= left_out.size() && left_out[i - 1];
    if (follows_known && !IsKeptForJob(left.back())) {
      left.back().stroke.flags |= kBeginsSitting;
    }
  }
  return left;
}

void AddStoredStrokes(CNoteDoc& notes, std::vector<TimedStroke> strokes, bool are_chosen) {
  const std::vector<TimedStroke> job = notes.ReadStrokes(0, notes.GetStrokeCount());
  const StrokePlaces places = FindWithRules(job, strokes);
  // Yesterday's file, or that of a spare machine.
  const bool are_unknown = !job.empty() && !strokes.empty() && places.known.empty();
  if (are_unknown && !are_chosen &&
      ShowAlert(str::kStrokesAreUnknown, Buttons::kYesNoSafe, std::to_string(strokes.size())) !=
          Answer::kYes) {
    return;
  }
  const std::vector<bool> left_out = Ask(job, places, strokes, notes.path());
  if (!left_out.empty()) {
    FitIntoGaps(notes, places.of_job, left_out, strokes);
  } else if (places.known.empty()) {
    FitIntoGap(notes, strokes);
  }
  std::vector<TimedStroke> added = LeaveOut(left_out, strokes);
  // What goes on behind the last stroke has to stand there.
  std::ranges::stable_partition(added, IsKeptForJob);
  for (const TimedStroke& stroke : added) notes.AppendStroke(stroke);
}

}  // namespace quorvex
