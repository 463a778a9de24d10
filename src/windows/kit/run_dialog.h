#pragma once

class QDialog;

namespace quorvex {

/// The one way to run a modal dialog, the program's own or one of Qt. True when it was accepted;
/// `result()` tells other endings apart.
///
///   CGotoDlg dialog(page, window);
///   if (RunDialog(dialog)) GoTo(dialog.page);
///
/// Strokes are translated meanwhile, so the parent window may be gone before the user answers. The
/// dialog belongs to the caller and outlives it: it ends as if cancelled.
bool RunDialog(QDialog& dialog);
inline bool RunDialog(QDialog&& dialog) { return RunDialog(dialog); }

}  // namespace quorvex
