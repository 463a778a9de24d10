#pragma once

#include <string>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

class EditSession;

/// Asks for a page and a line, or for a time of the recording.
class CGotoDlg : public CDialogExt {
 public:
  CGotoDlg(const std::string& page, QWidget* parent);

  std::string page;  ///< its name
  int line = 0;
  std::string timecode;  ///< a time; if it isn't empty, it is used and page and line aren't
};

/// Asks for a place and moves the cursor there.
void GoToAskedPlace(EditSession& edit, QWidget* parent, const QRect& caret_on_screen);

}  // namespace quorvex
