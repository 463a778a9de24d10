#pragma once

#include <map>
#include <optional>

#include "document/model/index_command.h"
#include "document/sharing/letter_place.h"

namespace quorvex {

// An index item stands in front of the paragraph whose page the index names, and an attachment in
// front of that which speaks of it, where most windows hide them. So they go along with that text,
// whatever is done to it, and nothing gets between. Both are called items here.

/// The first of the items that mark a paragraph; the paragraph itself if it has none.
CParagraph& FindFirstMark(CParagraph& marked);

/// Makes an empty paragraph in front of the position's and of the items that mark it, and moves the
/// position there.
void MakeParagraphAbove(CDocHandle& at);

/// Puts the items that mark the text at one position in front of the paragraph of another.
void MoveMarks(const CDocHandle& marked, const CDocHandle& to);
void RemoveMarks(const CDocHandle& marked);

/// To be called before a paragraph is joined to the text above it: its items then stand in front of
/// that. If it has no words any more, they go, or they would name a stranger.
void TakeMarksUp(const CDocHandle& joined);
/// To be called when a paragraph was cut in two: items that mark text of the second half go there.
void TakeMarksDown(const CDocHandle& first_half, const CDocHandle& second_half);

/// The letters that are marked where they don't begin their paragraph any more:
/// `document.Get<IndexedLetters>()`.
class IndexedLetters {
 public:
  explicit IndexedLetters(const CEngDoc&) {}

  /// To be called before somebody writes at the position. In front of marked text, that is no part
  /// of it.
  void OnWriting(const CDocHandle& at);

  void Set(const CParagraph& mark, const CDocHandle& letter) {
    letters_.insert_or_assign(mark.GetId(), LetterPlace(letter));
  }
  /// Nothing for an item that marks the beginning of a paragraph.
  std::optional<CDocHandle> Find(const CParagraph& mark) const;

 private:
  std::map<int, LetterPlace> letters_;  ///< by the item's paragraph
};

}  // namespace quorvex
