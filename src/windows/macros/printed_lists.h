#pragma once

#include <QString>
#include <QStringList>
#include <functional>
#include <vector>

#include "settings/keys/key_tables.h"

class QWidget;

namespace quorvex {

// Keys and macros on paper. All measures are twips from the corner of what is printed on.

struct PrintedLine {
  int x;
  int y;
  QString text;
};
using PrintedPages = std::vector<std::vector<PrintedLine>>;

struct PrintRoom {
  int line_height;
  int last_line;  ///< how far down a line may begin
};

PrintedPages LayOutMacros(const std::vector<CMacro>& macros, bool with_keystrokes, PrintRoom room);
/// From a new page on, in two columns.
void LayOutKeyTable(const QString& title, const QStringList& lines, PrintRoom room,
                    PrintedPages& pages);

using LayOutList = std::function<PrintedPages(PrintRoom room)>;
/// Asks for the printer; a failure is told.
void PrintList(const QString& title, const LayOutList& lay_out, QWidget* parent);

}  // namespace quorvex
