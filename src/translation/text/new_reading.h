#pragma once

#include <map>
#include <optional>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Text of a paragraph that goes next, and the text behind it that takes its place. Whatever they
/// read, strokes stay in their order: by these, places in the old text are found in the new one.
class NewReading {
 public:
  /// The text from `to` up to `end` takes the place of that from `from` up to `to`.
  NewReading(const CParagraph& paragraph, int from, int to, int end);

  bool Holds(const CDocHandle& place) const;
  /// Whether any translation still has a text. Otherwise somebody has typed in their place.
  bool HasTranslations() const;
  /// Where the new text begins of a translation whose old text begins at the index.
  std::optional<int> FindStart(int index) const;
  /// The last character of the new text of all translations that begin up to the index. None if
  /// they have no text any more.
  std::optional<int> FindLast(int index) const;

 private:
  const CParagraph& paragraph_;
  const int from_, to_, end_;
  const std::map<int, int> old_starts_, new_starts_;  ///< of translations, by the strokes before
};

}  // namespace quorvex
