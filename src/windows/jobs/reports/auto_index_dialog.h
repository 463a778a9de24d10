#pragma once

#include "jobs/reports/index_preview.h"
#include "windows/jobs/transcript_sample.h"
#include "windows/kit/dialog_ext.h"

class QScrollBar;

namespace quorvex {

/// Stands beside the preview of an index, scrolls it and asks how many pages it will add.
class CAutoIxDlg : public CDialogExt {
 public:
  CAutoIxDlg(IndexPreview& preview, QWidget* parent);

 protected:
  void showEvent(QShowEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void ShowLines();
  /// False for a key that doesn't.
  bool Scroll(const QKeyEvent& key);

  IndexPreview& preview_;
  TranscriptSample sample_;
  QScrollBar* bar_;
};

/// The whole command: wizard, preview and insertion at the cursor.
void MakeAutomaticIndex(CEngView& view);

}  // namespace quorvex
