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

  /// The icon of the command that opened the dialog.
  void SetCaptionIcon(int command);
  /// What the user settings keep of this template.
  DialogLayout& saved_layout() const;
  /// Applies zoom, opacity, size and place after a change of the record. Called by itself when the
  /// dialog is shown.
  void ApplySavedLayout();
  /// Keeps the present place when the user wants the dialog to open there again.
  void SaveWindowPosition();
  /// Lets the dialog open beside this place on the screen, unless the user gave it one.
  void KeepClearOf(const QRect& place) { kept_clear_ = place; }
  /// Whether a part of the dialog can be folded away ("Show all").
  bool CanCollapse() const;
  /// For checks and pictures: the dialog fits itself to a screen of this size.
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
  /// For what is inside the frame.
  QSize Room() const;
  void ShrinkListsToFit();
  void ApplyZoom();
  void ApplyOpacity();
  void RestoreWindowPosition();
  void UpdateNaturalSize();

  QSize natural_size_;  ///< what the controls need with the present zoom
  QRect kept_clear_;
  QSize pretended_screen_;
  bool is_applying_ = true;
  bool was_shown_ = false;
};

}  // namespace quorvex
