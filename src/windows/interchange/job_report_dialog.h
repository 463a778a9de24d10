#pragma once

#include "interchange/transcripts/job_report.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CEngChildFrame;

/// The job report. It stays open beside its transcript, and closes with it.
class CStatsDlg : public CDialogExt {
  Q_OBJECT

 public:
  /// Counts the transcript and shows the report. An earlier report of the same window is closed.
  static void ShowFor(CEngChildFrame& window);

 private:
  CStatsDlg(JobReport report, CEngChildFrame& window);

  void FillList();
  void OnGoTo();
  void OnSort();

  JobReport report_;
  CEngChildFrame& window_;
  bool sort_by_text_ = false;
};

}  // namespace quorvex
