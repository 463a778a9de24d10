#pragma once

#include <set>

#include "document/editing/edited_format.h"
#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Paragraphs": the margins of each paragraph format, and a button for the rest of it.
class CPghSetDlg : public SheetPage {
 public:
  explicit CPghSetDlg(const SheetContext& context);

 private:
  void ShowFormats();
  void ShowMargins();
  void StoreMargins();
  bool MarginsLeaveRoom() const;

  EditedFormat edited_;
  std::set<int> typed_;  ///< fields that the user has changed for this format
};

}  // namespace quorvex
