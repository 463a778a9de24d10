#include "translation/text/live_pieces.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

#include "core/text/chars.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/sharing/letters.h"
#include "realtime/air_lines.h"

namespace quorvex {

namespace {

/// In characters: more than any one unit takes back.
constexpr int kReach = 128;
constexpr int kPastEnd = CParagraph::kEverything;

bool IsBlankLine(const CEngDoc& document, const CParagraph& paragraph) {
  return paragraph.GetPlainText().empty() && GetLabelText(document, paragraph).empty() &&
         GetFormatDefinition(document, paragraph).text == 0;
}

/// Where the last line begins of which receivers have something, among those above the index.
std::optional<int> FindShownLine(const CEngDoc& document, const CParagraph& paragraph, int index) {
  const std::vector<int> starts = GetAirLineStarts(document, paragraph);
  for (std::size_t i = starts.size(); i-- > 0;) {
    const int next = i + 1 < starts.size() ? starts[i + 1] : paragraph.GetTextLength() + 1;
    if (next <= index && HoldsLiveText(paragraph, starts[i], next)) return starts[i];
  }
  return {};
}

/// The words before a line may be off the air with the blanks beside them. Outputs that break lines
/// by themselves need a blank there all the same, and it belongs to the word behind it.
void KeepWordsApart(const AirLine& line, CParagraph& paragraph, LivePieces& pieces) {
  if (line.text.empty() || pieces.empty()) return;
  const LivePiece last = pieces.back();
  if (last.kind != LivePiece::kCharacter || last.paragraph != &paragraph) return;
  int blank = line.text.front().index;
  while (blank > last.index && !IsSpaceOrLockspace(paragraph.GetCharAt(blank))) {
    blank = paragraph.text().PreviousText(blank);
  }
  if (blank <= last.index) return;
  if (last.IsBlank()) pieces.pop_back();
  // It may stand behind hidden words on the next line, but belongs to this one.
  blank = std::min(blank, line.start - 1);
  pieces.push_back({LivePiece::kCharacter, &paragraph, blank, u' ', last.font});
}

void ReadParagraph(const CEngDoc& document, CParagraph& paragraph, AirScope scope, int from,
                   int end, LivePieces& pieces) {
  for (const AirLine& line : ReadAirLines(document, paragraph, scope, from)) {
    if (line.start >= end && end != kPastEnd) break;
    if (line.begins_paragraph) {
      // Behind the lines of an earlier session it begins where it goes on.
      const auto word = std::ranges::find_if(
          line.text, [](const AirCharacter& shown) { return shown.character != u' '; });
      const bool goes_on = word != line.text.end() && HasEarlierText(paragraph, 0, word->index);
      const int start = goes_on ? word->index : line.start;
      // Text that was moved there has no label yet.
      const bool lacks_label = goes_on && paragraph.air().label() == AirMark::kOnAir;
      const std::u16string head =
          lacks_label ? MakeHead(document, FindLabelOnAir(document, paragraph)) : line.margin;
      std::ranges::move(ReadBeginning(document, paragraph, start, head),
                        std::back_inserter(pieces));
    } else if (!HasEarlierText(paragraph, line.start, line.text.front().index)) {
      KeepWordsApart(line, paragraph, pieces);
      pieces.push_back({LivePiece::kLineBreak, &paragraph, line.start});
      pieces.push_back({LivePiece::kIndent, &paragraph, line.start, 0, 0, line.margin});
    }
    for (const AirCharacter& shown : line.text) {
      if (shown.index >= end) break;
      pieces.push_back({.kind = LivePiece::kCharacter,
                        .paragraph = &paragraph,
                        .index = shown.index,
                        .character = shown.character,
                        .font = shown.font,
                        .is_hidden = shown.is_hidden});
    }
  }
  // A line only begins for receivers when there is something on it. Behind the lines of an earlier
  // session its head is empty.
  while (!pieces.empty() && pieces.back().IsBetweenWords()) pieces.pop_back();
  const bool is_bare = !pieces.empty() && pieces.back().kind == LivePiece::kHead &&
                       pieces.back().paragraph == &paragraph;
  if (is_bare && scope == AirScope::kLiveText && HasEarlierText(paragraph)) {
    pieces.erase(pieces.end() - 2, pieces.end());
  }
}

}  // namespace

bool LivePiece::LooksLike(const LivePiece& other) const {
  return kind == other.kind && character == other.character && font == other.font &&
         text == other.text;
}

bool LivePiece::MayBe(const LivePiece& sent) const {
  return is_hidden ? sent.kind == kCharacter : LooksLike(sent);
}

LivePieces ReadBeginning(const CEngDoc& document, CParagraph& paragraph, int start,
                         std::u16string head) {
  const bool blank_line = document.header().layout.military && paragraph.GetSpacing() > 1;
  return {{LivePiece::kParagraphBreak, &paragraph, start, 0, 0, blank_line ? u" " : u""},
          {LivePiece::kHead, &paragraph, start, 0, 0, std::move(head)}};
}

LetterIds GetLetters(CEngDoc& document, std::span<const LivePiece> pieces) {
  LetterIds letters, ids;
  const CParagraph* paragraph = nullptr;
  std::size_t number = 0;
  int index = 0;
  for (const LivePiece& piece : pieces) {
    if (!piece.IsLetter()) {
      letters.push_back(0);
      continue;
    }
    if (piece.paragraph != paragraph) ids = document.Get<Letters>().Get(*piece.paragraph);
    if (piece.paragraph != std::exchange(paragraph, piece.paragraph) || piece.index < index) {
      number = 0;
      index = 0;
    }
    const std::u16string_view text = paragraph->GetText();
    number += CountLetters(text.substr(index, piece.index - index));
    index = piece.index;
    letters.push_back(ids[number]);
  }
  return letters;
}

LiveLine FindLineBefore(const CEngDoc& document, CParagraph& paragraph, int index) {
  if (IsOnAir(document, paragraph)) {
    if (const auto start = FindShownLine(document, paragraph, index - kReach)) {
      return {&paragraph, *start};
    }
  }
  for (CParagraph* before = paragraph.Previous(); before; before = before->Previous()) {
    // A paragraph that is only a blank line is passed over, too: it can't be taken back by itself.
    if (IsOnAir(document, *before) && !IsBlankLine(document, *before)) {
      return {before, FindShownLine(document, *before, kPastEnd).value_or(0)};
    }
    // Somebody may have put live text above an earlier session's, where no backspace leads.
    if (HasEarlierText(*before)) break;
  }
  // Receivers have nothing above. Begin at the end of the paragraph before, to which this one may
  // be joined.
  if (paragraph.Previous()) return {paragraph.Previous(), kPastEnd};
  return {&paragraph, 0};
}

LivePieces ReadLivePieces(const CEngDoc& document, const LiveLine& from, const CParagraph& last,
                          int end) {
  LivePieces pieces;
  for (CParagraph* paragraph = from.paragraph; paragraph; paragraph = paragraph->Next()) {
    const bool is_last = paragraph == &last;
    if (IsOnAir(document, *paragraph)) {
      ReadParagraph(document, *paragraph, AirScope::kLiveText,
                    paragraph == from.paragraph ? from.start : 0, is_last ? end : kPastEnd, pieces);
    }
    if (is_last) break;
  }
  return pieces;
}

LivePieces ReadPiecesOnAir(const CEngDoc& document, CParagraph& paragraph) {
  LivePieces pieces;
  if (CountsOnPage(document, paragraph)) {
    ReadParagraph(document, paragraph, AirScope::kAllOnAir, 0, kPastEnd, pieces);
  }
  return pieces;
}

}  // namespace quorvex
