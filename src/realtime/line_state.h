#pragma once

#include <algorithm>
#include <chrono>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/text/chars.h"
#include "document/model/text_codes.h"
#include "realtime/output_event.h"

namespace quorvex {

/// The line that an output is writing.
struct LineState {
  std::u16string word;     ///< running text not yet sent, normally one word with its leading space;
                           ///< a tied space is sent as a blank, but breaks no line
  int column = 0;          ///< characters sent on the line; for outputs that break lines themselves
  bool at_start = true;    ///< nothing has been sent on the line yet
  bool has_words = false;  ///< running text stands on the line that `column` counts
  bool in_word = false;    ///< within a word that has waited for its distance already
  bool is_broken_here = false;  ///< a line of the page has ended where this output breaks none
  bool is_row_earlier = false;  ///< the row has words from before a crash or a break
  bool is_styled = false;    ///< a code that takes a column has to end the style of its last word
  bool is_by_line = false;   ///< of the last paragraph: its label has to be read without words
  bool row_pending = false;  ///< a caption row has to be begun before the next text

  // A line that begins isn't always a new row for the receiver.
  /// The next text decides: it may stand on the last row already, and was only taken back.
  bool is_row_due = false;
  /// The paragraph does: there the next text goes on behind a word that was taken up. 0 when
  /// another one has begun.
  int taken_up_in = 0;
  bool has_gone_on = false;  ///< text has followed that word
  /// The last row is empty again and serves for it, unless text comes first.
  bool is_row_free = false;
  /// `characters` when that text came: without it the row is empty once more.
  std::optional<int> row_begins_at;

  /// Text that was taken back though its receiver had got to the next line, from where no backspace
  /// reaches it. Mostly the same comes again.
  std::u16string left_above;
  /// The same when text began the free row, for when that goes again.
  std::u16string left_above_row;
  bool skipped_space = false;  ///< a leading space was not sent: nor is its backspace
  bool drop_space = false;     ///< one leading space of the next text is left away

  /// For taking line ends back: how many blanks each has swallowed; -1 where a blank was sent for
  /// it, `kLeftOut` where a paragraph has left that out, and `kSameLine` where the receiver's line
  /// goes on.
  std::vector<signed char> line_ends;
  static constexpr signed char kSameLine = -2, kLeftOut = -3;
  int column_before_paragraph = 0;
  bool had_words_before_paragraph = false;  ///< not where the window was just cleared or moved
  /// Where the output has broken a line by itself.
  struct Wrap {
    int characters;  ///< before it
    int column;
  };
  int characters = 0;               ///< of running text that has come and wasn't taken back
  int taken_back_early = 0;         ///< characters whose backspaces are still to come
  std::vector<int> skipped_blanks;  ///< the numbers of blanks and marks left away at a margin
  std::vector<Wrap> wraps;

  bool is_of_script = false;    ///< it comes from a script
  bool held = false;            ///< what a script has sent stays until live text follows
  bool caps_suspended = false;  ///< "All caps" does not count
  bool plain_case = false;      ///< inside a stretch that keeps its letters

  std::optional<std::chrono::steady_clock::time_point> last_output;

  /// These stand around a stretch that keeps its letters, and are no characters of the text.
  static constexpr char16_t kPlainCaseOn = 0x15;
  static constexpr char16_t kPlainCaseOff = 0x16;
  static bool IsMarker(char16_t c) { return c == kPlainCaseOn || c == kPlainCaseOff; }
  /// Whether this is the mark of a word, and nothing more: a tied space may stand in front of it,
  /// as in French.
  static bool IsLoneMark(std::u16string_view text) {
    if (text.starts_with(kLockSpace)) text.remove_prefix(1);
    return text.size() == 1 && IsMarkOfWord(text.front());
  }
  static int CountCharacters(std::u16string_view text) {
    return static_cast<int>(std::ranges::count_if(text, [](char16_t c) { return !IsMarker(c); }));
  }

  /// Whether the last paragraph has begun without a line of its own.
  bool IsLineGoingOn() const { return !line_ends.empty() && line_ends.back() == kSameLine; }
  /// Whether the line has a row already, the free one.
  bool TakeFreeRow() {
    row_begins_at.reset();
    left_above_row.clear();
    return std::exchange(is_row_free, false);
  }
  bool HoldsLetters() const { return word.find_first_not_of(kBlanks) != word.npos; }
  /// Returns how many blanks have stood behind it.
  int TrimWord() {
    const std::size_t with_blanks = word.size();
    word.erase(word.find_last_not_of(kBlanks) + 1);
    return static_cast<int>(with_blanks - word.size());
  }

  static constexpr std::u16string_view kBlanks = u" \t\r\n\v\f\x10";
  static constexpr std::string_view kBlankBytes = " \t\r\n\v\f\x10";
};

/// The caption window of a receiver.
struct CaptionState {
  int top_row = 0;  ///< 1 is the first row of the screen
  int rows = 0;
  int pop_on_row = 0;  ///< the row that a pop-on caption is being written on
  std::optional<CaptionMode> style = kRollUp;   ///< kRollUp or kPopOn; none: to be sent again
  std::optional<CaptionMode> mode = kPassMode;  ///< kPassMode or kBlockMode; none: to be sent again
  bool pre_send = false;  ///< a pop-on caption is shown when the next one begins
  int attributes = 0;     ///< TextAttribute
  int color = kCaptionWhite;
};

}  // namespace quorvex
