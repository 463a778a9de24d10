#include "translation/text/output_lines.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <span>

#include "core/text/chars.h"
#include "core/text/surrogates.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "realtime/air_lines.h"
#include "realtime/paragraph_refresh.h"
#include "translation/text/new_reading.h"

namespace quorvex {

namespace {

/// The index of the last character of the first `count` pieces. A paragraph that goes on behind
/// earlier text begins with its first word, but the blank before that is held back with it.
int FindLastSent(const LivePieces& pieces, std::size_t count) {
  const LivePiece& last = pieces[count - 1];
  if (last.kind == LivePiece::kCharacter) return last.index;
  const auto next =
      std::find_if(pieces.begin() + static_cast<std::ptrdiff_t>(count), pieces.end(),
                   [](const LivePiece& piece) { return piece.kind == LivePiece::kCharacter; });
  const bool goes_on = next != pieces.end() && next->paragraph == last.paragraph;
  return std::min(last.index, goes_on ? next->index : last.index) - 1;
}

/// Whether the text behind the first `count` pieces begins a paragraph whose first lines were off
/// the record.
bool BeginsOnLaterLine(const LivePieces& pieces, std::size_t count) {
  return count > 1 && count < pieces.size() && pieces[count - 1].kind == LivePiece::kHead &&
         pieces[count - 1].index > 0 && !HasEarlierText(*pieces[count - 1].paragraph);
}

/// A mark may change above a heading or script that has gone out, and move its word to another
/// line. No backspace leads there without taking that back, so viewers get the paragraph anew and
/// the others keep it. Returns how many of the pieces they all have then; 0 when more has changed.
std::size_t CorrectMarkAbove(CEngDoc& document, const ShownPieces& shown, const LivePieces& now) {
  const auto read_words = [](auto from, auto end) {
    LivePieces words;
    std::copy_if(from, end, std::back_inserter(words), [](const LivePiece& piece) {
      return piece.kind == LivePiece::kCharacter &&
             (piece.IsBlank() || IsLetter(piece.character) || IsDigitChar(piece.character));
    });
    while (!words.empty() && words.back().IsBlank()) words.pop_back();
    return words;
  };
  const auto looks_alike = [](const LivePiece& a, const LivePiece& b) { return a.LooksLike(b); };
  const auto [old, changed] = std::ranges::mismatch(shown, now, looks_alike);
  const auto rest =
      std::ranges::find(old, shown.end(), LivePiece::kParagraphBreak, &LivePiece::kind);
  const auto rest_now =
      std::ranges::find(changed, now.end(), LivePiece::kParagraphBreak, &LivePiece::kind);
  if (rest == shown.end() || changed == now.begin()) return 0;
  const bool has_same_words =
      std::ranges::equal(read_words(old, rest), read_words(changed, rest_now), looks_alike);
  const auto [end, end_now] = std::mismatch(rest, shown.end(), rest_now, now.end(), looks_alike);
  if (!has_same_words || end != shown.end()) return 0;
  document.AddCorrection(*std::prev(changed)->paragraph);
  return static_cast<std::size_t>(end_now - now.begin());
}

}  // namespace

void OutputLines::Start() {
  is_on_ = true;
  if (sent_) return BeginBehindSent();
  MoveToEnd();
  sender_.Begin(writing_.GetRunAttributes().font);
  const CParagraph& paragraph = writing_.GetParagraph();
  const bool is_empty = paragraph.GetPlainText().empty();
  // Receivers have what an earlier session has begun as a line of its own, from which nothing can
  // be taken back any more. They lack text that was written while nothing went out.
  is_split_ = !is_empty && paragraph.air().IsKnown();
  BeginParagraph(is_split_);
}

void OutputLines::GoOnBehind(const CDocHandle& sent) {
  sent_.emplace(sent);
  if (is_on_) BeginBehindSent();
}

/// In the midst of what an interrupted session has written.
void OutputLines::BeginBehindSent() {
  StayInText(*sent_);
  SkipEarlierText();
  const bool has_begun = HasSentTextBefore();
  BeginParagraph(has_begun);
  sender_.Begin(sent_->GetRunAttributes().font);
  is_split_ = has_begun;
  ForgetSent();
  ForgetSplit();
}

/// Whether receivers have text of the paragraph that `sent_` stands in.
bool OutputLines::HasSentTextBefore() const {
  const CParagraph& paragraph = sent_->GetParagraph();
  const int end = sent_->GetCharIndex() + 1;
  return HoldsLiveText(paragraph, 0, end) || HasEarlierText(paragraph, 0, end);
}

/// Where receivers have nothing of a paragraph, somebody may still type in front of the words that
/// were off the record there.
void OutputLines::BeginParagraph(bool has_begun) {
  beginning_ = has_begun ? Beginning::kHead : Beginning::kNothing;
  if (!has_begun) sent_->SetIndex(-1);
}

/// The last character that has gone out may have been taken back, and left codes or a blank. What
/// is written there next hasn't gone out, and brings the blank along.
void OutputLines::StayInText(CDocHandle& last) {
  const CodedText& text = last.GetParagraph().text();
  int index = std::min(last.GetCharIndex(), text.size() - 1) + 1;
  do {
    index = text.PreviousText(index);
  } while (index != -1 && text.At(index) == u' ');
  last.SetCharIndex(index);
}

/// Somebody may have typed in place of the last character that has gone out, and begun a paragraph
/// behind that. Nothing of it has gone out.
void OutputLines::LeaveNewParagraph() {
  CParagraph& paragraph = sent_->GetParagraph();
  const bool is_new = !is_split_ && paragraph.GetId() != line_of_ && paragraph.Previous() &&
                      paragraph.text().PreviousText(sent_->GetCharIndex() + 1) == -1;
  if (!is_new) return;
  CParagraph* above = paragraph.Previous();
  // Behind a crash, all live text above it may be new as well.
  while (!sender_.HasBegun() && above->Previous() &&
         HoldsLiveText(*above, 0, CParagraph::kEverything) && !HasEarlierText(*above)) {
    above = above->Previous();
  }
  sent_->MoveTo(*above, CParagraph::kEverything);
  StayInText(*sent_);
}

/// Receivers have what earlier sessions have written, up to the next live text.
void OutputLines::SkipEarlierText() {
  const CParagraph* const first = sent_->paragraph();
  for (CParagraph* at = sent_->paragraph(); at; at = at->Next()) {
    const int from = at == first ? sent_->GetCharIndex() + 1 : 0;
    for (int i = from; i < at->GetTextLength() && !HoldsLiveText(*at, i, i + 1); ++i) {
      if (HasEarlierText(*at, i, i + 1)) sent_->MoveTo(*at, i);
    }
    const bool has_live_label = at != first && at->air().has_begun();
    if (has_live_label || HoldsLiveText(*at, from, CParagraph::kEverything)) return;
  }
}

CDocHandle OutputLines::FindSent() const {
  if (sent_) return *sent_;
  CDocHandle end(writing_);
  end.SetCharIndex(end.GetParagraphLength() - 1);
  return end;
}

CDocHandle OutputLines::FindLast() const {
  CDocHandle last(writing_);
  last.MoveToDocumentEnd();
  last.SetCharIndex(last.GetParagraphLength() - 1);
  return last;
}

void OutputLines::BeginRepeating() {
  repeated_from_.emplace(FindSent());
  written_before_.emplace(FindLast());
}

void OutputLines::EndRepeating(const CDocHandle& sent) {
  const CDocHandle from = *std::exchange(repeated_from_, {});
  // What waited before the crash still does, unless something went out behind it.
  if (!from.IsBefore(sent) || *written_before_ == FindLast()) return;
  // Their lines are an earlier session's, from which nothing can be taken back any more.
  for (CParagraph* at = from.paragraph(); at; at = at->Next()) {
    const bool is_last = at == sent.paragraph();
    at->EndAirLines(0, is_last ? sent.GetCharIndex() + 1 : CParagraph::kEverything);
    if (is_last) break;
  }
  GoOnBehind(sent);
}

void OutputLines::SkipToEnd(bool font_is_unknown) {
  if (!IsOn()) return;
  MoveToEnd();
  writing_.GetDocument().Get<UnfinishedText>().texts.clear();
  GoOnBehindOther(font_is_unknown, Receivers::kAll);
}

void OutputLines::GoOnBehindOther(bool font_is_unknown, Receivers receivers) {
  if (!IsOn()) return;
  on_others_.LetStay();
  const int font = writing_.GetRunAttributes().font;
  sender_.GoOnBehindOther(font_is_unknown || font != 0 ? -1 : font, receivers);
}

void OutputLines::MoveToEnd() {
  open_words_.reset();
  sent_.emplace(writing_);
  // What somebody types in front of the codes that a deleted word has left is new.
  const CodedText& text = writing_.GetParagraph().text();
  sent_->SetCharIndex(text.PreviousText(text.size()));
  const bool is_empty = writing_.GetParagraph().GetPlainText().empty();
  beginning_ = is_empty ? Beginning::kLineBreak : Beginning::kHead;
  ForgetSent();
  ForgetSplit();
}

void OutputLines::Pause() {
  SendOpenWords();
  sender_.Pause();
  attributes_in_pause_ = writing_.GetParagraph().attributes();
}

void OutputLines::GoOn() {
  if (sender_.IsPaused()) sender_.GoOn();
  still_shown_.reset();
  CDocHandle end(writing_);
  end.MoveToDocumentEnd();
  if (!holds_words_) Release(end);
  CorrectTime();
}

bool OutputLines::IsMoreToSend() const {
  if (!IsOn()) return false;
  const CEngDoc& document = writing_.GetDocument();
  for (const AirCharacter& shown :
       ReadAirText(document, sent_->GetParagraph(), sent_->GetCharIndex() + 1,
                   CParagraph::kEverything, AirScope::kLiveText)) {
    if (shown.character != u' ') return true;
  }
  const CParagraph* later = sent_->GetParagraph().Next();
  while (later && !IsOnAir(document, *later)) later = later->Next();
  return later != nullptr;
}

int OutputLines::GetSplitParagraph() const {
  if (!IsOn() || !sender_.HasBegun()) return 0;
  const bool has_other_time = sent_->GetParagraph().GetTimeStamp().time != line_time_;
  return IsSplit() || has_other_time ? line_of_ : 0;
}

void OutputLines::OnLineResent() {
  NoteWrittenLine();
  ForgetSplit();
  LeaveGoneLine();
}

void OutputLines::OnResent(CParagraph& paragraph) {
  &paragraph == sent_->paragraph() ? NoteWrittenLine() : on_viewers_.OnResent(paragraph);
  LeaveGoneLine();
}

/// Viewers have got the paragraph that is being written as it stands now, as far as it has gone
/// out. Its words may become others before they are taken back.
void OutputLines::NoteWrittenLine() {
  StayInText(*sent_);
  on_viewers_.Clear();
  CParagraph& paragraph = sent_->GetParagraph();
  if (paragraph.GetTextLength() > SentPieces::kTooLong) return;
  LivePieces pieces = ReadLivePieces(writing_.GetDocument(), {&paragraph, 0}, paragraph);
  std::erase_if(pieces, [this](const LivePiece& piece) { return !IsSent(piece); });
  on_viewers_.Add(pieces);
}

/// Where nothing is left for viewers of what is being written, a correction of the text above has
/// taken its line away. The next words begin one.
void OutputLines::LeaveGoneLine() {
  const bool is_gone = beginning_ != Beginning::kNothing && !sent_->GetParagraph().air().IsKnown();
  if (!is_gone) return;
  on_viewers_.Clear();
  BeginParagraph(false);
  ForgetSplit();
  if (open_words_ && !IsBehind(open_words_->sent, open_words_->beginning)) open_words_.reset();
}

void OutputLines::ForgetSent() {
  on_viewers_.Clear();
  on_others_.Clear();
}

void OutputLines::ForgetSplit() {
  is_split_ &= !sender_.HasBegun();  // the first text begins a line of its own
  if (!IsOn()) return;
  line_of_ = sent_->GetParagraphId();
  line_time_ = sent_->GetParagraph().GetTimeStamp().time;
}

void OutputLines::PassOn(const CParagraph& paragraph, int from, int to, int end) {
  if (!IsOn()) return;
  moved_.ForgetNoted();
  const NewReading reading(paragraph, from, to, end);
  on_viewers_.PassOn(reading);
  on_others_.PassOn(reading);
  const auto pass_on = [&reading](CDocHandle& last) {
    if (!reading.Holds(last)) return;
    if (const auto now = reading.FindLast(last.index())) last.SetIndex(*now);
  };
  pass_on(*sent_);
  if (open_words_) pass_on(open_words_->sent);
}

// Changes ---------------------------------------------------------------------------------------

bool OutputLines::IsSent(const LivePiece& piece, const CDocHandle& last, Beginning beginning) {
  if (piece.paragraph != last.paragraph()) return piece.paragraph->IsBefore(last.GetParagraph());
  if (piece.kind == LivePiece::kParagraphBreak) return beginning != Beginning::kNothing;
  if (piece.kind == LivePiece::kHead) return beginning == Beginning::kHead;
  // No position stands between the halves of a character.
  return piece.index - (IsLowSurrogate(piece.character) ? 1 : 0) <= last.GetCharIndex();
}

/// A mark may still be written above a heading that has gone out.
const CParagraph& OutputLines::FindLastParagraph() const {
  const CParagraph& sent = sent_->GetParagraph();
  return writing_.GetParagraph().IsBefore(sent) ? sent : writing_.GetParagraph();
}

void OutputLines::Prepare(CParagraph& paragraph, int index) {
  if (!IsOn()) return;
  FollowMoved();
  StayInText(*sent_);
  on_others_.LeaveCorrections(*sent_);
  LeaveNewParagraph();
  CEngDoc& document = writing_.GetDocument();
  // Others get them before anything changes that they have.
  if (open_words_) StayInText(open_words_->sent);
  const bool is_open =
      open_words_ &&
      (change_ || open_words_->sent.IsBefore({document, paragraph, std::max(index, 0)}));
  if (!is_open && !writes_open_words_) SendOpenWords();
  for (const CParagraph* at = &paragraph; at; at = at->Next()) {
    const bool has_earlier_label =
        at->GetPlainText().empty() &&
        (at->air().label() == AirMark::kOnAirBefore || document.IsCorrected(*at));
    const int from = at == &paragraph ? std::max(index, 0) : 0;
    if (!has_earlier_label && !HasEarlierText(*at, from)) continue;
    if (at == &paragraph) document.AddCorrection(paragraph);
    earlier_time_ = std::max(earlier_time_, std::optional(at->GetTimeStamp().time));
  }
  LiveLine from = FindLineBefore(document, paragraph, index);
  // Somebody may have typed more than a line since live text went out.
  if (from.IsBehind(sent_->GetParagraph(), sent_->GetCharIndex() + 1)) {
    from = FindLineBefore(document, sent_->GetParagraph(), sent_->GetCharIndex());
  }
  const auto has_changed = [this](const CParagraph& at, int start) {
    return change_ && !change_->from.IsBehind(at, start);
  };
  if (has_changed(*from.paragraph, from.start)) return;
  // Lines that far up haven't changed yet, so they still look as receivers show them.
  LivePieces above = ReadLivePieces(document, from, FindLastParagraph());
  std::erase_if(above, [&](const LivePiece& piece) {
    return !IsSent(piece) || has_changed(*piece.paragraph, piece.index);
  });
  Change below = change_ ? *std::move(change_) : Change();
  change_ = {from, on_viewers_.Find(from, above, std::move(below.on_viewers)), {}};
  // Of open words the others have nothing, so the first piece of these stands for their end.
  const auto open = std::ranges::find_if(above, [this](const LivePiece& piece) {
    return open_words_ && !IsSent(piece, open_words_->sent, open_words_->beginning);
  });
  const bool has_open = open != above.end();
  if (has_open) {
    above.erase(open + 1, above.end());
    below.on_others.clear();
  }
  change_->on_others = on_others_.Find(from, above, std::move(below.on_others));
  if (has_open) on_others_.SetEnd(change_->on_others.back());
}

void OutputLines::Update() {
  if (!IsOn() || !change_) return;
  StayInText(*sent_);
  const bool is_paused = sender_.IsPaused();
  CParagraph& paragraph = writing_.GetParagraph();
  // The label of a paragraph goes out before any word of it, unless an earlier session has sent it.
  const bool is_off_air = is_paused || writing_.GetDocument().GetAirMark() == AirMark::kOffAir;
  // That of somebody who has spoken off the record only goes with his next words.
  const bool has_own_label = paragraph.air().label() == AirMark::kOnAirBefore ||
                             paragraph.air().label() == AirMark::kOffAir;
  if (!has_own_label && paragraph.GetPlainText().empty()) {
    is_off_air ? HideNewLabel(paragraph)
               : paragraph.BeginOnAir(writing_.GetDocument().GetAirMark().switchings);
  }
  if (is_paused) HideChangedLabel(paragraph);
  const Change before = *std::exchange(change_, {});
  const LivePieces now = ReadLivePieces(writing_.GetDocument(), before.from, FindLastParagraph());
  std::size_t kept =
      IsRepeating() ? 0 : CorrectMarkAbove(writing_.GetDocument(), before.on_viewers, now);
  if (kept == 0) kept = EraseWhatIsWrong(before, now);
  SetSent(now, kept);
  if (kept == 0 && !before.on_viewers.empty()) SetNothingSentFrom(before.from);
  if (open_words_ && !IsBehind(open_words_->sent, open_words_->beginning)) open_words_.reset();
  if (SendsAtOnce()) SendFrom(now, kept);
  CorrectTime();
}

/// Whoever is named off the record stays unnamed when somebody else's words are taken back there.
void OutputLines::HideNewLabel(CParagraph& paragraph) {
  if (paragraph.air().label() == AirMark::kUnknown) paragraph.SetLabelAirMark(AirMark::kOffAir);
}

/// A question that was begun on the record may become an answer that nobody gets.
void OutputLines::HideChangedLabel(CParagraph& paragraph) {
  const ParagraphAttributes& before = attributes_in_pause_;
  const bool is_other =
      paragraph.GetLabel() != before.label || paragraph.GetFormat() != before.format;
  if (is_other && paragraph.air().has_begun() && paragraph.GetPlainText().empty()) {
    paragraph.SetLabelAirMark(AirMark::kOffAir);
  }
}

/// Behind an earlier session's text, live text begins a line of its own. A paragraph may also be
/// begun anew where a delete stroke has taken one of that session: viewers can't tell its lines
/// from those. Either way it replaces them.
void OutputLines::ReplaceEarlierLines(const CParagraph& paragraph) {
  const StrokeTime time = paragraph.GetTimeStamp().time;
  const bool bears_gone_time = time <= earlier_time_;
  if (time >= earlier_time_) earlier_time_.reset();  // no other one takes its place
  if (bears_gone_time || HasEarlierText(paragraph)) {
    writing_.GetDocument().AddCorrection(paragraph);
  }
}

/// A paragraph of which receivers have the label alone may be begun anew, at a later time. Viewers
/// go by the time when they look for the lines of a correction. Where they are to have nothing of
/// it, their last line is still what somebody has deleted, and keeps its time until that goes.
void OutputLines::CorrectTime() {
  const CParagraph& paragraph = sent_->GetParagraph();
  const int end = sent_->GetCharIndex() + 1;
  const bool has_label_alone =
      beginning_ != Beginning::kNothing && IsOnAir(writing_.GetDocument(), paragraph) &&
      !HoldsLiveText(paragraph, 0, end) && !HasEarlierText(paragraph, 0, end);
  if (!has_label_alone || sender_.IsPaused() || IsRepeating()) return;
  sender_.TellTime(paragraph);
  line_time_ = paragraph.GetTimeStamp().time;
}

/// Erases what has to go and says how many of the pieces are shown as they should.
std::size_t OutputLines::EraseWhatIsWrong(const Change& before, const LivePieces& now) {
  const ShownPieces& shown = before.on_viewers;
  const std::size_t common = std::min(shown.size(), now.size());
  std::size_t kept = 0;
  while (kept < common && shown[kept].LooksLike(now[kept])) ++kept;
  // Another paragraph may take over a line that looks the same, with what somebody has deleted
  // there.
  if (kept > 0 && shown[kept - 1].paragraph != now[kept - 1].paragraph) {
    writing_.GetDocument().AddCorrection(*now[kept - 1].paragraph);
  }
  const bool grows = kept < now.size() && IsWordChar(now[kept].character);
  if (kept == shown.size() && grows && FollowsOther()) {
    while (kept > 0 && now[kept - 1].IsLetter()) --kept;
  }
  if (kept == shown.size()) {
    if (!BeginsOnLaterLine(now, kept) || now[kept - 1].index == shown[kept - 1].index) return kept;
    kept -= 2;  // the label goes to the line of the first words, with its line break
  }

  const bool word_moves = kept < now.size() && now[kept].kind == LivePiece::kLineBreak;
  // What is held back brings its line break along when it is released.
  while (!SendsAtOnce() && kept > 0 && shown[kept - 1].BeginsLaterLine()) --kept;
  // Viewers only return to the line above by erasing there, so the blank at its end goes as well:
  // it can be spared. A word that moves takes it along: outputs that break lines by themselves do
  // so at blanks.
  const bool line_changes = word_moves || shown[kept].kind == LivePiece::kLineBreak;
  if (line_changes && kept > 0 && shown[kept - 1].IsBlank()) --kept;
  // All receivers get the same text behind what they keep.
  std::size_t wanted;
  do {
    wanted = kept;
    kept = KeepWholeWords(before.on_others, KeepWholeWords(before.on_viewers, kept));
  } while (kept < wanted);
  if (sender_.IsPaused()) NoteStillShown(before.on_others, now, kept);
  EraseBehind(before, now, kept, word_moves ? u"w" : u"");
  return kept;
}

/// A mark that is written in a pause may move its word to the next line. Nobody has erased that
/// yet, and nobody will if the program dies.
void OutputLines::NoteStillShown(const ShownPieces& shown, const LivePieces& now,
                                 std::size_t kept) {
  const auto read_letters = [kept](const auto& pieces) {
    LivePieces letters;
    std::ranges::copy_if(pieces | std::views::drop(kept), std::back_inserter(letters),
                         &LivePiece::IsLetter);
    return letters;
  };
  const LivePieces before = read_letters(shown), letters = read_letters(now);
  const auto looks_alike = [](const LivePiece& a, const LivePiece& b) { return a.LooksLike(b); };
  const auto [old, added] = std::ranges::mismatch(before, letters, looks_alike);
  still_shown_.reset();
  const bool goes_on = added != letters.end() && IsWordChar(added->character);
  if (old != before.end() || added == letters.begin() || goes_on) return;
  const LivePiece& last = *std::prev(added);
  still_shown_.emplace(CDocHandle(writing_.GetDocument(), *last.paragraph, last.index));
}

UnsentText OutputLines::ReadUnsent() const {
  const CDocHandle sent = FindSentToAll();
  return moved_.ReadUnsent(still_shown_ && sent.IsBefore(*still_shown_) ? *still_shown_ : sent);
}

/// Where backspaces lead above a paragraph's beginning, viewers may keep a character. Something
/// else goes when they lack what somebody has just put there, or have got the paragraph as a
/// correction and its words were deleted since.
void OutputLines::CorrectAbove(const Change& before, const LivePieces& now, std::size_t kept,
                               const LivePieces& erased) {
  const auto line = std::ranges::find(erased, LivePiece::kParagraphBreak, &LivePiece::kind);
  if (line == erased.end()) return;
  const bool is_known = kept < before.on_viewers.size() && before.on_viewers[kept].sent_before;
  // In a pause more may be taken back there before they are corrected.
  if (line == erased.begin() && is_known && !sender_.IsPaused()) return;
  const CDocHandle above(writing_.GetDocument(),
                         *(kept > 0 ? now[kept - 1].paragraph : before.from.paragraph));
  MarkLastParagraphsDue(above, above.GetParagraphLength() + static_cast<int>(erased.size()));
}

void OutputLines::EraseBehind(const Change& before, const LivePieces& now, std::size_t kept,
                              std::u16string_view reason) {
  const LivePieces on_viewers = on_viewers_.TakeBehind(before.on_viewers, kept);
  const LivePieces on_others = on_others_.TakeBehind(before.on_others, kept);
  moved_.OnErased(on_others, now);
  if (IsRepeating()) return;
  // The line that has replaced those of an earlier session may be left without its words.
  for (const ShownPiece& piece : before.on_viewers | std::views::drop(kept)) {
    const bool is_head = piece.kind == LivePiece::kHead && IsStillThere(piece.paragraph, writing_);
    if (is_head) ReplaceEarlierLines(*piece.paragraph);
  }
  CorrectAbove(before, now, kept, on_viewers);
  const auto erase = [&](const LivePieces& wrong, Receivers receivers) {
    for (const LivePiece& piece : std::views::reverse(wrong)) {
      sender_.Erase(piece, reason, receivers);
    }
  };
  if (std::ranges::equal(on_viewers, on_others, &LivePiece::LooksLike)) {
    return erase(on_others, Receivers::kAll);
  }
  erase(on_viewers, Receivers::kCorrected);
  erase(on_others, Receivers::kUncorrected);
}

/// An ending goes to everybody at once, since somebody may change the word that they have of it.
/// Returns where the next words begin.
std::size_t OutputLines::SendEnding(const LivePieces& pieces, std::size_t first) {
  const auto is_letter = [](const LivePiece& piece) { return IsWordChar(piece.character); };
  const auto begin = pieces.begin() + static_cast<std::ptrdiff_t>(first);
  if (begin == pieces.begin() || !is_letter(*std::prev(begin))) return first;
  const auto end = std::find_if_not(begin, pieces.end(), is_letter);
  if (end == begin) return first;
  writes_open_words_ = false;
  SendFrom({pieces.begin(), end}, first);
  writes_open_words_ = true;
  return static_cast<std::size_t>(end - pieces.begin());
}

void OutputLines::SendFrom(const LivePieces& pieces, std::size_t first) {
  if (writes_open_words_ && !open_words_) first = SendEnding(pieces, first);
  const auto added = std::span(pieces).subspan(first);
  LivePieces for_others;
  if (writes_open_words_) {
    // What was taken back meanwhile comes again with them.
    if (!open_words_ || sent_->IsBefore(open_words_->sent)) {
      // Behind an earlier session's text they begin a line of their own.
      const bool begins_line = !added.empty() && added.front().kind == LivePiece::kParagraphBreak &&
                               added.front().paragraph == sent_->paragraph();
      open_words_ = {*sent_, begins_line ? Beginning::kNothing : beginning_, Clock::Get().Steady()};
    }
  } else {
    if (!added.empty()) {
      SendOpenWords();
      for_others = on_others_.AddFinished(added, *sent_);
    }
  }
  if (std::ranges::equal(for_others, added, &LivePiece::LooksLike)) {
    sender_.Send(added);
  } else {
    sender_.SendApart(for_others, Receivers::kUncorrected);
    sender_.Send(added, Receivers::kCorrected);
  }
  on_viewers_.Add(added);
  SetSent(pieces, pieces.size());
  for (const LivePiece& piece : added) {
    if (piece.kind != LivePiece::kHead) continue;
    line_time_ = piece.paragraph->GetTimeStamp().time;
    ReplaceEarlierLines(*piece.paragraph);
  }
  CorrectTime();
}

/// Whether more has gone out than up to this character.
bool OutputLines::IsBehind(const CDocHandle& last, Beginning beginning) const {
  return last.IsBefore(*sent_) || (last == *sent_ && beginning < beginning_);
}

void OutputLines::NoteWaiting() {
  if (!IsOn() || IsRepeating() || moved_.IsNoted(FindSentToAll())) return;
  FollowMoved();
  moved_.Note(FindSentToAll());
}

/// Words that are held back bring the blank or the label in front of them along. Where somebody has
/// deleted what had gone out up to there, either is still to come with the next word.
void OutputLines::GoBackToWord(CDocHandle& last, Beginning& beginning) {
  StayInText(last);
  if (!last.IsBeforeParagraphStart()) return;
  while (last.IsBeforeParagraphStart() && last.GetParagraph().Previous()) {
    last.MoveTo(*last.GetParagraph().Previous(), CParagraph::kEverything);
    StayInText(last);
  }
  beginning = last.IsBeforeParagraphStart() ? Beginning::kNothing : Beginning::kHead;
}

void OutputLines::FollowMoved() {
  // A paragraph of which nothing had gone out may have been joined to the one above.
  if (beginning_ != Beginning::kHead && HasSentTextBefore()) beginning_ = Beginning::kHead;
  if (moved_.HaveOthersEdited()) {
    on_others_.FindReturned();
    if (holds_words_ && moved_.IsEndInText()) {
      GoBackToWord(*sent_, beginning_);
      if (open_words_) GoBackToWord(open_words_->sent, open_words_->beginning);
    }
  }
  CDocHandle sent = FindSentToAll();
  moved_.Follow(sent);
  const auto go_on = [&sent](CDocHandle& last, Beginning& beginning) {
    if (!last.IsBefore(sent)) return;
    last.MoveTo(sent.GetParagraph(), sent.GetCharIndex());
    beginning = Beginning::kHead;
  };
  if (open_words_) go_on(open_words_->sent, open_words_->beginning);
  const bool was_gone = beginning_ == Beginning::kNothing;
  go_on(*sent_, beginning_);
  is_split_ |= was_gone && beginning_ != Beginning::kNothing;  // viewers lack its line
  sent.MoveToDocumentEnd();
  if (!holds_words_) moved_.LeaveReturned(sent);
}

void OutputLines::SendOpenWords() {
  if (!open_words_) return;
  FollowMoved();
  const OpenWords open = *std::exchange(open_words_, {});
  const CEngDoc& document = writing_.GetDocument();
  const LiveLine from =
      FindLineBefore(document, open.sent.GetParagraph(), open.sent.GetCharIndex());
  LivePieces pieces = ReadLivePieces(document, from, sent_->GetParagraph());
  std::erase_if(pieces, [&](const LivePiece& piece) {
    return !IsSent(piece) || IsSent(piece, open.sent, open.beginning);
  });
  sender_.SendApart(on_others_.AddFinished(pieces, open.sent), Receivers::kUncorrected);
}

bool OutputLines::SendOpenWordsInTime() {
  constexpr std::chrono::seconds kLongest(2);
  if (!open_words_ || Clock::Get().Steady() - open_words_->time < kLongest) return false;
  SendOpenWords();
  return true;
}

void OutputLines::SendTyped(bool is_over) {
  if (!IsOn() || sender_.IsPaused() || IsRepeating()) return;
  FollowMoved();
  SendOpenWords();
  CDocHandle end(writing_);
  end.MoveToDocumentEnd();
  Release(end);
  sender_.SendApart(on_others_.AddWaiting(*sent_, is_over), Receivers::kUncorrected);
}

void OutputLines::SendChanged(const Stretch& words) {
  if (!IsOn() || sender_.IsPaused() || IsRepeating() || FindSentToAll().IsBefore(words.start)) {
    return;
  }
  sender_.SendApart(on_others_.AddAgain(words, *sent_), Receivers::kUncorrected);
}

void OutputLines::SetSent(const LivePieces& pieces, std::size_t count) {
  if (count == 0) return;
  const LivePiece& last = pieces[count - 1];
  const bool is_break = last.kind == LivePiece::kParagraphBreak;
  beginning_ = is_break ? Beginning::kLineBreak : Beginning::kHead;
  is_split_ = IsSplit();
  const int before = last.kind == LivePiece::kCharacter ? last.index : last.index - 1;
  sent_->MoveTo(*last.paragraph, holds_words_ ? FindLastSent(pieces, count) : before);
  if (last.kind != LivePiece::kCharacter) SkipEarlierText();
  if (!is_split_) line_of_ = last.paragraph->GetId();
}

/// Notes that nothing from a line on has gone out. Text may then go on in a paragraph of which
/// receivers have nothing.
void OutputLines::SetNothingSentFrom(const LiveLine& line) {
  sent_->MoveTo(*line.paragraph, std::min(line.start, line.paragraph->GetTextLength()) - 1);
  SkipEarlierText();
  const CParagraph& paragraph = sent_->GetParagraph();
  const bool has_begun = paragraph.air().has_begun() || HasEarlierText(paragraph);
  beginning_ = has_begun ? Beginning::kHead : Beginning::kNothing;
  ForgetSplit();
}

// Text that is held back ------------------------------------------------------------------------

void OutputLines::Release(const CDocHandle& limit) {
  if (!IsOn() || sender_.IsPaused() || IsRepeating() || !sent_->IsBefore(limit)) return;
  FollowMoved();
  moved_.LeaveReturned(limit);
  StayInText(*sent_);
  const CEngDoc& document = writing_.GetDocument();
  const LiveLine from = FindLineBefore(document, sent_->GetParagraph(), sent_->GetCharIndex());
  LivePieces pieces = ReadLivePieces(document, from, limit.GetParagraph(), limit.GetCharIndex());
  // The head of a paragraph goes out with its first word.
  const bool is_end = limit.GetCharIndex() == CParagraph::kEverything;
  while (!is_end && !pieces.empty() && pieces.back().kind != LivePiece::kCharacter) {
    pieces.pop_back();
  }
  const auto first =
      std::ranges::find_if_not(pieces, [this](const LivePiece& piece) { return IsSent(piece); });
  // All of it has gone out, and perhaps more, such as the head of a paragraph whose words are gone.
  if (first == pieces.end()) return;
  if (!writes_open_words_) SendOpenWords();
  SendFrom(pieces, static_cast<std::size_t>(first - pieces.begin()));
}

void OutputLines::ReleaseAll() {
  CDocHandle end(writing_);
  end.SetCharIndex(CParagraph::kEverything);
  Release(end);
}

}  // namespace quorvex
