#pragma once

#include <functional>

#include "editor/utilities/print_commands.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Lets the user choose a picture and move it to its place.
class CGraphDlg : public CDialogExt {
 public:
  /// `show` is called with every change.
  CGraphDlg(std::function<void(const GraphicLink&)> show, QWidget* parent);

  /// Loads a picture. If the file isn't one, the link has no image.
  void TakePicture(const std::filesystem::path& file);

  GraphicLink link;

 private:
  /// The measure that the slider and the number field change.
  int& GetMeasure();
  void SetMeasure(int twips);
  void Browse();

  const std::function<void(const GraphicLink&)> show_;
};

}  // namespace quorvex
