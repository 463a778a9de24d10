// What the output stage has written is taken back, and it goes on behind text that is there.

#include <algorithm>

#include "core/text/chars.h"
#include "document/editing/delete_range.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/model/formats.h"
#include "document/model/nameless_paragraphs.h"
#include "document/model/redaction.h"
#include "translation/strokes/pending_strokes.h"
#include "translation/text/earlier_text.h"
#include "translation/text/state_of_text.h"
#include "translation/tran_info_parts.h"

namespace quorvex {

namespace {

constexpr std::u16string_view kSentenceMarks = u".?!";

/// What text that stands in the transcript already has written.
HiddenPlaces::Kind ReadKind(const CDocHandle& start, const CDocHandle& end) {
  const bool has_paragraph = start.paragraph() != end.paragraph();
  const int from = has_paragraph ? 0 : std::max(start.GetCharIndex(), 0);
  const std::u16string text = end.GetParagraph().GetPlainText(from, end.GetCharIndex());
  const auto word =
      std::ranges::find_if(text, [](char16_t c) { return IsLetter(c) || IsDigitChar(c); });
  const bool has_mark =
      std::find_first_of(text.begin(), word, kSentenceMarks.begin(), kSentenceMarks.end()) != word;
  return {.begins_sentence = has_paragraph || has_mark, .has_word = word != text.end()};
}

/// Whether live readers have the first letter behind a position.
AirMark ReadFirstAirMark(CDocHandle at) {
  at.SkipToTextChar();
  while (at.GetChar() == u' ' && at.MoveChars(1)) {
  }
  return at.GetParagraph().air().At(at.GetCharIndex());
}

}  // namespace

std::optional<int> CTranInfo::TakeBackEntry(const WriteRest& write_rest) {
  OutputWriter& writer = parts_->writer;
  EntryHistory& history = writer.history();
  if (mode_ != Mode::kAtEnd) return {};
  writer.MoveToWritingPlace();
  if (CParagraph* const left = history.FindLeftParagraph()) {
    return history.GetLastStrokes() == 1 || write_rest ? TakeBackFrom(*left, write_rest)
                                                       : std::nullopt;
  }
  std::optional<int> strokes;
  TakenText taken;
  // Once somebody has changed what they have written, or named another speaker there, the
  // transcript itself tells what is theirs. What he has typed stays.
  if (history.HoldsChangedParagraph(history.CountUpToStrokes())) ForgetHistory();
  if (const int entries = history.CountUpToStrokes(); entries > 0) {
    if (history.HasText(entries) && !CanTakeBackText()) return {};
    for (int i = 0; i < entries; ++i) {
      if (history.IsLastChanged()) {
        ForgetHistory();
        return TakeBackEntry();
      }
      const TakenText last = TakeBackLast(strokes);
      taken.kind.begins_sentence |= last.kind.begins_sentence;
      taken.kind.has_word |= last.kind.has_word;
      taken.is_hidden |= last.is_hidden;
    }
  } else if (history.empty() && GetHeldStrokes() > 0) {
    // The history was forgotten while units waited: they are what was written last.
    do {
      strokes = state_.DropLastWaiting();
    } while (*strokes == 0);
  } else if (history.empty() && CanTakeBackText()) {
    // What its last pieces were to begin waits, and goes with the strokes in the text.
    const TranState before = state_;
    while (state_.LastWaiting()) state_.DropLastWaiting();
    const bool is_redacted = FollowsRedacted(at_.GetParagraph(), at_.GetParagraphLength());
    taken.kind.has_word = IsLetter(at_.GetPreviousChar()) || IsDigitChar(at_.GetPreviousChar());
    taken.is_hidden = is_redacted && !state_.redact;
    const CParagraph* const paragraph = at_.paragraph();
    strokes = TakeBackEarlierText(*this, writer, state_);
    taken.kind.begins_sentence = at_.paragraph() != paragraph;
    if (!strokes) state_ = before;
  }
  if (strokes) {
    // Those of notes that are translated again tell by themselves which of them are hidden.
    const bool is_hidden = taken.is_hidden && !WereNextRedacted(*strokes);
    hidden_places_.OnTakenBack(ReadNextStrokes(*strokes), taken.kind, is_hidden, at_);
  }
  // While output is off, receivers keep what comes again, as a number that waits for its rest.
  const CTranEntry* const waiting = state_.LastWaiting();
  const bool comes_again = waiting && waiting->HasWord() && !waiting->IsParagraph();
  if (!comes_again || !HasOutputs() || sending_output_) writer.lines().Update();
  return strokes;
}

/// Takes the last stroke back from a paragraph behind which somebody has begun another. That one
/// stays, and so does the mark with which he has closed the sentence.
std::optional<int> CTranInfo::TakeBackFrom(CParagraph& left, const WriteRest& write_rest) {
  // That stroke may have begun the other one itself, where somebody has typed since.
  if (left.Next() && IsBegunWithinEntry(*left.Next())) return {};
  // It may have written nothing yet, and wait behind that one.
  const bool is_there = FindNextStroke() == 0;
  at_.MoveTo(left, left.GetTextLength());
  std::u16string mark;
  CDocHandle last = LetterBefore(at_);
  if (!last.IsBeforeParagraphStart() && last.GetTextType() == kAutoText) {
    mark = last.GetChar();
    parts_->writer.lines().Prepare(left, last.GetCharIndex());
    DeleteChars(last, 1);
    at_.MoveToParagraphEnd();
  }
  std::optional<int> strokes = TakeBackEntry();
  // The paragraph may have gone with the stroke that had begun it.
  CParagraph& paragraph = at_.GetParagraph();
  if (const int count = paragraph.CountEntries(); strokes && is_there && count > 0) {
    ParagraphUnit unit = paragraph.GetStrokeUnit(count - 1);
    unit.mark = PendingStrokes::kCancelled;
    paragraph.SetStrokeUnit(count - 1, unit);
  }
  if (strokes > 1) {
    write_rest(ReadNextStrokes(*strokes - 1));
    Flush();
    strokes = 1;
  }
  if (!mark.empty() && IsWordChar(at_.GetPreviousChar())) CloseSentence(at_, mark.front());
  at_.MoveToDocumentEnd();
  return strokes;
}

bool CTranInfo::TakeBackFlush() {
  OutputWriter& writer = parts_->writer;
  EntryHistory& history = writer.history();
  if (history.empty() || history.CountUpToStrokes() == 1) return false;
  writer.MoveToWritingPlace();
  const bool is_changed = history.IsLastChanged() || history.HoldsChangedParagraph(1);
  if (is_changed || !CanTakeBackText()) return false;
  std::optional<int> strokes;
  TakeBackLast(strokes);
  // While output is off, receivers keep what comes again.
  if (!HasOutputs() || sending_output_) writer.lines().Update();
  return true;
}

CTranInfo::TakenText CTranInfo::TakeBackLast(std::optional<int>& strokes) {
  OutputWriter& writer = parts_->writer;
  const CDocHandle& start = writer.history().GetLastStart();
  const int from = std::max(start.GetCharIndex(), 0);
  writer.lines().Prepare(start.GetParagraph(), start.GetCharIndex());
  const CTranEntry* const waiting = state_.LastWaiting();
  TakenText taken{ReadKind(start, at_), HoldsRedacted(start, at_)};
  if (waiting != nullptr) {
    taken.kind.begins_sentence |= BeginsSentence(*waiting);
    taken.kind.has_word |= waiting->HasWord();
    taken.is_hidden |= waiting->takes_hidden_place;
  }
  const bool begins_hidden = PrecedesRedacted(start.GetParagraph(), from);
  const bool was_redacting = state_.redact;
  const AirMark written = ReadFirstAirMark(start);
  strokes = writer.history().TakeBack(state_);
  MarkWaitingWords(written);
  // A paragraph that waits again was begun by another entry.
  if (state_.held.IsParagraph()) taken.kind.begins_sentence = false;
  if (was_redacting || state_.redact) return {taken.kind, false};
  if (begins_hidden) {
    // Redact what the entry had replaced, too, and what it had written for earlier strokes.
    RedactText({at_.GetDocument(), at_.GetParagraph(), from}, at_);
    state_.HideWaiting();
  }
  return taken;
}

/// What waits again is for whoever has had it. It may not know that itself: another session may
/// have written it, or notes that were translated again, where nobody reads along.
void CTranInfo::MarkWaitingWords(AirMark written) {
  CTranEntry* const waiting = state_.LastWaiting();
  const bool is_word = waiting && !waiting->IsParagraph();
  if (is_word && written != AirMark::kUnknown) waiting->air_mark = written;
}

/// The number of the next stroke that is to be written, in its paragraph.
int CTranInfo::FindNextStroke() const {
  CDocHandle end(at_);
  end.MoveToParagraphEnd();
  return end.GetStrokeRange().end() + GetHeldStrokes();
}

std::vector<ParagraphUnit> CTranInfo::ReadNextStrokes(int count) const {
  const int first = FindNextStroke();
  std::vector<ParagraphUnit> strokes;
  for (int i = 0; i < count; ++i) strokes.push_back(at_.GetStrokeUnit(first + i));
  return strokes;
}

void CTranInfo::RedactLike(const TimedStroke& noted, const TimedStroke& again) {
  const CEngDoc& document = at_.GetDocument();
  if (!redacted_) redacted_.emplace(document);
  if (!noted_redacted_) noted_redacted_.emplace(document).Follow(document);
  const ParagraphUnit stroke(noted);
  if (noted_redacted_->Hold(stroke) || redacted_->Hold(stroke)) {
    redacted_->Add(ParagraphUnit(again));
  }
}

/// Whether some of the next strokes wrote redacted words in an earlier translation.
bool CTranInfo::WereNextRedacted(int count) const {
  if (!redacted_ || redacted_->IsEmpty()) return false;
  const auto is_held = [this](const ParagraphUnit& stroke) { return redacted_->Hold(stroke); };
  return std::ranges::any_of(ReadNextStrokes(count), is_held);
}

int CTranInfo::GetLastStrokes() const {
  const EntryHistory& history = parts_->writer.history();
  if (!history.empty()) return history.GetLastStrokes();
  CDocHandle end(at_);
  end.MoveToParagraphEnd();
  return end.GetStrokeRange().count;
}

void CTranInfo::GoOnWithText() {
  ForgetHistory();
  hidden_places_ = {};
  at_.GetDocument().Get<ErasedEnd>().TakeWords(at_);
  state_ = ReadStateOfText(at_);
  // Without names of speakers, a heading that was made before anybody spoke may await words, as
  // "In re: " does.
  const bool awaits_words = at_.IsAtParagraphTextStart() || IsOneOf(at_.GetPreviousChar(), u" ,:");
  const bool is_left =
      at_.IsPrintCommand() || IsForTestimony(at_.GetDocument(), state_.next_format);
  if (awaits_words && !is_left && !TakesTestimony(at_, state_.next_format)) {
    state_.aside = at_.GetParagraphId();
  }
}

void CTranInfo::GoOnApart(const ParagraphTime& time) {
  OutputWriter& writer = parts_->writer;
  const bool is_taken =
      !writer.IsParagraphEmpty() || !at_.GetLabelText().empty() || at_.IsPrintCommand();
  if (is_taken) writer.BreakParagraph();
  at_.GetDocument().Get<NamelessParagraphs>().ids.insert(at_.GetParagraphId());
  if (is_taken) {
    ApplyFormat(at_, kSpeakerContinuation);  // before anybody sees the speaker of the one before
  }
  BeginParagraph(kSpeakerContinuation, time);
  GoOnWithText();
}

std::vector<EntryHistory::KeptEntry> CTranInfo::GetLastEntries(int count) const {
  return parts_->writer.history().GetLast(count);
}

bool CTranInfo::GoOnWithState(TranState state, std::vector<EntryHistory::KeptEntry> last,
                              HiddenPlaces::Kept hidden) {
  state_ = std::move(state);
  hidden_places_.Recall(std::move(hidden), at_);
  return parts_->writer.history().Recall(std::move(last));
}

void CTranInfo::ForgetHistory() { parts_->writer.history().Forget(); }
EntryHistory& CTranInfo::history() { return parts_->writer.history(); }

}  // namespace quorvex
