#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// The position of the text unit before this one; index -1 at the start of the paragraph.
CDocHandle LetterBefore(const CDocHandle& at);
/// How many words somebody has typed between a letter and the end of the text; none when a sentence
/// has ended there.
std::optional<int> CountWordsBehind(const CDocHandle& letter, const CDocHandle& end);

/// The place where somebody has just deleted text: `document.Get<TypingGap>()`. What he types there
/// next counts as a correction of that text: it is redacted if that was. The gap closes when
/// something changes elsewhere, or when the user leaves it after typing.
///
/// A translation makes no gaps and takes no notice of them.
class TypingGap {
 public:
  explicit TypingGap(CEngDoc& document) : document_(document) {}

  bool IsAt(const CDocHandle& at) const;
  bool IsRedactedAt(const CDocHandle& at) const { return kind_.is_redacted && IsAt(at); }

  /// Whether the word behind the gap has a capital because it is a name. It keeps the capital
  /// behind new text.
  bool PrecedesName(const CDocHandle& at) const { return kind_.precedes_name && IsAt(at); }

  struct Kind {
    bool is_redacted = false;  ///< some of the deleted text was redacted
    bool precedes_name = false;
  };
  /// The kind of gap that deleting this stretch will leave.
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
  /// The last letter before the gap. A position behind it wouldn't do, since live text would push
  /// that along.
  std::optional<CDocHandle> letter_;
  Kind kind_;
  bool is_filled_ = false;
};

/// What somebody has typed in one place, until he types in another: `document.Get<TypedText>()`. If
/// redacted text right beside it is deleted next, the typed text has replaced it and is redacted
/// too.
class TypedText {
 public:
  explicit TypedText(CEngDoc& document) : document_(document) {}

  /// To be called before somebody types at the position. Returns the letter in front of what he has
  /// typed there, including earlier text that the new one continues.
  CDocHandle BeginAt(const CDocHandle& at);
  /// The letter before the position or, if something was typed right there, the letter before that.
  CDocHandle FindLetterBefore(const CDocHandle& at) const;
  void OnTyped(const CDocHandle& letter_before, const CDocHandle& end);
  /// To be called before a stretch is deleted.
  void OnErasing(const CDocHandle& start, const CDocHandle& end);
  void OnRedactedErased(const CDocHandle& at);
  /// Forgets the typed text when the user edits elsewhere. A translation doesn't count.
  void Forget() {
    if (document_.GetChangeOrigin() == ChangeOrigin::kUser) start_.reset();
  }

 private:
  /// Whether the position is in the typed text or at one of its ends.
  bool Touches(const CDocHandle& at) const;

  CEngDoc& document_;
  std::optional<CDocHandle> start_;
  std::optional<CDocHandle> last_;  ///< a letter, since live text pushes along what is behind it
};

/// Words that somebody has deleted at the end of the text, if some of them were redacted:
/// `document.Get<ErasedEnd>()`. The next strokes write in their places and are redacted like them.
class ErasedEnd {
 public:
  explicit ErasedEnd(CEngDoc& document) : document_(document) {}

  /// To be called before a stretch is deleted.
  void OnErasing(const CDocHandle& start, const CDocHandle& end);

  /// Tells for each deleted word that nobody has replaced by typing yet whether it was redacted, in
  /// their order. Forgets them all.
  std::vector<bool> TakeWords(const CDocHandle& end);

 private:
  CEngDoc& document_;
  std::string kinds_;  ///< of the characters: 'r' redacted, 'o' not redacted, ' ' no word
  std::optional<CDocHandle> letter_;  ///< the last one before them; text behind it was typed since
};

}  // namespace quorvex
