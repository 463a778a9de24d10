#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/prompts.h"

namespace quorvex {

/// A message as the string table writes it: the text, a code between bars, then labels of its own
/// buttons: "That job already exists.|01|&Append|&Retranslate|&Cancel".
struct AlertText {
  std::string text;
  bool can_silence = false;  ///< "Don't show this message again" is offered
  bool has_help = false;
  std::vector<std::string> labels;
};

/// `extra` replaces every "%s" and can't bring a code of its own.
AlertText ReadAlert(std::string message, std::string_view extra = {});

struct AlertButton {
  std::string label;
  int answer;
};

/// At most four, in their order.
std::vector<AlertButton> AlertButtons(const AlertText& alert, Buttons buttons);
/// Which of so many Enter presses.
std::size_t DefaultButton(Buttons buttons, std::size_t count);

}  // namespace quorvex
