#pragma once

#include "dictionary/dix_entry.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Sets how readily Ardelis replaces strokes, and shows the effect on some strokes of the user's
/// own. Moving a slider changes the setting at once.
class CVQSetDlg : public CDialogExt {
 public:
  explicit CVQSetDlg(QWidget* parent);

  void SetTestStrokes(LayoutId layout, std::string keys);

 private:
  void AddSlider(int id, int& setting);
  void ShowSample();

  DixEntry test_;
};

}  // namespace quorvex
