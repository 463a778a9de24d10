#pragma once

#include "jobs/reports/index_preview.h"
#include "windows/jobs/transcript_sample.h"
#include "windows/kit/dialog_ext.h"

class QScrollBar;

namespace quorvex {

/// A dialog beside the preview of an index. It scrolls the preview and asks how many pages the
/// index will add.
class CAutoIxDlg : public CDialogExt {
 public:
  CAutoIxDlg(IndexPreview& preview, QWidget* parent);

 protected:
  void showEvent(QShowEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void ShowLines();
  /// Scrolls the preview. False for a key that doesn't scroll.
  bool Scroll(const QKeyEvent& key);

  IndexPreview& preview_;
  TranscriptSample sample_;
  QScrollBar* bar_;
};

/// The command "Automatic index": the wizard, the preview, and the insertion at the cursor.
void MakeAutomaticIndex(CEngView& view);

}  // namespace quorvex
