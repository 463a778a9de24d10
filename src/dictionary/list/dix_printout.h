#pragma once

#include <functional>
#include <string>
#include <vector>

#include "dictionary/list/dix_cells.h"
#include "settings/user_settings.h"

namespace quorvex {

class DixList;

/// A page of a dictionary's printout, in twips from its upper left corner.
struct DixPage {
  struct Bar {
    int x, y, width, height;
  };
  struct Text {
    int x, y;  ///< of its upper left corner
    std::string text;
    bool is_paper_steno = false;
  };
  std::vector<Bar> bars;
  std::vector<Text> texts;
};

/// The two fonts of a printout, as far as its layout has to know them.
struct DixPrintFonts {
  TextWidth text_width;
  TextWidth steno_width;
  int height = 0;
};
/// The size that both have: smaller for more columns.
int DixPrintFontTwips(const DisplaySettings& display);

struct NumberedEntry {
  int number;
  DixEntry entry;
};
/// The marked rows if there are several, else all. They are copies, since a translation goes on.
std::vector<NumberedEntry> EntriesToPrint(const DixList& list);

/// Lays entries out as a ruled table in newspaper columns.
class DixPrintout {
 public:
  DixPrintout(const UserSettings& settings, DixPrintFonts fonts);

  /// False when the columns are too narrow for what is to be in them.
  bool HasRoom() const;

  /// Gets each page with the number of entries done so far; false stops the printout.
  using PageSink = std::function<bool(const DixPage& page, std::size_t done)>;
  /// False when it was stopped.
  bool Print(const std::string& heading, const std::vector<NumberedEntry>& entries,
             const PageSink& sink) const;

 private:
  enum class StenoStyle { kNone, kCompressed, kPaper };
  enum class Content { kNumber, kSteno, kText, kDates, kComment };
  struct Cell {
    Content content;
    int width;  ///< 0 until it has its share of what the others leave
    int share = 0;
  };
  using Lines = std::vector<std::string>;

  void ChooseCells(const UserSettings& settings);
  void ShareWidth();
  Lines LinesOf(const Cell& cell, const NumberedEntry& row) const;
  void DrawRow(const std::vector<Lines>& lines, std::size_t first, std::size_t count, int x, int y,
               DixPage& page) const;

  DixPrintFonts fonts_;
  PageLayout paper_;
  std::string date_format_;
  StenoStyle steno_style_;
  int columns_;
  int column_width_;
  int line_height_;
  int shared_width_ = 0;
  std::vector<Cell> cells_;
};

}  // namespace quorvex
