#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "settings/values/font_entry.h"

namespace quorvex {

enum PrintKind : std::int32_t {
  kPrintFullSized = 0,
  kPrintFullSizedWithIndex = 1,
  kPrintMultiPage = 2,
  kPrintMultiPageWithIndex = 3,
  kPrintIndexOnly = 4,
};

/// How a transcript is printed or drawn into a PDF. The user has one such record, and every
/// delivery task that prints may have its own. Distances are in twips. -1 in the mp_ members, which
/// place several pages on a sheet, means "as the transcript has it".
struct PrintSettings {
  static constexpr std::size_t kFonts = 14;

  std::u16string print_device;  ///< empty: the system's default printer
  std::int32_t multi_print = kPrintFullSized;
  std::int32_t copies = 0;  ///< never stored, like draft_mode and excerpt
  std::int32_t draft_mode = 0;
  std::int32_t force_watermark = 0;
  std::int32_t print_timecodes = 0;
  std::int32_t excerpt = 0;
  std::array<FontEntry, kFonts> multi_font{};
  std::array<std::int32_t, kFonts> multi_width{};
  std::int32_t multi_marg = 0;
  std::u16string multi_set;  ///< a file name without folder
  std::u16string multi_hdr_ftr;
  std::int32_t multi_sep_hf = 0;
  std::int32_t multi_ord = 0;  ///< order: 0 left to right, 1 top to bottom, 2 two pages
  std::int32_t multi_border = 0;
  std::int32_t multi_ix_limit = 3;
  std::int32_t multi_ix_col = 3;
  std::int32_t mp_width_limit = 10000;
  std::int32_t mp_row1_offset = 0;
  std::int32_t mp_row2_offset = 0;
  std::int32_t mp_col1_offset = 0;
  std::int32_t mp_col2_offset = 0;
  std::int32_t mp_top_margin = -1;
  std::int32_t mp_left_margin = -1;
  std::int32_t mp_right_margin = 1440;
  std::int32_t mp_page_length = 0;
  std::int32_t mp_footer_offset = 0;
  std::int32_t mp_header_margin = -1;
  std::int32_t mp_footer_margin = -1;
  std::int32_t mp_line_height = -1;
  std::int32_t mp_char_spacing = -1;
  std::int32_t mp_line_number_margin = -1;
  std::int32_t mp_page_number_row = -1;
  std::int32_t mp_page_number_col = -1;
  std::int32_t mp_timecode_margin = -1;
  std::int32_t mp_pgh_number_margin = -1;
  std::int32_t mp_box_x = -1;
  std::int32_t mp_box_y = -1;
  std::int32_t mp_box_width = -1;
  std::int32_t mp_box_height = -1;
  std::string mp_page_format;
  std::int32_t wm_percent = 0;  ///< the wm_ members describe the watermark; this is its darkness
  std::int32_t wm_angle = 0;
  std::int32_t wm_bold = 0;
  std::int32_t wm_height = 0;
  std::int32_t wm_width = 0;
  std::int32_t wm_x_ofs = 0;
  std::int32_t wm_x_pos = 0;
  std::int32_t wm_y_ofs = 0;
  std::int32_t wm_y_pos = 0;
  std::int32_t wm_repeat = 0;
  std::u16string wm_font;
  std::u16string wm_text;

  /// The settings of a user who has never changed them. A record that is just constructed lacks
  /// some.
  static PrintSettings OfNewUser();

  bool operator==(const PrintSettings&) const = default;
};

/// What goes into a PDF and what its readers may do with it.
struct PdfOptions {
  std::string pdf_signature;
  std::string pdf_sig_location;
  std::string pdf_sig_contact;
  std::int32_t pdfa = 0;
  std::int32_t pdf_autoix = 1;
  std::int32_t pdf_exhibits = 1;
  std::int32_t pdf_printable = 1;
  std::int32_t pdf_copyable = 1;
  std::int32_t pdf_annotatable = 1;

  bool operator==(const PdfOptions&) const = default;
};

}  // namespace quorvex
