#pragma once

#include "interchange/transcripts/job_report.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CEngChildFrame;

/// The job report. It stays open beside its transcript, and goes with that.
class CStatsDlg : public CDialogExt {
  Q_OBJECT

 public:
  /// Counts anew; an earlier report of the window goes.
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
