#pragma once

#include <optional>

#include "audio/mm_thread.h"
#include "document/model/doc_handle.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The audio control panel: how recordings are played. With a place of a transcript, the changes
/// can be tried out there.
class CAudioDlg : public CDialogExt {
 public:
  /// Without a place in `at`, the dialog only edits the settings.
  CAudioDlg(CMMThread& audio, const CDocHandle* at, QWidget* parent);

 private:
  void TieToSlider(int number, int slider);
  void StoreRoute();
  void Play(std::int64_t position, int speed, int threshold);
  void PlayAsSet(std::int64_t position);
  void SetUpTimecodes();

  CMMThread& audio_;
  std::optional<CDocHandle> at_;
  const std::vector<SoundDevice> devices_;
  int shown_device_ = 0;
  bool plays_as_set_ = false;
};

}  // namespace quorvex
