#include "editor/edit_undo.h"

#include <utility>

namespace quorvex {

UndoHistory::Recording::Recording(UndoHistory& history, bool is_new)
    : history_(history), revision_(history.document_.revision()), is_new_(is_new) {
  if (auto& step = history.steps_.front().undo) {
    recording_.reset(new CUndo::Recording(step->Record()));
  }
  history_.recording_ = true;
}

UndoHistory::Recording::~Recording() {
  recording_.reset();
  history_.recording_ = false;
  auto& steps = history_.steps_;
  // Older steps have to find their paragraphs as they left them. So a step without effect is undone
  // before it is dropped.
  const auto came_to_nothing = [&steps] {
    auto& step = steps.front().undo;
    return step && !step->HasChanged() && step->Undo();
  };
  if (is_new_ && (history_.document_.revision() == revision_ || came_to_nothing())) {
    steps.pop_front();
    history_.typing_ = false;
  }
  if (steps.size() > kSteps) steps.pop_back();
}

bool UndoHistory::CanAddToNewest() const {
  return !steps_.empty() && steps_.front().undo && steps_.front().undo->IsUntouched();
}

std::unique_ptr<UndoHistory::Recording> UndoHistory::Record(const CDocHandle& at, Step step) {
  if (recording_) return nullptr;
  bool goes_on = false;
  if (step == Step::kFinal) {
    // Final steps in a row count as one. Otherwise they would push out all those that can be
    // undone.
    goes_on = !steps_.empty() && !steps_.front().undo;
    if (!goes_on) steps_.emplace_front();
  } else {
    goes_on = step == Step::kTyping && typing_ && CanAddToNewest() &&
              steps_.front().undo->position().paragraph() == at.paragraph();
    if (!goes_on) steps_.push_front({.undo = CUndo(at)});
  }
  typing_ = step == Step::kTyping;
  return std::unique_ptr<Recording>(new Recording(*this, !goes_on));
}

std::unique_ptr<UndoHistory::Recording> UndoHistory::RecordMore() {
  if (recording_ || !CanAddToNewest()) return nullptr;
  return std::unique_ptr<Recording>(new Recording(*this, false));
}

std::optional<CDocHandle> UndoHistory::Undo() {
  typing_ = false;
  if (steps_.empty()) return {};
  Done newest = std::move(steps_.front());
  steps_.pop_front();
  if (newest.undo && newest.undo->Undo()) return newest.undo->position();
  if (newest.has_pasted) steps_.clear();
  return {};
}

}  // namespace quorvex
