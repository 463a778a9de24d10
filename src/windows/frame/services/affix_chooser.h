#pragma once

#include <string>

#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

/// Lets the user pick one of his prefixes and suffixes.
class AffixChooser {
 public:
  /// Returns the affix with "^" on the side where it joins the word: "^ing", "re^". Empty when
  /// cancelled.
  virtual std::string ChooseAffix(QWidget* parent) = 0;

 protected:
  ~AffixChooser() = default;
};

}  // namespace quorvex
