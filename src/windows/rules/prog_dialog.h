#pragma once

#include <QTextCursor>
#include <string>
#include <string_view>

#include "settings/rules/rule_lists.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The programming editor: shows one of the user's rule lists as text, with a rule in each line.
class CProgDlg : public CDialogExt {
 public:
  CProgDlg(SettingsList list, std::string_view text, QWidget* parent);

  std::string RuleText() const;

  void reject() override;

 private:
  /// Opens the dialog for this line. False when cancelled; the line is unchanged then.
  bool EditLine(std::string& line);
  QTextCursor SelectCurrentLine();
  void Add();
  void Modify();
  void Find();
  void FindNext();

  const SettingsList list_;
  std::string opening_text_;
  std::string sought_;
};

}  // namespace quorvex
