#pragma once

#include <vector>

#include "audio/mm_thread.h"
#include "settings/user_settings.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CDocHandle;

/// How the times of a layout relate to the recording, and how they are printed. The arrows of the
/// offset, a chosen font and "Sync to cursor" change the layout at once; the rest waits for OK.
class CTCSetDlg : public CDialogExt {
 public:
  /// `cursor` is null for the master format, which has no text.
  CTCSetDlg(PageLayout& layout, std::vector<FontEntry>& fonts, const CMMThread& audio,
            const CDocHandle* cursor, QWidget* parent);

 private:
  void BindTimecode(int id, std::int32_t& ms);
};

/// Adds or subtracts two timecodes.
class CTcCalcDlg : public CDialogExt {
 public:
  explicit CTcCalcDlg(QWidget* parent);
};

}  // namespace quorvex
