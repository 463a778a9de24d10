#pragma once

#include <vector>

#include "settings/values/font_entry.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Edits a table of fonts in place. Text refers to fonts by number, so only the master table, which
/// has no text, allows deleting.
class CFontsDlg : public CDialogExt {
 public:
  CFontsDlg(std::vector<FontEntry>& fonts, bool allows_deleting, QWidget* parent);

 private:
  void FillList(int chosen);
  void ShowSample();
  /// None in an empty table.
  FontEntry* GetChosen();
  void Add();
  void Change();
  void Delete();

  std::vector<FontEntry>& fonts_;
};

}  // namespace quorvex
