#pragma once

#include "jobs/reports/report_scope.h"
#include "windows/kit/wizard.h"

namespace quorvex {

/// A wizard whose first three pages ask for the volumes, for whether to include further
/// transcripts, and for those.
class ReportWizard : public CWizDlg {
 public:
  ReportWizard(int title_id, int command, const CEngDoc& document, QWidget* parent);

  const ReportScope& scope() const { return scope_; }

 protected:
  void ExchangePage() override;
  void PreviousPage() override;
  void NextPage() override;
  virtual bool MayTakeOthers() const { return true; }

 private:
  enum Page { kVolumesPage = 1, kScopePage, kDocumentsPage };

  const std::vector<std::filesystem::path> others_;
  ReportScope scope_;
  int wants_others_ = 0;
  bool offers_others_ = false;
};

/// Asks what the automatic index should cover. CAutoIxDlg then makes it.
class CWizMakeIndex : public ReportWizard {
 public:
  CWizMakeIndex(const CEngDoc& document, QWidget* parent);
};

}  // namespace quorvex
