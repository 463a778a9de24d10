#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "suggest/rules/meta_rule.h"
#include "windows/rules/rule_page.h"
#include "windows/rules/rule_rows.h"

namespace quorvex {

/// Edits a line of the metadictionary with controls, so that nobody has to type its syntax. Rows
/// that the user doesn't change stay exactly as they were written.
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
  /// The kind of the current row's entry. It is stored because the translator knows kinds that the
  /// list doesn't offer.
  std::optional<std::string> mnemonic_;
};

}  // namespace quorvex
