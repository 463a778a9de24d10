#include "document/sharing/peer_edits.h"

#include <algorithm>
#include <tuple>
#include <utility>
#include <vector>

#include "core/time/clock.h"
#include "document/editing/recent_strokes.h"
#include "document/eng_doc.h"
#include "document/model/formats.h"
#include "document/sharing/change_taker.h"
#include "document/sharing/letters.h"
#include "document/sharing/moved_cursors.h"
#include "document/sharing/peer_text.h"

namespace quorvex {

namespace {

constexpr int kUnitBytes = sizeof(ParagraphUnit);

/// The time of a paragraph that a guest has given another one. What he has begun stands behind
/// strokes that he didn't have yet, and viewers find lines by their times. So it becomes as much
/// later here as in his copy, but not later than the next one.
ParagraphTime MoveTime(const CParagraph& paragraph, const ParagraphTime& base,
                       const ParagraphTime& theirs) {
  const ParagraphTime& own = paragraph.GetTimeStamp();
  if (own == base || own.time == StrokeTime{}) return theirs;
  if (base.time == StrokeTime{}) return own;
  const int begin = TimeBytesToMs(own.time);
  const CParagraph* const next = paragraph.Next();
  const int next_begin = next ? TimeBytesToMs(next->GetTimeStamp().time) : 0;
  const int latest = next_begin >= begin ? next_begin : kDayMs - 1;
  const int later = begin + TimeBytesToMs(theirs.time) - TimeBytesToMs(base.time);
  return {MsToTimeBytes(std::clamp(later, 0, latest)), own.elapsed};
}

std::pair<int, int> GetSpeaker(const ParagraphAttributes& attributes) {
  return {attributes.format, attributes.label};
}

/// The paragraph's attributes with what a guest has changed in them. Empty when he has given it
/// another speaker or look than the host has meanwhile.
std::optional<ParagraphAttributes> MergeAttributes(const ParagraphAttributes& base,
                                                   const ParagraphAttributes& theirs,
                                                   ParagraphAttributes own) {
  const ChangeTaker take{Precedence::kOwn};
  std::pair speaker = GetSpeaker(own);
  const bool fits = take(GetSpeaker(base), GetSpeaker(theirs), speaker) &
                    take(base.font, theirs.font, own.font) &
                    take(base.label_font, theirs.label_font, own.label_font) &
                    take(base.spacing, theirs.spacing, own.spacing) &
                    take(base.print_command, theirs.print_command, own.print_command);
  if (!fits) return {};
  std::tie(own.format, own.label) = speaker;
  ChangeTaker{Precedence::kTheirs}(base.strokes, theirs.strokes, own.strokes);
  return own;
}

/// Takes away a paragraph that a guest has begun, if a stroke has begun the same one behind it,
/// which he hasn't seen and which still awaits its first word. False if there is none.
bool GiveWayToStroke(CParagraph& begun, const PeerPlace& place, CEngDoc& document) {
  const CParagraph* const next = begun.Next();
  if (document.IsSessionGuest() || !document.TakesLiveStrokes()) return false;
  if (!next || next->Next() || document.GetParagraphById(place.next) == next) return false;
  const bool is_same = next->GetStrokes() > 0 && next->GetFormat() == begun.GetFormat() &&
                       next->GetLabel() == begun.GetLabel();
  if (!is_same || begun.GetUnitCount() > 0) return false;
  if (!begun.GetPlainText().empty() || !next->GetPlainText().empty()) return false;
  for (const int id : {begun.GetId(), place.paragraph}) document.AddIdAlias(id, next->GetId());
  // In the guests' copies it stands behind the other one, and its author may be typing there.
  const ChangeScope scope(document, ChangeOrigin::kTranslator);
  if (SessionSink* const session = document.GetSendingSession()) {
    session->SendJoin(CDocHandle(document, begun));
  }
  document.RemoveParagraph(begun);
  return true;
}

// Strokes -----------------------------------------------------------------------------------------

CParagraph* FindStrokesToChange(CEngDoc& document, const PeerPlace& place) {
  return place.hash == 0 ? &document.GetLastParagraph()
                         : document.GetParagraphById(place.paragraph);
}

/// The strokes of a running translation, without their times, which may be corrected.
std::vector<ParagraphUnit> GetLiveStrokes(const CEngDoc& document) {
  std::vector<ParagraphUnit> strokes;
  if (!document.IsRealtimeAttached()) return strokes;
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    for (ParagraphUnit unit : each->units().all()) {
      unit.time = {};
      unit.milliseconds = 0;
      strokes.push_back(unit);
    }
  }
  return strokes;
}

void SetUnitBytes(CParagraph& paragraph, std::string_view units) {
  paragraph.RemoveUnitsFrom(0);
  paragraph.AppendUnitBytes(units);
}

}  // namespace

ParagraphAttributes ReadAttributes(const CParagraph& paragraph, std::u16string_view properties) {
  constexpr int kMostStrokes = 100'000;
  constexpr std::uint16_t kWidestSpacing = 100;
  ParagraphAttributes attributes = ReadPropertyString(properties, paragraph.attributes());
  attributes.strokes = std::clamp(attributes.strokes, 0, kMostStrokes);
  attributes.spacing = std::min(attributes.spacing, kWidestSpacing);
  return attributes;
}

std::optional<CUndo> ApplyWhole(CEngDoc& document, bool moves_strokes,
                                const std::function<bool()>& apply) {
  const PeerChange change(document);
  const auto strokes = moves_strokes ? GetLiveStrokes(document) : std::vector<ParagraphUnit>();
  CUndo step{CDocHandle(document)};
  bool is_whole = false;
  {
    const auto recording = step.Record();
    is_whole = apply() && (!moves_strokes || GetLiveStrokes(document) == strokes);
  }
  if (is_whole) return step;
  step.Undo();
  return {};
}

PeerResult ApplyParagraphHeader(CEngDoc& document, const PeerPlace& place,
                                const PropertyChange& change, std::u16string_view text) {
  const std::optional<CDocHandle> at = FindPlace(document, {.paragraph = place.paragraph});
  if (!at) return {};
  CParagraph& paragraph = at->GetParagraph();
  const PeerChange peer_change(document);
  const ParagraphAttributes before = paragraph.attributes();
  ParagraphAttributes wanted = ReadAttributes(paragraph, change.now);
  std::optional<ParagraphTime> own_time;
  if (!change.before.empty() && !document.IsSessionGuest()) {
    const ParagraphAttributes base = ReadAttributes(paragraph, change.before);
    // She has begun a paragraph at the same place, for somebody else.
    const bool is_hers = GetSpeaker(before) != GetSpeaker(base);
    if (change.is_new && is_hers && GetSpeaker(before) != GetSpeaker(wanted)) return {};
    const auto merged = MergeAttributes(base, wanted, before);
    if (!merged) return {};
    const ParagraphTime theirs = std::exchange(wanted, *merged).time;
    if (theirs != base.time) {
      own_time = MoveTime(paragraph, base.time, theirs);
      wanted.time = theirs;  // until both copies have been compared
    }
  }
  // What waits was said before this became somebody's paragraph.
  const bool becomes_testimony = at->IsLastParagraph() &&
                                 !IsForTestimony(document, before.format) &&
                                 IsForTestimony(document, wanted.format);
  if (becomes_testimony) FindEndBehindWaitingWords(document);
  paragraph.SetAttributes(wanted);
  if (GiveWayToStroke(paragraph, place, document)) return {.is_done = true};
  const bool in_step = place.hash == 0 || IsInStep(at, place);
  if (in_step || HoldsLetters(paragraph, text)) {
    const ChangeScope scope(document, ChangeOrigin::kUser);  // guests and viewers get it, too
    if (own_time) paragraph.SetTimeStamp(*own_time);
    // Whoever spoke off the record stays unnamed there, as where the host pastes his label.
    const bool hides_label = change.label != 0 && !document.IsSessionGuest() &&
                             paragraph.GetPlainText().empty() &&
                             document.Get<Letters>().IsOffAir(change.label);
    if (hides_label) paragraph.SetLabelAirMark(AirMark::kOffAir);
    return {.in_step = in_step, .is_done = true};
  }
  paragraph.SetAttributes(before);
  return {.is_done = wanted == before};
}

bool ApplyAddSteno(CEngDoc& document, const PeerPlace& place, std::string_view units) {
  CParagraph* const paragraph = FindStrokesToChange(document, place);
  if (!paragraph || units.size() % kUnitBytes != 0) return false;
  if (place.hash != 0 && HashBytes(paragraph->GetUnitBytes().append(units)) != place.hash) {
    return false;
  }
  const PeerChange change(document);
  paragraph->AppendUnitBytes(units);
  if (place.hash != 0) return true;
  for (std::size_t i = 0; i < units.size(); i += kUnitBytes) document.Get<RecentStrokes>().Add();
  return true;
}

bool ApplyChangeSteno(CEngDoc& document, const PeerPlace& place, std::string_view unit) {
  CParagraph* const paragraph = FindStrokesToChange(document, place);
  if (!paragraph || unit.size() != kUnitBytes) return false;
  if (place.index < 1 || place.index > paragraph->GetUnitCount()) return false;
  std::string units = paragraph->GetUnitBytes();
  units.replace(units.size() - place.index * unit.size(), unit.size(), unit);
  if (place.hash != 0 && HashBytes(units) != place.hash) return false;
  const PeerChange change(document);
  SetUnitBytes(*paragraph, units);
  return true;
}

bool ApplyDeleteSteno(CEngDoc& document, const PeerPlace& place) {
  CParagraph* const paragraph = document.GetParagraphById(place.paragraph);
  if (!paragraph || place.index < 0 || place.index > paragraph->GetUnitCount()) return false;
  const std::string units = paragraph->GetUnitBytes(0, place.index);
  if (HashBytes(units) != place.hash) return false;
  const PeerChange change(document);
  SetUnitBytes(*paragraph, units);
  return true;
}

void ApplyAssign(CEngDoc& document, int id, std::u16string_view properties, std::string_view units,
                 std::u16string_view text) {
  CParagraph* const paragraph = document.GetParagraphById(id);
  if (!paragraph) return;
  const PeerChange change(document);
  SetUnitBytes(*paragraph, units);
  paragraph->SetAttributes(ReadAttributes(*paragraph, properties));
  document.Get<MovedCursors>().StayAtEnd([&] {
    if (paragraph->GetTextLength() == 0) {
      paragraph->SetText(text);  // positions at the start of an empty paragraph stay there
    } else {
      ReplaceText(CDocHandle(document, *paragraph), FindDifference(paragraph->GetText(), text));
    }
  });
  paragraph->SetFlags(kAllParts);
}

}  // namespace quorvex
