#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace quorvex {

/// How a transcript is written as a plain-text file.
struct AsciiOptions {
  std::string name;                ///< can't contain "/"
  std::string page_number_format;  ///< can't contain "/"
  std::int32_t allow_headers = 1;
  std::int32_t allow_footers = 1;
  std::int32_t page_number_top_left = 0;
  std::int32_t force_left_margin = -1;  ///< -1: not forced
  std::int32_t allow_timecodes = 1;
  std::int32_t use_formfeeds = 1;
  std::int32_t no_blank_lines = 0;
  std::int32_t force_page_numbers = 0;  ///< 0 no, 1 yes, 2 on every line
  std::int32_t force_line_numbers = 0;  ///< 0 as is, 1 on, 2 off
  std::int32_t force_all_caps = 0;
  std::int32_t html_index = 0;

  /// Reads the fields, which have slashes between them. Missing numbers are 0; without a margin
  /// none is forced.
  static AsciiOptions FromText(std::string_view text);
  std::string ToText() const;

  bool operator==(const AsciiOptions&) const = default;
};

}  // namespace quorvex
