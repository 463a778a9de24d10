#include "document/model/paragraph.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"

namespace quorvex {

namespace {
constexpr int kNoLineChange = CParagraph::kEverything;
}

CParagraph::CParagraph(ParagraphKeeper& keeper, ParagraphContent content)
    : keeper_(keeper),
      id_(content.id),
      attributes_(content.attributes),
      air_(std::move(content.air)) {
  text_.Replace(0, 0, content.text);
  units_.Replace(0, 0, content.units.data(), static_cast<int>(content.units.size()));
}

CParagraph::~CParagraph() {
  while (places_) places_->Leave();
}

template <typename Edit>
void CParagraph::Change(ParagraphPart part, int text_from, Edit edit) {
  keeper_.BeforeChange(*this, part);
  edit();
  if (text_from != kNoLineChange) layout_.lines.ForgetFrom(text_from);
  if (keeper_.GetChangeOrigin() != ChangeOrigin::kPeer) sent_ &= ~part;
  revision_ = keeper_.AfterChange(*this, part);
}

ParagraphContent CParagraph::GetContent() const {
  return {id_, attributes_, GetText(), units_.all(), air_};
}

void CParagraph::SetContent(const ParagraphContent& content) {
  SetAttributes(content.attributes);
  SetText(content.text);
  Change(kTextPart, kNoLineChange, [&] {
    const AirMark label = air_.label();
    air_ = content.air;
    // Live readers may have got it since.
    if (content.text.empty()) air_.TakeLabel(label);
  });
  ReplaceUnits(0, GetUnitCount(), content.units.data(), static_cast<int>(content.units.size()));
}

// Attributes --------------------------------------------------------------------------------------

template <typename Value>
void CParagraph::Set(Value ParagraphAttributes::*field, Value value, int text_from) {
  if (attributes_.*field == value) return;
  Change(kAttributesPart, text_from, [&] { attributes_.*field = value; });
}

void CParagraph::SetTimeStamp(const ParagraphTime& time) {
  Set(&ParagraphAttributes::time, time, kNoLineChange);
}
void CParagraph::SetStrokes(int strokes) {
  Set(&ParagraphAttributes::strokes, strokes, kNoLineChange);
}
void CParagraph::SetFormat(int format) { Set(&ParagraphAttributes::format, format, 0); }
void CParagraph::SetLabel(int label) { Set(&ParagraphAttributes::label, label, 0); }
void CParagraph::SetSpacing(int spacing) {
  Set(&ParagraphAttributes::spacing, static_cast<std::uint16_t>(spacing), kNoLineChange);
}
void CParagraph::SetPrintCommandFlag(bool on) {
  Set(&ParagraphAttributes::print_command, static_cast<std::uint16_t>(on), 0);
}
void CParagraph::SetFont(int font) { Set(&ParagraphAttributes::font, font, kNoLineChange); }
void CParagraph::SetLabelFont(int font) {
  Set(&ParagraphAttributes::label_font, font, kNoLineChange);
}

void CParagraph::SetAttributes(const ParagraphAttributes& attributes) {
  if (attributes_ == attributes) return;
  Change(kAttributesPart, 0, [&] { attributes_ = attributes; });
}

void CParagraph::CopyAttributes(const CParagraph& other) {
  ParagraphAttributes attributes = other.attributes_;
  attributes.time = attributes_.time;
  attributes.spacing = static_cast<std::uint16_t>(other.GetSpacing());
  SetAttributes(attributes);
}

// Text --------------------------------------------------------------------------------------------

std::u16string CParagraph::GetPlainText(int from, int to) const {
  std::u16string result;
  const int end = std::min(to, GetTextLength());
  for (int i = std::max(from, 0); i < end; ++i) {
    if (IsText(GetText()[i])) result += GetText()[i];
  }
  return result;
}

/// Whether what is put between two places belongs to text off air: live readers have nothing of the
/// paragraph, or the nearest words on both sides are off air, also in other paragraphs. The end of
/// a transcript may be off air, too.
bool CParagraph::IsAmongTextOffAir(int from, int to) const {
  const bool is_at_end = !next_ && text_.SkipCodes(to) >= GetTextLength();
  const auto is_hidden = [](const CParagraph& paragraph) {
    return !paragraph.air_.IsKnown() && paragraph.air_.label() == AirMark::kOffAir;
  };
  if (is_hidden(*this) && !is_at_end) return true;
  const auto is_word = [](const CParagraph& paragraph, int index) {
    return IsLetter(paragraph.text_.At(index)) || IsDigitChar(paragraph.text_.At(index));
  };
  // Whoever spoke off the record still did when his words are gone.
  const auto is_emptied = [&](const CParagraph& paragraph) {
    return &paragraph != this && is_hidden(paragraph);
  };
  const CParagraph* before = this;
  int last = text_.PreviousText(from);
  while (before && !is_word(*before, last) && !(last == -1 && is_emptied(*before))) {
    if (last == -1) before = before->previous_;
    if (before) last = before->text_.PreviousText(last == -1 ? before->GetTextLength() : last);
  }
  const bool follows_hidden = before && (last == -1 || before->air_.At(last) == AirMark::kOffAir);
  if (!follows_hidden && !keeper_.EndsOffAir()) return false;
  const CParagraph* behind = this;
  int next = text_.SkipCodes(to);
  while (behind && !is_word(*behind, next)) {
    const bool ends = next >= behind->GetTextLength();
    if (ends && is_emptied(*behind)) return follows_hidden;
    if (ends) behind = behind->next_;
    if (behind) next = ends ? behind->text_.SkipCodes(0) : behind->text_.NextText(next);
  }
  if (!behind) return keeper_.EndsOffAir();
  return follows_hidden && behind->air_.At(next) == AirMark::kOffAir;
}

/// Sets the air marks for a change of the text. To be called before the change.
void CParagraph::MarkForAir(int index, int erased, std::u16string_view inserted) {
  const AirMark mark = keeper_.GetAirMark();
  if (keeper_.GetChangeOrigin() == ChangeOrigin::kTranslator) {
    air_.ReplaceLive(text_, index, erased, inserted, mark);
  } else {
    const bool among_hidden = mark == AirMark::kOnAir && IsAmongTextOffAir(index, index + erased);
    air_.ReplaceEdited(text_, index, erased, inserted, mark, among_hidden);
  }
}

void CParagraph::SetLabelAirMark(AirMark mark) {
  if (air_.label().IsSameAs(mark)) return;
  Change(kAttributesPart, kNoLineChange, [&] { air_.TakeLabel(mark); });
}

void CParagraph::KeepAirMarks(const std::map<int, AirMark>& marks) {
  Change(kAttributesPart, kNoLineChange, [&] { air_.Keep(marks); });
}

void CParagraph::InsertText(std::u16string_view text, int index) {
  if (text.empty()) return;
  const int at = std::clamp(index, 0, GetTextLength());
  const int length = static_cast<int>(text.size());
  Change(kTextPart, at, [&] {
    MarkForAir(at, 0, text);
    ShiftPlaces(at, 0, length);
    text_.Replace(at, 0, text);
  });
  keeper_.OnTextMoved({TextMove::kInserted, id_, at, length});
}

void CParagraph::EraseText(int index, int count) {
  const int end = std::min<std::int64_t>(std::int64_t{index} + count, GetTextLength());
  if (index < 0 || end <= index) return;
  const int length = end - index;
  Change(kTextPart, index, [&] {
    MarkForAir(index, length, {});
    ShiftPlaces(index, length, 0);
    text_.Replace(index, length, {});
  });
  keeper_.OnTextMoved({TextMove::kErased, id_, index, length});
}

void CParagraph::SetCharAt(int index, char16_t character) {
  if (index < 0 || index >= GetTextLength() || GetText()[index] == character) return;
  Change(kTextPart, index, [&] { text_.Replace(index, 1, {&character, 1}); });
}

void CParagraph::SetText(std::u16string_view text) {
  const auto same = std::mismatch(GetText().begin(), GetText().end(), text.begin(), text.end());
  if (same.first == GetText().end() && same.second == text.end()) return;
  const auto from = same.second - text.begin();
  const auto end =
      std::mismatch(GetText().rbegin(), GetText().rend() - from, text.rbegin(), text.rend() - from);
  Change(kTextPart, static_cast<int>(from), [&] {
    MarkForAir(static_cast<int>(from), static_cast<int>(GetText().rend() - from - end.first),
               {text.begin() + from, end.second.base()});
    text_.Replace(0, GetTextLength(), text);
    for (TextPlace* place = places_; place; place = place->next_) {
      place->index_ = std::min(place->index_, GetTextLength());
    }
  });
}

/// Whether a change at the index takes the place along. To be called before the change.
bool CParagraph::TakesAlong(const TextPlace& place, int index) const {
  const bool stays = place.stays_at_end_ && place.index_ == index && index == GetTextLength();
  return place.index_ >= index && !stays;
}

void CParagraph::PassOn(int old, int old_end, int by, int by_end) {
  air_.PassOn(text_, old, old_end, by, by_end, keeper_.GetAirMark());
  for (TextPlace* place = places_; place; place = place->next_) {
    const bool is_replaced = place->index_ >= old && place->index_ < old_end;
    if (place->begins_text_ && is_replaced) place->SetIndex(by);
  }
}

void CParagraph::CarryPlaces(int index, CParagraph& to, int to_index) {
  const int start = std::max(index, 0);
  for (TextPlace* place = places_; place;) {
    TextPlace* const next = place->next_;
    if (TakesAlong(*place, index)) {
      // The end of a text that has no character here is the last one above.
      const int first = place->ends_text_ ? -1 : 0;
      place->MoveTo(to, std::max(place->index_ - start, first) + to_index);
    }
    place = next;
  }
  keeper_.OnTextMoved({TextMove::kCarriedOver, id_, start, 0, to.id_, to_index});
}

void CParagraph::ShiftPlaces(int index, int erased, int inserted) {
  for (TextPlace* place = places_; place; place = place->next_) {
    const bool is_erased = place->index_ >= index && place->index_ < index + erased;
    const bool begins_anew = is_erased || (place->takes_next_ && place->index_ == index);
    if (place->begins_text_ && begins_anew) {
      place->index_ = text_.BackOverCodes(index);  // what replaces it may come with codes
      place->takes_next_ = true;
    } else if (place->ends_text_ && place->takes_next_ && place->index_ + 1 == index) {
      place->index_ += inserted;
    } else if (place->ends_text_ && is_erased) {
      place->index_ = index - 1;
      place->takes_next_ = true;
    } else if (TakesAlong(*place, index)) {
      place->index_ = std::max(place->index_ - erased, index) + inserted;
    }
  }
}

void CParagraph::SendPlaces(CParagraph& to, int to_index) {
  while (places_) places_->MoveTo(to, to_index);
}

// Strokes -----------------------------------------------------------------------------------------

void CParagraph::ReplaceUnits(int index, int count, const ParagraphUnit* units, int new_count) {
  if (count == 0 && new_count == 0) return;
  Change(kUnitsPart, kNoLineChange, [&] { units_.Replace(index, count, units, new_count); });
}

ParagraphUnit CParagraph::GetUnit(int index) const {
  return index >= 0 && index < GetUnitCount() ? units_.all()[index] : ParagraphUnit{};
}

int CParagraph::FindTimedStroke(int index) const {
  if (index == -1 || CountEntries() == 0) return -1;
  const int first = GetStrokeNumberAt(index).first;
  if (first == 0 && GetStrokes() == 0) return -1;
  return std::min(first, CountEntries() - 1);
}

void CParagraph::AppendUnit(const ParagraphUnit& unit) {
  ReplaceUnits(GetUnitCount(), 0, &unit, 1);
}

void CParagraph::SetUnit(int index, const ParagraphUnit& unit) {
  if (index < 0 || index >= GetUnitCount() || units_.all()[index] == unit) return;
  ReplaceUnits(index, 1, &unit, 1);
}

void CParagraph::RemoveUnitsFrom(int stroke) {
  const int from = stroke <= 0 ? 0 : FindEntryStart(stroke);
  ReplaceUnits(from, GetUnitCount() - from, nullptr, 0);
}

void CParagraph::AppendUnits(const std::vector<ParagraphUnit>& units) {
  ReplaceUnits(GetUnitCount(), 0, units.data(), static_cast<int>(units.size()));
}

void CParagraph::AppendUnitsFrom(const CParagraph& other, int stroke) {
  const int from = stroke <= 0 ? 0 : other.FindEntryStart(stroke);
  AppendUnits({other.units_.all().begin() + from, other.units_.all().end()});
}

}  // namespace quorvex
