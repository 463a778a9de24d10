#pragma once

#include "document/editing/edited_format.h"
#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Advanced paragraph data": all of a paragraph format but its margins. Changes are stored as they
/// are made.
class CUAPghDlg : public CDialogExt {
 public:
  /// There has to be a format of this number.
  CUAPghDlg(const SheetContext& context, EditedFormat edited, int number, QWidget* parent);

  void accept() override;

 private:
  void BindChoices();
  void BindFont(int button, int sample, std::int32_t& font);
  void BindLabel();
  /// Stores the controls, lets `change` work on the format, and hands that to its owner.
  void Exchange(const std::function<void()>& change = {});

  const SheetContext context_;
  EditedFormat edited_;
  const int number_;
  PghFormatData format_;
};

/// Runs the dialog, if there is such a format.
void EditParagraphData(const SheetContext& context, EditedFormat edited, int number,
                       QWidget* parent);

}  // namespace quorvex
