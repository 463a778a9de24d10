#include "windows/kit/dialog_ext.h"

#include <QAbstractButton>
#include <QContextMenuEvent>
#include <QKeyEvent>
#include <QLabel>
#include <QLayout>
#include <QMenu>
#include <QPushButton>
#include <QScreen>
#include <QStyle>

#include "core/log.h"
#include "settings/user_set.h"
#include "string_ids/kit.h"
#include "windows/kit/control_values.h"
#include "windows/kit/customize_dialog.h"
#include "windows/kit/dialog_form.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/saved_places.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

constexpr int kLeastWidth = 160;

const DialogTemplate& TemplateOf(int id) {
  static const DialogTemplate kEmpty{};
  if (const DialogTemplate* found = FindDialog(id)) return *found;
  WriteLog("There is no dialog template " + std::to_string(id));
  return kEmpty;
}

/// Rounded, so that a dialog that is opened again and again keeps its size.
int Scaled(int size, int scale) {
  return static_cast<int>((static_cast<std::int64_t>(size) * scale + 5000) / 10000);
}

int ScaleOf(int size, int natural) {
  return natural > 0 ? static_cast<int>(static_cast<std::int64_t>(size) * 10000 / natural) : 10000;
}

}  // namespace

CDialogExt::CDialogExt(int template_id, QWidget* parent)
    : QDialog(parent),
      template_(TemplateOf(template_id)),
      form_(std::make_unique<DialogForm>(template_, *this)) {
  const QString caption =
      QString::fromUtf8(template_.caption.data(), static_cast<qsizetype>(template_.caption.size()));
  setWindowTitle(caption.isEmpty() ? "Quorvex" : caption);
  if (auto* ok = dynamic_cast<QAbstractButton*>(FindControl(dlg::kOk))) {
    connect(ok, &QAbstractButton::clicked, this, [this] { accept(); });
  }
  if (auto* cancel = dynamic_cast<QAbstractButton*>(FindControl(dlg::kCancel))) {
    connect(cancel, &QAbstractButton::clicked, this, [this] { reject(); });
  }
}

CDialogExt::~CDialogExt() = default;

// --- Controls

QWidget* CDialogExt::FindControl(int id) const { return form_->Find(id); }

void CDialogExt::AddStandIn(int id, QWidget* widget) const {
  WriteLog("Dialog " + std::to_string(template_.id) + " lacks control " + std::to_string(id));
  widget->setParent(const_cast<CDialogExt*>(this));
  widget->hide();
}

void CDialogExt::SetCustomControl(int id, QWidget* widget) { form_->Replace(id, widget); }

void CDialogExt::ShowControl(int id, bool show) {
  Any(id).setVisible(show);
  if (QLabel* label = form_->FindLabel(&Any(id))) label->setVisible(show);
}

void CDialogExt::EnableControl(int id, bool enable) {
  Any(id).setEnabled(enable);
  if (QLabel* label = form_->FindLabel(&Any(id))) label->setEnabled(enable);
}

void CDialogExt::OnClick(int id, std::function<void()> action) {
  if (auto* button = dynamic_cast<QAbstractButton*>(&Any(id))) {
    connect(button, &QAbstractButton::clicked, this, [action] { action(); });
  }
}

void CDialogExt::OnChange(int id, std::function<void()> action) {
  WhenControlChanges(Any(id), std::move(action));
}

// --- Values

std::string CDialogExt::GetText(int id) const { return FromQt(ControlText(Any(id))); }
void CDialogExt::SetText(int id, std::string_view text) { SetControlText(Any(id), ToQt(text)); }
int CDialogExt::GetNumber(int id) const { return ControlNumber(Any(id)); }
void CDialogExt::SetNumber(int id, int number) { SetControlNumber(Any(id), number); }

bool CDialogExt::IsChecked(int id) const {
  const auto* button = dynamic_cast<QAbstractButton*>(&Any(id));
  return button ? button->isChecked() : GetNumber(id) != 0;
}

void CDialogExt::SetChecked(int id, bool checked) {
  if (auto* button = dynamic_cast<QAbstractButton*>(&Any(id))) {
    button->setChecked(checked);
  } else {
    SetNumber(id, checked);
  }
}

void CDialogExt::SetItems(int id, const std::vector<std::string>& items) {
  std::vector<QString> rows;
  for (const std::string& item : items) rows.push_back(ToQt(item));
  SetControlItems(Any(id), rows);
}

void CDialogExt::Bind(int id, std::string& value) {
  Bind([this, id, &value] { SetText(id, value); }, [this, id, &value] { value = GetText(id); });
}

void CDialogExt::Bind(int id, std::u16string& value) {
  Bind([this, id, &value] { SetControlText(Any(id), ToQt(value)); },
       [this, id, &value] { value = FromQtWide(ControlText(Any(id))); });
}

void CDialogExt::Bind(int id, bool& value) {
  Bind([this, id, &value] { SetChecked(id, value); },
       [this, id, &value] { value = IsChecked(id); });
}

void CDialogExt::Bind(std::function<void()> show, std::function<void()> store) {
  show();
  bindings_.push_back({std::move(show), std::move(store)});
}

void CDialogExt::ShowValues() {
  for (const Binding& binding : bindings_) binding.show();
}

void CDialogExt::StoreValues() {
  for (const Binding& binding : bindings_) binding.store();
}

void CDialogExt::accept() {
  StoreValues();
  QDialog::accept();
}

// --- Look

void CDialogExt::SetCaptionIcon(int command) { setWindowIcon(CommandIcon(command)); }

DialogLayout& CDialogExt::saved_layout() const {
  return GetUserSet().GetDialogLayout(template_.id);
}

bool CDialogExt::CanCollapse() const { return form_->CanCollapse(); }

void CDialogExt::setVisible(bool visible) {
  if (visible && !was_shown_) {
    was_shown_ = true;
    ApplySavedLayout();
  }
  QDialog::setVisible(visible);
}

void CDialogExt::ApplySavedLayout() {
  Restrain(saved_layout());
  RestoreWindowPosition();
  ApplyZoom();
  ApplyOpacity();
}

void CDialogExt::ApplyZoom() {
  const DialogLayout& saved = saved_layout();
  is_applying_ = true;
  form_->SetZoom(saved.zoom);
  form_->ShowAll(saved.show_all != 0);
  form_->Settle();
  setMinimumSize(0, 0);
  UpdateNaturalSize();
  const QSize screen = this->screen()->availableSize();
  resize(QSize(Scaled(natural_size_.width(), saved.width_scale),
               Scaled(natural_size_.height(), saved.height_scale))
             .boundedTo(screen));
  is_applying_ = false;
}

/// The window can be made larger than its controls need, never smaller, but for what the screen has
/// no room for.
void CDialogExt::UpdateNaturalSize() {
  layout()->activate();
  natural_size_ = layout()->totalSizeHint().expandedTo({kLeastWidth, 0});
  // What is too high scrolls, beside a bar that needs room too.
  if (natural_size_.height() > screen()->availableSize().height()) {
    natural_size_.rwidth() += style()->pixelMetric(QStyle::PM_ScrollBarExtent, nullptr, this);
  }
  setMinimumSize(natural_size_.boundedTo(screen()->availableSize()));
}

void CDialogExt::ApplyOpacity() {
  const DialogLayout& saved = saved_layout();
  setWindowOpacity(saved.transparent ? saved.opacity / 10000.0 : 1);
}

void CDialogExt::RestoreWindowPosition() {
  const DialogLayout& saved = saved_layout();
  if (!saved.anchored) return;
  const QSize desktop = screen()->virtualSize();
  move(PlaceOnScreen(saved.left, desktop.width()), PlaceOnScreen(saved.top, desktop.height()));
}

void CDialogExt::SaveWindowPosition() {
  DialogLayout& saved = saved_layout();
  if (!saved.anchored || !GetUserSet().UserLoaded()) return;
  saved.left = x();
  saved.top = y();
}

bool CDialogExt::event(QEvent* event) {
  const bool handled = QDialog::event(event);
  if (event->type() == QEvent::LayoutRequest && was_shown_ && !is_applying_) {
    is_applying_ = true;
    UpdateNaturalSize();
    is_applying_ = false;
  }
  return handled;
}

/// Enter also works while the default button is folded away.
void CDialogExt::keyPressEvent(QKeyEvent* event) {
  const bool is_enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  for (auto* button : findChildren<QPushButton*>()) {
    if (is_enter && button->isDefault() && !button->isVisible()) return button->click();
  }
  QDialog::keyPressEvent(event);
}

void CDialogExt::showEvent(QShowEvent* event) {
  QDialog::showEvent(event);
  if (!kept_clear_.isEmpty() && !saved_layout().anchored) {
    move(PlaceBeside(kept_clear_, frameGeometry().size(), screen()->virtualGeometry()));
  }
}

void CDialogExt::moveEvent(QMoveEvent* event) {
  QDialog::moveEvent(event);
  if (isVisible() && !is_applying_) SaveWindowPosition();
}

void CDialogExt::resizeEvent(QResizeEvent* event) {
  QDialog::resizeEvent(event);
  if (!isVisible() || is_applying_ || isMaximized() || isMinimized()) return;
  DialogLayout& saved = saved_layout();
  saved.width_scale = ScaleOf(width(), natural_size_.width());
  saved.height_scale = ScaleOf(height(), natural_size_.height());
}

void CDialogExt::contextMenuEvent(QContextMenuEvent* event) {
  QMenu menu(this);
  menu.addAction(ResourceText(str::kCustomize), this, [this] { CCustomizeDlg(*this).exec(); });
  menu.exec(event->globalPos());
}

}  // namespace quorvex
