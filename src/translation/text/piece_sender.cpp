#include "translation/text/piece_sender.h"

#include <algorithm>
#include <optional>
#include <unordered_set>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/model/text_codes.h"

namespace quorvex {

void PieceSender::Begin(int font) {
  has_begun_ = others_have_begun_ = false;
  font_ = font;
}

void PieceSender::GoOnBehindOther(int font, Receivers receivers) {
  has_begun_ |= receivers == Receivers::kAll;
  others_have_begun_ = true;
  font_ = font;
}

void PieceSender::GoOn() {
  is_paused_ = false;
  SendErasures();
}

void PieceSender::SendErasures() {
  for (const auto& [event, text, receivers] : std::exchange(erasures_, {})) {
    send_(event, text, &writing_, receivers);
  }
}

void PieceSender::TellTime(const CParagraph& paragraph) {
  if (!has_begun_) return;  // the last line that they know is another paragraph's
  const StrokeTime time = paragraph.GetTimeStamp().time;
  if (std::exchange(time_, time) == time) return;
  Tell(OutputEvent::kTimecode, TimecodeText(time), &writing_);
}

/// Whether these receivers lose nothing in the pause but the end of their last line.
bool PieceSender::TakesBackLastWord(Receivers receivers) const {
  return std::ranges::none_of(erasures_, [receivers](const Erasure& each) {
    const bool is_theirs = each.receivers == receivers || each.receivers == Receivers::kAll ||
                           receivers == Receivers::kAll;
    return is_theirs && each.event != OutputEvent::kBackspace;
  });
}

void PieceSender::Erase(const LivePiece& piece, std::u16string_view reason, Receivers receivers) {
  // What they show is an earlier session's, and perhaps words that some have just got back.
  if (!(receivers == Receivers::kUncorrected ? others_have_begun_ : has_begun_)) return;
  const auto tell = [&](OutputEvent event, const EventText& text) {
    if (!is_paused_) return send_(event, text, &writing_, receivers);
    erasures_.push_back({event, text, receivers});
    // Otherwise a word that an output still holds back would go out meanwhile.
    if (TakesBackLastWord(receivers)) send_(OutputEvent::kTakeBackHeld, {}, &writing_, receivers);
  };
  if (receivers != Receivers::kCorrected && piece.letter != 0) erased_.push_back(piece.letter);
  switch (piece.kind) {
    case LivePiece::kCharacter:
      if (!IsLiteralMark(piece.character)) tell(OutputEvent::kBackspace, reason);
      break;
    case LivePiece::kIndent:
      if (!piece.text.empty()) tell(OutputEvent::kTakeBack, piece.text);
      break;
    case LivePiece::kHead:
      tell(OutputEvent::kTakeBackParagraph, piece.text);
      break;
    case LivePiece::kParagraphBreak:
    case LivePiece::kLineBreak:
      tell(OutputEvent::kTakeBackLineEnd, {});
      if (!piece.text.empty()) tell(OutputEvent::kTakeBackLineEnd, {});
      break;
  }
}

void PieceSender::SendApart(std::span<const LivePiece> pieces, Receivers receivers) {
  PieceSender apart(*this);
  apart.Send(pieces, receivers);
  has_begun_ = apart.has_begun_;
  others_have_begun_ = apart.others_have_begun_;
  if (apart.font_ != font_) font_ = -1;
  erased_ = std::move(apart.erased_);
}

/// Viewers learn page, line and time from a line's beginning, so the first text needs one too,
/// whoever gets it.
void PieceSender::BeginFirstLine(std::span<const LivePiece> pieces, Receivers receivers) {
  const bool is_new = receivers != Receivers::kUncorrected && !has_begun_;
  const bool is_new_to_others = receivers != Receivers::kCorrected && !others_have_begun_;
  if (pieces.empty() || (!is_new && !is_new_to_others)) return;
  has_begun_ |= is_new;
  others_have_begun_ |= is_new_to_others;
  if (pieces.front().IsBreak()) return;
  receivers_ = !is_new            ? Receivers::kUncorrected
               : is_new_to_others ? Receivers::kAll
                                  : Receivers::kCorrected;
  std::size_t word = 0;
  while (word + 1 < pieces.size() && pieces[word].IsBlank()) ++word;
  const CDocHandle line(writing_.GetDocument(), *pieces[word].paragraph, pieces[word].index);
  Tell(OutputEvent::kEndOfLine, {}, &line);
}

void PieceSender::Send(std::span<const LivePiece> pieces, Receivers receivers) {
  BeginFirstLine(pieces, receivers);
  receivers_ = receivers;
  CEngDoc& document = writing_.GetDocument();
  std::u16string text;
  CDocHandle place(writing_);
  std::shared_ptr<const UnfinishedText::Text> late;  // to which the word belongs
  // Whoever keeps what he got has words that only move to another line.
  std::unordered_set<LetterId> erased;
  if (receivers != Receivers::kCorrected && !pieces.empty()) {
    erased.insert(erased_.begin(), erased_.end());
    erased_.clear();
  }
  const LetterIds letters = erased.empty() ? LetterIds() : GetLetters(document, pieces);
  std::optional<bool> has_moved;  // none while the word has no letters
  // Text goes out word by word, since each may be redacted before it reaches its receivers.
  const auto send_text = [&] {
    if (text.empty()) return;
    // One that was off alone when somebody has typed the word doesn't get it late.
    const std::u16string typed_after = late ? IntToWideText(late->mark.switchings) : u"";
    Tell(OutputEvent::kWord, has_moved.value_or(false) && !late ? u"w" : typed_after, &place);
    Tell(OutputEvent::kText, text, &writing_);
    text.clear();
  };
  int switchings = 0;
  for (const LivePiece& piece : pieces) {
    if (piece.kind == LivePiece::kCharacter) {
      if (piece.font != font_) {
        send_text();
        SendFont(piece);
      }
      if (piece.IsBlank() && !text.ends_with(u' ')) send_text();
      // A single output may have been switched in the midst of a word. Marks belong to what they
      // end.
      const AirMark mark = piece.paragraph->air().At(piece.index);
      const bool ends_text = IsClosingPunctuation(piece.character);
      const auto begins_word = [&text] { return text.find_first_not_of(u' ') == text.npos; };
      if (!begins_word() && !ends_text && mark.switchings != switchings) send_text();
      if (!ends_text) switchings = mark.switchings;
      // Between the blanks and their word there may be text that nobody gets.
      if (begins_word()) {
        place.MoveTo(*piece.paragraph, piece.index);
        late = piece.late;
        has_moved.reset();
      }
      if (IsWordChar(piece.character)) {
        const auto number = static_cast<std::size_t>(&piece - pieces.data());
        has_moved = has_moved.value_or(!erased.empty()) && erased.contains(letters[number]);
      }
      text += piece.character;
      continue;
    }
    send_text();
    const CDocHandle line(document, *piece.paragraph, piece.index);
    switch (piece.kind) {
      case LivePiece::kParagraphBreak:
        time_ = piece.paragraph->GetTimeStamp().time;
        Tell(OutputEvent::kEndOfLine, {}, &line);
        if (!piece.text.empty()) Tell(OutputEvent::kEndOfLine, {}, &line);
        break;
      case LivePiece::kHead:
        TellTime(*piece.paragraph);
        Tell(OutputEvent::kText, {}, &line);
        Tell(OutputEvent::kParagraph, piece.text, &line);
        break;
      case LivePiece::kLineBreak:
        Tell(OutputEvent::kEndOfLine, line_end::kInside, &line);
        break;
      default:
        Tell(OutputEvent::kLineText, piece.text, &line);
        break;
    }
  }
  send_text();
  receivers_ = Receivers::kAll;
}

void PieceSender::SendFont(const LivePiece& piece) {
  const CEngDoc& document = writing_.GetDocument();
  font_ = piece.font;
  const int shown = font_ != 0 ? font_ : GetFormatDefinition(document, *piece.paragraph).font;
  Tell(OutputEvent::kAttributes, AttributesText(document.GetFont(shown), document.user()),
       &writing_);
}

}  // namespace quorvex
