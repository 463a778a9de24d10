#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks in which format a dictionary is to be exported, and from which strokes on.
class CDixExportDlg : public CDialogExt {
 public:
  enum Format { kAscii, kRtf, kExtendedSteno, kStentura, kWordList, kTextFirst };

  explicit CDixExportDlg(QWidget* parent = nullptr);

  Format format = kRtf;
  std::string start_key;  ///< empty: from the beginning
};

}  // namespace quorvex
