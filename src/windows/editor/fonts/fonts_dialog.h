#pragma once

#include <vector>

#include "settings/values/font_entry.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Edits a table of fonts in place. Text refers to its fonts by number, so fonts can be deleted
/// only from the master table, which belongs to no text.
class CFontsDlg : public CDialogExt {
 public:
  CFontsDlg(std::vector<FontEntry>& fonts, bool allows_deleting, QWidget* parent);

 private:
  void FillList(int chosen);
  void ShowSample();
  /// The font chosen in the list; null when the table is empty.
  FontEntry* GetChosen();
  void Add();
  void Change();
  void Delete();

  std::vector<FontEntry>& fonts_;
};

}  // namespace quorvex
