#pragma once

#include "windows/frame/services/settings_editor.h"
#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "User settings": the sheet with all pages. It opens where the user has moved it last.
class CUserInfo : public DialogSheet {
 public:
  CUserInfo(const SheetContext& context, SettingsPage start_page, QWidget* parent);

 protected:
  void showEvent(QShowEvent* event) override;
  void moveEvent(QMoveEvent* event) override;

 private:
  WindowPlacement& placement_;
};

}  // namespace quorvex
