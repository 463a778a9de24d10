#pragma once

#include "jobs/setup/setup_answers.h"
#include "windows/jobs/transcript_sample.h"

namespace quorvex {

class CMainFrame;

/// The sample page beside the document setup. While it lives the main window fills the screen.
class SetupPreview {
 public:
  explicit SetupPreview(CMainFrame& frame);
  ~SetupPreview();
  SetupPreview(const SetupPreview&) = delete;
  SetupPreview& operator=(const SetupPreview&) = delete;

  /// The whole page, or a closer look at what this page of the wizard is about. Answers that make
  /// no page leave it as it is.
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
