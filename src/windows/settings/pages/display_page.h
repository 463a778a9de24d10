#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Display": colours, sizes and fonts on the screen. Every change is seen at once in the window of
/// the active transcript.
class CUDispDlg : public SheetPage {
 public:
  /// `scheme` is the user's, or a copy of the one that only this window has.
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

/// Shows every view of a transcript's window in this scheme.
void ShowInScheme(CEngChildFrame& window, const ColorScheme& scheme);

}  // namespace quorvex
