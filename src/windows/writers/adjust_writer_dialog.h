#pragma once

#include <memory>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CWriter;

/// Tests the user's writer: while the dialog is open, it lists the last strokes that came, or says
/// why none come.
class CWriterAdjDlg : public CDialogExt {
 public:
  explicit CWriterAdjDlg(QWidget* parent = nullptr);
  ~CWriterAdjDlg() override;

 private:
  void Connect();
  void ListStrokes();
  void ShowState();

  std::unique_ptr<CWriter> writer_;
};

/// Formats the disk in the user's writer. The driver does that while it connects; this waits for
/// it, unless the user cancels.
void FormatWriterDisk(QWidget* parent);

}  // namespace quorvex
