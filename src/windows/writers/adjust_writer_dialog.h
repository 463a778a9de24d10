#pragma once

#include <memory>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CWriter;

/// Tries out the user's writer: as long as it is open it lists the last strokes that came, or says
/// why none do.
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

/// The driver does that while it opens; this waits for it, unless the user cancels.
void FormatWriterDisk(QWidget* parent);

}  // namespace quorvex
