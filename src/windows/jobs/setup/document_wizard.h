#pragma once

#include "jobs/setup/setup_route.h"
#include "windows/jobs/setup/setup_preview.h"
#include "windows/kit/wizard.h"

namespace quorvex {

/// Walks the user through the layout of his transcripts beside a sample page. Nothing reaches the
/// settings before the last page.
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
  /// A string id, or 0. A fault that the layout had before is no reason to refuse another answer.
  int FindNewProblem() const;
  bool ApplyLayout();
  void GoTo(int id) { page = id - (page_id() - page); }

  CMainFrame& frame_;
  SetupAnswers answers_;
  SetupAnswers accepted_;  ///< as they were when this page came
  SetupRoute route_;
  SetupPreview preview_;
};

}  // namespace quorvex
