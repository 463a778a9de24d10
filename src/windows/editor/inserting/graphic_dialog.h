#pragma once

#include <functional>

#include "editor/utilities/print_commands.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Lets the user choose a picture and move it to its place.
class CGraphDlg : public CDialogExt {
 public:
  /// `show` hears of every change.
  CGraphDlg(std::function<void(const GraphicLink&)> show, QWidget* parent);

  /// Without an image when the file is no picture.
  void TakePicture(const std::filesystem::path& file);

  GraphicLink link;

 private:
  /// The one that slider and number field are for.
  int& GetMeasure();
  void SetMeasure(int twips);
  void Browse();

  const std::function<void(const GraphicLink&)> show_;
};

}  // namespace quorvex
