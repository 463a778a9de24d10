#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CEngDoc;

/// A transcript's job variables as plain text. OK writes them back.
class CJobInfoDlg : public CDialogExt {
 public:
  CJobInfoDlg(CEngDoc& document, QWidget* parent);
};

}  // namespace quorvex
