#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "document/model/coded_text.h"
#include "document/pages/paragraph_layout.h"

namespace quorvex {

struct PghFormatData;

/// The column in which the text behind a tab begins; the tab itself is in `column`. For an ordinary
/// tab it is the next tab stop. For a centred, right or number tab it is so far before the stop as
/// the text requires. `looked_at` is set to the index up to which the result depends on the text.
int GetColumnBehindTab(const CodedText& text, int tab, int column, const PghFormatData& format,
                       int* looked_at = nullptr);

/// Breaks a paragraph into display lines by columns: every text unit takes one, a tab goes on to
/// the next stop. Screen, printer and exports so break at the same character.
class LineBreaker {
 public:
  /// A line may end behind any of the break characters, and always behind a blank. `label` stands
  /// in front of the text.
  LineBreaker(const PghFormatData& format, std::u16string label,
              std::u16string_view break_characters)
      : format_(format), label_(std::move(label)), break_characters_(break_characters) {}

  /// Finds the lines that `lines` doesn't know yet.
  void Complete(const CodedText& text, DisplayLines& lines) const;

 private:
  bool MayBreakBehind(char16_t character) const {
    return character == u' ' || break_characters_.find(character) != std::u16string_view::npos;
  }
  struct LineEnd {
    int next = 0;  ///< where the next line begins; on the last line the text's length
    int looked_at = 0;
    bool cuts_word = false;
  };
  LineEnd FindEnd(const CodedText& text, int start, int first_column) const;
  /// Whether the text begins below the label: behind it, in this column, its first word would be
  /// cut or stand beyond the margin.
  bool GoesBelowLabel(const CodedText& text, int column, LineEnd& behind_label) const;

  const PghFormatData& format_;
  std::u16string label_;
  std::u16string_view break_characters_;
};

}  // namespace quorvex
