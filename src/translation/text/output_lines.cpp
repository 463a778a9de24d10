#include "translation/text/output_lines.h"

#include <algorithm>

#include "core/text/nearest_letters.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/pages/pagination.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

/// More than any one unit takes back.
constexpr int kReach = 128;
constexpr int kPastEnd = CParagraph::kEverything;

std::string Blanks(int count) {
  return std::string(static_cast<std::size_t>(std::max(count, 0)), ' ');
}

bool IsShown(const CEngDoc& document, const CParagraph& paragraph) {
  return !paragraph.IsPrintCommand() && !IsLinelessFormat(document, paragraph);
}

bool IsBlankLine(const CEngDoc& document, const CParagraph& paragraph) {
  return paragraph.GetPlainText().empty() && GetLabelText(document, paragraph).empty() &&
         GetFormatDefinition(document, paragraph).text == 0;
}

bool IsMarker(char16_t character) { return character == kLiteralOn || character == kLiteralOff; }

}  // namespace

bool OutputLines::Piece::LooksLike(const Piece& other) const {
  return kind == other.kind && character == other.character && font == other.font &&
         text == other.text;
}

void OutputLines::Start() {
  sent_.emplace(writing_);
  sent_->SetCharIndex(sent_->GetParagraphLength() - 1);
  line_is_due_ = true;
  head_is_due_ = writing_.GetParagraph().GetPlainText().empty();
  font_ = writing_.GetRunAttributes().font;
  ForgetSplit();
  // An earlier session has begun the paragraph: receivers have that as a line of its own, from
  // which nothing can be taken back any more.
  if (!head_is_due_) split_ = line_of_;
}

void OutputLines::SkipToEnd(bool font_is_unknown) {
  if (!IsOn()) return;
  Start();
  ForgetSplit();
  line_is_due_ = false;
  if (font_is_unknown || font_ != 0) font_ = -1;
}

void OutputLines::Stop() {
  sent_.reset();
  changed_from_.reset();
  shown_.clear();
}

// What receivers show ---------------------------------------------------------------------------

/// A line that a change at the index leaves as it is: the one before that of the index, and of a
/// paragraph's first lines the last one of the paragraph before.
OutputLines::Line OutputLines::LineBefore(CParagraph& paragraph, int index) const {
  const CEngDoc& document = writing_.GetDocument();
  Pagination& pagination = document.pagination();
  if (IsShown(document, paragraph)) {
    const int line = pagination.FindLine(paragraph, std::max(index - kReach, 0));
    if (line > 0) {
      return {&paragraph, pagination.GetLines(paragraph)[static_cast<std::size_t>(line - 1)].start};
    }
  }
  CParagraph* before = paragraph.Previous();
  // A blank line alone can't be taken back either.
  while (before && (!IsShown(document, *before) || IsBlankLine(document, *before))) {
    before = before->Previous();
  }
  if (!before) return {&document.GetFirstParagraph(), 0};
  return {before, pagination.GetLines(*before).back().start};
}

OutputLines::Pieces OutputLines::Read(const Line& from, const CParagraph& last, int end) const {
  Pieces pieces;
  for (CParagraph* paragraph = from.paragraph; paragraph; paragraph = paragraph->Next()) {
    const bool is_last = paragraph == &last;
    if (IsShown(writing_.GetDocument(), *paragraph)) {
      ReadParagraph(*paragraph, paragraph == from.paragraph ? from.start : 0,
                    is_last ? end : kPastEnd, pieces);
    }
    if (is_last) break;
  }
  return pieces;
}

void OutputLines::ReadParagraph(CParagraph& paragraph, int from, int end, Pieces& pieces) const {
  const CEngDoc& document = writing_.GetDocument();
  const auto& lines = document.pagination().GetLines(paragraph);
  const CodedText& text = paragraph.text();
  const CPghFormat format(GetFormatDefinition(document, paragraph));
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const int start = lines[i].start;
    if (start < from) continue;
    if (start >= end && end != kPastEnd) break;
    if (i == 0) {
      const bool blank_line = document.header().layout.military && paragraph.GetSpacing() > 1;
      pieces.push_back({Piece::kParagraphBreak, &paragraph, 0, 0, 0, blank_line ? " " : ""});
      pieces.push_back({Piece::kHead, &paragraph, 0, 0, 0, Head(paragraph)});
    } else {
      pieces.push_back({Piece::kLineBreak, &paragraph, start});
      pieces.push_back({Piece::kIndent, &paragraph, start, 0, 0, Blanks(format.GetMargin1())});
    }
    const int next = i + 1 < lines.size() ? lines[i + 1].start : text.size();
    int font = text.RunAt(start, 0).font;
    for (int at = start; at < std::min(next, end);) {
      if (text.IsCodeStartAt(at)) {
        const TextCode code = ReadCode(text.units(), static_cast<std::size_t>(at));
        if (code.code == kFontCode) font = code.value;
        at += code.length;
        continue;
      }
      if (text.IsTextAt(at)) {
        pieces.push_back({Piece::kCharacter, &paragraph, at, text.At(at), font});
      }
      ++at;
    }
  }
  // A line begins for its receivers when there is something on it.
  while (!pieces.empty() && (pieces.back().IsBlank() || pieces.back().BeginsLaterLine())) {
    pieces.pop_back();
  }
}

/// The start of a paragraph's first line: its number and its label.
std::string OutputLines::Head(CParagraph& paragraph) const {
  CEngDoc& document = writing_.GetDocument();
  const PghFormatData& definition = GetFormatDefinition(document, paragraph);
  const CPghFormat format(definition);
  std::string head;
  if (document.header().layout.number_qs && format.HasFlag(kPghNumbered)) {
    head = IntToString(document.pagination().GetFirstLine(paragraph).paragraph_number);
  }
  head += Blanks(format.GetMargin4() - static_cast<int>(head.size()));
  head += ToNearestLetters(GetLabelText(document, paragraph));
  return head + Blanks(format.GetMargin3() - static_cast<int>(head.size()));
}

bool OutputLines::IsMoreToSend() const {
  if (!IsOn()) return false;
  const CParagraph& paragraph = sent_->GetParagraph();
  const std::u16string rest = paragraph.GetPlainText(sent_->GetCharIndex() + 1, kPastEnd);
  return paragraph.Next() || rest.find_first_not_of(u' ') != rest.npos;
}

int OutputLines::GetSplitParagraph() const { return line_is_due_ ? 0 : FindSplitParagraph(); }

int OutputLines::FindSplitParagraph() const {
  if (!IsOn()) return 0;
  if (split_ != 0) return split_;
  return sent_->GetParagraphId() == line_of_ ? 0 : line_of_;
}

void OutputLines::ForgetSplit() {
  split_ = 0;
  if (IsOn()) line_of_ = sent_->GetParagraphId();
}

// Changes ---------------------------------------------------------------------------------------

bool OutputLines::IsSent(const Piece& piece) const {
  if (piece.paragraph != sent_->paragraph())
    return piece.paragraph->IsBefore(sent_->GetParagraph());
  if (piece.kind == Piece::kHead) return !head_is_due_;
  return piece.kind == Piece::kParagraphBreak || piece.index <= sent_->GetCharIndex();
}

void OutputLines::Prepare(CParagraph& paragraph, int index) {
  if (!IsOn()) return;
  const Line from = LineBefore(paragraph, index);
  if (changed_from_) {
    const Line& known = *changed_from_;
    const bool is_covered = known.paragraph == from.paragraph
                                ? known.start <= from.start
                                : known.paragraph->IsBefore(*from.paragraph);
    if (is_covered) return;
  }
  // Lines that far up haven't changed yet, so they still look as receivers show them.
  Pieces above = Read(from, writing_.GetParagraph(), kPastEnd);
  if (changed_from_) {
    const auto end = std::find_if(above.begin(), above.end(), [&](const Piece& piece) {
      return piece.paragraph == changed_from_->paragraph && piece.index >= changed_from_->start;
    });
    above.erase(end, above.end());
  }
  std::erase_if(above, [this](const Piece& piece) { return !IsSent(piece); });
  shown_.insert(shown_.begin(), std::make_move_iterator(above.begin()),
                std::make_move_iterator(above.end()));
  changed_from_ = from;
}

void OutputLines::Update(bool can_take_back) {
  if (!IsOn() || !changed_from_) return;
  const Pieces now = Read(*changed_from_, writing_.GetParagraph(), kPastEnd);
  const std::size_t kept = can_take_back ? EraseWhatIsWrong(now) : KeepText(now);
  changed_from_.reset();
  shown_.clear();
  SetSent(now, kept);
  if (!holding_back_) SendFrom(now, kept);
  CorrectTime(now);
}

/// A paragraph that has only its label may be begun anew, at a later time. Viewers go by the time
/// when they look for the lines of a correction.
void OutputLines::CorrectTime(const Pieces& now) {
  const StrokeTime time = sent_->GetParagraph().GetTimeStamp().time;
  const bool is_label = !now.empty() && now.back().kind == Piece::kHead && IsSent(now.back());
  if (is_label && time_ != time) send_(OutputEvent::kTimecode, TimecodeText(time), &writing_);
  time_ = time;
}

/// Erases what has to go and says how many of the pieces are shown as they should.
std::size_t OutputLines::EraseWhatIsWrong(const Pieces& now) {
  const std::size_t common = std::min(shown_.size(), now.size());
  std::size_t kept = 0;
  while (kept < common && shown_[kept].LooksLike(now[kept])) ++kept;
  if (kept == shown_.size()) return kept;

  const bool word_moves = kept < now.size() && now[kept].kind == Piece::kLineBreak;
  // What is held back brings its line break along when it is released.
  while (holding_back_ && kept > 0 && shown_[kept - 1].BeginsLaterLine()) --kept;
  // Viewers only return to the line above by erasing there, and a blank can be spared.
  if (shown_[kept].kind == Piece::kLineBreak && kept > 0 && shown_[kept - 1].IsBlank()) --kept;
  while (shown_.size() > kept) {
    Erase(shown_.back(), word_moves ? "w" : "");
    shown_.pop_back();
  }
  return kept;
}

/// Only the letters count: lines that were broken otherwise stay as they are.
std::size_t OutputLines::KeepText(const Pieces& now) {
  const auto is_letter = [](const Piece& piece) {
    return piece.kind == Piece::kCharacter && piece.character != u' ';
  };
  auto kept = now.begin();
  for (auto shown = shown_.begin(); shown != shown_.end(); ++shown) {
    if (!is_letter(*shown)) continue;
    const auto next = std::find_if(kept, now.end(), is_letter);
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
  switch (piece.kind) {
    case Piece::kCharacter:
      if (!IsMarker(piece.character)) send_(OutputEvent::kBackspace, reason, &writing_);
      break;
    case Piece::kIndent:
      if (!piece.text.empty()) send_(OutputEvent::kTakeBack, piece.text, &writing_);
      break;
    case Piece::kHead:
      send_(OutputEvent::kTakeBackParagraph, piece.text, &writing_);
      break;
    case Piece::kParagraphBreak:
    case Piece::kLineBreak:
      send_(OutputEvent::kTakeBackLineEnd, {}, &writing_);
      if (!piece.text.empty()) send_(OutputEvent::kTakeBackLineEnd, {}, &writing_);
      break;
  }
}

void OutputLines::SendFrom(const Pieces& pieces, std::size_t first) {
  CEngDoc& document = writing_.GetDocument();
  std::u16string text;
  const auto send_text = [&] {
    if (text.empty()) return;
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
        send_(OutputEvent::kText, {}, &line);
        send_(OutputEvent::kParagraph, piece.text, &line);
        break;
      case Piece::kLineBreak:
        send_(OutputEvent::kEndOfLine, {}, &line);
        break;
      default:
        send_(OutputEvent::kLineText, piece.text, &line);
        break;
    }
  }
  send_text();
  SetSent(pieces, pieces.size());
}

void OutputLines::SetSent(const Pieces& pieces, std::size_t count) {
  if (count == 0) return;
  const Piece& last = pieces[count - 1];
  head_is_due_ = last.kind == Piece::kParagraphBreak;
  const int index = last.kind == Piece::kCharacter ? last.index : last.index - 1;
  split_ = FindSplitParagraph();
  sent_->MoveTo(*last.paragraph, index);
  line_of_ = last.paragraph->GetId();
}

// Text that is held back ------------------------------------------------------------------------

void OutputLines::Release(const CDocHandle& limit) {
  if (!IsOn() || !sent_->IsBefore(limit)) return;
  const Line from = LineBefore(sent_->GetParagraph(), sent_->GetCharIndex());
  Pieces pieces = Read(from, limit.GetParagraph(), limit.GetCharIndex());
  // The head of a paragraph goes out with its first word.
  const bool is_end = limit.GetCharIndex() == kPastEnd;
  while (!is_end && !pieces.empty() && pieces.back().kind != Piece::kCharacter) pieces.pop_back();
  const auto first = std::find_if(pieces.begin(), pieces.end(),
                                  [this](const Piece& piece) { return !IsSent(piece); });
  SendFrom(pieces, static_cast<std::size_t>(first - pieces.begin()));
}

void OutputLines::ReleaseAll() {
  CDocHandle end(writing_);
  end.SetCharIndex(kPastEnd);
  Release(end);
}

}  // namespace quorvex
