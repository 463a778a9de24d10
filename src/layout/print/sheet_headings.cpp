#include "layout/print/sheet_headings.h"

#include <algorithm>
#include <optional>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "document/model/redaction.h"

namespace quorvex {
namespace {

constexpr const char16_t* kNamesInPresets[] = {u"PLAINTIFF", u"DEFENDANT", u"WITNESSNAME",
                                               u"CASENUM", u"DATE"};

struct Field {
  std::size_t length;
  std::u16string value;
};

std::optional<Field> ReadJobField(std::u16string_view text, const JobValues& job) {
  const std::size_t end = text.starts_with(u'{') ? text.find(u'}') : text.npos;
  if (end == text.npos) return std::nullopt;
  const auto found = job.find(std::u16string(text.substr(1, end - 1)));
  if (found == job.end()) return std::nullopt;
  return Field{end + 1, found->second};
}

std::optional<Field> ReadSheetField(std::u16string_view text, const SheetFields& fields) {
  if (text.size() < 2 || text[0] != u'%') return ReadJobField(text, fields.job);
  const char16_t letter = text[1];
  if ((letter == u'T' || letter == u'F') && text.size() > 2 && text[2] >= u'1' && text[2] <= u'9') {
    const auto& lines = letter == u'T' ? fields.header_lines : fields.footer_lines;
    const std::size_t line = text[2] - u'1';
    return Field{3, line < lines.size() ? lines[line] : u""};
  }
  if (letter == u'N') return Field{2, IntToWideText(fields.sheet)};
  if (letter == u'G') return Field{2, IntToWideText(fields.first_page)};
  if (letter == u'E') return Field{2, IntToWideText(fields.last_page)};
  if (letter == u'F') return Field{2, fields.first_word};
  if (letter == u'L') return Field{2, fields.last_word};
  return std::nullopt;
}

/// Fills in the fields of a text. That takes one pass, so what a name or a header happens to hold
/// is never taken for a field.
template <class Read>
std::u16string Fill(std::u16string_view text, Read read) {
  std::u16string filled;
  while (!text.empty()) {
    const Field field = read(text).value_or(Field{1, {text.front()}});
    filled += field.value;
    text.remove_prefix(field.length);
  }
  return filled;
}

std::u16string FillSheetFields(std::u16string_view text, const SheetFields& fields) {
  return Fill(Utf8ToWide(FormatDateTimeText(WideToUtf8(text), fields.time)),
              [&](std::u16string_view rest) { return ReadSheetField(rest, fields); });
}

}  // namespace

JobValues GetJobValues(const CEngDoc& document) {
  JobValues values = GetShownUserData(document);
  for (const char16_t* name : kNamesInPresets) values.try_emplace(name);
  return values;
}

std::u16string FillJobFields(std::u16string_view text, const JobValues& job) {
  return Fill(text, [&](std::u16string_view rest) { return ReadJobField(rest, job); });
}

bool HasEmptyJobField(std::u16string_view text, const JobValues& job) {
  bool is_empty = false;
  Fill(text, [&](std::u16string_view rest) {
    const std::optional<Field> field = ReadJobField(rest, job);
    is_empty = is_empty || (field && field->value.empty());
    return field;
  });
  return is_empty;
}

SheetHeading::SheetHeading(std::u16string_view text, std::u16string_view prefix, SheetFont font)
    : font_(font) {
  for (std::u16string& line : SplitString(text, u'\n')) {
    if (!line.starts_with(prefix)) continue;
    std::erase(line, u'\r');
    auto& parts = lines_.emplace_back();
    std::size_t part = 0;
    for (const char16_t character : line.substr(prefix.size())) {
      if (character == u'|' && part + 1 < parts.size()) {
        ++part;
      } else {
        parts[part] += character;
      }
    }
  }
}

int SheetHeading::Height(const SheetWriter& writer) const {
  return static_cast<int>(lines_.size()) * writer.LineHeight(font_);
}

void SheetHeading::Write(SheetWriter& writer, const SheetFields& fields, int left, int right,
                         int top) const {
  const int gap = writer.Width(u"  ", font_);
  for (const auto& parts : lines_) {
    std::array<std::u16string, 3> texts;
    std::array<int, 3> widths;
    int needed = 0;
    for (std::size_t part = 0; part < parts.size(); ++part) {
      texts[part] = FillSheetFields(parts[part], fields);
      widths[part] = writer.Width(texts[part], font_);
      if (widths[part] > 0) needed += widths[part] + (needed > 0 ? gap : 0);
    }
    // Long names are narrowed, as wide lines of the pages are, and move what stands between them.
    const int percent = needed > right - left ? std::max(100 * (right - left) / needed, 1) : 100;
    for (int& width : widths) width = width * percent / 100;
    const int last = right - widths[2];
    const int least = left + (widths[0] > 0 ? widths[0] + gap * percent / 100 : 0);
    const int most = last - (widths[2] > 0 ? gap * percent / 100 : 0) - widths[1];
    const int middle = std::max(std::min((left + right - widths[1]) / 2, most), least);
    const std::array places{left, middle, last};
    for (std::size_t part = 0; part < parts.size(); ++part) {
      writer.AddText(texts[part], font_, places[part], top, 0, percent);
    }
    top += writer.LineHeight(font_);
  }
}

}  // namespace quorvex
