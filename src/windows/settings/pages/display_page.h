#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Display": colours, sizes and fonts on the screen. Each change shows at once in the active
/// transcript's window.
class CUDispDlg : public SheetPage {
 public:
  /// The scheme is the user's, or a copy of that window's own.
  CUDispDlg(const SheetContext& context, ColorScheme& scheme);

  void Load() override;

 private:
  template <class Value>
  void BindShown(int id, Value& value);
  void BindColors();
  void BindZoom();
  void Preview();
  void ChooseEditingFont();
  void ChooseInterfaceFont();
  void EditNoteBar();

  ColorScheme& scheme_;
};

/// Gives every view of a transcript's window the scheme.
void ShowInScheme(CEngChildFrame& window, const ColorScheme& scheme);

}  // namespace quorvex
