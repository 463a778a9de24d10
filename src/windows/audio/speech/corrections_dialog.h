#pragma once

#include <vector>

#include "audio/speech/session/speech_corrections.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CEngDoc;
class CSpEngine;

/// The corrections of a transcript that were put aside. One that is applied or deleted is removed
/// from the file at once, so that even after a crash it can't be applied twice.
class CCorDlg : public CDialogExt {
 public:
  CCorDlg(CEngDoc& transcript, std::vector<SpeechCorrection> corrections,
          QWidget* parent = nullptr);

 private:
  void OnApply();
  void OnApplyAll();
  void OnDelete();

  bool HasSelection() const;
  bool Apply(CSpEngine& engine, int row, bool batch);
  bool Remove(int row);
  void ShowCorrections(int row);

  CEngDoc& transcript_;
  std::vector<SpeechCorrection> corrections_;
};

}  // namespace quorvex
