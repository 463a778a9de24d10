#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "realtime/redacted_word.h"

namespace quorvex {

/// The text of the CART window. It remembers more lines than are seen, so that the last ones are
/// there whatever size the window gets.
class CartLines {
 public:
  void AddText(std::u16string_view text) { lines_.back() += text; }
  /// Erases the last character. On an empty line, that is the end of the line above.
  void EraseChar();
  /// Begins a new line. True when the others have moved up for it.
  bool EndLine();
  void HideWord(const RedactedWord& word);
  /// Empties the window: text goes on in the top row.
  void Clear();

  /// When the number of rows changes, the line that is being written becomes the last one.
  void SetVisibleRows(int rows);
  /// The row that has just left the window, and those that are seen. `fits` says whether a row is
  /// short enough: a line that is too long goes on in the next row.
  using Fits = std::function<bool(const std::u16string& row)>;
  std::vector<std::u16string> GetRows(const Fits& fits) const;

 private:
  std::deque<std::u16string> lines_{1};
  int visible_rows_ = 10;
  int rows_below_ = 0;  ///< empty ones, below the line that is being written
};

}  // namespace quorvex
