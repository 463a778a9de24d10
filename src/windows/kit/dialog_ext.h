#pragma once

#include <QDialog>
#include <QPushButton>
#include <QRect>
#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/resources.h"
#include "settings/values/window_places.h"

namespace quorvex {

class DialogForm;

/// The base of the program's dialogs. The controls come from a template of resources/dialogs,
/// whose options say how they lie and what grows with the window; code reaches them by their ids.
///
///   class CGoToDlg : public CDialogExt {
///    public:
///     explicit CGoToDlg(QWidget* parent) : CDialogExt(142, parent) {
///       Bind(1000, page);
///       OnClick(1021, [this] { page = 1; ShowValues(); });
///     }
///     int page = 1;
///   };
///   CGoToDlg dialog(window);
///   if (dialog.exec()) GoTo(dialog.page);
///
/// Button 1 accepts the dialog and button 2 rejects it; a dialog that has more to say overrides
/// accept() and calls it in the end. The user can resize, zoom and see through every dialog, and
/// have it open where it was left ("Customize.." in the context menu). That is kept for a template,
/// not for an object, and applied when the dialog is shown.
class CDialogExt : public QDialog {
 public:
  explicit CDialogExt(int template_id, QWidget* parent = nullptr);
  ~CDialogExt() override;

  int template_id() const { return template_.id; }

  // --- Controls

  /// The control as the widget it is: QLabel, QLineEdit (edit), QPlainTextEdit (memo), QPushButton,
  /// QCheckBox, QRadioButton, QListWidget, QTreeWidget (table, tree), QComboBox (choice, combo),
  /// QSpinBox (number), QSlider, QProgressBar, QTabWidget, QDateEdit, QKeySequenceEdit (key),
  /// QGroupBox (group with a caption), else QWidget. When the template has no such control, which
  /// is a fault of the program, the log says so and an unseen one stands in: a dialog is no reason
  /// to end a running translation.
  template <class Widget = QWidget>
  Widget& Control(int id) const {
    if (auto* widget = dynamic_cast<Widget*>(FindControl(id))) return *widget;
    using StandIn =
        std::conditional_t<std::is_same_v<Widget, QAbstractButton>, QPushButton, Widget>;
    auto* stand_in = new StandIn;
    AddStandIn(id, stand_in);
    return *stand_in;
  }
  QWidget* FindControl(int id) const;
  /// Puts a widget of the dialog's own into the place of a custom control.
  void SetCustomControl(int id, QWidget* widget);
  /// Also shows or hides the label in front of a field.
  void ShowControl(int id, bool show = true);
  void EnableControl(int id, bool enable = true);

  /// Called when the button is pressed.
  void OnClick(int id, std::function<void()> action);
  /// Called whenever the control's value has changed, by the user or by the program.
  void OnChange(int id, std::function<void()> action);

  // --- Values

  // Text is of the user's code page. Numbers are those of number fields, sliders and progress bars,
  // the chosen row of lists, tables and choices (-1: none), 0 or 1 of a check box, and of the first
  // radio button of a set the index of the one that is on (-1: none).

  std::string GetText(int id) const;
  void SetText(int id, std::string_view text);
  int GetNumber(int id) const;
  void SetNumber(int id, int number);
  /// Of a check box, a radio button by itself, a button that stays pressed.
  bool IsChecked(int id) const;
  void SetChecked(int id, bool checked = true);
  /// Replaces the rows of a list or choice.
  void SetItems(int id, const std::vector<std::string>& items);

  /// Ties a value to a control: the control shows it, and when the dialog is accepted the value
  /// gets what the control holds by then.
  void Bind(int id, std::string& value);
  void Bind(int id, std::u16string& value);
  void Bind(int id, bool& value);
  template <class Number>
  requires std::integral<Number>
  void Bind(int id, Number& value) {
    Bind([this, id, &value] { SetNumber(id, static_cast<int>(value)); },
         [this, id, &value] { value = static_cast<Number>(GetNumber(id)); });
  }
  void Bind(std::function<void()> show, std::function<void()> store);
  /// All bound values go to their controls, or come from them.
  void ShowValues();
  void StoreValues();

  // --- Look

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
  struct Binding {
    std::function<void()> show;
    std::function<void()> store;
  };

  QWidget& Any(int id) const { return Control<>(id); }
  void AddStandIn(int id, QWidget* widget) const;
  void ApplyZoom();
  void ApplyOpacity();
  void RestoreWindowPosition();
  void UpdateNaturalSize();

  const DialogTemplate& template_;
  std::unique_ptr<DialogForm> form_;
  std::vector<Binding> bindings_;
  QSize natural_size_;  ///< what the controls need with the present zoom
  QRect kept_clear_;
  bool is_applying_ = true;
  bool was_shown_ = false;
};

}  // namespace quorvex
