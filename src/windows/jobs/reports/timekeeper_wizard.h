#pragma once

#include <string>
#include <vector>

#include "editor/edit_session.h"
#include "windows/jobs/reports/report_wizard.h"

namespace quorvex {

/// Asks what to count, shows the report and inserts it at the cursor.
class CWizTimekeeper : public ReportWizard {
 public:
  CWizTimekeeper(EditSession& edit, QWidget* parent);

 protected:
  void ExchangePage() override;
  void NextPage() override;
  bool MayTakeOthers() const override;

 private:
  void ExchangeFormats();

  EditSession& edit_;
  std::vector<int> formats_;
  std::vector<std::u16string> report_;
};

}  // namespace quorvex
