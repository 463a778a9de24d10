#include "windows/layout/print/watermark_dialog.h"

#include <QFontDatabase>

#include "command_ids.h"
#include "dialog_ids/print.h"

namespace quorvex {

CWMarkDlg::CWMarkDlg(PrintSettings& settings, QWidget* parent)
    : CDialogExt(dlg::kWatermark, parent) {
  using namespace dlg::watermark;
  SetCaptionIcon(cmd::kPrint);
  SetItems(kFont, QFontDatabase::families());
  Bind(kText, settings.wm_text);
  Bind(kFont, settings.wm_font);
  Bind(kDarkness, settings.wm_percent);
  Bind(kWidth, settings.wm_width);
  Bind(kHeight, settings.wm_height);
  Bind(kBoldness, settings.wm_bold);
  Bind(kAngle, settings.wm_angle);
  Bind(kXPosition, settings.wm_x_pos);
  Bind(kYPosition, settings.wm_y_pos);
  Bind(kXOffset, settings.wm_x_ofs);
  Bind(kYOffset, settings.wm_y_ofs);
  Bind(kRepetitions, settings.wm_repeat);
  Bind(kForce, settings.force_watermark);
}

}  // namespace quorvex
