#pragma once

#include <array>
#include <cstdint>

#include "settings/values/font_entry.h"

namespace quorvex {

using Color = std::uint32_t;  ///< 0x00BBGGRR, as in files

constexpr Color Rgb(unsigned red, unsigned green, unsigned blue) {
  return red | green << 8 | blue << 16;
}

/// The numbers of the colours in a scheme, by what they are for. They are stored and never change.
enum ColorNumber : int {
  kColorText = 0,
  kColorTyped = 1,
  kColorUntranslated = 2,
  kColorConflict = 3,
  kColorComputerSelected = 4,
  kColorUserSelected = 5,
  kColorAutomatic = 6,
  kColorScopist = 7,
  kColorPrintCommand = 8,
  kColorFormField = 9,
  kColorQuestionLabel = 10,
  kColorAnswerLabel = 11,
  kColorSpeakerLabel = 12,
  kColorOtherLabel = 13,
  kColorPageNumber = 14,
  kColorLineNumber = 15,
  kColorSteno = 16,
  kColorDeletedSteno = 17,
  kColorDictionary = 18,
  kColorNotes = 19,
  kColorPage = 20,
  kColorStenoMacro = 21,
  kColorCaptionPreview = 22,
  kColorRedacted = 23,
  kColorCart = 24,
  kColorRequestedBrief = 25,
  kColorReminderBrief = 26,
  kColorBrief = 27,
  kColorCount = 28,
};

using ColorTable = std::array<Color, kColorCount>;

extern const ColorTable kDefaultTextColors;
extern const ColorTable kDefaultBackColors;

/// How a window shows a transcript. Every view has its own copy of the user's scheme.
struct ColorScheme {
  bool smooth_scroll = false;
  bool match_text = false;  ///< all text is drawn in kColorText
  int font_width = 0;
  bool nb_phonetics = false;  ///< nb_: what the steno notes bar shows
  bool nb_entries = false;
  int nb_timecodes = 0;
  int zoom = 100;     ///< percent
  int zoom_type = 0;  ///< 0 percent, 1 text width, 2 page width, 3 full page
  int cursor_wid = 20;
  int hyper_wid = 144;  ///< cursor width while letterkeys are on
  int cursor_hgt = 0;
  int hyper_hgt = 0;
  int steno_wid = 22;  ///< columns
  int lines_below = 5;
  int page_breaks = 2;  ///< 0 none, 1 compact, 2 full
  bool dsp_all_caps = false;
  bool dsp_spacing = true;
  bool dsp_line_numbers = true;
  bool dsp_left_print_margin = true;
  bool dsp_prt_cmds = false;
  bool auto_zoom = true;
  ColorTable color = kDefaultTextColors;
  ColorTable back_color = kDefaultBackColors;
  FontEntry dsp_font;  ///< height 0: the document's own fonts

  /// Whether pages look as they are printed, with nothing hidden or added.
  bool IsPageView() const { return page_breaks == 2 && !dsp_prt_cmds && dsp_spacing; }

  bool operator==(const ColorScheme&) const = default;
};

}  // namespace quorvex
