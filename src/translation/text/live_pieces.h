#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "document/editing/unfinished_text.h"
#include "document/model/paragraph.h"
#include "document/sharing/letter_ids.h"

namespace quorvex {

class CEngDoc;

/// Live text as receivers show it is a row of these.
struct LivePiece {
  enum Kind { kCharacter, kLineBreak, kIndent, kParagraphBreak, kHead };

  Kind kind;
  CParagraph* paragraph;
  int index;  ///< of the character, or of the first one on the line
  char16_t character = 0;
  int font = 0;
  std::u16string text;  ///< of an indent or head; a paragraph break has one when a line stays blank
  bool is_hidden = false;  ///< redacted, though it may have been sent before that
  LetterId letter = 0;     ///< of what was sent to receivers that keep it
  /// What it belongs to when it was sent behind what was written after it.
  std::shared_ptr<const UnfinishedText::Text> late;

  bool IsBreak() const { return kind == kLineBreak || kind == kParagraphBreak; }
  bool IsBlank() const { return character == u' '; }
  bool IsLetter() const { return kind == kCharacter && !IsBlank(); }
  bool IsBetweenWords() const { return IsBlank() || BeginsLaterLine(); }
  bool BeginsLaterLine() const { return kind == kLineBreak || kind == kIndent; }
  bool LooksLike(const LivePiece& other) const;
  /// Whether receivers may show the other one in its place.
  bool MayBe(const LivePiece& sent) const;
};
using LivePieces = std::vector<LivePiece>;

/// The ids of their letters, as the transcript has them now; 0 for all else.
LetterIds GetLetters(CEngDoc& document, std::span<const LivePiece> pieces);

struct LiveLine {
  CParagraph* paragraph;
  int start;

  bool IsBehind(const CParagraph& other, int index) const {
    return &other == paragraph ? index < start : other.IsBefore(*paragraph);
  }
};

/// A line that a change at the index leaves as it is: the one before that with the index or, at the
/// beginning of a paragraph, the last line of the paragraph before.
LiveLine FindLineBefore(const CEngDoc& document, CParagraph& paragraph, int index);

/// What the transcript has for receivers from a line on, up to but not including an index of the
/// last paragraph.
LivePieces ReadLivePieces(const CEngDoc& document, const LiveLine& from, const CParagraph& last,
                          int end = CParagraph::kEverything);
/// What a paragraph begins with for receivers, `start` being the first index that they get.
LivePieces ReadBeginning(const CEngDoc& document, CParagraph& paragraph, int start,
                         std::u16string head);
/// The same of a whole paragraph, also if an earlier session has written it.
LivePieces ReadPiecesOnAir(const CEngDoc& document, CParagraph& paragraph);

}  // namespace quorvex
