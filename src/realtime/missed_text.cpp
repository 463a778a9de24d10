#include "realtime/missed_text.h"

#include <algorithm>
#include <limits>

#include "core/text/chars.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/job/marks_of_strokes.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

bool IsTyped(const CParagraph& paragraph, int index) {
  return IsTypedText(paragraph.GetRunAttributesAt(index).type);
}

}  // namespace

void MissedText::Begin(CEngDoc& document) {
  switchings_.push_back({document.CountSwitching(), std::numeric_limits<int>::max()});
}

void MissedText::End(CEngDoc& document) {
  if (!switchings_.empty()) switchings_.back().on = document.CountSwitching();
}

bool MissedText::HoldsMark(const CParagraph& paragraph, int index) const {
  return HoldsMark(paragraph, paragraph.air().At(index));
}

bool MissedText::HoldsMark(const CParagraph& paragraph, AirMark mark) const {
  const int number = mark.switchings;
  const auto known = known_since_.find(paragraph.GetId());
  if (known != known_since_.end() && number <= known->second) return false;
  return Holds(number);
}

bool MissedText::Holds(int switchings) const {
  return std::ranges::any_of(switchings_, [switchings](const Switchings& missed) {
    return switchings >= missed.off && switchings < missed.on;
  });
}

MissedText MissedText::WhileSwitchedOff() const {
  MissedText missed(*this);
  std::erase_if(missed.switchings_, [](const Switchings& each) { return each.off == 0; });
  return missed;
}

bool MissedText::Holds(const CDocHandle& at) const {
  if (switchings_.empty()) return false;
  const CParagraph& paragraph = at.GetParagraph();
  const CodedText& text = paragraph.text();
  int index = std::max(at.index(), 0);
  while (IsClosingPunctuation(text.At(index)) && text.PreviousText(index) != -1) {
    index = text.PreviousText(index);
  }
  // A blank goes out with the word behind it, whatever was said off the record in between.
  const bool is_blank = IsSpaceOrLockspace(text.At(index));
  const auto is_passed = [&] {
    return IsSpaceOrLockspace(text.At(index)) ||
           (is_blank && paragraph.air().At(index) == AirMark::kOffAir);
  };
  while (is_passed() && text.NextText(index) < text.size()) index = text.NextText(index);
  if (HoldsMark(paragraph, index)) return true;
  if (!IsTyped(paragraph, index)) return false;
  // What is typed among missed words belongs to them, and so does what is added to a paragraph of
  // which the receiver has nothing.
  const auto find_beside = [&](auto next) {
    int beside = next(index);
    while (beside >= 0 && beside < text.size() &&
           (IsSpaceOrLockspace(text.At(beside)) || IsTyped(paragraph, beside))) {
      beside = next(beside);
    }
    return beside;
  };
  const int before = find_beside([&](int i) { return text.PreviousText(i); });
  const int behind = find_beside([&](int i) { return text.NextText(i); });
  const bool is_at_edge = before == -1 || behind >= text.size();
  // A correction has the number of an earlier word, which the receiver had.
  const int beside = behind < text.size() ? behind : before;
  const bool is_new = paragraph.air().At(index).switchings >= paragraph.air().At(beside).switchings;
  if (is_at_edge) return is_new && HoldsAllStrokesOf(at.GetDocument(), paragraph);
  return is_new && HoldsMark(paragraph, before) && HoldsMark(paragraph, behind);
}

/// Whether the receiver has nothing of what strokes have written there, and never had: what
/// somebody types may correct words that are gone.
bool MissedText::HoldsAllStrokesOf(const CEngDoc& document, const CParagraph& paragraph) const {
  bool has_words = false;
  std::vector<int> strokes_without_words;
  for (const TextOfStrokes& each : ReadTextOfStrokes(paragraph)) {
    bool is_written = false;
    for (int i = paragraph.text().SkipCodes(each.from); i < each.to;
         i = paragraph.text().NextText(i)) {
      if (IsTyped(paragraph, i) || !IsWordChar(paragraph.GetCharAt(i))) continue;
      if (!HoldsMark(paragraph, i)) return false;
      is_written = true;
    }
    const StrokeRange writers = each.GetWriters();
    if (!is_written && writers.count > 0) strokes_without_words.push_back(writers.first);
    has_words |= is_written;
  }
  if (!has_words || strokes_without_words.empty()) return has_words;
  const StrokeMarks changes = GetChangesOfAirMark(document);
  return std::ranges::none_of(strokes_without_words, [&](int stroke) {
    const AirMark mark = FindWrittenMark(paragraph, stroke, changes);
    return mark >= AirMark::kOnAir && !HoldsMark(paragraph, mark);
  });
}

MissedText::Kept MissedText::GetKept() const {
  return {
      switchings_, {known_since_.begin(), known_since_.end()}, {unclear_.begin(), unclear_.end()}};
}

void MissedText::NoteUnclear(int paragraph) {
  NoteWordsOf(paragraph);
  unclear_.insert(paragraph);
}

void MissedText::Forget(const CEngDoc& document, const CParagraph& paragraph) {
  paragraphs_.erase(paragraph.GetId());
  unclear_.erase(paragraph.GetId());
  starts_.erase(paragraph.GetId());
  known_since_[paragraph.GetId()] = document.GetAirMark().switchings;
}

void MissedText::Recall(const CEngDoc& document, const Kept& kept) {
  std::vector<Switchings> switchings = kept.switchings;
  for (Switchings& missed : switchings) {
    missed.on = std::min<int>(missed.on, document.GetAirMark().switchings);
  }
  switchings_.insert(switchings_.begin(), switchings.begin(), switchings.end());
  known_since_.insert(kept.known_since.begin(), kept.known_since.end());
  for (const int paragraph : kept.unclear) NoteUnclear(paragraph);
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    const CodedText& text = at->text();
    const int first = text.SkipCodes(0);
    for (int i = first; i < text.size(); i = text.NextText(i)) {
      if (!at->air().IsKnownAt(i) || !HoldsMark(*at, i)) continue;
      NoteWordsOf(at->GetId());
      if (i == first) NoteStart(at->GetId(), true);
      break;
    }
  }
}

}  // namespace quorvex
