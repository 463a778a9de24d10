#include "translation/session/text_on_air.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "document/model/redaction.h"
#include "document/model/stroke_identity.h"
#include "document/model/text_codes.h"
#include "document/notes/redacted_strokes.h"
#include "document/pages/pagination.h"
#include "realtime/air_lines.h"
#include "realtime/output_event.h"
#include "translation/session/live_mark.h"

namespace quorvex {
namespace {

/// What any of the strokes wrote off air stays there. All else is for whoever had its beginning.
AirMark FindMark(const CParagraph& paragraph, const StrokeRange& strokes,
                 const StrokeMarks& known) {
  AirMark least = AirMark::kOnAir;
  for (int i = strokes.first; i < strokes.end(); ++i) {
    const auto its = known.find(IdentifyStroke(paragraph.GetStrokeUnit(i)));
    if (its == known.end() || its->second < AirMark::kOnAir) return AirMark::kOffAir;
    if (i == strokes.first) least = least.After(its->second.switchings);
  }
  return least;
}

/// Marks the text as if it were written now. `last` is the mark of the last strokes before it.
void MarkParagraph(CParagraph& paragraph, const StrokeMarks& known, const StrokeMarks& labels,
                   AirMark& last) {
  const CodedText& text = paragraph.text();
  LiveText live;
  for (const TextOfStrokes& each : ReadTextOfStrokes(paragraph)) {
    const auto& [from, to, strokes, begins_paragraph] = each;
    if (strokes.count > 0) last = FindMark(paragraph, each.GetWriters(), known);
    live.Write(std::u16string_view(text.units()).substr(from, to - from), last);
    const bool is_label = begins_paragraph && (strokes.count > 0 || text.size() == 0);
    if (!is_label || text.SkipCodes(from) < to) continue;
    // Whoever was named right before a sidebar stays unnamed.
    const StrokeRange begun_by = each.GetWriters();
    const bool was_label = begun_by.count > 0 &&
                           labels.contains(IdentifyStroke(paragraph.GetStrokeUnit(begun_by.first)));
    live.marks.TakeLabel(was_label ? FindMark(paragraph, begun_by, labels) : last);
  }
  paragraph.SetAirMarks(std::move(live.marks));
}

/// Names each paragraph by the last stroke up to its beginning, and by how many have begun there.
class ParagraphNames {
 public:
  std::string Next(const CParagraph& paragraph) {
    if (paragraph.GetStrokes() > 0) SetStroke(paragraph, 0);
    std::string name = stroke_ + std::to_string(number_++);
    if (paragraph.CountEntries() > 0) SetStroke(paragraph, paragraph.CountEntries() - 1);
    return name;
  }

 private:
  void SetStroke(const CParagraph& paragraph, int stroke) {
    const std::string identity = IdentifyStroke(paragraph.GetStrokeUnit(stroke));
    if (std::exchange(stroke_, identity) != identity) number_ = 0;
  }

  std::string stroke_;
  int number_ = 0;
};

StrokeTime InFrames(StrokeTime time) {
  time.hundredths = HundredthsToFrames(time.hundredths);
  return time;
}

/// The paragraphs that viewers have, each with its time, its lines with their numbers and the time
/// of the next one.
std::vector<std::pair<const CParagraph*, std::u16string>> ReadShown(const CEngDoc& document) {
  std::vector<std::pair<const CParagraph*, std::u16string>> shown;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (!at->air().IsKnown()) continue;
    const std::u16string time = StdStringToWString(TimecodeText(InFrames(at->GetTimeStamp().time)));
    if (!shown.empty()) shown.back().second += time;
    std::u16string text = time;
    for (const AirLine& line : ReadAirLines(document, *at, AirScope::kAllOnAir)) {
      text += u'\n';
      text += static_cast<char16_t>(document.pagination().FindLine(*at, line.start));
      text += line.margin;
      for (const AirCharacter& character : line.text) text += character.character;
    }
    shown.emplace_back(at, text + u'\n');
  }
  return shown;
}

}  // namespace

TextOnAir::TextOnAir(const CEngDoc& transcript)
    : written_on_air_(transcript.GetInfoString(DocInfoKey::kWrittenOnAir)) {
  if (!WasOnAirToday(transcript)) return;
  for (const DocInfoKey key :
       {DocInfoKey::kDayOnAir, DocInfoKey::kMissedText, DocInfoKey::kLiveAirMark}) {
    info_[key] = transcript.GetInfoString(key);
  }
  changes_ = GetChangesOfAirMark(transcript);
  strokes_ =
      ReadStrokeMarks(transcript.GetFirstParagraph(), transcript.GetLastParagraph(), changes_);
  if (const auto* const told = transcript.Find<ToldPlaces>()) told_ = told->all;
  ParagraphNames names;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& stroke : at->units().all()) {
      times_.try_emplace(IdentifyStroke(stroke), stroke.time);
    }
    paragraphs_.try_emplace(names.Next(*at), at->GetId(), at->GetTimeStamp());
    const int strokes = at->GetStrokes();
    if (strokes == 0 || at->air().label() == AirMark::kUnknown) continue;
    labels_.try_emplace(IdentifyStroke(at->GetStrokeUnit(strokes - 1)), at->air().label());
  }
  const auto* const under_way = transcript.Find<CorrectionsUnderWay>();
  auto shown = ReadShown(transcript);
  // Nobody knows which of the last words had gone out when a session was interrupted.
  constexpr std::size_t kUnclear = 10;
  if (WasInterrupted(transcript)) shown.resize(shown.size() - std::min(shown.size(), kUnclear));
  for (auto& [paragraph, text] : shown) {
    const bool is_due = transcript.IsCorrected(*paragraph) ||
                        (under_way && under_way->paragraphs.contains(paragraph->GetId()));
    if (!is_due) shown_.insert(std::move(text));
  }
}

/// The marks for what strokes write in the new transcript. Words that somebody had deleted come
/// back for whoever had them.
StrokeMarks TextOnAir::FindMarks(const CEngDoc& document) const {
  StrokeMarks marks;
  AirMark written = AirMark::kOffAir;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& stroke : at->units().all()) {
      const std::string identity = IdentifyStroke(stroke);
      const auto change = changes_.find(identity);
      if (change != changes_.end()) written = change->second;
      const auto known = strokes_.find(identity);
      if (known == strokes_.end()) continue;
      marks[identity] = known->second == AirMark::kUnknown ? written : known->second;
    }
  }
  return marks;
}

void TextOnAir::PassOnDay(CEngDoc& document) const {
  document.SetInfoString(DocInfoKey::kWrittenOnAir, written_on_air_);
  for (const auto& [key, text] : info_) document.SetInfoString(key, text);
}

void TextOnAir::PassOnText(CEngDoc& document) const {
  PassOnDay(document);  // the notes were translated off air
  if (info_.empty()) return;
  FindParagraphsAgain(document);
  const StrokeMarks marks = FindMarks(document);
  AirMark last = AirMark::kOffAir;
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    TakeTimes(*at);
    MarkParagraph(*at, marks, labels_, last);
    document.MarkParagraphChanged(at->GetId());
  }
  document.Get<ToldPlaces>().all = told_;
  CorrectDifferences(document);
}

void TextOnAir::CorrectDifferences(CEngDoc& document) const {
  for (const auto& [paragraph, text] : ReadShown(document)) {
    if (!shown_.contains(text)) document.AddCorrection(*paragraph);
  }
}

/// Notes only know the frame in which a stroke was written.
void TextOnAir::TakeTimes(CParagraph& paragraph) const {
  for (int i = 0; i < paragraph.CountEntries(); ++i) {
    ParagraphUnit stroke = paragraph.GetStrokeUnit(i);
    const auto known = times_.find(IdentifyStroke(stroke));
    if (known == times_.end()) continue;
    stroke.time = known->second;
    paragraph.SetStrokeUnit(i, stroke);
  }
}

/// Gives paragraphs their old numbers, by which outputs know them, and their old times, by which
/// viewers do. One that somebody had moved is back in its place.
void TextOnAir::FindParagraphsAgain(CEngDoc& document) const {
  ParagraphNames names;
  std::vector<std::pair<CParagraph*, Paragraph>> known;
  int free = document.TakeParagraphId();
  for (const auto& [name, paragraph] : paragraphs_) free = std::max(free, paragraph.id);
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    const auto found = paragraphs_.find(names.Next(*at));
    if (found != paragraphs_.end()) known.emplace_back(at, found->second);
  }
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    document.RenumberParagraph(at->GetId(), ++free);
  }
  for (const auto& [paragraph, before] : known) {
    document.RenumberParagraph(paragraph->GetId(), before.id);
    const bool was_moved = paragraph->Previous() && paragraph->GetStrokes() > 0 &&
                           InFrames(paragraph->GetTimeStamp().time) != InFrames(before.time.time);
    if (!was_moved) paragraph->SetTimeStamp(before.time);
  }
}

void LeaveTextOnAir(const CEngDoc& present, CEngDoc& earlier) {
  RedactedStrokes redacted(present);
  redacted.Follow(present);
  redacted.KeepIn(earlier);
  earlier.SetInfoString(DocInfoKey::kLiveState, {});
  earlier.SetInfoString(DocInfoKey::kWrittenOnAir,
                        present.GetInfoString(DocInfoKey::kWrittenOnAir));
  const bool is_known = GoBackOnAir(present, earlier);
  earlier.SetInfoString(DocInfoKey::kMissedText,
                        is_known ? present.GetInfoString(DocInfoKey::kMissedText) : u"");
  if (is_known) {
    const auto* const told = present.Find<ToldPlaces>();
    earlier.Get<ToldPlaces>().all = told ? told->all : decltype(told->all)();
  }
  const auto may_be_open = [&](const CParagraph& paragraph) {
    const CParagraph* const now = present.GetParagraphById(paragraph.GetId());
    const auto is_redacted = [&](const ParagraphUnit& unit) { return redacted.Hold(unit); };
    return std::ranges::any_of(paragraph.units().all(), is_redacted) ||
           (now && !HiddenText(*now, 0, now->GetTextLength()).IsEmpty());
  };
  for (CParagraph* at = &earlier.GetFirstParagraph(); at; at = at->Next()) {
    // The notes may go on with the last one.
    if (!at->Next() || may_be_open(*at)) at->SetAirMarks(AirMarks({}, at->GetText()));
  }
  earlier.ForgetCorrections();
  if (is_known) TextOnAir(present).CorrectDifferences(earlier);
  const AirMark last = GetLastAirMark(present);
  if (!WasInterrupted(earlier)) return KeepLastAirMark(earlier, last);
  KeepLastAirMark(earlier, AirMark::kOffAir.After(last.switchings));
  earlier.SetInfoString(DocInfoKey::kLiveOutputIsOff,
                        present.GetInfoString(DocInfoKey::kLiveOutputIsOff));
}

}  // namespace quorvex
