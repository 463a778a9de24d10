#include "windows/macros/printed_lists.h"

#include <QFontMetrics>
#include <algorithm>

#include "settings/user_set.h"
#include "windows/frame/virtual_keys.h"
#include "windows/kit/qt_text.h"
#include "windows/layout/print/printer.h"

namespace quorvex {
namespace {

constexpr int kMargin = 720;
constexpr int kTwelvePoints = 240;
constexpr int kHighestLine = 250;
constexpr int kKeystrokeIndent = 200;
constexpr int kSecondColumn = 5500;

}  // namespace

PrintedPages LayOutMacros(const std::vector<CMacro>& macros, bool with_keystrokes, PrintRoom room) {
  PrintedPages pages(1);
  int y = 0;
  const auto print = [&](int x, const QString& text) {
    if (y > room.last_line) {
      pages.emplace_back();
      y = 0;
    }
    pages.back().push_back({x, y, text});
    y += room.line_height;
  };
  for (const CMacro& macro : macros) {
    print(0, ToQt(macro.name));
    if (!with_keystrokes) continue;
    for (const MacroKey& key : macro.keys) {
      print(kKeystrokeIndent, FormatShortcutKey(key.flags, key.key));
    }
    y += room.line_height;
  }
  return pages;
}

void LayOutKeyTable(const QString& title, const QStringList& lines, PrintRoom room,
                    PrintedPages& pages) {
  pages.push_back({{0, 0, title}});
  int x = 0;
  int y = 2 * room.line_height;
  for (const QString& line : lines) {
    if (y > room.last_line) {
      if (x != 0) pages.emplace_back();
      x = x == 0 ? kSecondColumn : 0;
      y = 0;
    }
    pages.back().push_back({x, y, line});
    y += room.line_height;
  }
}

void PrintList(const QString& title, const LayOutList& lay_out, QWidget* parent) {
  const std::unique_ptr<Paper> paper = AskForPrinter(title, parent);
  if (!paper) return;
  QFont font("Times New Roman");
  font.setPixelSize(kTwelvePoints);
  const QFontMetrics metrics(font);
  const int length =
      std::min<int>(GetUserSet().settings.document.page_layout.page_length, paper->size().height());
  for (const auto& page :
       lay_out({std::min(metrics.height(), kHighestLine), length - 2 * kMargin})) {
    QPainter& painter = paper->NewPage();
    painter.setFont(font);
    for (const PrintedLine& line : page) {
      painter.drawText(kMargin + line.x, kMargin + line.y + metrics.ascent(), line.text);
    }
  }
  FinishAndTell(*paper);
}

}  // namespace quorvex
