#pragma once

#include "settings/values/text_box.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// A small page that shows which lines a box has.
class CBoxSample : public QWidget {
 public:
  TextBoxLines lines;

 protected:
  void paintEvent(QPaintEvent* event) override;
};

/// Chooses the lines of a new box, which SplitTextToLines then builds.
class CTextBoxDlg : public CDialogExt {
 public:
  explicit CTextBoxDlg(QWidget* parent, const TextBoxLines& first = {});

  const TextBoxLines& lines() const { return sample_->lines; }

 private:
  CBoxSample* sample_;
};

}  // namespace quorvex
