#pragma once

#include <compare>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "document/eng_doc.h"
#include "document/notes/hand_made_paragraphs.h"

namespace quorvex {

/// What some strokes were translated to.
struct BeginningEntry {
  std::string keys;  ///< six bytes for each stroke
  std::string text;

  auto operator<=>(const BeginningEntry&) const = default;
};

/// A paragraph that strokes have begun, as a transcript shows it.
struct BegunParagraph {
  static constexpr int kAsWritten = -1;

  /// That of testimony. Other paragraphs, such as a by-line without text, are up to the strokes,
  /// which only have the speaker from here.
  int format = kAsWritten;
  std::u16string label;  ///< if it names somebody
  /// Whom the strokes have meant there. Empty if they name nobody, or if somebody has put another
  /// one in his place by hand: then only the label counts.
  std::string speaker;
  std::string strokes;  ///< six bytes for each
  int number = 0;       ///< of the paragraph in that transcript
  /// The entry that is to begin it again. Empty where that is up to the dictionaries.
  BeginningEntry kept = {};

  /// Whether these keys are among the strokes.
  bool IsBegunBy(const std::string& outline) const;
  bool operator==(const BegunParagraph&) const = default;
};

/// Who speaks where strokes have begun a paragraph, and whether he asks or answers. Notes don't
/// tell that: what an entry means is a matter of the day, and a wrong stroke may have been mended
/// by hand. So a transcript into which notes are translated again has it from its forerunner. See
/// `RedactedStrokes` for what is redacted there.
class BegunParagraphs {
 public:
  explicit BegunParagraphs(const CEngDoc& transcript);

  using Test = std::function<bool(const BegunParagraph&)>;
  /// The first one in the transcript. Null when there is none.
  const BegunParagraph* FindFirst(const Test& is_meant) const;
  /// Lets the entry that has begun these paragraphs do so again, though the dictionaries no longer
  /// have it.
  void Keep(const Test& is_meant, const BeginningEntry& entry);
  void Remove(const Test& is_meant);
  /// The same for those that one stroke has begun.
  void Remove(const ParagraphUnit& stroke, const Test& is_meant);

  /// Those that the translation ending in this stroke had begun. It is the last one like it in the
  /// new transcript.
  std::span<const BegunParagraph> Find(const CEngDoc& document, const ParagraphUnit& stroke) const;
  /// The kept entry for the next strokes in the new transcript. `keys` may end before the entry's.
  const BeginningEntry* FindKept(const CEngDoc& document, const ParagraphUnit& first,
                                 std::string_view keys) const;
  /// The one that was begun by the strokes of this last paragraph of the new transcript. Null when
  /// there was none.
  const BegunParagraph* Find(const CEngDoc& document, const CParagraph& paragraph) const;

  /// The one that somebody has begun by hand in front of this stroke's text. Null when there is
  /// none.
  const BegunParagraph* FindCut(const ParagraphUnit& stroke) const;
  const JoinedParagraphs& joined() const { return joined_; }

 private:
  /// Another day of the job may have the same stroke at the same time.
  using Occurrences = std::vector<std::vector<BegunParagraph>>;
  static void RemoveFrom(Occurrences& occurrences, const Test& is_meant);

  std::map<std::string, Occurrences> all_;  ///< by the stroke's identity
  std::map<std::string, BegunParagraph> cuts_;
  JoinedParagraphs joined_;
};

}  // namespace quorvex
