#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// The text unit before the position; index -1 at its paragraph's start.
CDocHandle LetterBefore(const CDocHandle& at);
/// How many words somebody has typed between a letter and the end of the text; none when a sentence
/// has ended there.
std::optional<int> CountWordsBehind(const CDocHandle& letter, const CDocHandle& end);

/// Where somebody has just taken text away: `document.Get<TypingGap>()`. What he types there next
/// is that text, corrected: as redacted as it was, and for those who read along if that was. A
/// change elsewhere closes the gap, and so does leaving it once something stands in it.
///
/// A translation knows itself what it writes, and neither sees a gap nor makes one.
class TypingGap {
 public:
  explicit TypingGap(CEngDoc& document) : document_(document) {}

  bool IsAt(const CDocHandle& at) const;
  bool IsRedactedAt(const CDocHandle& at) const { return kind_.is_redacted && IsAt(at); }
  /// The mark for new text at the position. Text that has begun in the gap goes on for the same
  /// readers.
  AirMark GetAirMarkAt(const CDocHandle& at) const;

  /// Whether the word behind the gap has a capital of its own, which it keeps behind new text.
  bool PrecedesName(const CDocHandle& at) const { return kind_.precedes_name && IsAt(at); }

  struct Kind {
    bool is_redacted = false;  ///< so was something that goes
    bool precedes_name = false;
  };
  /// What erasing this will leave.
  Kind KindWithout(const CDocHandle& start, const CDocHandle& end) const;
  void OnErased(const CDocHandle& at, Kind kind);
  /// Notes that text stands in the gap now, up to the position.
  void OnFilled(const CDocHandle& at);
  void OnTypingEnds() {
    if (is_filled_) Close();
  }
  void Close() {
    if (IsForEditor()) letter_.reset();
  }

 private:
  bool WillPrecedeName(const CDocHandle& start, const CDocHandle& end) const;
  bool IsForEditor() const { return document_.GetChangeOrigin() == ChangeOrigin::kUser; }

  CEngDoc& document_;
  /// The last letter before the gap: live text behind it would carry a place along.
  std::optional<CDocHandle> letter_;
  Kind kind_;
  bool is_filled_ = false;
};

/// What somebody has typed in one place, until he types in another: `document.Get<TypedText>()`.
/// When redacted text right beside it goes, it has taken that one's place and is as redacted.
class TypedText {
 public:
  explicit TypedText(CEngDoc& document) : document_(document) {}

  /// To be called before somebody types here. Returns the letter before all that will belong to it.
  CDocHandle BeginAt(const CDocHandle& at);
  /// The letter before the position, or before what was typed right there.
  CDocHandle FindLetterBefore(const CDocHandle& at) const;
  void OnTyped(const CDocHandle& letter_before, const CDocHandle& end);
  /// To be called before a stretch goes.
  void OnErasing(const CDocHandle& start, const CDocHandle& end);
  void OnRedactedErased(const CDocHandle& at);
  /// Forgets the text when the user works elsewhere, but not when a translation does.
  void Forget() {
    if (document_.GetChangeOrigin() == ChangeOrigin::kUser) start_.reset();
  }

 private:
  /// Whether the position stands in it or at one of its ends.
  bool Touches(const CDocHandle& at) const;

  CEngDoc& document_;
  std::optional<CDocHandle> start_;
  std::optional<CDocHandle> last_;  ///< a letter: live text behind it would carry an end along
};

/// Redacted words that somebody has taken away from the end of the text, with those around them:
/// `document.Get<ErasedEnd>()`. The next strokes write in their places.
class ErasedEnd {
 public:
  explicit ErasedEnd(CEngDoc& document) : document_(document) {}

  /// To be called before a stretch goes.
  void OnErasing(const CDocHandle& start, const CDocHandle& end);

  /// Those whose places nobody has filled yet, in their order: whether each was redacted. Forgets
  /// them all.
  std::vector<bool> TakeWords(const CDocHandle& end);

 private:
  CEngDoc& document_;
  std::string kinds_;  ///< of their characters: 'r' is redacted, 'o' is open, ' ' is between words
  std::optional<CDocHandle> letter_;  ///< before them; what stands behind it has been typed since
};

}  // namespace quorvex
