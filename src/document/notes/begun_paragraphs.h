#pragma once

#include <compare>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// What some strokes were translated to.
struct BeginningEntry {
  std::string keys;  ///< six bytes for each stroke
  std::string text;

  /// Whether strokes begin with its keys, or may when others follow.
  bool MayBegin(std::string_view strokes) const {
    return !keys.empty() && (strokes.starts_with(keys) || keys.starts_with(strokes));
  }
  auto operator<=>(const BeginningEntry&) const = default;
};

/// A paragraph as a transcript shows it.
struct BegunParagraph {
  static constexpr int kAsWritten = -1;

  /// That of testimony, by-lines and what somebody has made a paragraph of. Others are up to the
  /// strokes.
  int format = kAsWritten;
  std::u16string label;  ///< if it names somebody
  /// Whom the strokes have meant there. Empty if they name nobody, or if somebody has put another
  /// one in his place by hand: then only the label counts.
  std::string speaker;
  std::string strokes = {};  ///< those that have begun it, or stand before it; six bytes for each
  /// The entry that is to begin it again. Empty where that is up to the dictionaries.
  BeginningEntry kept = {};

  /// Whether these keys are among the strokes.
  bool IsBegunBy(const std::string& outline) const;
  bool operator==(const BegunParagraph&) const = default;
};

/// Who speaks where, and whether he asks or answers. Notes don't tell that: what an entry means is
/// a matter of the day, and somebody may have mended wrong strokes, or have cut and joined
/// paragraphs by hand. So a transcript into which notes are translated again has it from its
/// forerunner: between two words that stood there, the same paragraphs begin as then, if any. See
/// `RedactedStrokes` for what is redacted there.
class BegunParagraphs {
 public:
  static constexpr int kNone = -1;

  /// What the transcript has around a stroke, by the numbers of its paragraphs.
  struct Place {
    int paragraph = kNone;  ///< the one with its word; none when it has no word
    int cut = kNone;        ///< the first one that begins in front of the word without strokes
    /// Those that begin with the stroke or behind it, up to the next word. `first` is none when
    /// that isn't known.
    int first = kNone;
    int end = kNone;
    std::string mark = {};  ///< see `FindJoined`
  };

  explicit BegunParagraphs(const CEngDoc& transcript);

  using Test = std::function<bool(const BegunParagraph&)>;
  /// The first one in the transcript. Null when there is none.
  const BegunParagraph* FindFirst(const Test& is_meant) const;
  /// Lets the entry that has begun these paragraphs do so again, though the dictionaries no longer
  /// have it.
  void Keep(const Test& is_meant, const BeginningEntry& entry);
  void Remove(const Test& is_meant);
  /// Forgets what this stroke has begun if such a paragraph is among it.
  void Remove(const ParagraphUnit& stroke, const Test& is_meant);

  // The strokes are the last ones like them in the new transcript.

  /// Those that a translation ending in this stroke has begun.
  std::span<const BegunParagraph> Find(const CEngDoc& document, const ParagraphUnit& stroke) const;
  /// The kept entry for the next strokes in the new transcript. `keys` may end before the entry's.
  const BeginningEntry* FindKept(const CEngDoc& document, const ParagraphUnit& first,
                                 std::string_view keys) const;
  /// What this paragraph of the new transcript was. Null when that isn't known.
  const BegunParagraph* Find(const CEngDoc& document, const CParagraph& paragraph) const;

  /// For strokes without words between two words of one paragraph: the mark, or nothing, by which
  /// the program had closed that one before somebody joined another to it. Null for all others.
  const std::string* FindJoined(const CEngDoc& document,
                                std::span<const ParagraphUnit> strokes) const;
  /// Whether somebody may have begun paragraphs by hand in front of this stroke's word.
  bool IsBehindCut(const CEngDoc& document, const ParagraphUnit& stroke) const;
  /// Those that are still to begin if the last paragraph of the new transcript is this one.
  std::span<const BegunParagraph> FindMissing(const CEngDoc& document, const ParagraphUnit& stroke,
                                              const CParagraph& last) const;

 private:
  const Place* FindPlace(const CEngDoc& document, const ParagraphUnit& stroke) const;

  std::vector<BegunParagraph> all_;
  /// By the stroke's identity. Another day of the job may have the same stroke at the same time.
  std::map<std::string, std::vector<Place>> places_;
  std::vector<BeginningEntry> kept_;
};

}  // namespace quorvex
