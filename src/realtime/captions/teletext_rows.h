#pragma once

#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "realtime/redacted_word.h"

namespace quorvex {

/// The rows of subtitles that were written since the screen was cleared. The last ones are seen;
/// those above them come back when text is taken back. A row that is full goes on in the next one.
class TeletextRows {
 public:
  void Clear();
  void Append(std::string_view text);
  /// Adds the text of a row that another caption has.
  void AppendRow(const std::string& row);
  /// Adds a code. It replaces a colour that no text follows yet.
  void AppendCode(char code);
  /// Whether the text that is added next has this colour, or flashes.
  bool HasCode(char code) const;
  /// Begins a row, unless no text was added since the last one began.
  void NewLine();
  bool TakeBackNewLine();
  /// Takes the last character back; codes stay. False when there is none.
  bool Erase();
  void HideWord(const RedactedWord& word);
  /// Puts a name above the last rows, or in front of their first words if there is no room.
  void PutOnTop(std::string_view name, int rows);

  /// The last row without its codes.
  std::string GetLetters() const;
  int size() const { return static_cast<int>(rows_.size()); }
  /// The last rows, with empty ones above them if there are too few.
  std::vector<std::string> GetWindow(int count) const;
  /// By how many rows they have moved up since the last call; none when they haven't moved at all.
  std::optional<int> TakeMoved();

 private:
  struct Row {
    enum Start { kAfterLineEnd, kAtBlank, kInWord };

    std::string text;
    Start start = kAfterLineEnd;
    int empty_lines = 0;  ///< line ends that came while it had no text
  };

  void BeginRow(Row row);
  void Wrap();

  std::deque<Row> rows_{1};
  std::optional<int> moved_;
};

}  // namespace quorvex
