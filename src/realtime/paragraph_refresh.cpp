#include "realtime/paragraph_refresh.h"

#include <algorithm>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/pending_changes.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/model/paragraph_label.h"
#include "document/model/redaction.h"
#include "document/pages/pagination.h"
#include "realtime/air_lines.h"
#include "realtime/outputs.h"
#include "realtime/viewer_times.h"

namespace quorvex {

namespace {

bool IsGoingOut(const CDocHandle& at, const CDocHandle* sent_to) {
  return sent_to && sent_to->paragraph() == at.paragraph();
}

/// Whether all that viewers are to have of a paragraph still waits to go out as live text. Lines of
/// an earlier session they have, wherever the live text has got to.
bool IsHeldBack(const CDocHandle& start, const CDocHandle* sent_to) {
  const CParagraph& paragraph = start.GetParagraph();
  return sent_to && sent_to->IsBefore(start) &&
         (paragraph.air().has_begun() || !paragraph.air().IsKnown()) && !HasEarlierText(paragraph);
}

/// The first paragraph of which viewers have nothing yet, if live text waits.
const CParagraph* FindUnsent(const CDocHandle* sent_to) {
  const CParagraph* const next = sent_to ? sent_to->GetParagraph().Next() : nullptr;
  return next && !HasEarlierText(*next) ? next : nullptr;
}

/// The index of the last character of a paragraph that has gone out; -1 if none has.
int FindLastSent(const CDocHandle& paragraph, const CDocHandle* sent_to) {
  if (IsGoingOut(paragraph, sent_to)) return sent_to->GetCharIndex();
  return sent_to && sent_to->IsBefore(paragraph) ? -1 : paragraph.GetParagraphLength();
}

/// The receiver has no line of the paragraph any more. Whoever goes on in the next one was named
/// there.
void TakeStart(MissedText& missed, const CDocHandle& paragraph) {
  const CParagraph* const next = paragraph.GetParagraph().Next();
  const int id = paragraph.GetParagraphId();
  if (!missed.HoldsStart(id) && next) paragraph.GetDocument().AddCorrection(*next);
  missed.NoteStart(id, true);
}

void SendLines(COutReal& output, const CDocHandle& paragraph, int last) {
  CDocHandle at(paragraph);
  const AirMarks& air = at.GetParagraph().air();
  MissedText& missed = output.live_switch().missed();
  const auto is_missed = [&](const CParagraph& of, int index) {
    if (index == -1) return missed.HoldsStart(of.GetId());
    const bool is_held = missed.Holds({at.GetDocument(), at.GetParagraph(), index});
    // The paragraph may have been split off since.
    if (is_held && IsWordChar(at.GetCharAt(index))) missed.NoteWordsOf(at.GetParagraphId());
    return is_held;
  };
  std::vector<AirLine> lines =
      ReadAirLines(at.GetDocument(), at.GetParagraph(), AirScope::kAllOnAir, 0, is_missed);
  // A global may have put a label in the place of a word.
  const auto has_text = [](const AirLine& line) { return !line.text.empty(); };
  if (std::ranges::none_of(lines, has_text) && missed.Holds(air.label().switchings)) {
    TakeStart(missed, at);
  }
  // Live text brings a blank together with the word behind it.
  int last_letter = -1;
  for (const AirLine& line : lines) {
    for (const AirCharacter& shown : line.text) {
      if (shown.character != u' ' && shown.index <= last) last_letter = shown.index;
    }
  }
  const auto waits = [&](const AirCharacter& shown) {
    return shown.index > last_letter &&
           !HasEarlierText(at.GetParagraph(), shown.index, shown.index + 1);
  };
  for (AirLine& line : lines) {
    const bool is_label = line.text.empty() && !air.has_begun();
    std::erase_if(line.text, waits);
    // Live text may still go on behind a label whose words were all missed.
    const bool lacks_words = at.GetParagraph().Next() && missed.HoldsWordsOf(at.GetParagraphId());
    if (line.text.empty() && (lacks_words || missed.HoldsStart(at.GetParagraphId()))) {
      return TakeStart(missed, at);
    }
    if (line.start > last && line.text.empty() && !is_label) break;
    at.SetCharIndex(line.start);
    at.SkipToTextChar();
    output.Output(OutputEvent::kEndOfLine, {}, &at);
    output.SendLetters(output.FindLetters(line.margin));
    std::u16string word;
    std::optional<CDocHandle> place;
    const auto send_word = [&] {
      output.SendWord(output.FindLetters(std::exchange(word, {})), place);
    };
    for (const AirCharacter& shown : line.text) {
      const char16_t character = shown.character == kLockSpace ? u' ' : shown.character;
      if (character == u' ') send_word();
      if (word.empty()) place.emplace(at.GetDocument(), at.GetParagraph(), shown.index);
      word += character;
    }
    send_word();
  }
}

/// Whether something that was sent hasn't left yet, also because a viewer can't be reached.
bool IsViewerWaiting(const RealtimeOutputs& outputs) {
  const auto now = Clock::Get().Steady();
  for (int i = 0; i < outputs.size(); ++i) {
    if (outputs[i].TakesRefreshes() && outputs[i].GetStatus(now).waiting > 0) return true;
  }
  return false;
}

/// A viewer that is switched off gets corrections of what it has, too, but nothing that is sent by
/// hand.
bool GetsRefreshes(const COutReal& output, bool is_by_hand) {
  return output.TakesRefreshes() && output.IsOpen() && (output.enabled() || !is_by_hand);
}

/// From now on those viewers that get it have all of the paragraph, and others may lack it.
void PutOnAir(RealtimeOutputs& outputs, CEngDoc& document, CParagraph& paragraph) {
  const bool is_new = paragraph.PutOnAir([](int) { return true; });
  ++document.Get<SentByHand>().times;
  for (int i = 0; i < outputs.size(); ++i) {
    MissedText& missed = outputs[i].live_switch().missed();
    if (GetsRefreshes(outputs[i], true)) {
      missed.Forget(document, paragraph);
    } else if (is_new) {
      missed.NoteUnclear(paragraph.GetId());
    }
  }
}

/// `is_by_hand`: the reporter wants viewers to have all of the paragraph.
ResentParagraphs SendRefresh(RealtimeOutputs& outputs, const CDocHandle& at,
                             const CDocHandle* sent_to, bool is_by_hand = false) {
  CEngDoc& document = at.GetDocument();
  CParagraph& paragraph = at.GetParagraph();
  if (!IsGoingOut(at, sent_to)) document.ForgetCorrection(paragraph);
  // A paragraph that is still held back needs no refresh: it goes out as it is by then. What
  // viewers keep of others that are gone doesn't leave with it.
  if (IsHeldBack(at, sent_to) && (is_by_hand || !IsAllGone(document))) return {};
  if (!CountsOnPage(document, paragraph)) return {};
  if (is_by_hand && HasTimeForViewers(paragraph)) PutOnAir(outputs, document, paragraph);
  const bool is_secret =
      HidesRedacted(document) && !HiddenText(paragraph, 0, paragraph.GetTextLength()).IsEmpty();
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  const bool is_earlier = earlier_days && !earlier_days->IsBefore(paragraph);
  // Nobody knows what viewers still have of another day. What is redacted there takes the paragraph
  // along, of which the reporter can send them the rest.
  std::set<int>& urgent = document.Get<UrgentCorrections>().paragraphs;
  const bool has_to_leave = is_earlier && is_secret && urgent.contains(paragraph.GetId());
  const bool is_kept = has_to_leave || (is_earlier && HasGoneBackOnAir(document));
  const bool is_all_gone = !is_kept && IsAllGone(document);
  if (!paragraph.air().IsKnown() && !has_to_leave && !is_all_gone) return {};
  if (!is_by_hand) CorrectBeginningOfDay(document, paragraph);
  const auto [paragraphs, ranges, takes_others_along] =
      is_all_gone ? FindAllLines(document, paragraph, outputs.host().lines_on_air)
                  : FindLinesOfViewers(document, paragraph, FindUnsent(sent_to),
                                       is_by_hand || is_secret, outputs.host().lines_on_air);
  if (ranges.empty()) return {};
  // What is redacted has to go, even if a viewer can't get the rest again. Live text goes on in the
  // last line, which stays.
  const CParagraph& last = sent_to ? sent_to->GetParagraph() : document.GetLastParagraph();
  const bool has_to_go = is_secret && paragraphs.back()->IsBefore(last);

  for (int i = 0; i < outputs.size(); ++i) {
    COutReal& output = outputs[i];
    if (!GetsRefreshes(output, is_by_hand)) continue;
    const auto is_unclear = [&](const CParagraph* each) {
      return output.live_switch().missed().IsUnclear(each->GetId());
    };
    const bool cant_be_sent = is_by_hand || takes_others_along
                                  ? is_unclear(&paragraph)
                                  : std::ranges::any_of(paragraphs, is_unclear);
    if (cant_be_sent && !has_to_go) continue;
    for (const auto& [times, standing_there] : ranges) {
      output.Output(OutputEvent::kBeginRefresh, times, &at);
      for (CParagraph* const each : standing_there) {
        const CDocHandle start(document, *each);
        if (!CountsOnPage(document, *each) || IsHeldBack(start, sent_to)) continue;
        if (is_unclear(each)) continue;
        const int last = FindLastSent(start, sent_to);
        SendLines(output, start, last);
        output.live_switch().OnResent(start, last);
      }
      output.Output(OutputEvent::kEndRefresh, {}, &at);
    }
  }
  if (IsViewerWaiting(outputs)) {
    std::set<int>& under_way = document.Get<CorrectionsUnderWay>().paragraphs;
    for (const CParagraph* const each : paragraphs) under_way.insert(each->GetId());
  }
  urgent.erase(paragraph.GetId());
  return paragraphs;
}

}  // namespace

bool IsAllGone(CEngDoc& document) {
  const CParagraph* at = &document.GetFirstParagraph();
  while (at && !at->air().IsKnown()) at = at->Next();
  if (at) return false;
  // Where the lines of deleted paragraphs stood is forgotten with a crash.
  return !document.Get<ToldPlaces>().all.empty() ||
         std::ranges::any_of(GetChangesOfAirMark(document),
                             [](const auto& change) { return change.second >= AirMark::kOnAir; });
}

ResentParagraphs ResendParagraph(RealtimeOutputs& outputs, const CDocHandle& at,
                                 const CDocHandle* sent_to) {
  const bool is_due = at.GetDocument().IsCorrected(at.GetParagraph()) && !IsGoingOut(at, sent_to);
  return is_due ? SendRefresh(outputs, at, sent_to) : ResentParagraphs();
}

ResentParagraphs ResendLine(RealtimeOutputs& outputs, const CDocHandle& at,
                            const CDocHandle* sent_to) {
  const bool has_begun = !IsGoingOut(at, sent_to) || sent_to->GetCharIndex() >= 0;
  const bool is_due = has_begun || IsAllGone(at.GetDocument());
  return is_due ? SendRefresh(outputs, at, sent_to) : ResentParagraphs();
}

ResentParagraphs RetransmitParagraph(RealtimeOutputs& outputs, const CDocHandle& at,
                                     const CDocHandle* sent_to) {
  bool has_viewer = false;
  for (int i = 0; i < outputs.size(); ++i) has_viewer |= GetsRefreshes(outputs[i], true);
  return has_viewer ? SendRefresh(outputs, at, sent_to, true) : ResentParagraphs();
}

void MarkLastParagraphsDue(const CDocHandle& at, int characters) {
  CEngDoc& document = at.GetDocument();
  // What comes next would join a line that the viewer may not have at all.
  document.Get<UrgentCorrections>().paragraphs.insert(at.GetParagraphId());
  for (const CParagraph* each = at.paragraph(); each && characters > 0; each = each->Previous()) {
    if (each->air().IsKnown()) document.AddCorrection(*each);
    characters -= each->GetTextLength();
  }
}

void ForgetDeliveredCorrections(const RealtimeOutputs& outputs, CEngDoc& document) {
  std::set<int>& under_way = document.Get<CorrectionsUnderWay>().paragraphs;
  if (under_way.empty() || IsViewerWaiting(outputs)) return;
  for (const int id : std::exchange(under_way, {})) {
    if (document.GetParagraphById(id)) document.MarkParagraphChanged(id);
  }
}

bool IsViewerBusy(const RealtimeOutputs& outputs) {
  const auto now = Clock::Get().Steady();
  for (int i = 0; i < outputs.size(); ++i) {
    if (!outputs[i].TakesRefreshes()) continue;
    const OutputStatus status = outputs[i].GetStatus(now);
    const bool is_well = status.state == OutputStatus::State::kConnected && status.trouble.empty();
    if (is_well && status.waiting > 0) return true;
  }
  return false;
}

}  // namespace quorvex
