#pragma once

#include <QString>
#include <QStringList>
#include <functional>
#include <vector>

#include "settings/keys/key_tables.h"

class QWidget;

namespace quorvex {

// Printouts of keys and macros. All measures are in twips from the corner of the printable area.

struct PrintedLine {
  int x;
  int y;
  QString text;
};
using PrintedPages = std::vector<std::vector<PrintedLine>>;

struct PrintRoom {
  int line_height;
  int last_line;  ///< the lowest place at which a line may begin
};

PrintedPages LayOutMacros(const std::vector<CMacro>& macros, bool with_keystrokes, PrintRoom room);
/// Adds the lines of a key table to the pages, in two columns and beginning on a new page.
void LayOutKeyTable(const QString& title, const QStringList& lines, PrintRoom room,
                    PrintedPages& pages);

using LayOutList = std::function<PrintedPages(PrintRoom room)>;
/// Asks for the printer and prints the list. If that fails, the user is told.
void PrintList(const QString& title, const LayOutList& lay_out, QWidget* parent);

}  // namespace quorvex
