#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "realtime/output_event.h"
#include "realtime/redacted_word.h"

namespace quorvex {

/// What viewers of captions see on their screen, followed event by event. Encoding needs to know
/// it, and the caption preview paints it. Text is written on the last row of the caption window.
class CaptionScreen {
 public:
  static constexpr int kLastRow = 49;  ///< rows 1 to 15 are those of the standard
  static constexpr int kColumns = 32;
  static constexpr int kPopOnRows = 4;  ///< that a pop-on caption can have

  /// One column. Where attributes change, a mark takes a column of its own and looks like a blank.
  struct Cell {
    char character = ' ';
    bool is_mark = false;
    std::uint8_t attributes = 0;         ///< of a mark: TextAttribute
    std::uint8_t color = kCaptionWhite;  ///< of a mark: CaptionColor

    bool operator==(const Cell&) const = default;
  };
  using Row = std::vector<Cell>;

  void Append(std::string_view text);
  /// The text that follows has another colour or font.
  void Mark(int attributes, int color);
  /// Replaces what is on the row by a whole line.
  void SetLine(std::string_view text);
  /// Takes back the last column. False when the row holds nothing that could be seen.
  bool Erase();
  void HideWord(const RedactedWord& word);
  /// Moves all rows up by one, from the top of the window on.
  void RollUp();
  void Clear();
  /// Has what is on the screen stay there while other rows are written unseen.
  void BeginUnseen();
  /// Takes away what viewers see. Rows that are written unseen stay.
  void ClearSeen();
  /// Shows these in its place.
  void Show();

  /// Shows what another screen has shown in this window.
  void BringBack(CaptionScreen earlier);

  /// Moves the window with its text; 0 leaves a value as it is. It never leaves the screen.
  void SetWindow(int top_row, int rows);
  void SetMaximumRow(int row);
  void SetMode(int mode);
  void SetResponding(bool responding);

  /// Whether no column is left on the row: the last character is overwritten by what follows. Codes
  /// that aren't on it may have taken some, too.
  bool IsLineFull(int codes = 0) const {
    return std::ssize(row(current_row())) + codes >= kColumns;
  }

  const Row& row(int number) const { return rows_[number]; }
  /// The same of what viewers see, who may not have got to that row.
  const Row& seen_row(int number) const { return kept_ ? (*kept_)[number] : rows_[number]; }
  /// Characters of a row, marks as blanks.
  std::string RowText(int number) const;
  int current_row() const { return top_row_ + row_count_ - 1; }
  int top_row() const { return top_row_; }
  /// The top row that was last asked for, before the window was moved to fit.
  int requested_top_row() const { return requested_top_row_; }
  int row_count() const { return row_count_; }
  int maximum_row() const { return maximum_row_; }
  int indent() const { return indent_; }        ///< of the last whole line
  CaptionMode mode() const { return mode_; }    ///< kPassMode or kBlockMode
  CaptionMode style() const { return style_; }  ///< kRollUp or kPopOn
  /// Whether the encoder has acknowledged a command.
  bool is_responding() const { return responding_; }
  /// A number that is another one after every change.
  unsigned revision() const { return revision_; }

 private:
  Row& current() { return rows_[current_row()]; }

  using Rows = std::array<Row, kLastRow + 1>;

  Rows rows_;
  std::optional<Rows> kept_;
  int top_row_ = 13;
  int requested_top_row_ = 13;
  int row_count_ = 3;
  int maximum_row_ = 15;
  int indent_ = 0;
  CaptionMode mode_ = kPassMode;
  CaptionMode style_ = kRollUp;
  bool responding_ = false;
  unsigned revision_ = 0;
};

}  // namespace quorvex
