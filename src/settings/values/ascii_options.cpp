#include "settings/values/ascii_options.h"

#include <algorithm>

#include "core/text/strings.h"

namespace quorvex {

AsciiOptions AsciiOptions::FromText(std::string_view text) {
  auto fields = SplitString(text, '/');
  fields.resize(std::max<std::size_t>(fields.size(), 13));
  const auto number = [&](int field) { return StringToInt(fields[field]); };
  AsciiOptions options;
  options.name = fields[0];
  options.page_number_format = fields[1];
  options.allow_headers = number(2);
  options.allow_footers = number(3);
  options.page_number_top_left = number(4);
  options.force_left_margin = number(5) - 1;
  options.allow_timecodes = number(6);
  options.use_formfeeds = number(7);
  options.no_blank_lines = number(8);
  options.force_page_numbers = number(9);
  options.force_line_numbers = number(10);
  options.force_all_caps = number(11);
  options.html_index = number(12);
  return options;
}

std::string AsciiOptions::ToText() const {
  auto text = name + '/' + page_number_format;
  for (const auto number : {allow_headers, allow_footers, page_number_top_left,
                            force_left_margin + 1, allow_timecodes, use_formfeeds, no_blank_lines,
                            force_page_numbers, force_line_numbers, force_all_caps, html_index}) {
    text += '/' + IntToString(number);
  }
  return text;
}

}  // namespace quorvex
