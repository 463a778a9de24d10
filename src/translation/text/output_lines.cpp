#include "translation/text/output_lines.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "core/text/nearest_letters.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/model/text_codes.h"
#include "document/pages/pagination.h"
#include "realtime/air_lines.h"
#include "settings/user_set.h"
#include "translation/text/unsent_text.h"

namespace quorvex {

namespace {

/// In characters: more than any one unit takes back.
constexpr int kReach = 128;
constexpr int kPastEnd = CParagraph::kEverything;

bool IsBlankLine(const CEngDoc& document, const CParagraph& paragraph) {
  return paragraph.GetPlainText().empty() && GetLabelText(document, paragraph).empty() &&
         GetFormatDefinition(document, paragraph).text == 0;
}

/// Where the text of each translation begins, by the strokes before it; -1: by one that began
/// before.
std::map<int, int> FindTranslations(const CodedText& text, int from, int to) {
  std::map<int, int> starts;
  int before = -1, strokes = 0;
  for (int i = from; i < to;) {
    if (text.IsTextAt(i)) {
      if (text.At(i) != u' ') starts.emplace(before, i);
      ++i;
      continue;
    }
    const TextCode code = ReadCode(text.units(), i);
    if (code.code == kStrokesCode) {
      before = strokes;
      strokes += std::max(code.value, 1);
    }
    i += code.length;
  }
  return starts;
}

}  // namespace

bool OutputLines::Piece::LooksLike(const Piece& other) const {
  return kind == other.kind && character == other.character && font == other.font &&
         text == other.text;
}

bool OutputLines::Piece::MayBe(const Piece& sent) const {
  return is_hidden ? sent.kind == kCharacter : LooksLike(sent);
}

void OutputLines::Start() {
  if (left_at_) return BeginBehind(*std::exchange(left_at_, {}));
  MoveToEnd();
  CParagraph& paragraph = writing_.GetParagraph();
  const bool is_empty = paragraph.GetPlainText().empty();
  if (is_empty) paragraph.BeginOnAir();
  // Receivers have what an earlier session has begun as a line of its own, from which nothing can
  // be taken back any more. They lack text that was written while nothing went out.
  const bool has_unknown_text = HasUnknownText(paragraph);
  const bool goes_on = !is_empty && (paragraph.air().has_begun() || has_unknown_text);
  break_is_due_ = head_is_due_ = !goes_on;
  line_is_due_ = true;
  if (goes_on && !has_unknown_text) split_ = line_of_;
}

/// In the midst of what an interrupted session has written.
void OutputLines::BeginBehind(const CDocHandle& sent) {
  sent_.emplace(sent);
  // That character may have been taken back.
  const CodedText& text = sent_->GetParagraph().text();
  sent_->SetCharIndex(std::min(sent_->GetCharIndex(), text.PreviousText(text.size())));
  screen_.clear();
  break_is_due_ = head_is_due_ = sent_->IsBeforeParagraphStart();
  line_is_due_ = true;
  font_ = sent_->GetRunAttributes().font;
  split_ = 0;
  line_of_ = sent_->GetParagraphId();
}

CDocHandle OutputLines::FindSent() const {
  if (sent_ || left_at_) return sent_ ? *sent_ : *left_at_;
  CDocHandle end(writing_);
  end.SetCharIndex(end.GetParagraphLength() - 1);
  return end;
}

void OutputLines::BeginRepeating() { repeated_from_ = FindSent(); }

void OutputLines::EndRepeating(const CDocHandle& sent) {
  const CDocHandle from = *std::exchange(repeated_from_, {});
  if (!from.IsBefore(sent)) return;
  // Their lines are an earlier session's, from which nothing can be taken back any more.
  ForgetAirMarks(from, sent);
  IsOn() ? BeginBehind(sent) : GoOnBehind(sent);
}

void OutputLines::SkipToEnd(bool font_is_unknown) {
  if (!IsOn()) return;
  MoveToEnd();
  if (font_is_unknown || font_ != 0) font_ = -1;
}

void OutputLines::MoveToEnd() {
  screen_.clear();
  sent_.emplace(writing_);
  sent_->SetCharIndex(sent_->GetParagraphLength() - 1);
  break_is_due_ = line_is_due_ = false;
  head_is_due_ = writing_.GetParagraph().GetPlainText().empty();
  font_ = writing_.GetRunAttributes().font;
  ForgetSplit();
}

void OutputLines::Pause(bool can_take_back) {
  paused_ = true;
  takes_back_in_pause_ = can_take_back;
}

void OutputLines::GoOn() {
  if (!std::exchange(paused_, false)) return;
  for (const auto& [event, text] : std::exchange(erasures_, {})) send_(event, text, &writing_);
  CDocHandle end(writing_);
  end.MoveToParagraphEnd();
  if (!holds_words_) Release(end);
  CorrectTime();
}

// What receivers show ---------------------------------------------------------------------------

/// Where the last line begins of which receivers have something, among the first `lines` of the
/// paragraph.
std::optional<int> OutputLines::FindShownLine(const CParagraph& paragraph,
                                              std::size_t lines) const {
  const auto& starts = writing_.GetDocument().pagination().GetLines(paragraph);
  for (std::size_t i = std::min(lines, starts.size()); i-- > 0;) {
    const int end = i + 1 < starts.size() ? starts[i + 1].start : paragraph.GetTextLength();
    if (HoldsLiveText(paragraph, starts[i].start, end)) return starts[i].start;
  }
  return {};
}

/// A line that a change at the index leaves as it is: the one before that with the index or, at the
/// beginning of a paragraph, the last line of the paragraph before.
OutputLines::Line OutputLines::LineBefore(CParagraph& paragraph, int index) const {
  const CEngDoc& document = writing_.GetDocument();
  if (IsOnAir(document, paragraph)) {
    const int line = document.pagination().FindLine(paragraph, std::max(index - kReach, 0));
    if (const auto start = FindShownLine(paragraph, static_cast<std::size_t>(line))) {
      return {&paragraph, *start};
    }
  }
  for (CParagraph* before = paragraph.Previous(); before; before = before->Previous()) {
    // A paragraph that is only a blank line is passed over, too: it can't be taken back by itself.
    if (!IsOnAir(document, *before) || IsBlankLine(document, *before)) continue;
    return {before, FindShownLine(*before, std::string::npos).value_or(0)};
  }
  // Receivers have nothing above. Begin at the end of the paragraph before, to which this one may
  // be joined.
  if (paragraph.Previous()) return {paragraph.Previous(), kPastEnd};
  return {&paragraph, 0};
}

OutputLines::Pieces OutputLines::Read(const Line& from, const CParagraph& last, int end) const {
  Pieces pieces;
  for (CParagraph* paragraph = from.paragraph; paragraph; paragraph = paragraph->Next()) {
    const bool is_last = paragraph == &last;
    if (IsOnAir(writing_.GetDocument(), *paragraph)) {
      ReadParagraph(*paragraph, paragraph == from.paragraph ? from.start : 0,
                    is_last ? end : kPastEnd, pieces);
    }
    if (is_last) break;
  }
  return pieces;
}

void OutputLines::ReadParagraph(CParagraph& paragraph, int from, int end, Pieces& pieces) const {
  const CEngDoc& document = writing_.GetDocument();
  for (const AirLine& line : ReadAirLines(document, paragraph, AirScope::kLiveText, from)) {
    if (line.start >= end && end != kPastEnd) break;
    if (line.begins_paragraph) {
      const bool blank_line = document.header().layout.military && paragraph.GetSpacing() > 1;
      pieces.push_back(
          {Piece::kParagraphBreak, &paragraph, line.start, 0, 0, blank_line ? " " : ""});
      pieces.push_back({Piece::kHead, &paragraph, line.start, 0, 0, line.margin});
    } else {
      pieces.push_back({Piece::kLineBreak, &paragraph, line.start});
      pieces.push_back({Piece::kIndent, &paragraph, line.start, 0, 0, line.margin});
    }
    for (const AirCharacter& shown : line.text) {
      if (shown.index >= end) break;
      pieces.push_back({.kind = Piece::kCharacter,
                        .paragraph = &paragraph,
                        .index = shown.index,
                        .character = shown.character,
                        .font = shown.font,
                        .is_hidden = shown.is_hidden});
    }
  }
  // A line only begins for receivers when there is something on it.
  while (!pieces.empty() && (pieces.back().IsBlank() || pieces.back().BeginsLaterLine())) {
    pieces.pop_back();
  }
}

bool OutputLines::IsMoreToSend() const {
  if (!IsOn()) return false;
  const CEngDoc& document = writing_.GetDocument();
  for (const AirCharacter& shown :
       ReadAirText(document, sent_->GetParagraph(), sent_->GetCharIndex() + 1, kPastEnd,
                   AirScope::kLiveText)) {
    if (shown.character != u' ') return true;
  }
  const CParagraph* later = sent_->GetParagraph().Next();
  while (later && !IsOnAir(document, *later)) later = later->Next();
  return later != nullptr;
}

int OutputLines::GetSplitParagraph() const { return line_is_due_ ? 0 : FindSplitParagraph(); }

int OutputLines::FindSplitParagraph() const {
  if (!IsOn()) return 0;
  if (split_ != 0) return split_;
  return sent_->GetParagraphId() == line_of_ ? 0 : line_of_;
}

void OutputLines::ForgetSplit(bool is_sent_anew) {
  if (is_sent_anew) screen_.clear();
  split_ = 0;
  if (IsOn()) line_of_ = sent_->GetParagraphId();
}

/// Whether the paragraphs that receivers show are all still there: joining removes one.
bool OutputLines::HasParagraphsOfScreen() const {
  std::size_t rest = screen_.size();
  for (const CParagraph* at = writing_.paragraph(); at && rest > 0; at = at->Previous()) {
    while (rest > 0 && screen_[rest - 1].paragraph == at) --rest;
  }
  return rest == 0;
}

void OutputLines::PassOn(CParagraph& paragraph, int from, int to, int end) {
  if (!IsOn()) return;
  const CodedText& text = paragraph.text();
  // Whatever they read, strokes stay in their order.
  const std::map<int, int> old_starts = FindTranslations(text, from, to);
  const std::map<int, int> new_starts = FindTranslations(text, to, end);
  int last = -1;
  for (Piece& piece : screen_) {
    if (!piece.place || piece.place->paragraph() != &paragraph) continue;
    const int index = piece.place->index();
    if (index < from || index >= to) continue;
    const auto old =
        std::ranges::find(old_starts, text.SkipCodes(index), &std::pair<const int, int>::second);
    const auto now = old == old_starts.end() ? new_starts.end() : new_starts.find(old->first);
    if (now == new_starts.end() || now->second == last) {
      piece.place.reset();
    } else {
      piece.place->SetIndex(last = now->second);
    }
  }
  if (sent_->paragraph() != &paragraph || sent_->index() < from || sent_->index() >= to) return;
  const auto next_old = std::ranges::find_if(
      old_starts, [this](const auto& start) { return start.second > sent_->index(); });
  const auto next =
      next_old == old_starts.end() ? new_starts.end() : new_starts.lower_bound(next_old->first);
  int sent = (next == new_starts.end() ? end : next->second) - 1;
  while (sent >= to && (!text.IsTextAt(sent) || text.At(sent) == u' ')) --sent;
  if (sent >= to) sent_->SetIndex(sent);
}

void OutputLines::OnResent(CParagraph& paragraph) {
  if (!HasParagraphsOfScreen()) return screen_.clear();
  const auto is_old = [&](const Piece& piece) { return piece.paragraph == &paragraph; };
  const auto place = std::ranges::find_if(screen_, is_old) - screen_.begin();
  if (place == std::ssize(screen_)) return;
  constexpr int kTooLong = 10'000;  // to be read while strokes wait
  if (paragraph.GetTextLength() > kTooLong) return screen_.clear();
  std::erase_if(screen_, is_old);
  Pieces now;
  ReadParagraph(paragraph, 0, kPastEnd, now);
  AddToScreen(place, std::move(now));
}

void OutputLines::AddToScreen(std::ptrdiff_t at, Pieces pieces) {
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    Piece& piece = pieces[i];
    const bool begins_word = i == 0 || !pieces[i - 1].IsLetter();
    if (piece.IsLetter() ? !begins_word : !piece.HasPlace()) continue;
    piece.place =
        std::make_shared<CDocHandle>(writing_.GetDocument(), *piece.paragraph, piece.GetPlace());
  }
  screen_.insert(screen_.begin() + at, std::make_move_iterator(pieces.begin()),
                 std::make_move_iterator(pieces.end()));
}

// Changes ---------------------------------------------------------------------------------------

bool OutputLines::IsSent(const Piece& piece) const {
  if (piece.paragraph != sent_->paragraph())
    return piece.paragraph->IsBefore(sent_->GetParagraph());
  if (piece.kind == Piece::kParagraphBreak) return !break_is_due_;
  if (piece.kind == Piece::kHead) return !head_is_due_;
  return piece.index <= sent_->GetCharIndex();
}

void OutputLines::Prepare(CParagraph& paragraph, int index) {
  if (!IsOn()) return;
  const Line from = LineBefore(paragraph, index);
  if (changed_from_ && !changed_from_->IsBehind(*from.paragraph, from.start)) return;
  // Lines that far up haven't changed yet, so they still look as receivers show them.
  Pieces above = Read(from, writing_.GetParagraph(), kPastEnd);
  if (changed_from_) {
    const auto end = std::ranges::find_if(above, [this](const Piece& piece) {
      return !changed_from_->IsBehind(*piece.paragraph, piece.index);
    });
    above.erase(end, above.end());
  }
  std::erase_if(above, [this](const Piece& piece) { return !IsSent(piece); });
  Cuts cuts = FindOnScreen(from, above);
  if (!cuts_.empty() && cuts_.front()) cuts.back() = cuts_.front();
  if (!cuts_.empty()) cuts.insert(cuts.end(), cuts_.begin() + 1, cuts_.end());
  cuts_ = std::move(cuts);
  shown_.insert(shown_.begin(), std::make_move_iterator(above.begin()),
                std::make_move_iterator(above.end()));
  changed_from_ = from;
}

void OutputLines::Update(bool can_take_back) {
  if (!IsOn() || !changed_from_) return;
  CParagraph& paragraph = writing_.GetParagraph();
  // The label of a paragraph goes out before any word of it.
  if (!paused_ && paragraph.GetPlainText().empty()) paragraph.BeginOnAir();
  if (paused_) can_take_back = takes_back_in_pause_;
  const Line from = *changed_from_;
  const bool had_something = !shown_.empty();
  const Pieces now = Read(from, writing_.GetParagraph(), kPastEnd);
  const std::size_t kept = can_take_back ? EraseWhatIsWrong(now) : KeepText(now);
  changed_from_.reset();
  shown_.clear();
  cuts_.clear();
  SetSent(now, kept);
  if (kept == 0 && had_something) SetNothingSentFrom(from);
  if (SendsAtOnce()) SendFrom(now, kept);
  CorrectTime();
}

/// A paragraph that has its label at most may be begun anew, at a later time. Viewers go by the
/// time when they look for the lines of a correction.
void OutputLines::CorrectTime() {
  const CParagraph& paragraph = sent_->GetParagraph();
  const bool has_no_text =
      !break_is_due_ && !HoldsLiveText(paragraph, 0, sent_->GetCharIndex() + 1);
  if (has_no_text && !paused_ && !IsRepeating()) TellTime(paragraph);
}

/// Tells receivers the time of the line that was begun for the paragraph, unless they know it.
void OutputLines::TellTime(const CParagraph& paragraph) {
  const StrokeTime time = paragraph.GetTimeStamp().time;
  if (std::exchange(time_, time) == time) return;
  send_(OutputEvent::kTimecode, TimecodeText(time), &writing_);
}

/// Erases what has to go and says how many of the pieces are shown as they should.
std::size_t OutputLines::EraseWhatIsWrong(const Pieces& now) {
  const std::size_t common = std::min(shown_.size(), now.size());
  std::size_t kept = 0;
  while (kept < common && shown_[kept].LooksLike(now[kept])) ++kept;
  if (kept == shown_.size()) return kept;

  const bool word_moves = kept < now.size() && now[kept].kind == Piece::kLineBreak;
  // What is held back brings its line break along when it is released.
  while (!SendsAtOnce() && kept > 0 && shown_[kept - 1].BeginsLaterLine()) --kept;
  // Viewers only return to the line above by erasing there, so the blank at its end goes as well:
  // it can be spared. A word that moves takes it along: outputs that break lines by themselves do
  // so at blanks.
  const bool line_changes = word_moves || shown_[kept].kind == Piece::kLineBreak;
  if (line_changes && kept > 0 && shown_[kept - 1].IsBlank()) --kept;
  for (const Piece& piece : std::views::reverse(TakeFromScreen(kept))) {
    Erase(piece, word_moves ? "w" : "");
  }
  return kept;
}

/// Text may have become another since it was sent, by a global or by hand, so words are found by
/// their places.
OutputLines::Cuts OutputLines::FindOnScreen(const Line& from, const Pieces& pieces) const {
  const auto is_above = [&](const CDocHandle& place) {
    return from.IsBehind(place.GetParagraph(), std::max(place.index(), 0));
  };
  auto first = std::ssize(screen_);
  while (first > 0 && !(screen_[first - 1].place && is_above(*screen_[first - 1].place))) --first;
  std::vector<std::ptrdiff_t> placed;
  for (auto i = first; i < std::ssize(screen_); ++i) {
    if (screen_[i].place) placed.push_back(i);
  }
  Cuts cuts(pieces.size() + 1);
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    const Piece& piece = pieces[i];
    const auto is_here = [&](std::ptrdiff_t at) {
      const CDocHandle& place = *screen_[at].place;
      return piece.HasPlace() && place.paragraph() == piece.paragraph &&
             place.index() == piece.GetPlace();
    };
    // The place of a word that somebody has deleted is that of the next one.
    const auto own = std::ranges::find_if(placed.rbegin(), placed.rend(), is_here);
    if (own != placed.rend()) cuts[i] = *own;
    if (cuts[i] && *cuts[i] < std::ssize(screen_) && piece.MayBe(screen_[*cuts[i]])) {
      cuts[i + 1] = *cuts[i] + 1;
    }
    if (own == placed.rend()) continue;
    // Lines may have been broken otherwise.
    std::size_t gap = i;
    std::ptrdiff_t cut = *own;
    while (gap > 0 && pieces[gap - 1].IsBetweenWords()) --gap;
    while (cut > 0 && screen_[cut - 1].IsBetweenWords()) --cut;
    if (gap < i) cuts[gap] = cut;
  }
  return cuts;
}

/// What receivers show behind the pieces that stay. A word that they have otherwise goes as a
/// whole.
OutputLines::Pieces OutputLines::TakeFromScreen(std::size_t& kept) {
  std::size_t known = kept + 1;
  while (known > 0 && !cuts_[known - 1]) --known;
  Pieces taken;
  if (known > 0) {
    kept = known - 1;
  } else {
    // It was sent before anything that stands on the screen.
    for (known = kept; known < shown_.size() && !cuts_[known]; ++known) {
      taken.push_back(shown_[known]);
    }
    ++known;
  }
  const auto cut = screen_.begin() + cuts_[known - 1].value_or(std::ssize(screen_));
  taken.insert(taken.end(), cut, screen_.end());
  screen_.erase(cuts_[known - 1] ? cut : screen_.begin(), screen_.end());
  return taken;
}

/// The same for receivers that can't take text back. Only letters are compared: lines that were
/// broken in other places stay as they are.
std::size_t OutputLines::KeepText(const Pieces& now) {
  screen_.clear();
  auto kept = now.begin();
  for (auto shown = shown_.begin(); shown != shown_.end(); ++shown) {
    if (!shown->IsLetter()) continue;
    const auto next = std::find_if(kept, now.end(), std::mem_fn(&Piece::IsLetter));
    if (next == now.end() || next->character != shown->character) {
      for (; shown != shown_.end(); ++shown) {
        if (shown->kind == Piece::kCharacter) Erase(*shown, {});
      }
      return static_cast<std::size_t>(kept - now.begin());
    }
    kept = next + 1;
  }
  // The label of a paragraph may be another one now.
  const auto is_known = [this](const Piece& piece) {
    return piece.kind != Piece::kHead ||
           std::any_of(shown_.begin(), shown_.end(), [&piece](const Piece& shown) {
             return shown.paragraph == piece.paragraph && shown.LooksLike(piece);
           });
  };
  kept = std::find_if(kept, now.end(),
                      [&](const Piece& piece) { return !IsSent(piece) || !is_known(piece); });
  return static_cast<std::size_t>(kept - now.begin());
}

void OutputLines::Erase(const Piece& piece, std::string_view reason) {
  if (IsRepeating()) return;
  const auto tell = [this](OutputEvent event, std::string_view text) {
    paused_ ? void(erasures_.emplace_back(event, text)) : send_(event, text, &writing_);
  };
  switch (piece.kind) {
    case Piece::kCharacter:
      if (!IsLiteralMark(piece.character)) tell(OutputEvent::kBackspace, reason);
      break;
    case Piece::kIndent:
      if (!piece.text.empty()) tell(OutputEvent::kTakeBack, piece.text);
      break;
    case Piece::kHead:
      tell(OutputEvent::kTakeBackParagraph, piece.text);
      break;
    case Piece::kParagraphBreak:
    case Piece::kLineBreak:
      tell(OutputEvent::kTakeBackLineEnd, {});
      if (!piece.text.empty()) tell(OutputEvent::kTakeBackLineEnd, {});
      break;
  }
}

void OutputLines::SendFrom(const Pieces& pieces, std::size_t first) {
  CEngDoc& document = writing_.GetDocument();
  std::u16string text;
  CDocHandle place(writing_);
  // Text goes out word by word, since each may be redacted before it reaches its receivers.
  const auto send_text = [&] {
    if (text.empty()) return;
    send_(OutputEvent::kWord, {}, &place);
    send_(OutputEvent::kText, ToNearestLetters(text), &writing_);
    text.clear();
  };
  // Viewers learn page, line and time from a line's beginning, so the first text needs one too.
  if (first < pieces.size() && std::exchange(line_is_due_, false) && !pieces[first].IsBreak()) {
    std::size_t word = first;
    while (word + 1 < pieces.size() && pieces[word].IsBlank()) ++word;
    const CDocHandle line(document, *pieces[word].paragraph, pieces[word].index);
    send_(OutputEvent::kEndOfLine, {}, &line);
  }
  for (std::size_t i = first; i < pieces.size(); ++i) {
    const Piece& piece = pieces[i];
    if (piece.kind == Piece::kCharacter) {
      if (piece.font != font_) {
        send_text();
        font_ = piece.font;
        const int shown = font_ != 0 ? font_ : GetFormatDefinition(document, *piece.paragraph).font;
        send_(OutputEvent::kAttributes, AttributesText(document.GetFont(shown), document.user()),
              &writing_);
      }
      if (piece.IsBlank() && !text.ends_with(u' ')) send_text();
      if (text.empty()) place.MoveTo(*piece.paragraph, piece.index);
      text += piece.character;
      continue;
    }
    send_text();
    const CDocHandle line(document, *piece.paragraph, piece.index);
    switch (piece.kind) {
      case Piece::kParagraphBreak:
        time_ = piece.paragraph->GetTimeStamp().time;
        send_(OutputEvent::kEndOfLine, {}, &line);
        if (!piece.text.empty()) send_(OutputEvent::kEndOfLine, {}, &line);
        break;
      case Piece::kHead:
        TellTime(*piece.paragraph);
        send_(OutputEvent::kText, {}, &line);
        send_(OutputEvent::kParagraph, piece.text, &line);
        break;
      case Piece::kLineBreak:
        send_(OutputEvent::kEndOfLine, line_end::kInside, &line);
        break;
      default:
        send_(OutputEvent::kLineText, piece.text, &line);
        break;
    }
  }
  send_text();
  constexpr std::size_t kMostPieces = 2000;
  AddToScreen(std::ssize(screen_),
              {pieces.begin() + static_cast<std::ptrdiff_t>(first), pieces.end()});
  if (screen_.size() > 2 * kMostPieces) screen_.erase(screen_.begin(), screen_.end() - kMostPieces);
  SetSent(pieces, pieces.size());
  CorrectTime();
}

void OutputLines::SetSent(const Pieces& pieces, std::size_t count) {
  if (count == 0) return;
  const Piece& last = pieces[count - 1];
  break_is_due_ = false;
  head_is_due_ = last.kind == Piece::kParagraphBreak;
  const int index = last.kind == Piece::kCharacter ? last.index : last.index - 1;
  split_ = FindSplitParagraph();
  sent_->MoveTo(*last.paragraph, index);
  line_of_ = last.paragraph->GetId();
}

/// Notes that nothing from a line on has gone out. Text may then go on in a paragraph of which
/// receivers have nothing.
void OutputLines::SetNothingSentFrom(const Line& line) {
  CParagraph& paragraph = *line.paragraph;
  break_is_due_ = head_is_due_ = !paragraph.air().has_begun() && !HasUnknownText(paragraph);
  sent_->MoveTo(paragraph, std::min(line.start, paragraph.GetTextLength()) - 1);
  ForgetSplit();
}

// Text that is held back ------------------------------------------------------------------------

void OutputLines::Release(const CDocHandle& limit) {
  if (!IsOn() || paused_ || IsRepeating() || !sent_->IsBefore(limit)) return;
  const Line from = LineBefore(sent_->GetParagraph(), sent_->GetCharIndex());
  Pieces pieces = Read(from, limit.GetParagraph(), limit.GetCharIndex());
  // The head of a paragraph goes out with its first word.
  const bool is_end = limit.GetCharIndex() == kPastEnd;
  while (!is_end && !pieces.empty() && pieces.back().kind != Piece::kCharacter) pieces.pop_back();
  const auto first = std::find_if(pieces.begin(), pieces.end(),
                                  [this](const Piece& piece) { return !IsSent(piece); });
  // All of it has gone out, and perhaps more, such as the head of a paragraph whose words are gone.
  if (first == pieces.end()) return;
  SendFrom(pieces, static_cast<std::size_t>(first - pieces.begin()));
}

void OutputLines::ReleaseAll() {
  CDocHandle end(writing_);
  end.SetCharIndex(kPastEnd);
  Release(end);
}

}  // namespace quorvex
