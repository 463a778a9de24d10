#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "document/model/doc_handle.h"
#include "document/sharing/letter_ids.h"

namespace quorvex {

/// The cursors in the windows of a transcript: `document.Get<MovedCursors>()`. When another member
/// of a session cuts the words in which one stands and pastes them elsewhere, it goes along.
class MovedCursors {
 public:
  explicit MovedCursors(CEngDoc& document) : document_(document) {}

  void Add(CDocHandle& cursor) { cursors_.push_back({&cursor, {}, {}, {}}); }
  void Remove(const CDocHandle& cursor) {
    std::erase_if(cursors_, [&](const Cursor& each) { return each.at == &cursor; });
  }

  // To be called before and behind whatever the others do.

  void OnChanging();
  void OnChanged();

  /// To be called before all paragraphs go but these. Where a cursor stands in one of the others,
  /// the words stay behind those above it until the host's come, or the next keys would go into
  /// another paragraph.
  void KeepTheirWords(const std::vector<int>& staying);
  /// Puts the copy in order. Whoever is at the end of live text stays there.
  void StayAtEnd(const std::function<void()>& work);

 private:
  struct Cursor {
    CDocHandle* at;
    LetterIds letters;  ///< the ones beside it
    std::optional<ParagraphUnit> stroke = {};  ///< that has written the word there behind others
    /// The ones beside the place where it was left when its own went. Empty while they are there.
    LetterIds left;
  };

  LetterIds GetLettersBeside(const CDocHandle& at);
  void Follow(Cursor& cursor);
  static void FollowIntoNewParagraph(const Cursor& cursor);

  CEngDoc& document_;
  std::vector<Cursor> cursors_;
};

}  // namespace quorvex
