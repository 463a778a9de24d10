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
  /// Brings `edited_` to the toolbar and the lists, and selects these lines.
  void Apply(int command_row, int button_row);
  void OnSelectionChanged();
  bool IsOnToolBar(int command) const;
  void JumpToLetter(CIconListBox& list, QChar letter);

  ToolBars& bars_;
  CQvxToolBar* bar_ = nullptr;
  ToolBarLayout edited_;
  CIconListBox* commands_;
  CIconListBox* buttons_;  ///< with a last line that stands for the end
};

}  // namespace quorvex
