#pragma once

#include "document/editing/edited_format.h"
#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Advanced paragraph data": everything about a paragraph format except its margins. Every change
/// is stored at once.
class CUAPghDlg : public CDialogExt {
 public:
  /// `number` must be that of an existing format.
  CUAPghDlg(const SheetContext& context, EditedFormat edited, int number, QWidget* parent);

  void accept() override;

 private:
  void BindChoices();
  void BindFont(int button, int sample, std::int32_t& font);
  void BindLabel();
  /// Stores the values of the controls, calls `change`, which may change the format, and stores the
  /// format where it belongs.
  void Exchange(const std::function<void()>& change = {});

  const SheetContext context_;
  EditedFormat edited_;
  const int number_;
  PghFormatData format_;
};

/// Runs the dialog. Does nothing if there is no format with this number.
void EditParagraphData(const SheetContext& context, EditedFormat edited, int number,
                       QWidget* parent);

}  // namespace quorvex
