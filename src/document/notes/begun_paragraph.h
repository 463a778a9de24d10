#pragma once

#include <compare>
#include <memory>
#include <string>
#include <string_view>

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
  static constexpr int kNoPart = -1;

  /// That of testimony and by-lines, and one that somebody has chosen. Others are up to the
  /// strokes.
  int format = kAsWritten;
  std::u16string label;      ///< if it names somebody
  std::u16string look = {};  ///< format and label, whoever has made them
  /// Whom the strokes have meant there. Empty if they name nobody, or if somebody has put another
  /// one in his place by hand: then only the label counts.
  std::string speaker;
  std::string strokes = {};  ///< those that have begun it, or stand before it; six bytes for each
  int part = kNoPart;        ///< its place among those that an entry has begun
  std::u16string text = {};  ///< if it has no strokes: they stand before what the entry wrote first
  /// The entry that is to begin it again. Empty where that is up to the dictionaries.
  BeginningEntry kept = {};
  bool lacks_strokes = false;  ///< none has begun it, or one that has written words before it
  bool is_by_hand = false;     ///< the same, unless the notes alone give it
  bool is_given = false;       ///< by the notes alone
  bool is_kept = false;        ///< whatever the dictionaries say now
  bool is_chosen = false;      ///< its format, by somebody who wanted another than the strokes gave
  bool has_words = false;      ///< that strokes have written
  bool is_line = false;        ///< there is only a label
  bool goes_on = false;        ///< in the next one, which somebody has begun without another label

  /// Whether these keys are among the strokes.
  bool IsBegunBy(const std::string& outline) const;
  bool LooksLike(const BegunParagraph& other) const {
    return look == other.look && text == other.text;
  }
  /// Leaves to the strokes what it is.
  void Forget() {
    format = kAsWritten;
    label.clear();
    speaker.clear();
    kept = {};
  }
  bool operator==(const BegunParagraph&) const = default;
};

/// Reads what the paragraphs of a transcript are, one after the other.
class BegunParagraphReader {
 public:
  explicit BegunParagraphReader(const CEngDoc& transcript);
  ~BegunParagraphReader();

  /// `strokes` are those that have begun the paragraph, or stand before it. `part` is as above.
  BegunParagraph Read(const CParagraph& paragraph, std::string strokes, int part);

 private:
  struct Parts;
  std::unique_ptr<Parts> parts_;
};

}  // namespace quorvex
