#pragma once

#include <compare>
#include <map>
#include <set>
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

  int format = kAsWritten;  ///< or up to the strokes
  std::u16string label;     ///< if it names somebody
  /// Whom the strokes have meant there. Empty if they name nobody, or if somebody has put another
  /// one in his place by hand: then only the label counts.
  std::string speaker;
  std::set<std::string> all_speakers = {};  ///< the same for all that these strokes have begun
  std::u16string look = {};                 ///< format and label, whoever has made them
  std::string strokes = {};  ///< those that have begun it, or stand before it; six bytes for each
  /// The entry that is to begin it again. Empty where that is up to the dictionaries.
  BeginningEntry kept = {};
  /// The paragraph of the notes alone whose look it has, or goes on with. None if somebody has
  /// chosen another.
  int like_given = -1;
  bool is_decided = false;     ///< whom its strokes mean, whatever they are translated to
  bool lacks_strokes = false;  ///< none has begun it, or one that has written words before it
  bool is_given = false;       ///< by the notes alone
  bool is_chosen = false;      ///< its format, by somebody who wanted another than the strokes gave
  bool has_words = false;      ///< that strokes have written
  bool is_line = false;        ///< there is only a label
  bool ends_open = false;      ///< without a mark, as what is cut through does
  bool goes_on = false;        ///< in the next one, which somebody has begun without another label

  bool IsByHand() const { return lacks_strokes && !is_given; }
  /// Whether these keys are among the strokes.
  bool IsBegunBy(const std::string& outline) const;
  /// Leaves to the strokes what it is.
  void Forget() {
    format = kAsWritten;
    label.clear();
    speaker.clear();
    kept = {};
  }
  bool operator==(const BegunParagraph&) const = default;
};

/// Reads who speaks in one paragraph after the other.
class LabelReader {
 public:
  explicit LabelReader(const CEngDoc& transcript);

  BegunParagraph Read(const CParagraph& paragraph);

 private:
  std::string FindName(const std::u16string& label);

  const CEngDoc& transcript_;
  const std::set<std::string> names_;
  std::map<std::u16string, std::string> found_;
  std::string speaker_;
};

}  // namespace quorvex
