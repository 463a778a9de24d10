#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks for the format of a dictionary's export, and for the strokes that it begins with.
class CDixExportDlg : public CDialogExt {
 public:
  enum Format { kAscii, kRtf, kExtendedSteno, kStentura, kWordList, kTextFirst };

  explicit CDixExportDlg(QWidget* parent = nullptr);

  Format format = kRtf;
  std::string start_key;  ///< the first strokes to export; when empty, all are exported
};

}  // namespace quorvex
