#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "suggest/rules/meta_rule.h"
#include "windows/rules/rule_page.h"
#include "windows/rules/rule_rows.h"

namespace quorvex {

/// A line of the metadictionary, built from controls so that nobody has to type its syntax. A row
/// that the user doesn't change stays as it was written.
class CProgMetaDlg : public RulePage<MetaRule> {
 public:
  CProgMetaDlg(std::string_view line, QWidget* parent);

 private:
  void ConnectRowControls();
  void ShowRow(const std::string& text);
  void RebuildRow();
  void AddToText(const std::string& text);
  void OnTypeChosen();

  std::optional<RuleRows> rows_;
  /// Of the current row. The translator knows more of them than the list offers.
  std::optional<std::string> mnemonic_;
};

}  // namespace quorvex
