#pragma once

#include "audio/mm_thread.h"
#include "audio/transcript/timecodes.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class EditSession;

/// Asks for the times of the stroke at the cursor, or for a shift of all those in the block.
class CTCDlg : public CDialogExt {
 public:
  CTCDlg(EditSession& edit, const CMMThread& audio, QWidget* parent);

  /// A field that was left alone keeps what is finer than its frames.
  ParagraphTime GetTime() const;
  TimeShift GetShift() const;

 private:
  void AddSpins();
  void ShowTime();
  void ShowRange(const ParagraphTime& start, const ParagraphTime& end);
  void Capture(CEngDoc& document, const CMMThread& audio);

  ParagraphTime time_;
};

/// Runs the dialog and changes the transcript, as one step.
void EditTimecodes(EditSession& edit, const CMMThread& audio, QWidget* parent);

}  // namespace quorvex
