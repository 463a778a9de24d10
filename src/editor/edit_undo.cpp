#include "editor/edit_undo.h"

#include <algorithm>
#include <functional>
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

void UndoHistory::NoteCut(const Cut& cut) {
  if (!steps_.empty() && steps_.front().undo) steps_.front().cut = cut;
}

std::deque<UndoHistory::Done>::iterator UndoHistory::FindCut(const std::string& passage,
                                                             const CDocHandle& place) {
  return std::ranges::find_if(steps_, [&](const Done& step) {
    return step.cut && !step.is_back && step.cut->place == place && step.cut->passage == passage;
  });
}

std::optional<UndoHistory::Cut> UndoHistory::TakeCut(const std::string& passage,
                                                     const CDocHandle& place) {
  const auto step = FindCut(passage, place);
  return step == steps_.end() ? std::nullopt : std::exchange(step->cut, std::nullopt);
}

bool UndoHistory::PutBack(const std::string& passage, const CDocHandle& place) {
  // Peers would get restored paragraphs as new ones each time.
  if (recording_ || document_.GetSendingSession()) return false;
  const auto step = FindCut(passage, place);
  if (step == steps_.end() || !step->undo->IsUntouched()) return false;
  return std::none_of(steps_.begin(), step, std::mem_fn(&Done::has_pasted)) && Reverse(step);
}

bool UndoHistory::Reverse(std::deque<Done>::iterator step) {
  Done reversed{.undo = CUndo(step->cut->place), .cut = step->cut, .is_back = !step->is_back};
  {
    const CUndo::Recording recording = reversed.undo->Record();
    if (!step->undo->Undo()) return false;
  }
  steps_.erase(step);
  steps_.push_front(std::move(reversed));
  typing_ = false;
  return true;
}

std::optional<CDocHandle> UndoHistory::Undo() {
  typing_ = false;
  if (steps_.empty()) return {};
  if (steps_.front().is_back && Reverse(steps_.begin())) return steps_.front().cut->place;
  Done newest = std::move(steps_.front());
  steps_.pop_front();
  if (newest.undo && newest.undo->Undo()) return newest.undo->position();
  if (newest.has_pasted) steps_.clear();
  return {};
}

}  // namespace quorvex
