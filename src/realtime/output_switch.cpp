#include "realtime/output_switch.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"

namespace quorvex {
namespace {

/// No correction of live text goes further back.
constexpr int kMostTakenBack = 1000;

bool IsReached(const CDocHandle& place, const CDocHandle& at) {
  return &at.GetDocument() == &place.GetDocument() && !at.IsBefore(place);
}

}  // namespace

void OutputSwitch::Set(bool on) {
  due_.clear();
  on_from_.reset();
  on_ = on;
}

void OutputSwitch::SetFrom(const CDocHandle& at, bool on, bool waits) {
  if (waits) return due_.push_back({StayingPosition(at), on});
  due_.clear();
  ChangeAt(at, on);
}

void OutputSwitch::ChangeAt(const CDocHandle& at, bool on) {
  on_ = on;
  on ? void(on_from_.emplace(at)) : on_from_.reset();
  since_then_ = 0;
}

bool OutputSwitch::Passes(OutputEvent event, std::string_view text, const CDocHandle* position) {
  // Strokes never wait to go out, so a change holds for them at once.
  if (event == OutputEvent::kStroke) return is_on();
  if (event == OutputEvent::kDocument) Set(is_on());
  // A new line and a word say where they stand.
  const bool tells_place = event == OutputEvent::kWord || event == OutputEvent::kEndOfLine;
  if (tells_place && position) ChangeWhereDue(*position);
  NoteMissedStart(event, text, position);
  NoteMissedText(event, text, position);
  return on_ && !(on_from_ && IsAboutMissedText(event, text, position));
}

void OutputSwitch::ChangeWhereDue(const CDocHandle& position) {
  while (!due_.empty() && IsReached(due_.front().at, position)) {
    const Change change = due_.front();
    due_.pop_front();
    ChangeAt(change.at, change.on);
  }
}

void OutputSwitch::NoteMissedStart(OutputEvent event, std::string_view text,
                                   const CDocHandle* position) {
  switch (event) {
    case OutputEvent::kDocument:
    case OutputEvent::kEndOfLine:
    case OutputEvent::kTakeBackLineEnd:
      missed_start_.clear();
      break;
    case OutputEvent::kParagraph:
    case OutputEvent::kLineText:
      if (missed_start_.empty()) return;
      break;
    default:
      return;
  }
  const bool begins = event != OutputEvent::kDocument && event != OutputEvent::kTakeBackLineEnd;
  if (begins && !on_ && position) {
    missed_start_.push_back({event, std::string(text), StayingPosition(*position)});
  }
}

void OutputSwitch::NoteMissedText(OutputEvent event, std::string_view text,
                                  const CDocHandle* position) {
  if (event == OutputEvent::kDocument) missed_.clear();
  const bool begins = event == OutputEvent::kDocument || event == OutputEvent::kEndOfLine;
  if (begins && position) line_of_ = position->GetParagraphId();
  // Who lacks only the full stop still has the paragraph's words, and gets their corrections.
  const bool has_words = std::ranges::any_of(text, [](char c) { return IsWordChar(c); });
  if (event == OutputEvent::kText && has_words && !on_) missed_.insert(line_of_);
}

/// Whether an event corrects text that this output has missed: what was written while it was off
/// may be deleted or moved to another line afterwards.
bool OutputSwitch::IsAboutMissedText(OutputEvent event, std::string_view text,
                                     const CDocHandle* position) {
  switch (event) {
    case OutputEvent::kWord:
      is_missed_word_ = position && &position->GetDocument() == &on_from_->GetDocument() &&
                        position->IsBefore(*on_from_);
      return is_missed_word_;
    case OutputEvent::kText:
      if (std::exchange(is_missed_word_, false)) return true;
      since_then_ += static_cast<int>(text.size());
      if (since_then_ > kMostTakenBack) on_from_.reset();
      return false;
    case OutputEvent::kBackspace:
      return since_then_ == 0 || --since_then_ < 0;
    case OutputEvent::kTakeBack:
    case OutputEvent::kTakeBackLineEnd:
    case OutputEvent::kTakeBackParagraph:
      return since_then_ == 0;
    default:
      return false;
  }
}

}  // namespace quorvex
