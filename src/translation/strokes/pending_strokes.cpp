#include "translation/strokes/pending_strokes.h"

#include <algorithm>

#include "document/eng_doc.h"
#include "translation/strokes/spoken_word.h"

namespace quorvex {

bool ContinuesWord(const TimedStroke& stroke) {
  return stroke.stroke.layout == kTextLayout && (stroke.stroke.keys.bytes.back() & kWordGoesOn);
}

CParagraph& PendingStrokes::paragraph() const { return document_.GetLastParagraph(); }

int PendingStrokes::FirstNumber() const { return paragraph().CountEntries() - size(); }

std::string PendingStrokes::BuildStrokeKey(int first, int count) const {
  std::string keys;
  if (first < 0 || count <= 0 || first + count > size()) return keys;
  keys.reserve(count * kKeyBytes);
  for (int i = first; i < first + count; ++i) AppendKeys(keys, strokes_[i].stroke.stroke.keys);
  return keys;
}

int PendingStrokes::GetWordLength(int index) const {
  int end = index;
  while (end + 1 < size() && ContinuesWord(strokes_[end].stroke)) ++end;
  return end + 1 - index;
}

void PendingStrokes::RecordPendingStroke(TimedStroke stroke, int note) {
  stroke.stroke.flags = 0;
  Record(stroke, 0);
  strokes_.push_back({stroke, repeats_, note});
}

void PendingStrokes::RecordCommand(TimedStroke stroke) { Record(stroke, kCommand); }

void PendingStrokes::Record(TimedStroke stroke, std::uint8_t mark) {
  ++recorded_;
  stroke.stroke.flags = mark;
  repeats_ = stroke.stroke.keys == last_recorded_ ? repeats_ + 1 : 0;
  last_recorded_ = stroke.stroke.keys;
  paragraph().AppendUnit(ParagraphUnit(stroke));
  if (SessionSink* const session = document_.GetSendingSession()) {
    session->SendAddSteno(CDocHandle(document_, paragraph()));
  }
  if (stroke.stroke.layout == kTextLayout && document_.GetInfoInt(DocInfoKey::kVoice) == 0) {
    document_.SetInfoInt(DocInfoKey::kVoice, 1);
  }
}

void PendingStrokes::EndWord() {
  if (empty() || !ContinuesWord(strokes_.back().stroke)) return;
  strokes_.back().stroke.stroke.keys.bytes.back() &= ~kWordGoesOn;
  paragraph().SetUnitFromEnd(1, ParagraphUnit(strokes_.back().stroke));
}

std::vector<TimedStroke> PendingStrokes::Take(int count) {
  std::vector<TimedStroke> taken;
  notes_of_taken_.clear();
  for (count = std::min(count, size()); count > 0; --count) {
    taken.push_back(strokes_.front().stroke);
    notes_of_taken_.push_back(strokes_.front().note);
    strokes_.pop_front();
  }
  return taken;
}

void PendingStrokes::MoveTo(CParagraph& earlier, int count) {
  // Deleted strokes and commands that came in between go along.
  for (CParagraph* each = earlier.Next(); each; each = each->Next()) {
    const std::vector<ParagraphUnit> units = each->units().all();
    const int end = each->Next() ? each->GetUnitCount() : each->FindEntryStart(count);
    each->RemoveUnitsFrom(0);
    for (int i = 0; i < std::ssize(units); ++i) (i < end ? earlier : *each).AppendUnit(units[i]);
  }
  Take(count);
}

void PendingStrokes::BringHeld(int count) {
  CParagraph& last = paragraph();
  const int missing = count - FirstNumber() + last.GetStrokeNumberAt(last.GetTextLength()).end();
  CParagraph* earlier = last.Previous();
  while (earlier && earlier->CountEntries() == 0) earlier = earlier->Previous();
  if (missing <= 0 || !earlier) return;
  const std::vector<ParagraphUnit> own = last.units().all();
  const int first = std::max(earlier->CountEntries() - missing, 0);
  last.RemoveUnitsFrom(0);
  last.AppendUnitsFrom(*earlier, first);
  earlier->RemoveUnitsFrom(first);
  for (const ParagraphUnit& unit : own) last.AppendUnit(unit);
}

void PendingStrokes::SetMark(int stroke, int count, Mark mark) {
  // A marked unit isn't counted any more, so the last one comes first.
  for (int number = stroke + count - 1; number >= std::max(stroke, 0); --number) {
    ParagraphUnit unit = paragraph().GetStrokeUnit(number);
    unit.mark = mark;
    paragraph().SetStrokeUnit(number, unit);
  }
}

void PendingStrokes::MarkPendingUnits(int count, Mark mark) {
  SetMark(FirstNumber() - count, count, mark);
}

void PendingStrokes::Discard(int first, int count, Mark mark) {
  SetMark(FirstNumber() + first, count, mark);
  strokes_.erase(strokes_.begin() + first, strokes_.begin() + first + count);
}

void PendingStrokes::TakeBackCommand(int strokes) {
  int found = 0;
  const int end = paragraph().FindEntryStart(FirstNumber());
  for (int i = end - 1; i >= 0 && found < strokes; --i) {
    ParagraphUnit unit = paragraph().GetUnit(i);
    if (unit.mark != kCommand) continue;
    unit.mark = found++ == 0 ? kCancelled : 0;
    paragraph().SetUnit(i, unit);
  }
  PutBack(std::max(found - 1, 0));
}

std::vector<int> PendingStrokes::FindPlaces(int first, int count) const {
  const int before = recorded_ - paragraph().GetUnitCount();
  std::vector<int> places;
  for (int i = first; i < first + count; ++i) {
    places.push_back(before + paragraph().FindEntryStart(FirstNumber() + i));
  }
  return places;
}

bool PendingStrokes::BringBack(const std::vector<int>& places) {
  const int before = recorded_ - paragraph().GetUnitCount();
  if (places.front() < before) return false;
  for (int i = places.front() - before; i < paragraph().GetUnitCount(); ++i) {
    if (paragraph().GetUnit(i).IsCounted()) return false;
  }
  for (const int place : places) {
    ParagraphUnit unit = paragraph().GetUnit(place - before);
    unit.mark = 0;
    paragraph().SetUnit(place - before, unit);
    strokes_.push_back({.stroke = unit.ToStroke()});
  }
  return true;
}

int PendingStrokes::PutBack(int count) {
  count = std::clamp(count, 0, std::max(FirstNumber(), 0));
  const int first = FirstNumber() - count;
  for (int number = FirstNumber() - 1; number >= first; --number) {
    strokes_.push_front({.stroke = paragraph().GetStrokeUnit(number).ToStroke()});
  }
  return count;
}

PendingStrokes::Range PendingStrokes::FindCancelled(const std::string& delete_stroke,
                                                    DoubleDelete twice) const {
  if (delete_stroke.size() != kKeyBytes) return {};
  const StenoKeys deletes = KeysAt(delete_stroke, 0);
  const auto is_delete = [&](const Stroke& stroke) { return stroke.stroke.stroke.keys == deletes; };
  const auto found = std::find_if(strokes_.begin(), strokes_.end(), is_delete);
  if (found == strokes_.end()) return {};
  const int at = static_cast<int>(found - strokes_.begin());

  // Who writes the stroke twice to delete means one deletion: the second one only removes itself.
  if (twice == DoubleDelete::kIsDelete && found->repeats % 2 == 1) return {at, 1};
  if (twice == DoubleDelete::kOtherEntry) {
    const bool is_last = at + 1 == size();
    if (is_last || is_delete(strokes_[at + 1])) return {};
  }
  if (at == 0) return {};
  int first = at - 1;
  while (first > 0 && ContinuesWord(strokes_[first - 1].stroke)) --first;
  return {first, at + 1 - first};
}

}  // namespace quorvex
