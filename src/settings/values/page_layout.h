#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace quorvex {

/// One ruled line of the text box that frames a page. Places and sizes are in twips.
struct BoxLine {
  std::int32_t x = 0;
  std::int32_t y = 0;
  std::int32_t length = 0;
  std::int32_t thickness = 0;
  std::uint8_t orientation = 0;  ///< 0: no line, 1 across, 2 down
  std::uint8_t lines = 0;        ///< 1 single, 2 double
  std::uint8_t separation = 0;
  std::uint8_t floating = 0;  ///< stays when a line that it touches is dragged

  bool operator==(const BoxLine&) const = default;
};

/// How a transcript's pages are laid out. The user's own layout is copied into every new
/// transcript, which keeps it from then on. Measures are in twips.
struct PageLayout {
  static constexpr std::size_t kBoxLines = 10;
  // The longest texts that a transcript's file can hold.
  static constexpr std::size_t kMaxLinesToPrint = 39;
  static constexpr std::size_t kMaxSpeakerPad = 9;
  static constexpr std::size_t kMaxPageNumberFormat = 39;
  static constexpr std::size_t kMaxBlankPrintLine = 79;
  static constexpr std::size_t kMaxFooterText = 239;

  std::array<BoxLine, kBoxLines> box_lines{};
  std::uint8_t redact = 0;      ///< hide redacted text
  std::int8_t redact_char = 0;  ///< printed in its place; 0: blanks
  std::int32_t page_num_font = 0;
  std::int32_t line_num_font = 0;
  std::int32_t header_pgh = 0;
  std::int32_t footer_pgh = 0;
  std::int32_t numbered_header_lines = 0;
  std::int32_t lines_per_page = 50;   ///< half lines, unless `military` is set
  std::int32_t twips_per_unit = 144;  ///< width of a character
  std::int32_t page_length = 15840;
  std::int32_t page_width = 12240;
  std::int32_t top_margin = 500;
  std::int32_t header_margin = 500;
  std::int32_t footer_margin = 250;
  std::int32_t left_offset = 1440;
  std::int32_t line_number_margin = 720;
  std::int32_t question_number_margin = 0;
  std::int32_t page_number_row = 260;
  std::int32_t page_number_column = 9360;
  std::int16_t line_height = 260;
  std::int16_t character_spacing = 0;
  std::int32_t double_space = 0;
  std::int32_t all_caps_print = 0;
  std::int32_t number_qs = 0;  ///< number the paragraphs of selected formats
  std::int32_t military = 0;   ///< parliamentary format: numbers every line

  std::int32_t time_margin = 0;
  std::int32_t time_size = 8;
  std::uint8_t time_style = 0;      ///< lowest byte of the stored "TimePghs"
  std::uint8_t time_frequency = 0;  ///< second byte of "TimePghs"
  std::uint8_t time_font = 0;       ///< third byte of "TimePghs"
  std::int32_t time_base = 0;
  std::int32_t time_start = 0;
  std::int32_t timecode_offset = -3000;  ///< milliseconds
  std::int32_t ms_per_second = 1000;

  std::string lines_to_print;
  std::string speaker_pad = "{:  }";
  std::string page_number_format = "{P< ######}";
  std::string blank_print_line;
  std::string footer_text;  ///< lines end in CR LF

  bool operator==(const PageLayout&) const = default;
};

}  // namespace quorvex
