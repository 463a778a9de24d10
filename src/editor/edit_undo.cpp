#include "editor/edit_undo.h"

#include <utility>

namespace quorvex {

UndoHistory::Recording::Recording(UndoHistory& history, CUndo& step, bool is_new)
    : history_(history),
      revision_(history.document_.revision()),
      is_new_(is_new),
      recording_(new CUndo::Recording(step.Record())) {
  history_.recording_ = true;
}

UndoHistory::Recording::~Recording() {
  recording_.reset();
  history_.recording_ = false;
  auto& steps = history_.steps_;
  if (is_new_ && history_.document_.revision() == revision_) {
    steps.pop_front();
    history_.typing_ = false;
  }
  if (steps.size() > kSteps) steps.pop_back();
}

std::unique_ptr<UndoHistory::Recording> UndoHistory::Record(const CDocHandle& at, Step step) {
  if (recording_) return nullptr;
  const bool goes_on = step == Step::kTyping && typing_ && !steps_.empty() &&
                       steps_.front().position().paragraph() == at.paragraph();
  if (!goes_on) steps_.emplace_front(at);
  typing_ = step == Step::kTyping;
  return std::unique_ptr<Recording>(new Recording(*this, steps_.front(), !goes_on));
}

std::unique_ptr<UndoHistory::Recording> UndoHistory::RecordMore() {
  if (recording_ || steps_.empty()) return nullptr;
  return std::unique_ptr<Recording>(new Recording(*this, steps_.front(), false));
}

std::optional<CDocHandle> UndoHistory::Undo() {
  typing_ = false;
  while (!steps_.empty()) {
    CUndo step = std::move(steps_.front());
    steps_.pop_front();
    if (step.Undo()) return step.position();
  }
  return {};
}

}  // namespace quorvex
