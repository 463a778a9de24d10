#pragma once

#include <optional>

#include "audio/mm_thread.h"
#include "audio/transcript/timecodes.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class EditSession;

/// Asks for new times of the stroke at the cursor or, with a block, by how much all times in it are
/// to be shifted.
class CTCDlg : public CDialogExt {
 public:
  CTCDlg(EditSession& edit, const CMMThread& audio, QWidget* parent);

  /// The times in the fields. Fields show frames, so one that hasn't been changed gives the
  /// stroke's own time, to the millisecond.
  ParagraphTime GetTime() const;
  TimeShift GetShift() const;

 private:
  void AddSpins();
  void ShowTime();
  void ShowRange(const ParagraphTime& start, const ParagraphTime& end);
  void Capture(CEngDoc& document, const CMMThread& audio);

  ParagraphTime time_;
  std::optional<ParagraphTime> silent_since_;  ///< see `TimeShift`
};

/// Runs the dialog and changes the transcript in one undo step.
void EditTimecodes(EditSession& edit, const CMMThread& audio, QWidget* parent);

}  // namespace quorvex
