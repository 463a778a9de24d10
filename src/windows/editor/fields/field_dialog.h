#pragma once

#include "editor/fields/blank_definition.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Defines a blank of a form.
class CFieldDlg : public CDialogExt {
 public:
  CFieldDlg(BlankDefinition definition, QWidget* parent);

  BlankDefinition definition;
  bool changes_font = false;

 private:
  void Browse();
  void Forbid(int id, std::u16string_view characters, int alert);
};

}  // namespace quorvex
