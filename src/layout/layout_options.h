#pragma once

#include <optional>
#include <string>
#include <vector>

#include "layout/page.h"
#include "settings/values/ascii_options.h"
#include "settings/values/color_scheme.h"
#include "settings/values/page_layout.h"
#include "settings/values/print_settings.h"

namespace quorvex {

class CEngDoc;

/// What a running translation is about to write behind the document's end.
struct PendingText {
  int replaced = 0;  ///< letters that stand there and change: "make" becomes "making"
  /// What is going to be written. A further paragraph begins with as many line feeds as its spacing
  /// says, or with a form feed behind a page break, and its label.
  std::u16string words;
  /// The last paragraph has no text yet and gets another speaker: the words begin with the label.
  bool has_new_label = false;
  std::vector<int> formats;  ///< of the paragraph in which the words begin and of all further ones

  bool operator==(const PendingText&) const = default;
};

/// Words that aren't part of the transcript, such as a correction that the user may take.
struct OfferedText {
  TextPosition at;  ///< the letter in front of which they are shown
  std::u16string words;

  bool operator==(const OfferedText&) const = default;
};

/// How pages are laid out, as a value: whoever prints with other margins changes this and neither
/// the transcript nor the user's settings. How many lines a page has stays the transcript's own
/// matter, so that every line is cited alike wherever it is shown.
struct LayoutOptions {
  PageLayout layout;  ///< its measures count; see above

  enum class Breaks { kNone = 0, kCompact = 1, kPages = 2 };      // as ColorScheme::page_breaks
  enum class LineNumbers { kAsIs = 0, kAlways = 1, kNever = 2 };  // as in AsciiOptions

  Breaks breaks = Breaks::kPages;
  bool headers = true;
  bool footers = true;
  bool box = true;
  bool fill_pages = true;  ///< empty numbered lines follow the last one of a page
  LineNumbers line_numbers = LineNumbers::kAsIs;
  bool number_half_lines = false;   ///< single-spaced lines get a number each
  bool force_page_numbers = false;  ///< also where a print command leaves them out
  std::string page_number_format;   ///< empty: the transcript's own
  bool timecodes = true;
  bool offset_elapsed = true;  ///< off while the text comes from speech recognition
  bool all_caps = false;
  bool justify = true;           ///< paragraphs whose format asks for it
  bool conceal_redacted = true;  ///< only marks stand where redacted or white text was
  bool comments = false;         ///< comment commands are shown: drafts
  /// Where the footer begins. None: behind the last line. A printout keeps what its first page had.
  std::optional<int> footer_top;
  int max_text_width = 0;  ///< wider lines are narrowed to it; 0: none

  // Only windows ----------------------------------------------------------------------------------
  bool print_commands = false;  ///< shown in place, with headers and footers
  bool spacing = true;          ///< false: every line is a single one
  bool line_number_margin = true;
  bool left_margin = true;
  bool form_fields = false;  ///< blanks of a form show what belongs there; otherwise they are empty
  bool speaker_colors = false;
  std::optional<TextPosition> live_from;  ///< where a running translation writes
  PendingText pending_text;
  OfferedText offered_text;
};

/// The layout with measures that would leave nothing to read replaced: files may hold anything.
PageLayout MakeReadable(PageLayout layout);

LayoutOptions ScreenOptions(const CEngDoc& document, const ColorScheme& scheme);
/// For paper and PDF. `multi_page`: the page is one of several on a sheet.
LayoutOptions PaperOptions(const CEngDoc& document, const PrintSettings& settings,
                           bool multi_page = false);
LayoutOptions PlainTextOptions(const CEngDoc& document, const AsciiOptions& style);

}  // namespace quorvex
