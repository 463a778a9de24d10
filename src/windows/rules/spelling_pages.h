#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "suggest/rules/rule_lines.h"
#include "windows/rules/rule_page.h"
#include "windows/rules/rule_rows.h"

namespace quorvex {

/// Edits an automatic replacement, or a correction that the user has typed over a word.
class CProgTextDlg : public RulePage<TextSubstitution> {
 public:
  CProgTextDlg(std::string_view line, bool offers_lock, QWidget* parent);
};

/// Edits how the end of a word changes before a suffix.
class CProgSufRuleDlg : public RulePage<SuffixSpelling> {
 public:
  CProgSufRuleDlg(std::string_view line, QWidget* parent);
};

/// Edits a prefix or suffix and the ways to spell it.
class CProgPreSufDlg : public RulePage<AffixDefinition> {
 public:
  CProgPreSufDlg(std::string_view line, QWidget* parent);

 private:
  AffixSide ChosenSide() const;
  void ShowVariation(const std::string& text);
  void RebuildVariation();

  std::optional<RuleRows> rows_;
};

}  // namespace quorvex
