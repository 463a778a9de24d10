#pragma once

#include <filesystem>
#include <vector>

#include "jobs/convert/conversion_choices.h"
#include "session/cloud/file_service_client.h"
#include "windows/kit/wizard.h"

namespace quorvex {

class CMainFrame;

/// Moves dictionaries, transcripts and notes between this program and others. The choices are
/// remembered for the next conversion.
class CWizConvert : public CWizDlg {
 public:
  explicit CWizConvert(QWidget* parent = nullptr);

 protected:
  void ExchangePage() override;
  void OnPageButton() override;
  void PreviousPage() override;
  void NextPage() override;

 private:
  void ExchangeSystem();
  void ExchangeVersion8User();
  void ExchangeCloudNames();
  int PageBehindSystem();
  /// Converts the files and returns the page to show next.
  int Convert();

  ConversionChoices choices_;
  FileServiceClient cloud_;
  std::vector<std::filesystem::path> version8_users_;  ///< the users in the list of their page
};

void AddConvertPart(CMainFrame& frame);

}  // namespace quorvex
