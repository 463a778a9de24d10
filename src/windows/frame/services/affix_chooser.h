#pragma once

#include <string>

#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

/// Lets the user pick one of his prefixes and suffixes.
class AffixChooser {
 public:
  /// With "^" on the side of the word: "^ing", "re^". Empty when cancelled.
  virtual std::string ChooseAffix(QWidget* parent) = 0;

 protected:
  ~AffixChooser() = default;
};

}  // namespace quorvex
