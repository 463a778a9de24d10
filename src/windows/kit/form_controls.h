#pragma once

#include <QPushButton>
#include <algorithm>
#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "core/resources.h"
#include "windows/kit/qt_text.h"

namespace quorvex {

class DialogForm;

/// The controls that a template of resources/dialogs gives to a dialog or a page, found by their
/// ids, and the values that are tied to them.
class FormControls {
 public:
  FormControls(const FormControls&) = delete;
  FormControls& operator=(const FormControls&) = delete;

  int template_id() const { return template_.id; }
  /// The caption in the template.
  QString caption() const;

  // --- Controls

  /// The widget of a control. Its class depends on the kind of control: QLabel, QLineEdit (edit),
  /// QPlainTextEdit (memo), QPushButton, QCheckBox, QRadioButton, QListWidget, QTreeWidget (table,
  /// tree), RowTable (listing), QComboBox (choice, combo), QSpinBox (number), QDoubleSpinBox
  /// (decimal), ColorButton, QSlider, QProgressBar, QTabWidget, QDateEdit, QKeySequenceEdit (key),
  /// QGroupBox (group with a caption), otherwise QWidget. If the template lacks the control, every
  /// test fails. In the program an invisible widget is returned instead, since a mistake in a
  /// dialog is no reason to end a running translation.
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
  /// Shows or hides a control, and the label in front of it.
  void ShowControl(int id, bool show = true);
  void EnableControl(int id, bool enable = true);
  /// Enables a control while the condition holds. The condition is checked after every change of
  /// any control.
  void EnableWhen(int id, std::function<bool()> condition);
  /// Gives a control the keyboard: shows the tab that it is on and selects its text.
  void FocusControl(int id);

  /// Called when the button is pressed.
  void OnClick(int id, std::function<void()> action);
  /// Called whenever the control's value has changed, by the user or by the program.
  void OnChange(int id, std::function<void()> action);
  /// As OnChange, but not for changes that the program makes with the functions below.
  void OnUserChange(int id, std::function<void()> action);
  /// Called when a row is double-clicked.
  void OnDoubleClick(int id, std::function<void()> action);

  // --- Values

  // The number of a control is the value of a number field, slider or progress bar; the index of
  // the chosen row of a list, table or choice (-1: none); 0 or 1 for a check box; the Color of a
  // colour button; and for any radio button of a set, the index of the one that is on (-1: none).

  void SetText(int id, const AnyText& text);
  /// The text in the user's code page. Letters that it lacks are replaced by "?".
  std::string GetText(int id) const;
  std::u16string GetWideText(int id) const;
  /// The name of a file, job or user, written as PathText does it, so that no letter is lost.
  std::string GetName(int id) const;
  std::filesystem::path GetPath(int id) const;
  int GetNumber(int id) const;
  void SetNumber(int id, int number);
  double GetDecimal(int id) const;
  void SetDecimal(int id, double number);
  /// Whether a check box, a single radio button or a button that stays pressed is on.
  bool IsChecked(int id) const;
  void SetChecked(int id, bool checked = true);
  /// Replaces the rows of a list or choice.
  void SetItems(int id, const std::vector<AnyText>& items);
  template <std::ranges::range Texts>
  void SetItems(int id, const Texts& items) {
    SetItems(id, std::vector<AnyText>(items.begin(), items.end()));
  }
  /// The selected rows of a list or table that allows several, in ascending order.
  std::vector<int> GetSelectedRows(int id) const;
  void SetSelectedRows(int id, const std::vector<int>& rows);

  // --- Values that are tied to controls

  // Ties a value to a control. The control shows the value at once, and the value is set to the
  // control's content when the dialog is accepted.

  void Bind(int id, std::string& value);
  void Bind(int id, std::u16string& value);
  void Bind(int id, std::filesystem::path& value);
  void Bind(int id, bool& value);
  void Bind(int id, double& value);
  template <std::integral Number>
  void Bind(int id, Number& value) {
    Bind([this, id, &value] { SetNumber(id, static_cast<int>(value)); },
         [this, id, &value] { value = static_cast<Number>(GetNumber(id)); });
  }
  /// Ties an enum to a choice or a set of radio buttons. The value is the index of the row or
  /// button.
  template <class Enum>
  requires std::is_enum_v<Enum>
  void Bind(int id, Enum& value) {
    Bind([this, id, &value] { SetNumber(id, static_cast<int>(value)); },
         [this, id, &value] {
           if (const int row = GetNumber(id); row >= 0) value = static_cast<Enum>(row);
         });
  }
  /// As Bind, for rows or radio buttons that stand for the values in `meanings`, in this order. If
  /// the present value isn't among them, it is kept until the user makes a choice.
  template <class Value>
  void BindChoice(int id, Value& value, std::vector<std::type_identity_t<Value>> meanings) {
    Bind(
        [this, id, &value, meanings] {
          const auto found = std::find(meanings.begin(), meanings.end(), value);
          SetNumber(id, found == meanings.end() ? -1 : static_cast<int>(found - meanings.begin()));
        },
        [this, id, &value, meanings] {
          const auto row = static_cast<std::size_t>(GetNumber(id));
          if (row < meanings.size()) value = meanings[row];
        });
  }
  /// Ties one bit of a value to a check box.
  template <std::integral Bits>
  void BindFlag(int id, Bits& bits, std::type_identity_t<Bits> bit) {
    Bind([this, id, &bits, bit] { SetChecked(id, (bits & bit) != 0); },
         [this, id, &bits, bit] {
           bits = static_cast<Bits>(IsChecked(id) ? bits | bit : bits & ~bit);
         });
  }
  /// Ties a name or path to a field, in the form that settings store (see GetName).
  void BindName(int id, std::string& value);
  void Bind(std::function<void()> show, std::function<void()> store);
  /// These show all bound values in their controls, and read them from there.
  void ShowValues();
  void StoreValues();

  // --- Refusing

  /// Lets OK store nothing while `is_valid` returns false. Then the message is shown, unless it is
  /// 0, and the control gets the keyboard. `is_valid` must read the controls, since the values
  /// aren't stored yet.
  ///
  ///   Require(kName, [this] { return !GetText(kName).empty(); }, str::kBlankUserName);
  void Require(int id, std::function<bool()> is_valid, int alert = 0);
  /// Checks all requirements in order, up to the first one that isn't met.
  bool CheckValues();

  /// Called when code asks for a control or a template that doesn't exist. Tests set it.
  inline static std::function<void(const std::string&)> on_fault;

 protected:
  FormControls(const DialogTemplate& shown, QWidget& host);
  ~FormControls();

  /// The template; an empty one if there is none with this id.
  static const DialogTemplate& TemplateOf(int id);
  DialogForm& form() const { return *form_; }

 private:
  struct Binding {
    std::function<void()> show;
    std::function<void()> store;
  };
  struct Requirement {
    int id;
    std::function<bool()> is_valid;
    int alert;
  };

  QWidget& Any(int id) const { return Control<>(id); }
  void AddStandIn(int id, QWidget* widget) const;
  void UpdateEnabled();

  const DialogTemplate& template_;
  QWidget& host_;
  std::unique_ptr<DialogForm> form_;
  std::vector<Binding> bindings_;
  std::vector<Requirement> requirements_;
  std::vector<std::pair<int, std::function<bool()>>> conditions_;
  bool is_setting_ = false;
  /// Receives the signals of all controls. It is destroyed before them, because widgets still
  /// report changes while they are being deleted.
  QObject listener_;
};

}  // namespace quorvex
