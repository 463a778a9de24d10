#include "windows/kit/dialog_ext.h"

#include <QAbstractButton>
#include <QContextMenuEvent>
#include <QKeyEvent>
#include <QLayout>
#include <QMenu>
#include <QPushButton>
#include <QScreen>
#include <QStyle>
#include <algorithm>

#include "settings/user_set.h"
#include "string_ids/kit.h"
#include "windows/kit/control_sizes.h"
#include "windows/kit/customize_dialog.h"
#include "windows/kit/dialog_form.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/saved_places.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

constexpr int kLeastWidth = 160;

/// The size of a window's frame, roughly. The true size is known only once the window is shown.
constexpr QSize kFrame{16, 40};

/// A size with the zoom applied, in hundredths of a percent. It is rounded: otherwise a dialog
/// would shrink a little each time it is opened.
int Scaled(int size, int scale) {
  return static_cast<int>((static_cast<std::int64_t>(size) * scale + 5000) / 10000);
}

int ScaleOf(int size, int natural) {
  return natural > 0 ? static_cast<int>(static_cast<std::int64_t>(size) * 10000 / natural) : 10000;
}

/// Moves a dialog that has grown while it was open, so that its buttons stay on the screen.
void KeepInReach(QWidget& dialog) {
  if (!dialog.isVisible() || !dialog.isWindow()) return;
  const QRect room = BelowTitleBar(dialog.screen()->availableGeometry());
  const QSize frame = dialog.frameGeometry().size();
  dialog.move(std::max(room.left(), std::min(dialog.x(), room.right() - frame.width())),
              std::max(room.top(), std::min(dialog.y(), room.bottom() - frame.height())));
}

}  // namespace

CDialogExt::CDialogExt(int template_id, QWidget* parent)
    : CDialogExt(TemplateOf(template_id), parent) {}

CDialogExt::CDialogExt(const DialogTemplate& shown, QWidget* parent)
    : QDialog(parent), FormControls(shown, *this) {
  setWindowTitle(caption().isEmpty() ? "Quorvex" : caption());
  if (auto* ok = dynamic_cast<QAbstractButton*>(FindControl(dlg::kOk))) {
    connect(ok, &QAbstractButton::clicked, this, [this] { accept(); });
  }
  if (auto* cancel = dynamic_cast<QAbstractButton*>(FindControl(dlg::kCancel))) {
    connect(cancel, &QAbstractButton::clicked, this, [this] { reject(); });
  }
}

void CDialogExt::accept() {
  if (!CheckValues()) return;
  StoreValues();
  QDialog::accept();
}

// --- Look

void CDialogExt::SetCaptionIcon(int command) { setWindowIcon(CommandIcon(command)); }

DialogLayout& CDialogExt::saved_layout() const {
  return GetUserSet().GetDialogLayout(template_id());
}

bool CDialogExt::CanCollapse() const { return form().CanCollapse(); }

void CDialogExt::setVisible(bool visible) {
  if (visible && !was_shown_) {
    was_shown_ = true;
    ApplySavedLayout();
  }
  // Qt would create the window in the corner of the screen and move it then. A slow window manager
  // still reports the corner after that, and the next change of size would move the dialog there,
  // with its title bar out of sight.
  const bool lacks_place = visible && isWindow() && isHidden() && !testAttribute(Qt::WA_Moved);
  if (lacks_place) {
    adjustPosition(parentWidget());
    move(x(), std::max(y(), BelowTitleBar(screen()->availableGeometry()).top()));
  }
  const QPoint place = pos();
  QDialog::setVisible(visible);
  // The place was set only for this time. Next time the dialog opens over its parent again.
  if (lacks_place && pos() == place) setAttribute(Qt::WA_Moved, false);
}

void CDialogExt::ApplySavedLayout() {
  Restrain(saved_layout());
  RestoreWindowPosition();
  const QSize before = size();
  ApplyZoom();
  if (size() != before) KeepInReach(*this);
  ApplyOpacity();
}

void CDialogExt::ApplyZoom() {
  const DialogLayout& saved = saved_layout();
  is_applying_ = true;
  form().SetZoom(saved.zoom);
  form().ShowAll(saved.show_all != 0);
  setMinimumSize(0, 0);
  ShrinkListsToFit();
  UpdateNaturalSize();
  resize(QSize(Scaled(natural_size_.width(), saved.width_scale),
               Scaled(natural_size_.height(), saved.height_scale))
             .boundedTo(Room()));
  is_applying_ = false;
}

QSize CDialogExt::Room() const {
  return (pretended_screen_.isValid() ? pretended_screen_ : screen()->availableSize()) - kFrame;
}

/// If the dialog is too large for the screen, its lists are made smaller first, since they can
/// scroll.
void CDialogExt::ShrinkListsToFit() {
  constexpr int kStep = 10;
  for (QSize share = kWholeLists;;) {
    form().SetListShare(share);
    form().Settle();
    const QSize over = layout()->totalSizeHint() - Room();
    const QSize less(over.width() > 0 ? kStep : 0, over.height() > 0 ? kStep : 0);
    const QSize next = (share - less).expandedTo({0, 0});
    if (next == share) return;
    share = next;
  }
}

/// Sets the least size of the window to what its controls need, or to the size of the screen if
/// that is smaller.
void CDialogExt::UpdateNaturalSize() {
  layout()->activate();
  natural_size_ = layout()->totalSizeHint().expandedTo({kLeastWidth, 0});
  // If the screen is scaled by a fraction, sizes are rounded, and one pixel too few would bring
  // scroll bars.
  constexpr QSize kRounding(2, 2);
  if (devicePixelRatio() != qRound(devicePixelRatio())) natural_size_ += kRounding;
  // A dialog that is higher than the screen scrolls, and its scroll bar needs some width too.
  if (natural_size_.height() > Room().height()) {
    natural_size_.rwidth() += style()->pixelMetric(QStyle::PM_ScrollBarExtent, nullptr, this);
  }
  setMinimumSize(natural_size_.boundedTo(Room()));
}

void CDialogExt::ApplyOpacity() {
  const DialogLayout& saved = saved_layout();
  setWindowOpacity(saved.transparent ? saved.opacity / 10000.0 : 1);
}

void CDialogExt::RestoreWindowPosition() {
  const DialogLayout& saved = saved_layout();
  if (!saved.anchored) return;
  const QSize desktop = screen()->virtualSize();
  MoveInside(*this, {PlaceOnScreen(saved.left, desktop.width()),
                     std::max(PlaceOnScreen(saved.top, desktop.height()),
                              BelowTitleBar(screen()->virtualGeometry()).top())});
}

void CDialogExt::SaveWindowPosition() {
  DialogLayout& saved = saved_layout();
  if (!saved.anchored || !GetUserSet().UserLoaded()) return;
  saved.left = geometry().x();
  saved.top = geometry().y();
}

bool CDialogExt::event(QEvent* event) {
  const bool handled = QDialog::event(event);
  if (event->type() == QEvent::LayoutRequest && was_shown_ && !is_applying_) {
    is_applying_ = true;
    const QSize before = size();
    UpdateNaturalSize();
    if (size() != before) KeepInReach(*this);
    is_applying_ = false;
  }
  return handled;
}

/// Makes Enter press the default button even while that is folded away.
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
    move(PlaceBeside(kept_clear_, frameGeometry().size(),
                     BelowTitleBar(screen()->virtualGeometry())));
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
  menu.addAction(ResourceText(str::kCustomize), this, [this] { RunDialog(CCustomizeDlg(*this)); });
  menu.exec(event->globalPos());
}

}  // namespace quorvex
