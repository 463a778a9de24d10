#pragma once

#include <optional>
#include <string>

#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

/// Lets the user choose the spelling of one word.
class WordCorrector {
 public:
  /// Returns the corrected word; nothing when cancelled.
  virtual std::optional<std::string> CorrectWord(QWidget* parent, const std::string& word) = 0;

 protected:
  ~WordCorrector() = default;
};

}  // namespace quorvex
