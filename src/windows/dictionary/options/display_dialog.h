#pragma once

#include <optional>

#include "dictionary/store/dix_sort_index.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CDixView;

/// Arranges the columns of a dictionary window, which shows each change at once.
class CDixDspDlg : public CDialogExt {
 public:
  explicit CDixDspDlg(CDixView& view);

  std::optional<DixSort> sort;  ///< set after OK if the user wants another order

 private:
  int ChosenColumn() const;
  void FillColumns(int chosen);
  void MoveColumn(int step);
  void SetDateFormat(std::string format);
  void ConnectColumns();
  void ConnectOptions();

  CDixView& view_;
};

}  // namespace quorvex
