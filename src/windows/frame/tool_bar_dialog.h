#pragma once

#include "windows/frame/tool_bar.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CIconListBox;
class ToolBars;

/// Lets the user arrange the toolbars. Every change is made on the toolbar at once.
class CTBCustDlg : public CDialogExt {
 public:
  CTBCustDlg(ToolBars& bars, int preselected, QWidget* parent = nullptr);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void closeEvent(QCloseEvent* event) override;

 private:
  void ChooseToolBar();
  void RemoveLeadingSeparators();
  void ChangeLook();
  void Add();
  void Remove();
  void Move(int step);
  /// Shows `edited_` on the toolbar and in both lists, and selects these rows.
  void Apply(int command_row, int button_row);
  void OnSelectionChanged();
  bool IsOnToolBar(int command) const;
  void JumpToLetter(CIconListBox& list, QChar letter);

  ToolBars& bars_;
  CQvxToolBar* bar_ = nullptr;
  ToolBarLayout edited_;
  CIconListBox* commands_;
  CIconListBox* buttons_;  ///< its last row stands for the place behind all buttons
};

}  // namespace quorvex
