#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "document/model/doc_handle.h"
#include "document/model/stretch.h"
#include "document/sharing/letter_ids.h"
#include "realtime/unsent_text.h"
#include "translation/text/live_pieces.h"

namespace quorvex {

/// Finds words that somebody has put above what has gone out, though they themselves still waited
/// behind it. Live text goes on behind the last character that was sent, so it would never reach
/// them there. They follow like what is typed (`UnfinishedText`).
class MovedWords {
 public:
  explicit MovedWords(CEngDoc& document) : document_(document) {}

  /// To be called before others may edit. `sent` is the last character that all receivers have.
  void Note(const CDocHandle& sent);
  /// Whether nothing has changed since.
  bool IsNoted(const CDocHandle& sent) const;
  /// Whether something has.
  bool HaveOthersEdited() const { return is_others_turn_ && document_.revision() != revision_; }
  /// Whether receivers had text of the paragraph that was being written when they were noted.
  bool IsEndInText() const { return end_.second >= 0; }
  /// To be called before anything else goes out. Somebody may have put what receivers have behind
  /// `sent`, or have brought back what he had deleted. They don't get it again.
  void Follow(CDocHandle& sent);
  /// To be called before live text up to the limit goes out. What receivers have already stands
  /// there like text of an earlier session.
  void LeaveReturned(const CDocHandle& limit);
  /// What still has to go out if the program is killed.
  UnsentText ReadUnsent(const CDocHandle& sent) const;
  /// To be called when receivers have erased what they keep otherwise. `now` is what they get next:
  /// whatever else comes back, they lack.
  void OnErased(const LivePieces& erased, const LivePieces& now);
  /// To be called when a global replaces words, since the new ones stand where the old ones did.
  /// Others that somebody has deleted before may still come back.
  void ForgetNoted() {
    waiting_.clear();
    late_.clear();
    is_others_turn_ = false;
  }

 private:
  /// The first and last letter of each word that has to follow.
  std::vector<Stretch> TakeAbove(CDocHandle& sent);
  void PassReturned(CDocHandle& sent);
  void LeaveDeletedLate();
  LetterIds ReadWaiting(const CDocHandle& sent) const;
  LetterIds ReadLetters(const UnfinishedText::Text& text) const;
  LetterIds ReadLate(const CDocHandle& sent) const;

  CEngDoc& document_;
  std::uint64_t revision_ = 0;   ///< of the transcript, when they were noted
  std::pair<int, int> end_;      ///< the paragraph and index of `sent` then
  bool is_others_turn_ = false;  ///< since then, so whatever has changed is theirs
  LetterIds waiting_;
  LetterIds late_;      ///< before `sent`, and still to follow
  LetterIds returned_;  ///< those behind `sent` that receivers have
  LetterIds gone_;      ///< those that somebody has cut out, or erased for good
};

}  // namespace quorvex
