#include "editor/edit_undo.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <utility>

namespace quorvex {

UndoHistory::Recording::Recording(UndoHistory& history, bool is_new)
    : history_(history), revision_(history.document_.revision()), is_new_(is_new) {
  if (auto& parts = history.steps_.front().parts; !parts.empty()) {
    recording_.reset(new CUndo::Recording(parts.back().Record()));
  }
  history_.recording_ = true;
}

UndoHistory::Recording::~Recording() {
  recording_.reset();
  history_.recording_ = false;
  auto& steps = history_.steps_;
  auto& parts = steps.front().parts;
  // Older steps have to find their paragraphs as they left them. So a step without effect is undone
  // before it is dropped.
  const auto came_to_nothing = [&parts] {
    return !parts.empty() && !parts.back().HasChanged() && parts.back().Undo();
  };
  if (is_new_ && (history_.document_.revision() == revision_ || came_to_nothing())) {
    if (!parts.empty()) parts.pop_back();
    if (parts.empty()) {
      steps.pop_front();
      history_.typing_ = false;
    }
  }
  if (steps.size() > kSteps) steps.pop_back();
}

bool UndoHistory::CanAddToNewest() const {
  return !steps_.empty() && !steps_.front().parts.empty() &&
         steps_.front().parts.back().IsUntouched();
}

std::unique_ptr<UndoHistory::Recording> UndoHistory::Record(const CDocHandle& at, Step step) {
  if (recording_) return nullptr;
  bool is_new = true;
  if (step == Step::kFinal) {
    // Final steps in a row count as one. Otherwise they would push out all those that can be
    // undone.
    is_new = steps_.empty() || !steps_.front().parts.empty();
    if (is_new) steps_.emplace_front();
  } else {
    const bool goes_on = step == Step::kTyping && typing_ && !steps_.empty() &&
                         !steps_.front().parts.empty() &&
                         steps_.front().parts.back().position().paragraph() == at.paragraph();
    if (!goes_on) steps_.emplace_front();
    is_new = !goes_on || !CanAddToNewest();
    if (is_new) steps_.front().parts.emplace_back(at);
  }
  typing_ = step == Step::kTyping;
  return std::unique_ptr<Recording>(new Recording(*this, is_new));
}

std::unique_ptr<UndoHistory::Recording> UndoHistory::RecordMore() {
  if (recording_ || !CanAddToNewest()) return nullptr;
  return std::unique_ptr<Recording>(new Recording(*this, false));
}

void UndoHistory::NoteCut(const Cut& cut) {
  if (!steps_.empty() && !steps_.front().parts.empty()) steps_.front().cut = cut;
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
  if (step == steps_.end() || !step->parts.back().IsUntouched()) return false;
  return std::none_of(steps_.begin(), step, std::mem_fn(&Done::has_pasted)) && Reverse(step);
}

bool UndoHistory::Reverse(std::deque<Done>::iterator step) {
  Done reversed{.cut = step->cut, .is_back = !step->is_back};
  {
    const CUndo::Recording recording = reversed.parts.emplace_back(step->cut->place).Record();
    if (!TakeBack(*step)) return false;
  }
  steps_.erase(step);
  steps_.push_front(std::move(reversed));
  typing_ = false;
  return true;
}

bool UndoHistory::TakeBack(Done& step) {
  if (step.parts.size() < 2) return !step.parts.empty() && step.parts[0].Undo();
  CUndo half(step.parts[0].position());
  {
    const CUndo::Recording recording = half.Record();
    if (std::ranges::all_of(step.parts | std::views::reverse, &CUndo::Undo)) return true;
  }
  half.Undo();
  return false;
}

std::optional<CDocHandle> UndoHistory::Undo() {
  typing_ = false;
  if (steps_.empty()) return {};
  if (steps_.front().is_back && Reverse(steps_.begin())) return steps_.front().cut->place;
  Done newest = std::move(steps_.front());
  steps_.pop_front();
  if (TakeBack(newest)) return newest.parts.front().position();
  if (newest.has_pasted) steps_.clear();
  return {};
}

}  // namespace quorvex
