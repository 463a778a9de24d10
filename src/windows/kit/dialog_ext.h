#pragma once

#include <QDialog>
#include <QRect>

#include "settings/values/window_places.h"
#include "windows/kit/form_controls.h"
#include "windows/kit/run_dialog.h"

namespace quorvex {

/// The base of the program's dialogs. The controls come from a template of resources/dialogs, whose
/// options say how they lie and what grows with the window. FormControls has all that code does
/// with them.
///
///   using namespace dlg::go_to;  // in the source file
///
///   CGotoDlg::CGotoDlg(QWidget* parent) : CDialogExt(dlg::kGoTo, parent) {
///     Bind(kPage, page);
///     OnClick(kTop, [this] { SetNumber(kPage, 1); });
///   }
///
///   CGotoDlg dialog(window);
///   if (RunDialog(dialog)) GoTo(dialog.page);
///
/// Button 1 accepts the dialog, unless a value is refused, and button 2 rejects it. The user can
/// resize, zoom and see through every dialog, and have it open where it was left ("Customize.." in
/// the context menu). That is kept for a template, not for an object, and applied when the dialog
/// is shown.
class CDialogExt : public QDialog, public FormControls {
 public:
  explicit CDialogExt(int template_id, QWidget* parent = nullptr);
  explicit CDialogExt(const DialogTemplate& shown, QWidget* parent = nullptr);

  /// Sets the dialog's icon to that of the command that opens it.
  void SetCaptionIcon(int command);
  /// What the user settings store about dialogs with this template.
  DialogLayout& saved_layout() const;
  /// Applies zoom, opacity, size and place after `saved_layout()` has changed. Called automatically
  /// when the dialog is shown.
  void ApplySavedLayout();
  /// Stores the dialog's present place if the user wants it to open there again.
  void SaveWindowPosition();
  /// Makes the dialog open beside this area of the screen, unless the user has chosen a place for
  /// it.
  void KeepClearOf(const QRect& place) { kept_clear_ = place; }
  /// Whether a part of the dialog can be folded away ("Show all").
  bool CanCollapse() const;
  /// Makes the dialog fit itself to a screen of this size. For tests and for pictures of dialogs.
  void PretendScreen(const QSize& size) { pretended_screen_ = size; }

  void accept() override;
  void setVisible(bool visible) override;

 protected:
  bool event(QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void moveEvent(QMoveEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  /// The room that the screen has for the inside of the window's frame.
  QSize Room() const;
  void ShrinkListsToFit();
  void ApplyZoom();
  void ApplyOpacity();
  void RestoreWindowPosition();
  void UpdateNaturalSize();

  QSize natural_size_;  ///< the size that the controls need at the present zoom
  QRect kept_clear_;
  QSize pretended_screen_;
  bool is_applying_ = true;
  bool was_shown_ = false;
};

}  // namespace quorvex
