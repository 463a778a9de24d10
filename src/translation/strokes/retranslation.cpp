#include "translation/strokes/retranslation.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "document/eng_doc.h"
#include "translation/tran_thread.h"
#include "translation/translation_aids.h"

namespace quorvex {

namespace {

/// No entry is longer than what a reporter can remember.
constexpr std::ptrdiff_t kLongestEntry = 20;
/// More than anybody deletes stroke by stroke.
constexpr std::size_t kMostSteps = 500;

}  // namespace

void WrittenEntries::Add(Step step) {
  steps_.push_back(std::move(step));
  ++new_;
  if (steps_.size() > kMostSteps) steps_.pop_front();
}

std::vector<WrittenEntries::Step> WrittenEntries::GetLast() const {
  return {steps_.end() - std::min(std::ssize(steps_), kLongestEntry), steps_.end()};
}

int WrittenEntries::CountNew() const {
  const auto first = steps_.end() - std::min<std::ptrdiff_t>(new_, std::ssize(steps_));
  const auto text =
      std::find_if(first, steps_.end(), [](const Step& step) { return !step.command; });
  return static_cast<int>(steps_.end() - text);
}

std::optional<WrittenEntries::Command> WrittenEntries::LastCommand() const {
  return steps_.empty() ? std::nullopt : steps_.back().command;
}

StrokeMode WrittenEntries::RemoveLast(StrokeMode now) {
  if (steps_.empty()) return now;
  const ModeChange mode = steps_.back().mode;
  steps_.pop_back();
  new_ = std::max(new_ - 1, 0);
  return now == mode.after ? mode.before : now;
}

int WrittenEntries::CountUndecided(const std::string& waiting, LayoutId layout,
                                   const DictionarySearch& search) const {
  const auto last = steps_.end() - std::min(std::ssize(steps_), kLongestEntry);
  const auto joins_nothing = [](const Step& step) { return step.keys.empty(); };
  const auto first =
      std::find_if(steps_.rbegin(), std::make_reverse_iterator(last), joins_nothing).base();
  std::string keys;
  for (auto entry = first; entry != steps_.end(); ++entry) keys += entry->keys;
  const std::size_t written = keys.size();
  keys += waiting;
  std::size_t from = 0;
  for (auto entry = first; entry != steps_.end(); ++entry) {
    const DictionaryMatch match = search.FindLongest(keys.substr(from), layout, false);
    if (match.longer || from + match.strokes * kKeyBytes > written) {
      return static_cast<int>(steps_.end() - entry);
    }
    from += entry->keys.size();
  }
  return 0;
}

/// Takes back the last stroke that has text. The other strokes of its entry wait again, since they
/// may mean something by themselves.
void CTranThread::TakeBackStroke(int delete_strokes) {
  if (const auto command = written_.LastCommand()) {
    return TakeBackCommand(*command, delete_strokes);
  }
  const AirMark mark = stage_.GetLastAirMark();
  int written_again = 0;
  const std::optional<int> freed = stage_.TakeBackEntry(
      [&](const auto& strokes) { written_again = WriteWithoutWaiting(strokes); });
  if (!freed) {
    pending_.MarkPendingUnits(delete_strokes, PendingStrokes::kCancelled);
    return;
  }
  if (stage_.aids()) stage_.aids()->OnTakenBack(stage_);
  stroke_mode_ = written_.RemoveLast(stroke_mode_);
  for (; written_again > 0; --written_again) written_.AddSpelled({stroke_mode_, stroke_mode_});
  // The delete stroke itself stands behind them in the transcript.
  pending_.MarkPendingUnits(delete_strokes, PendingStrokes::kCancelled);
  if (const int back = pending_.PutBack(*freed); back > 0) {
    int last = back - 1;
    while (last > 0 && ContinuesWord(pending_[last - 1])) --last;
    pending_.Discard(last, back - last, PendingStrokes::kCancelled);
    returned_.PutBack(last, mark);
  }
  look_back_ = true;
  idle_ = false;
}

/// Writes what strokes mean that no others can join any more. Returns the number of entries.
int CTranThread::WriteWithoutWaiting(const std::vector<ParagraphUnit>& strokes) {
  std::string keys;
  for (const ParagraphUnit& stroke : strokes) AppendKeys(keys, stroke.keys);
  int entries = 0;
  for (std::size_t from = 0; from < strokes.size(); ++entries) {
    const ParagraphUnit& first = strokes[from];
    TranslatedEntry entry = ReadWithoutWaiting(keys.substr(from * kKeyBytes), first.layout);
    entry.time = {first.time, first.milliseconds};
    stage_.ApplyEntry(entry);
    from += static_cast<std::size_t>(entry.strokes);
  }
  return entries;
}

/// Takes back the last stroke of a command. What the command has done stays.
void CTranThread::TakeBackCommand(const WrittenEntries::Command& command, int delete_strokes) {
  stroke_mode_ = written_.RemoveLast(stroke_mode_);
  // Whoever translates the notes later passes over strokes that pressed keys. He has to pass over
  // the delete stroke, too: it would take back a word.
  if (command.was_typed) source_.MarkInNotes(pending_.notes_of_taken(), kWroteNoText);
  pending_.MarkPendingUnits(delete_strokes, PendingStrokes::kCancelled);
  pending_.TakeBackCommand(command.strokes);
  if (command.wrote_held_text) stage_.TakeBackFlush();
  look_back_ = true;
  idle_ = false;
}

/// Takes back entries that may be the beginning of a longer one, which goes on with the strokes
/// that wait now.
void CTranThread::LookBack() {
  if (pending_.empty() || GetModeInForce() != StrokeMode::kNormal) return;
  look_back_ = false;
  if (!stage_.CanTakeBackText()) return;

  const std::string waiting =
      pending_.BuildStrokeKey(0, std::min<int>(pending_.size(), kLongestEntry));
  int entries = written_.CountUndecided(waiting, pending_[0].stroke.layout, search_);
  // Strokes in front of a paragraph that somebody has begun since can't go on behind it.
  for (; entries > 0 && !stage_.history().FindLeftParagraph(); --entries) {
    const AirMark mark = stage_.GetLastAirMark();
    const std::optional<int> freed = stage_.TakeBackEntry();
    if (!freed) return;
    stroke_mode_ = written_.RemoveLast(stroke_mode_);
    returned_.PutBack(pending_.PutBack(*freed), mark);
  }
}

}  // namespace quorvex
