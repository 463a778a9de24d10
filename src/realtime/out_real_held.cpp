// The words that a receiver is still to get, for when the program dies or another output takes its
// place.

#include <algorithm>
#include <utility>

#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "realtime/out_real.h"

namespace quorvex {

using namespace std::chrono_literals;

void COutReal::EndLineBehindText() {
  const CDocHandle* const waiting = GetWaitingPlace();
  if (const CDocHandle* const empty = waiting ? nullptr : said_.FindEmptyParagraph()) {
    const CDocHandle start(*empty);
    return Output(OutputEvent::kEndOfLine, {}, &start);
  }
  const CDocHandle* const last = waiting ? waiting : said_.FindLastPlace();
  if (!last) return;  // this job's first words begin a line anyway
  CDocHandle at(*last);
  at.MoveChars(1);
  Output(OutputEvent::kEndOfLine, {}, &at);
  if (line_.is_row_due) Output(OutputEvent::kEndOfLine, line_end::kScript, &at);  // no text comes
}

const CDocHandle* COutReal::GetWaitingPlace() const {
  if (!line_.HoldsLetters() || !waiting_place_ || !waiting_place_->paragraph()) return nullptr;
  // A mark alone would stand on a line of its own after a crash, unless a word follows it there.
  const CDocHandle& first = *waiting_place_;
  const bool is_word = std::ranges::any_of(line_.word, IsOfWord) ||
                       OpensWord(first.GetParagraph().GetPlainText(0, first.index() + 1));
  return is_word ? &first : nullptr;
}

COutReal::HeldState COutReal::GetHeldState() const {
  if (!wire_) return {};
  // Rather a viewer gets a line twice than never, but nobody reads captions twice: these have gone
  // once a line has taken them, unless it gathers them or has stopped, or the program waits for it
  // to the end.
  const bool may_lose = CatchesUp() || awaits_return_ || wire_->link().GathersText() ||
                        wire_->IsStuck(Clock::Get().Steady());
  const auto waiting = may_lose ? wire_->GetNextUnconfirmedWord() : wire_->queue().GetNextWord();
  int next = waiting.value_or(caption_begins_);
  if (!open_) return {.next = awaits_return_ ? next : 0};
  const bool has_next = next_caption_ && next_caption_->paragraph();
  const CDocHandle* const next_caption = has_next ? &*next_caption_ : nullptr;
  const CDocHandle* place = ShowsWholeCaptions() ? next_caption : GetWaitingPlace();
  const CDocHandle* const at = place ? place : DocumentPosition();
  if (!at || (next == 0 && !place)) return {};
  const CEngDoc& document = at->GetDocument();
  if (ShowsWholeCaptions() && next != 0) {
    // Its receiver lacks all from one place on. Numbers don't tell which: the live words of a
    // caption that was seen may have come later, since they waited to be corrected.
    if (!wire_->IsConnected()) {
      next = std::max(next, said_.FindLastLetters(CountColumns() * caption_.rows));
    }
    const auto lacking = said_.FindWords(document, std::exchange(next, 0), said_.last_number());
    if (!lacking.empty()) place = lacking.front().at;
    if (!place) return {};
  }
  return {next,  said_.last_number(), place ? line_.word : std::u16string(),
          place, &document,           document.revision()};
}

bool COutReal::FindHeldWords(int index, bool all, std::vector<HeldChange>& changes) {
  const bool has_given_up = awaits_return_ && !open_ && !wire_;
  said_.FindReturned(waiting_place_);
  const HeldState state = has_given_up ? kept_state_ : GetHeldState();
  const bool holds_words = state != HeldState();
  if (has_given_up) {
    if (all && holds_words) {
      changes.push_back({.output = index, .type = type(), .from = kept_state_.next});
    }
    return holds_words;
  }
  if (all) kept_words_ = {};
  if (all && !holds_words) return false;
  const Time now = Clock::Get().Steady();
  const bool is_due = now >= next_look_at_kept_;
  if (!all && !is_due && state == kept_state_) return holds_words;
  if (is_due) next_look_at_kept_ = now + 1s;
  kept_state_ = state;

  int from = state.next == 0 ? said_.last_number() + 1 : state.next;
  // An encoder that comes back is shown the present screen.
  if (state.next != 0 && CountColumns() > 0 && !wire_->IsConnected()) {
    from = std::max(from, said_.FindLastLetters(CountColumns() * caption_.rows));
  }
  if (open_) from = said_.FindNextWord(from);  // the transcript may have been closed since
  // Captions begin on an empty screen after a crash.
  const bool has_head = from > said_.last_number() && !ShowsCaptions();
  const HeldChange now_held{.output = index, .type = type(), .has_head = has_head, .from = from};
  kept_words_.FindChanges(said_, now_held, state.document, state.waiting, is_due, changes);
  return holds_words;
}

/// The words that a closed output still sends, with their paragraphs.
HeldWords COutReal::ReadWordsOnTheirWay() const {
  HeldWords held;
  const CDocHandle* const at = DocumentPosition();
  const auto next = wire_ ? wire_->GetNextUnconfirmedWord() : std::nullopt;
  if (!at || !next) return held;
  std::vector<HeldChange> changes;
  KeptWords().FindChanges(said_, {.from = *next}, &at->GetDocument(), nullptr, true, changes);
  for (HeldChange& change : changes) {
    if (change.paragraph != 0) held.paragraphs[change.paragraph] = std::move(change.rest);
  }
  return held;
}

void COutReal::SetNextCaption(const std::optional<CDocHandle>& at) {
  next_caption_ = at;
  KeepHeldWords();
}

void COutReal::TakeUpText(const std::function<int()>& give) {
  is_taking_up_ = true;
  line_.taken_up_in = give();
  line_.has_gone_on = false;
  is_taking_up_ = false;
  SendOn(Clock::Get().Steady());
}

/// Whether a line that begins is none for this receiver. Live text begins one where it goes on
/// after a crash, but behind a word that was taken up there is one.
bool COutReal::GoesOnInLine() {
  if (line_.taken_up_in == 0 || line_.has_gone_on || line_before_refresh_) return false;
  const bool is_there = position_ && position_->GetParagraphId() == line_.taken_up_in;
  if (!is_there) line_.taken_up_in = 0;
  return is_there;
}

/// The first text of a line comes without the blank in front of it, which is needed here.
void COutReal::GoOnBehindTakenUpWord(std::u16string& text, const std::optional<CDocHandle>& place) {
  if (line_.taken_up_in == 0 || std::exchange(line_.has_gone_on, true)) return;
  const bool follows_blank = place && place->GetPreviousChar() == u' ';
  if (follows_blank && text.front() != u' ') text.insert(0, 1, u' ');
}

}  // namespace quorvex
