#include "windows/kit/form_controls.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QLabel>
#include <QLineEdit>
#include <QScopedValueRollback>
#include <QStackedWidget>
#include <QTabWidget>

#include "core/log.h"
#include "core/prompts.h"
#include "windows/kit/control_values.h"
#include "windows/kit/dialog_form.h"
#include "windows/kit/storable_text.h"

namespace quorvex {
namespace {

void ReportFault(const std::string& text) {
  WriteLog(text);
  if (FormControls::on_fault) FormControls::on_fault(text);
}

}  // namespace

FormControls::FormControls(const DialogTemplate& shown, QWidget& host)
    : template_(shown), host_(host), form_(std::make_unique<DialogForm>(shown, host)) {}

FormControls::~FormControls() = default;

const DialogTemplate& FormControls::TemplateOf(int id) {
  static const DialogTemplate kEmpty{};
  if (const DialogTemplate* found = FindDialog(id)) return *found;
  ReportFault("There is no dialog template " + std::to_string(id));
  return kEmpty;
}

QString FormControls::caption() const { return Utf8ToQt(template_.caption); }

// --- Controls

QWidget* FormControls::FindControl(int id) const { return form_->Find(id); }

void FormControls::AddStandIn(int id, QWidget* widget) const {
  ReportFault("Dialog " + std::to_string(template_.id) + " lacks control " + std::to_string(id));
  widget->setParent(&host_);
  widget->hide();
}

void FormControls::SetCustomControl(int id, QWidget* widget) {
  if (!form_->Replace(id, widget)) AddStandIn(id, widget);
}

void FormControls::ShowControl(int id, bool show) {
  Any(id).setVisible(show);
  if (QLabel* label = form_->FindLabel(&Any(id))) label->setVisible(show);
}

void FormControls::EnableControl(int id, bool enable) {
  Any(id).setEnabled(enable);
  if (QLabel* label = form_->FindLabel(&Any(id))) label->setEnabled(enable);
}

void FormControls::EnableWhen(int id, std::function<bool()> condition) {
  if (conditions_.empty()) {
    for (const DialogControl& control : template_.controls) {
      if (FindControl(control.id)) OnChange(control.id, [this] { UpdateEnabled(); });
    }
  }
  EnableControl(id, condition());
  conditions_.emplace_back(id, std::move(condition));
}

void FormControls::UpdateEnabled() {
  for (const auto& [id, condition] : conditions_) EnableControl(id, condition());
}

void FormControls::FocusControl(int id) {
  QWidget& control = Any(id);
  for (QWidget* page = &control; page && page != &host_; page = page->parentWidget()) {
    const auto* stack = dynamic_cast<QStackedWidget*>(page->parentWidget());
    auto* tabs = stack ? dynamic_cast<QTabWidget*>(stack->parentWidget()) : nullptr;
    if (tabs) tabs->setCurrentWidget(page);
  }
  control.setFocus();
  if (auto* edit = dynamic_cast<QLineEdit*>(&control)) edit->selectAll();
  if (auto* choice = dynamic_cast<QComboBox*>(&control); choice && choice->isEditable()) {
    choice->lineEdit()->selectAll();
  }
  if (auto* number = dynamic_cast<QAbstractSpinBox*>(&control)) number->selectAll();
}

void FormControls::OnClick(int id, std::function<void()> action) {
  QObject::connect(&Control<QAbstractButton>(id), &QAbstractButton::clicked, &listener_,
                   [action] { action(); });
}

void FormControls::OnChange(int id, std::function<void()> action) {
  WhenControlChanges(Any(id), listener_, std::move(action));
}

void FormControls::OnUserChange(int id, std::function<void()> action) {
  OnChange(id, [this, action] {
    if (!is_setting_) action();
  });
}

void FormControls::OnDoubleClick(int id, std::function<void()> action) {
  auto* rows = dynamic_cast<QAbstractItemView*>(FindControl(id));
  if (!rows) return AddStandIn(id, new QWidget);
  QObject::connect(rows, &QAbstractItemView::doubleClicked, &listener_, [action] { action(); });
}

// --- Values

void FormControls::SetText(int id, const AnyText& text) {
  const QScopedValueRollback setting(is_setting_, true);
  QWidget& control = Any(id);
  SetControlText(control, TakesTyping(control) ? text.Exact() : text.Shown());
}

std::string FormControls::GetText(int id) const { return FromQt(ControlText(Any(id))); }
std::u16string FormControls::GetWideText(int id) const { return FromQtWide(ControlText(Any(id))); }
std::string FormControls::GetName(int id) const { return NameFromQt(ControlText(Any(id))); }

std::filesystem::path FormControls::GetPath(int id) const {
  return PathFromQt(ControlText(Any(id)));
}

int FormControls::GetNumber(int id) const { return ControlNumber(Any(id)); }

void FormControls::SetNumber(int id, int number) {
  const QScopedValueRollback setting(is_setting_, true);
  SetControlNumber(Any(id), number);
}

double FormControls::GetDecimal(int id) const { return Control<QDoubleSpinBox>(id).value(); }

void FormControls::SetDecimal(int id, double number) {
  const QScopedValueRollback setting(is_setting_, true);
  Control<QDoubleSpinBox>(id).setValue(number);
}

bool FormControls::IsChecked(int id) const {
  const auto* button = dynamic_cast<QAbstractButton*>(&Any(id));
  return button ? button->isChecked() : GetNumber(id) != 0;
}

void FormControls::SetChecked(int id, bool checked) {
  const QScopedValueRollback setting(is_setting_, true);
  if (auto* button = dynamic_cast<QAbstractButton*>(&Any(id))) {
    button->setChecked(checked);
  } else {
    SetNumber(id, checked);
  }
}

void FormControls::SetItems(int id, const std::vector<AnyText>& items) {
  const QScopedValueRollback setting(is_setting_, true);
  QStringList rows;
  for (const AnyText& item : items) rows.push_back(item.Shown());
  SetControlItems(Any(id), rows);
}

std::vector<int> FormControls::GetSelectedRows(int id) const { return SelectedRows(Any(id)); }

void FormControls::SetSelectedRows(int id, const std::vector<int>& rows) {
  const QScopedValueRollback setting(is_setting_, true);
  SelectRows(Any(id), rows);
}

// --- Values that are tied to controls

void FormControls::Bind(int id, std::string& value) {
  Bind([this, id, &value] { SetText(id, value); },
       [this, id, &value] {
         // A dialog may store its values without checking them, for example when it is closed with
         // Escape. Text with letters that can't be stored is left out then.
         if (HasStorableText(*this, id)) value = GetText(id);
       });
  RequireStorableText(*this, id);
}

void FormControls::Bind(int id, std::u16string& value) {
  Bind([this, id, &value] { SetText(id, value); }, [this, id, &value] { value = GetWideText(id); });
}

void FormControls::Bind(int id, std::filesystem::path& value) {
  Bind([this, id, &value] { SetText(id, value); }, [this, id, &value] { value = GetPath(id); });
}

void FormControls::Bind(int id, bool& value) {
  Bind([this, id, &value] { SetChecked(id, value); },
       [this, id, &value] { value = IsChecked(id); });
}

void FormControls::Bind(int id, double& value) {
  Bind([this, id, &value] { SetDecimal(id, value); },
       [this, id, &value] { value = GetDecimal(id); });
}

void FormControls::BindName(int id, std::string& value) {
  Bind([this, id, &value] { SetText(id, NameToQt(value)); },
       [this, id, &value] { value = GetName(id); });
}

void FormControls::Bind(std::function<void()> show, std::function<void()> store) {
  show();
  bindings_.push_back({std::move(show), std::move(store)});
}

void FormControls::ShowValues() {
  for (const Binding& binding : bindings_) binding.show();
  UpdateEnabled();
}

void FormControls::StoreValues() {
  for (const Binding& binding : bindings_) binding.store();
}

// --- Refusing

void FormControls::Require(int id, std::function<bool()> is_valid, int alert) {
  requirements_.push_back({id, std::move(is_valid), alert});
}

bool FormControls::CheckValues() {
  for (const Requirement& required : requirements_) {
    if (required.is_valid()) continue;
    FocusControl(required.id);
    if (required.alert != 0) ShowAlert(required.alert, Buttons::kOk, GetWideText(required.id));
    return false;
  }
  return true;
}

}  // namespace quorvex
