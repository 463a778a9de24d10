#include "translation/retranslation.h"

#include <algorithm>
#include <numeric>

#include "document/eng_doc.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

/// No entry is longer than what a reporter can remember.
constexpr int kLongestEntry = 20;

}  // namespace

void WrittenEntries::Add(int strokes) {
  strokes_.push_back(strokes);
  while (CountStrokes() - strokes_.front() >= kLongestEntry) strokes_.pop_front();
}

int WrittenEntries::CountStrokes() const {
  return std::accumulate(strokes_.begin(), strokes_.end(), 0);
}

int WrittenEntries::CountUndecided(const std::string& keys, LayoutId layout,
                                   const DictionarySearch& search) const {
  const int written = CountStrokes();
  int from = 0;
  for (std::size_t i = 0; i < strokes_.size(); ++i) {
    const DictionaryMatch match = search.FindLongest(keys.substr(from * kKeyBytes), layout, false);
    if (match.longer || from + match.strokes > written)
      return static_cast<int>(strokes_.size() - i);
    from += strokes_[i];
  }
  return 0;
}

/// The last stroke that has text is taken back. Those that were written with it wait again: they
/// may mean something by themselves.
void CTranThread::TakeBackStroke(int delete_strokes) {
  const std::optional<int> freed = stage_.TakeBackEntry();
  if (!freed) {
    pending_.MarkPendingUnits(delete_strokes, PendingStrokes::kCancelled);
    return;
  }
  written_.RemoveLast();
  // The delete stroke itself stands behind them in the transcript.
  pending_.MarkPendingUnits(delete_strokes, PendingStrokes::kCancelled);
  pending_.PutBack(*freed);
  int last = *freed - 1;
  while (last > 0 && ContinuesWord(pending_[last - 1])) --last;
  pending_.Discard(last, *freed - last, PendingStrokes::kCancelled);
  look_back_ = true;
  idle_ = false;
}

/// What has been written stands, unless it may be the beginning of something longer together with
/// the strokes that have come in place of a deleted one.
void CTranThread::LookBack() {
  if (pending_.empty() || stroke_mode_ != StrokeMode::kNormal) return;
  look_back_ = false;
  if (!stage_.CanTakeBackText()) return;

  const int waiting = pending_.size();
  const int written = written_.CountStrokes();
  pending_.PutBack(written);
  int entries = 0;
  if (pending_.size() == waiting + written) {
    const std::string keys =
        pending_.BuildStrokeKey(0, std::min(pending_.size(), written + kLongestEntry));
    entries = written_.CountUndecided(keys, pending_[0].stroke.layout, search_);
  }
  pending_.Take(pending_.size() - waiting);

  for (; entries > 0; --entries) {
    const std::optional<int> freed = stage_.TakeBackEntry();
    if (!freed) return;
    written_.RemoveLast();
    pending_.PutBack(*freed);
  }
}

}  // namespace quorvex
