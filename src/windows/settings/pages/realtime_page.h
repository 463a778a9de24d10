#pragma once

#include "realtime/outputs.h"
#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Realtime": how live text behaves, how its jobs are named, and where it is sent.
class CURealDlg : public SheetPage {
 public:
  explicit CURealDlg(const SheetContext& context);

 private:
  void BindNameTemplate();
  void ShowNameSample();
  void ListOutputs();
  void AddNewOutput();
  void ChangeChosenOutput();
  void DeleteChosenOutput();
  /// Stores the outputs in the settings, and shows the list with this row selected.
  void AfterChangingOutputs(int row);

  RealtimeOutputs& outputs_;
};

}  // namespace quorvex
