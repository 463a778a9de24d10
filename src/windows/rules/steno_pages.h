#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "suggest/rules/rule_lines.h"
#include "windows/rules/rule_page.h"

namespace quorvex {

/// Lets the user change the strokes in a rule, which stores them as steno text. Nothing when
/// cancelled.
std::optional<std::string> AskForStenoText(QWidget* parent, std::string_view steno);

/// Edits a prefix or suffix that is written inside the word's own stroke.
class CProgIntPreSufDlg : public RulePage<IntegralAffix> {
 public:
  CProgIntPreSufDlg(std::string_view line, QWidget* parent);
};

/// Edits how a chord is spelled.
class CProgPhonDlg : public RulePage<PhoneticSpelling> {
 public:
  CProgPhonDlg(std::string_view line, QWidget* parent);

 private:
  void PickSteno();
  void OfferKeyboardForOneLetter();
};

}  // namespace quorvex
