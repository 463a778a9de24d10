#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/prompts.h"

namespace quorvex {

/// A message as the string table writes it: the text, a code between bars, then the labels of its
/// own buttons, if it has any: "That job already exists.|01|&Append|&Retranslate|&Cancel".
struct AlertText {
  std::string text;
  bool can_silence = false;  ///< "Don't show this message again" can be chosen
  bool has_help = false;
  std::vector<std::string> labels;
};

/// Reads a message. `extra` replaces every "%s" in it; a code within `extra` is plain text.
AlertText ReadAlert(std::string message, std::string_view extra = {});

struct AlertButton {
  std::string label;
  int answer;
};

/// The buttons of a message, at most four, from left to right.
std::vector<AlertButton> AlertButtons(const AlertText& alert, Buttons buttons);
/// The index of the button that Enter presses, if there are `count` buttons.
std::size_t DefaultButton(Buttons buttons, std::size_t count);

}  // namespace quorvex
