#include "layout/page_text.h"

#include <iomanip>
#include <sstream>

#include "core/text/code_page.h"

namespace quorvex {
namespace {

const char* NameOf(LineKind kind) {
  constexpr const char* kNames[] = {"text", "header", "footer", "command", "empty", "pending"};
  return kNames[static_cast<int>(kind)];
}

std::string NameOf(int kind) {
  constexpr const char* kText[] = {"",      "un ",   "con ",  "user ",  "ai ",
                                   "type ", "edit ", "auto ", "field ", "redact "};
  constexpr const char* kOther[] = {"number ", "q-label ", "a-label ", "s-label ",
                                    "label ",  "time ",    "page "};
  return kind < kNumberUnit ? kText[kind] : kOther[kind - kNumberUnit];
}

std::ostream& operator<<(std::ostream& out, const CTextUnit& unit) {
  out << "  " << unit.x << ' ' << NameOf(unit.kind) << '"' << WStringToStdString(unit.text) << '"';
  if (unit.font != 0) out << " font " << unit.font;
  if (unit.squeeze != 100) out << " squeezed to " << unit.squeeze << '%';
  if (unit.concealed) out << " concealed";
  if (unit.pending) out << " pending";
  return out;
}

}  // namespace

std::string ToText(const Page& page) {
  std::ostringstream out;
  out << "page " << page.position.page << ", " << page.width << " x " << page.height;
  if (page.top != 0) out << ", from " << page.top;
  if (page.document_end) out << ", the last";
  out << '\n';
  if (page.page_number) out << "number  " << page.page_number->y << *page.page_number << '\n';
  for (const PageLine& line : page.lines) {
    out << std::left << std::setw(8) << NameOf(line.kind) << line.bottom();
    for (const CTextUnit& unit : line.units) {
      out << unit;
      if (unit.y != line.bottom()) out << " at " << unit.y;
    }
    out << '\n';
  }
  for (const PagePicture& picture : page.pictures) {
    out << "picture " << picture.file << ' ' << picture.x << ',' << picture.y << ' '
        << picture.width << " wide\n";
  }
  for (const PageRule& rule : page.rules) {
    out << "rule    " << rule.area.left << ',' << rule.area.top << ' ' << rule.area.width << " x "
        << rule.area.height << '\n';
  }
  return out.str();
}

}  // namespace quorvex
