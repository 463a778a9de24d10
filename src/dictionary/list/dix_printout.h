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
    int x, y;  ///< upper left corner of the text
    std::string text;
    bool is_paper_steno = false;
  };
  std::vector<Bar> bars;
  std::vector<Text> texts;
};

/// What the layout of a printout has to know about its two fonts.
struct DixPrintFonts {
  TextWidth text_width;
  TextWidth steno_width;
  int height = 0;
};
/// The size of both fonts. It is smaller when there are more columns.
int DixPrintFontTwips(const DisplaySettings& display);

struct NumberedEntry {
  int number;
  DixEntry entry;
};
/// The marked entries if there are several, otherwise all. They are copies, since a translation may
/// change the dictionary during the printout.
std::vector<NumberedEntry> EntriesToPrint(const DixList& list);

/// Lays out entries as a ruled table in columns, like those of a newspaper.
class DixPrintout {
 public:
  DixPrintout(const UserSettings& settings, DixPrintFonts fonts);

  /// False when the columns are too narrow for what is to be in them.
  bool HasRoom() const;

  /// Gets each page with the number of entries done so far; false stops the printout.
  using PageSink = std::function<bool(const DixPage& page, std::size_t done)>;
  /// False when the printout was stopped.
  bool Print(const std::string& heading, const std::vector<NumberedEntry>& entries,
             const PageSink& sink) const;

 private:
  enum class StenoStyle { kNone, kCompressed, kPaper };
  enum class Content { kNumber, kSteno, kText, kDates, kComment };
  struct Cell {
    Content content;
    int width;  ///< 0 until ShareWidth has divided what the cells of fixed width leave free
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
