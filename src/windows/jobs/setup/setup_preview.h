#pragma once

#include "jobs/setup/setup_answers.h"
#include "windows/jobs/transcript_sample.h"

namespace quorvex {

class CMainFrame;

/// The sample page beside the document setup. While this object exists, the main window is in full
/// screen.
class SetupPreview {
 public:
  explicit SetupPreview(CMainFrame& frame);
  ~SetupPreview();
  SetupPreview(const SetupPreview&) = delete;
  SetupPreview& operator=(const SetupPreview&) = delete;

  /// Shows the whole page, or enlarges the part that this page of the wizard is about. If the
  /// answers don't give a valid page, the sample stays as it is.
  void Show(const SetupAnswers& answers, int page_id);

 private:
  void Zoom();

  CMainFrame& frame_;
  const bool was_in_full_screen_;
  CEngDoc sample_;
  TranscriptSample window_;
  int page_id_ = 0;
};

}  // namespace quorvex
