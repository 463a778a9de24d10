#pragma once

#include "jobs/setup/setup_route.h"
#include "windows/jobs/setup/setup_preview.h"
#include "windows/kit/wizard.h"

namespace quorvex {

/// Leads the user through the layout of transcripts, beside a sample page. The settings change only
/// on the last page.
class CWizDocument : public CWizDlg {
 public:
  explicit CWizDocument(CMainFrame& frame);

  void reject() override;

 protected:
  void ExchangePage() override;
  void OnPageButton() override;
  void OnAnswerChanged() override;
  void PreviousPage() override;
  void NextPage() override;
  void showEvent(QShowEvent* event) override;

 private:
  void ExchangeAnswer();
  template <class Choice>
  void ExchangeChoice(int& shown, Choice& answer);
  void ExchangeNumber(int& number);
  void ExchangeLabel(std::u16string& label);
  void ExchangeFooterLine();
  void ExchangeStampedFormats();

  bool HasChanges();
  void Adjust(Measure& measure);
  void EditBox();
  /// The string id of a problem that the present answer has caused; 0 if there is none. Problems
  /// that the layout had before are no reason to refuse this answer.
  int FindNewProblem() const;
  bool ApplyLayout();
  void GoTo(int id) { page = id - (page_id() - page); }

  CMainFrame& frame_;
  SetupAnswers answers_;
  SetupAnswers accepted_;  ///< the answers as they were when this page was shown
  SetupRoute route_;
  SetupPreview preview_;
};

}  // namespace quorvex
