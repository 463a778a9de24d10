#pragma once

#include "dictionary/dix_entry.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// How readily Ardelis replaces strokes, tried on some of the user's own. What a slider has shown
/// is the setting at once.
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
