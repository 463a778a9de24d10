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
  void AddText(std::string_view text) { lines_.back() += text; }
  /// On an empty line it goes back to the end of the one above.
  void EraseChar();
  /// True when the lines have moved up for the new one.
  bool EndLine();
  void HideWord(const RedactedWord& word);
  /// Text goes on in the top row.
  void Clear();

  /// With another number of rows, the line that is being written is the last one.
  void SetVisibleRows(int rows);
  /// The row that has just left the window, and those that are seen. A line that is too long for
  /// the window goes on in the next row.
  using Fits = std::function<bool(const std::string& row)>;
  std::vector<std::string> GetRows(const Fits& fits) const;

 private:
  std::deque<std::string> lines_{1};
  int visible_rows_ = 10;
  int rows_below_ = 0;  ///< empty ones, below the line that is being written
};

}  // namespace quorvex
