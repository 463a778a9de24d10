#pragma once

#include "document/editing/edited_format.h"
#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Advanced document settings": the print options of a page layout. Every change is stored at
/// once.
class CUADocDlg : public CDialogExt {
 public:
  CUADocDlg(const SheetContext& context, EditedFormat edited, QWidget* parent);

  void accept() override;

 private:
  void BindRedaction();
  void BindCommandMargin();
  void BindFont(int button, int sample, std::int32_t& font);
  void EditFontTable();
  void Store();

  const SheetContext context_;
  EditedFormat edited_;
  PageLayout layout_;
};

}  // namespace quorvex
