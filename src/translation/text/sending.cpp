// What the output stage writes goes to the realtime outputs.

#include <chrono>
#include <optional>
#include <utility>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/edit_places.h"
#include "document/editing/pending_changes.h"
#include "document/editing/unfinished_text.h"
#include "document/model/paragraph_label.h"
#include "document/model/word_moves.h"
#include "document/sharing/switched_output.h"
#include "realtime/air_lines.h"
#include "realtime/held_words.h"
#include "realtime/jobs_on_air.h"
#include "realtime/unsent_text.h"
#include "settings/user_set.h"
#include "translation/tran_info_parts.h"

namespace quorvex {

namespace {

/// How long a paragraph must be before an output's request to release all of it counts.
constexpr std::size_t kWorthReleasing = 10;

/// Moves back over the words that are held back. Nobody gets half of "$5.50": a crash might cut it
/// there for good.
void MoveBackOverHeldWords(CDocHandle& at, int words) {
  for (int i = 0; i < words; ++i) MoveWord(at, false);
  while (words > 0 && !at.IsAtParagraphTextStart() && !IsSpaceOrLockspace(at.GetPreviousChar())) {
    at.MoveChars(-1);
  }
}

/// Moves back before the first word that somebody is mending among those that are due. Receivers
/// that keep what they get would have it behind the others.
void StopBeforeMending(CDocHandle& limit, const CDocHandle& sent) {
  for (const UnfinishedText::Text& text : limit.GetDocument().Get<UnfinishedText>().texts) {
    const bool is_due = sent.IsBefore(text.first) && text.first.IsBefore(limit);
    if (is_due && text.mends_word && text.IsInWork()) limit = text.first;
  }
}

/// Whether somebody is changing what was said, and may have deleted a word to type another one.
bool IsBeingCorrected(CEngDoc& document) {
  const EditPlaces& places = document.Get<EditPlaces>();
  for (const CParagraph* at = &document.GetLastParagraph(); at; at = at->Previous()) {
    if (places.IsInWork(*at, -1, CParagraph::kEverything)) return true;
  }
  return false;
}

/// Whether the last caption before a break has to be shown now. If somebody still corrects it when
/// a colleague may have the screen, it comes once output is on again.
bool TakeDue(std::optional<std::chrono::steady_clock::time_point>& latest, CEngDoc& document) {
  if (!latest) return false;
  const bool is_late = Clock::Get().Steady() >= *latest;
  const bool is_due = !is_late && !IsBeingCorrected(document);
  if (is_late || is_due) latest.reset();
  return is_due;
}

/// To be called when an output goes off. Captions are for the moment, and a colleague may write on
/// the same screen next, so what is held back to be corrected goes out now. Where no output shows
/// any it waits: whoever is late for a sidebar takes its first words back before they are read.
void ReleaseBeforeOff(OutputLines& lines, const COutReal& output, CEngDoc& document) {
  if (output.CatchesUp()) return;
  if (lines.IsHoldingBack()) lines.ReleaseAll();
  // What a crash has held back only comes with her next words.
  const bool awaits_words = document.Get<SwitchedOutput>().taken_over_until.has_value();
  awaits_words ? lines.SendOpenWords() : lines.SendTyped(false);
}

/// Gives an output the marked text between two places as live text. `has_head`: what stands in
/// front of the first paragraph has gone out.
void GiveTextBack(COutReal& output, const CDocHandle& writing, const CDocHandle& before,
                  const CDocHandle& limit, bool has_head) {
  MissedText& missed = output.live_switch().missed();
  const CParagraph& first = before.GetParagraph();
  // Where only the present counts nobody reads any more who was speaking.
  bool lacks_name = !output.CatchesUp() && !before.IsBeforeParagraphStart();
  OutputLines lines(writing, [&](OutputEvent event, const EventText& text, const CDocHandle* at,
                                 Receivers receivers) {
    const bool is_for_corrected = receivers == Receivers::kCorrected;
    if (receivers != Receivers::kAll && output.TakesRefreshes() != is_for_corrected) return;
    const bool is_head = event == OutputEvent::kParagraph;
    if (!is_head || !std::exchange(has_head, false)) output.Output(event, text, at);
    // Whoever goes on there may have begun while it was off alone.
    if (event != OutputEvent::kEndOfLine) return;
    if (!std::exchange(lacks_name, false) && !missed.HoldsStart(first.GetId())) return;
    missed.NoteStart(first.GetId(), false);
    const CEngDoc& document = writing.GetDocument();
    const CParagraph* const speech = FindSpeech(document, first);
    if (speech) output.Output(OutputEvent::kParagraph, MakeHead(document, *speech), at);
  });
  output.TakeUpText([&] {
    lines.GoOnBehind(before);
    lines.Start();
    lines.Release(limit);
    return lines.sent()->GetParagraphId();
  });
}

}  // namespace

void CTranInfo::BeginBehindBreak() { parts_->writer.SetFollowsBreak(true); }

void CTranInfo::SetSendingOutput(bool on) {
  // Some outputs already show the first words of an incomplete caption, so those that show only
  // whole ones get it now.
  if (on) parts_->caption_ends.reset();
  OutputLines& lines = parts_->writer.lines();
  const bool ends = !on && sending_output_;
  for (int i = 0; ends && i < host_.outputs()->size(); ++i) {
    ReleaseBeforeOff(lines, (*host_.outputs())[i], at_.GetDocument());
  }
  if (ends && !lines.IsMoreToSend()) {
    constexpr std::chrono::milliseconds kBeforeOthers(400);  // who may have the screen then
    parts_->caption_ends = Clock::Get().Steady() + kBeforeOthers;
  }
  if (TakeDue(parts_->caption_ends, at_.GetDocument())) EndWholeCaption();
  ForEachWholeCaption();
  const bool was_on = std::exchange(sending_output_, on && host_.outputs());
  SwitchedOutput& switched = at_.GetDocument().Get<SwitchedOutput>();
  if (sending_output_ != was_on) {
    switched.has_rested = switched.off_since.has_value();
    (sending_output_ ? switched.on_since : switched.off_since) = Clock::Get().Steady();
  }
  if (sending_output_) switched.off_since.reset();
  at_.GetDocument().SetAirMark(sending_output_ ? AirMark::kOnAir : AirMark::kOffAir);
  if (lines.IsOn()) {
    return sending_output_ ? lines.GoOn() : lines.Pause();
  }
  if (!sending_output_) return;
  lines.Start();
  ForEachWholeCaption();
}

void CTranInfo::SwitchOutput(COutReal& output, bool on) {
  if (!on) ReleaseBeforeOff(parts_->writer.lines(), output, at_.GetDocument());
  const bool is_others = !on && output.LeaveOutOldCaptions();
  // What was said so far it gets now: nobody knows when the paragraph ends.
  ForEachWholeCaption([&](WholeCaptions& captions) {
    if (!on && captions.IsFor(output)) is_others ? captions.SkipToEnd() : captions.EndCaption();
  });
  output.live_switch().SetFrom(at_, on);
}

/// Does this for each output that shows whole captions, with what others have changed meanwhile.
void CTranInfo::ForEachWholeCaption(const std::function<void(WholeCaptions& captions)>& work) {
  if (!HasOutputs()) return;
  const auto begun = std::exchange(at_.GetDocument().Get<UnfinishedText>().begun, {});
  auto& all = parts_->whole_captions;
  auto before = std::exchange(all, {});  // the user may have removed some
  for (int i = 0; i < host_.outputs()->size(); ++i) {
    COutReal& output = (*host_.outputs())[i];
    if (!output.ShowsWholeCaptions()) continue;
    all.insert(before.extract(&output));
    WholeCaptions& captions = all.try_emplace(&output, at_, output).first->second;
    captions.TakeInEdits(begun);
    work(captions);
  }
}

void CTranInfo::EndWholeCaption() { ForEachWholeCaption(&WholeCaptions::EndCaption); }

AirMark CTranInfo::GetLastAirMark() const {
  const CParagraph& paragraph = at_.GetParagraph();
  const int last = paragraph.text().PreviousText(paragraph.GetTextLength());
  if (const CTranEntry* const waiting = state_.LastWaiting()) return waiting->air_mark;
  return last == -1 ? at_.GetDocument().GetAirMark() : paragraph.air().At(last);
}

bool CTranInfo::HasOutputs() const { return parts_->writer.lines().IsOn(); }

void CTranInfo::SendToOutputs(OutputEvent event, const EventText& text, const CDocHandle* at) {
  RealtimeOutputs* const outputs = host_.outputs();
  if (!outputs) return;
  // A blank screen tells no words, though output is off or the last ones are still held back.
  const bool always = event == OutputEvent::kFlush || event == OutputEvent::kMark ||
                      (event == OutputEvent::kClearScreen && HasOutputs());
  const OutputLines& lines = parts_->writer.lines();
  const bool is_early = lines.IsHoldingBack() && lines.IsMoreToSend();
  if (!always && (!sending_output_ || is_early)) return;
  // The words that are held back were written before a blank screen. Nobody has read them yet.
  const bool awaits_readers = event == OutputEvent::kClearScreen && sending_output_ && is_early;
  if (awaits_readers) parts_->writer.lines().ReleaseAll();
  outputs->BroadcastToOutputs(awaits_readers ? EventText(kWhenRead) : text, event, at ? at : &at_);
}

bool CTranInfo::CanTakeBackText() const {
  const RealtimeOutputs* const outputs = host_.outputs();
  if (!sending_output_ || !outputs || outputs->CanTakeBackText()) return true;
  // What hasn't gone out can still be changed.
  const OutputLines& lines = parts_->writer.lines();
  if (lines.IsRepeating() || lines.HasOpenWords() || lines.FollowsOther()) return true;
  return lines.IsHoldingBack() && lines.sent()->IsBefore(at_) &&
         lines.sent()->index() + 1 < at_.index();
}

void CTranInfo::HoldTextBack() { parts_->writer.lines().SetHoldingBack(true); }

void CTranInfo::ReleaseText(const CDocHandle* cursor) {
  CEngDoc& document = at_.GetDocument();
  if (document.Get<SwitchedOutput>().taken_over_until && IsBeingCorrected(document)) {
    TakeUpCaptions();
  }
  if (TakeDue(parts_->caption_ends, document)) EndWholeCaption();
  if (sending_output_) ReleaseDue(cursor);
  parts_->writer.lines().NoteWaiting();
}

void CTranInfo::TakeUpCaptions() {
  auto& until = at_.GetDocument().Get<SwitchedOutput>().taken_over_until;
  if (!until || !sending_output_) return;
  if (Clock::Get().Steady() >= *until) return LeaveOutOldCaptions();
  until.reset();
}

void CTranInfo::LeaveOutOldCaptions() {
  auto& until = at_.GetDocument().Get<SwitchedOutput>().taken_over_until;
  if (!until || !sending_output_) return;
  ReleaseAllText();
  for (int i = 0; i < host_.outputs()->size(); ++i) (*host_.outputs())[i].LeaveOutOldCaptions();
  until.reset();
}

void CTranInfo::ReleaseDue(const CDocHandle* cursor) {
  OutputLines& lines = parts_->writer.lines();
  if (!lines.IsRepeating()) {
    ForEachWholeCaption([&](WholeCaptions& captions) {
      if (lines.HasOpenWords()) return captions.NoteWaiting();
      captions.Send(!lines.IsHoldingBack() && captions.HasPaused(), GetSentPosition());
    });
  }
  if (!lines.IsHoldingBack() || !lines.IsOn() || host_.outputs()->empty()) return;
  const TranslationSettings& settings = at_.GetDocument().user().settings.translation;
  const bool awaits_cursor = settings.word_buffer > 0 && settings.word_buffer_awaits_cursor;
  if (awaits_cursor && !cursor) return;
  bool requested = false;
  for (int i = 0; i < host_.outputs()->size(); ++i) {
    requested |= (*host_.outputs())[i].TakeReleaseRequest();
  }
  CDocHandle limit(at_);
  limit.MoveToParagraphEnd();
  if (!requested || limit.GetParagraph().GetPlainText().size() < kWorthReleasing) {
    if (awaits_cursor) limit = *cursor;
    MoveBackOverHeldWords(limit, settings.word_buffer);
  }
  StopBeforeMending(limit, *lines.sent());
  if (parts_->unsettled && parts_->unsettled->IsBefore(limit)) limit = *parts_->unsettled;
  lines.Release(limit);
}

void CTranInfo::ReleaseAllText() {
  OutputLines& lines = parts_->writer.lines();
  if (!sending_output_) return lines.SendErasures();
  if (lines.IsHoldingBack()) lines.ReleaseAll();
  lines.SendTyped(true);
  ForEachWholeCaption([](WholeCaptions& captions) { captions.Send(true); });
}

bool CTranInfo::SendOpenWordsInTime() {
  return sending_output_ && parts_->writer.lines().SendOpenWordsInTime();
}
void CTranInfo::BeginOpenWords() { parts_->writer.lines().BeginOpenWords(); }
void CTranInfo::EndOpenWords() { parts_->writer.lines().EndOpenWords(); }

UnsentText CTranInfo::GetUnsentText() const { return parts_->writer.lines().ReadUnsent(); }

void CTranInfo::KeepUnsentText() {
  OutputLines& lines = parts_->writer.lines();
  const CDocHandle sent = lines.FindSent();
  // From the lines above nothing can be taken back any more. They are corrected.
  sent.GetParagraph().EndAirLines(0, sent.GetCharIndex() + 1);
  lines.GoOnBehind(sent);
}

void CTranInfo::RecallUnsentText(const UnsentText& unsent) {
  CDocHandle end(at_);
  end.MoveToDocumentEnd();
  const HeldWords held{.paragraphs = {unsent.begin(), unsent.end()}};
  const std::optional<CDocHandle> sent = MarkHeldWords(at_.GetDocument(), held, end);
  if (!sent) return;
  // The program may have died before it had noted that viewers had them.
  for (const auto& [id, words] : unsent) {
    const CParagraph* const paragraph = at_.GetDocument().GetParagraphById(id);
    if (paragraph) at_.GetDocument().AddCorrection(*paragraph);
  }
  // Nor has anybody got the label of a question that was begun behind them.
  for (CParagraph* at = sent->GetParagraph().Next(); at; at = at->Next()) {
    if (at->air().label() == AirMark::kOnAirBefore && !HasEarlierText(*at)) at->BeginOnAir();
  }
  parts_->writer.lines().GoOnBehind(*sent);
}

std::vector<WaitingText> CTranInfo::GetWaitingText() const {
  return ReadWaitingText(parts_->writer.lines().FindSentToAll());
}

void CTranInfo::GiveBackHeldWords() {
  if (!host_.outputs()) return;
  CEngDoc& document = at_.GetDocument();
  // What somebody types waits for all receivers, and not for the first one that gets words back.
  auto typed = std::exchange(document.Get<UnfinishedText>().texts, {});
  CDocHandle limit = FindEndBeforeLiveText(parts_->writer.lines().FindSent());
  limit.SetCharIndex(limit.GetCharIndex() + 1);
  CDocHandle end(at_);
  end.MoveToDocumentEnd();
  bool lacks_captions = false;
  for (auto& [index, held] : host_.outputs()->TakeHeldWords(document)) {
    COutReal& output = (*host_.outputs())[index];
    if (const auto mark = TakeFirstMark(held)) {
      CParagraph* const paragraph = document.GetParagraphById(mark->paragraph);
      if (output.TakesRefreshes() && paragraph) {
        document.AddCorrection(*paragraph);
      } else if (output.CatchesUp() && output.MayHaveLastLineOf(document)) {
        output.Output(OutputEvent::kRawBytes, mark->text);
      }
    }
    const AirMarksAside aside(document);
    if (output.ShowsWholeCaptions()) {  // also of words that wait to be corrected elsewhere
      const std::optional<CDocHandle> shown = MarkHeldWords(document, held, end);
      if (!shown) continue;
      parts_->whole_captions.try_emplace(&output, at_, output).first->second.GoBackBehind(*shown);
      lacks_captions = true;
      continue;
    }
    const std::optional<CDocHandle> before = MarkHeldWords(document, held, limit);
    if (!before) continue;
    CDocHandle first(*before);
    first.SetIndex(first.GetParagraph().text().NextText(first.index()));
    // Behind the lines of another job they would stand at the wrong place.
    if (output.TakesRefreshes() && WasOtherJobOnAirSince(document, first.GetTime().time)) {
      for (CParagraph* at = before->paragraph(); at; at = at->Next()) {
        if (HoldsLiveText(*at, 0, CParagraph::kEverything)) document.AddCorrection(*at);
      }
      document.Get<UrgentCorrections>().paragraphs.insert(limit.GetParagraphId());
      continue;
    }
    // They begin a line of their own there, also in the midst of one.
    if (output.TakesRefreshes()) document.AddCorrection(before->GetParagraph());
    parts_->writer.SetFollowsBreak(false);  // somebody reads the end of that sentence only now
    GiveTextBack(output, at_, *before, limit, held.has_head);
  }
  document.Get<UnfinishedText>().texts = std::move(typed);
  if (!lacks_captions) return;
  ForEachWholeCaption([&](WholeCaptions& captions) { captions.Send(false, GetSentPosition()); });
}

void CTranInfo::BeginRepeating() { parts_->writer.lines().BeginRepeating(); }

void CTranInfo::EndRepeating(bool was_on) {
  OutputLines& lines = parts_->writer.lines();
  CDocHandle sent = lines.FindSent();
  // Nobody knows where the cursor was that released the text.
  const TranslationSettings& settings = at_.GetDocument().user().settings.translation;
  if (was_on && !(settings.word_buffer > 0 && settings.word_buffer_awaits_cursor)) {
    CDocHandle held(at_);
    held.MoveToParagraphEnd();
    MoveBackOverHeldWords(held, settings.word_buffer);
    do {  // blanks go out with the word behind them
      held.SetCharIndex(held.GetParagraph().text().PreviousText(held.GetCharIndex()));
    } while (!held.IsBeforeParagraphStart() && held.GetChar() == u' ');
    if (sent.IsBefore(held)) sent = held;
  }
  lines.EndRepeating(sent);
  parts_->whole_captions.clear();  // outputs know what they lack
  ForEachWholeCaption();
}

const CDocHandle* CTranInfo::GetSentPosition() const {
  const OutputLines& lines = parts_->writer.lines();
  return lines.IsHoldingBack() ? lines.sent() : nullptr;
}

const CDocHandle* CTranInfo::GetUnsentStart() const {
  const OutputLines& lines = parts_->writer.lines();
  return lines.IsHoldingBack() || lines.IsMoreToSend() ? lines.sent() : nullptr;
}

int CTranInfo::GetSplitParagraph() const { return parts_->writer.lines().GetSplitParagraph(); }
void CTranInfo::OnLineResent() { parts_->writer.lines().OnLineResent(); }

void CTranInfo::SendChanged(const Stretch& words) {
  parts_->writer.lines().SendChanged(words);
  if (!sending_output_) return;
  ForEachWholeCaption([&](WholeCaptions& captions) { captions.ShowChanged(words); });
}

void CTranInfo::PassSentTextOn(CParagraph& paragraph, int from, int to, int end) {
  parts_->writer.lines().PassOn(paragraph, from, to, end);
}

void CTranInfo::OnParagraphResent(CParagraph& paragraph) {
  parts_->writer.lines().OnResent(paragraph);
}

}  // namespace quorvex
