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

/// The controls that a template of resources/dialogs gives to a dialog or a page, reached by their
/// ids, and the values that are tied to them.
class FormControls {
 public:
  FormControls(const FormControls&) = delete;
  FormControls& operator=(const FormControls&) = delete;

  int template_id() const { return template_.id; }
  /// As the template gives it.
  QString caption() const;

  // --- Controls

  /// The control as the widget it is: QLabel, QLineEdit (edit), QPlainTextEdit (memo), QPushButton,
  /// QCheckBox, QRadioButton, QListWidget, QTreeWidget (table, tree), RowTable (listing), QComboBox
  /// (choice, combo), QSpinBox (number), QDoubleSpinBox (decimal), ColorButton, QSlider,
  /// QProgressBar, QTabWidget, QDateEdit, QKeySequenceEdit (key), QGroupBox (group with a caption),
  /// else QWidget. Asking for a control that the template lacks fails every test. The user gets an
  /// unseen one instead: a dialog is no reason to end a running translation.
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
  /// Asks again after every change of any control.
  void EnableWhen(int id, std::function<bool()> condition);
  /// Brings up the tab that the control is on, and selects its text.
  void FocusControl(int id);

  /// Called when the button is pressed.
  void OnClick(int id, std::function<void()> action);
  /// Called whenever the control's value has changed, by the user or by the program.
  void OnChange(int id, std::function<void()> action);
  /// The same, but not for what the functions below put into controls.
  void OnUserChange(int id, std::function<void()> action);
  /// Called for a double click on a row.
  void OnDoubleClick(int id, std::function<void()> action);

  // --- Values

  // Numbers are those of number fields, sliders and progress bars, the chosen row of lists, tables
  // and choices (-1: none), 0 or 1 of a check box, the Color of a colour button, and of any radio
  // button of a set the index of the one that is on (-1: none).

  void SetText(int id, const AnyText& text);
  /// In the user's code page, with "?" for what that lacks.
  std::string GetText(int id) const;
  std::u16string GetWideText(int id) const;
  /// The name of a file, job or user as PathText writes it, so that no letter is lost.
  std::string GetName(int id) const;
  std::filesystem::path GetPath(int id) const;
  int GetNumber(int id) const;
  void SetNumber(int id, int number);
  double GetDecimal(int id) const;
  void SetDecimal(int id, double number);
  /// Of a check box, a radio button by itself, a button that stays pressed.
  bool IsChecked(int id) const;
  void SetChecked(int id, bool checked = true);
  /// Replaces the rows of a list or choice.
  void SetItems(int id, const std::vector<AnyText>& items);
  template <std::ranges::range Texts>
  void SetItems(int id, const Texts& items) {
    SetItems(id, std::vector<AnyText>(items.begin(), items.end()));
  }
  /// Of a list or table with several choices, in ascending order.
  std::vector<int> GetSelectedRows(int id) const;
  void SetSelectedRows(int id, const std::vector<int>& rows);

  // --- Values that are tied to controls

  // The control shows the value at once, and when the dialog is accepted the value gets what the
  // control holds by then.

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
  /// An enum whose values count the rows of a choice or the radio buttons of a set.
  template <class Enum>
  requires std::is_enum_v<Enum>
  void Bind(int id, Enum& value) {
    Bind([this, id, &value] { SetNumber(id, static_cast<int>(value)); },
         [this, id, &value] {
           if (const int row = GetNumber(id); row >= 0) value = static_cast<Enum>(row);
         });
  }
  /// Rows or radio buttons that stand for these values, in this order. A value that is not among
  /// them stays until the user chooses.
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
  /// A check box for one bit.
  template <std::integral Bits>
  void BindFlag(int id, Bits& bits, std::type_identity_t<Bits> bit) {
    Bind([this, id, &bits, bit] { SetChecked(id, (bits & bit) != 0); },
         [this, id, &bits, bit] {
           bits = static_cast<Bits>(IsChecked(id) ? bits | bit : bits & ~bit);
         });
  }
  /// A name or path as settings store it: see GetName.
  void BindName(int id, std::string& value);
  void Bind(std::function<void()> show, std::function<void()> store);
  /// All bound values go to their controls, or come from them.
  void ShowValues();
  void StoreValues();

  // --- Refusing

  /// OK stores nothing while `is_valid` says no: the message is shown, unless it is 0, and the
  /// keyboard goes to the control. The step reads controls, since values aren't stored yet.
  ///
  ///   Require(kName, [this] { return !GetText(kName).empty(); }, str::kBlankUserName);
  void Require(int id, std::function<bool()> is_valid, int alert = 0);
  /// Runs those steps in their order, up to the first that refuses.
  bool CheckValues();

  /// Told when code asks for a control or a template that there isn't.
  inline static std::function<void(const std::string&)> on_fault;

 protected:
  FormControls(const DialogTemplate& shown, QWidget& host);
  ~FormControls();

  /// An empty one when there is none.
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
  /// Of all connections. Widgets still report changes while they are being deleted.
  QObject listener_;
};

}  // namespace quorvex
