#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// What an attorney's viewer shows for the bytes that an output of type 0 sends. Commands stand
/// between STX and ETX. A refresh replaces all lines that were begun between its two times.
class ViewerScreen {
 public:
  struct Line {
    std::string time;  ///< four bytes that sort in the order of time
    int page = 0;
    int number = 0;
    std::string text;
  };

  ViewerScreen() = default;
  /// Erasing on an empty line goes back to the line above. It also deletes the last character
  /// there, unless the viewer keeps that.
  explicit ViewerScreen(bool keeps_line_above) : keeps_line_above_(keeps_line_above) {}

  void Take(std::string_view bytes);
  /// The lines that aren't empty, without blanks at their ends.
  std::vector<std::string> Text() const;
  const std::vector<Line>& lines() const { return lines_; }

 private:
  void Command(char command, std::string_view content);
  std::vector<Line>& shown() { return is_refresh_ ? refresh_ : lines_; }

  bool keeps_line_above_ = false;
  std::vector<Line> lines_{{}};
  std::vector<Line> refresh_;
  std::string refresh_begin_, refresh_end_;
  bool is_refresh_ = false;
  int page_ = 0;
};

}  // namespace quorvex
