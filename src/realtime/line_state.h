#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <vector>

#include "realtime/output_event.h"

namespace quorvex {

/// The line that an output is writing.
struct LineState {
  std::string word;        ///< running text not yet sent, normally one word with its leading space
  int column = 0;          ///< characters sent on the line; for outputs that break lines themselves
  bool at_start = true;    ///< nothing has been sent on the line yet
  bool has_words = false;  ///< running text stands on the line that `column` counts
  bool in_word = false;    ///< within a word that has waited for its distance already
  bool is_broken_here = false;  ///< a line of the page has ended where this output breaks none
  bool row_pending = false;     ///< a caption row has to be begun before the next text
  bool is_row_due = false;      ///< the same, unless the next text stands on the row already

  /// Characters that a backspace could not take back from the receiver. Each takes the space away
  /// in front of the text that follows, which would otherwise stand there twice.
  int backspaces_owed = 0;
  int letters_owed = 0;         ///< of them, those of running text that may come again
  bool backspace_join = false;  ///< with backspaces owed, the next end of line is swallowed
  bool hard_join = false;       ///< the next end of line is swallowed unless text comes first
  /// Text that was taken back though its receiver had got to the next line, from where backspaces
  /// may not reach it. They wait until other text follows: mostly the same comes again.
  std::string left_above;
  bool skipped_space = false;  ///< a leading space was not sent: nor is its backspace
  bool drop_space = false;     ///< one leading space of the next text is left away

  /// For taking line ends back: how many blanks each has swallowed; -1 where a blank was sent for
  /// it.
  std::vector<signed char> line_ends;
  int column_before_paragraph = 0;
  /// Where the output has broken a line by itself.
  struct Wrap {
    int characters;  ///< before it
    int column;
  };
  int characters = 0;               ///< of running text that has come and wasn't taken back
  std::vector<int> skipped_blanks;  ///< the numbers of blanks that were left away at a margin
  std::vector<Wrap> wraps;

  int taken_up_in = 0;  ///< the paragraph of a word that was taken up, while no text has followed

  bool is_of_script = false;    ///< it comes from a script
  bool held = false;            ///< what a script has sent stays until live text follows
  bool caps_suspended = false;  ///< "All caps" does not count
  bool plain_case = false;      ///< inside a stretch that keeps its letters

  std::optional<std::chrono::steady_clock::time_point> last_output;

  void TrimWord() { word.erase(word.find_last_not_of(kBlanks) + 1); }

  static constexpr const char* kBlanks = " \t\r\n\v\f";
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
