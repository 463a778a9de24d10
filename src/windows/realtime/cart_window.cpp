#include "windows/realtime/cart_window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QScreen>
#include <QStyle>
#include <QTimer>
#include <QWindow>
#include <algorithm>

#include "dialog_ids/captions.h"
#include "settings/user_set.h"
#include "windows/frame/free_place.h"
#include "windows/frame/installation_memory.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/dialog_ext.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/qt_color.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/saved_places.h"

namespace quorvex {
namespace {

constexpr QPoint kOnReadersScreen(100, 100);
constexpr QSize kCartSize(500, 500);
constexpr int kSmallest = 10;  // pixels; for the height of a row and the size of the window
constexpr int kSlideFrames = 10;
constexpr int kFrameMs = 20;

constexpr std::string_view kSection = "Quorvex";
constexpr std::string_view kCartPlace = "CARTWindow";

/// On a screen of the reader's, if there is one. On the reporter's it covers none of her lines.
QRect FindFirstPlace(CMainFrame& frame) {
  for (const QScreen* screen : QGuiApplication::screens()) {
    if (screen == frame.screen()) continue;
    const QPoint corner = screen->geometry().topLeft() + kOnReadersScreen;
    return MoveInside({corner, kCartSize}, screen->availableGeometry());
  }
  const FreePlace free = FindFreePlace(frame, kCartSize.width());
  QRect half = free.room;  // the caption preview opens in the other one
  const int middle = half.center().y();
  free.corner.testFlag(Qt::AlignTop) ? half.setTop(middle) : half.setBottom(middle);
  return QStyle::alignedRect(Qt::LeftToRight, free.corner, kCartSize.boundedTo(half.size()), half);
}

/// Puts the window where the user has left it. False when the reader's screen isn't there now: a
/// window that has filled it would cover all of the reporter's.
bool RestorePlace(const CMainFrame& frame, QWidget& window) {
  const std::string kept = GetUserSet().profile.ReadText(kSection, kCartPlace);
  const QStringList numbers = QString::fromStdString(kept).split(',');
  if (numbers.size() != 5) return false;
  const auto number = [&numbers](int index) { return numbers[index].toInt(); };
  const QRect place(number(0), number(1), number(2), number(3));
  const QScreen* const screen = QGuiApplication::screenAt(place.center());
  const bool is_maximized = number(4) != 0;
  if (!screen || (is_maximized && screen == frame.screen())) return false;
  window.setGeometry(place);
  if (is_maximized) window.setWindowState(Qt::WindowMaximized);
  return true;
}

/// The flag is set on the QWindow, since changing the widget's flag would hide the window for a
/// moment.
void StayOnTop(const QWidget& widget, bool on_top) {
  if (QWindow* window = widget.windowHandle()) window->setFlag(Qt::WindowStaysOnTopHint, on_top);
}

/// "CART settings". Every change takes effect at once.
class CCartDlg : public CDialogExt {
 public:
  CCartDlg(CCartWnd& window, DisplaySettings& settings) : CDialogExt(dlg::kCartSettings, &window) {
    using namespace dlg::cart_settings;
    SetChecked(kMaximized, window.isMaximized());
    Bind(kSmooth, settings.cart_smooth);
    Bind(kOnTop, settings.cart_on_top);
    Bind(kSpacing, settings.cart_spacing);
    for (const int id : {kSmooth, kOnTop, kSpacing}) {
      OnUserChange(id, [this, &window] {
        StoreValues();
        window.LoadFont();
      });
    }
    OnUserChange(kMaximized, [this, &window] {
      IsChecked(kMaximized) ? window.showMaximized() : window.showNormal();
    });
    OnClick(kFont, [this, alive = QPointer(&window), &settings] {
      const auto font = ChooseFont(this, settings.cart_font, FontUse::kWindow);
      if (!font) return;
      settings.cart_font = *font;
      if (alive) alive->LoadFont();
    });
  }
};

}  // namespace

CCartWnd::CCartWnd(CUserSet& user)
    : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus),
      user_(user) {
  setWindowTitle("CART window");
  setWindowFlag(Qt::WindowStaysOnTopHint, user.settings.display.cart_on_top != 0);
  setAttribute(Qt::WA_ShowWithoutActivating);
  setAttribute(Qt::WA_OpaquePaintEvent);
  setAttribute(Qt::WA_QuitOnClose, false);
  resize(kCartSize);
  LoadFont();
}

std::unique_ptr<TextWindow> OpenCartWindow(CMainFrame& frame, CUserSet& user) {
  auto window = std::make_unique<CCartWnd>(user);
  // Queued, so that the job's window and its bars have their places first.
  QTimer::singleShot(0, window.get(), [&frame, window = window.get()] {
    if (!RestorePlace(frame, *window)) window->setGeometry(FindFirstPlace(frame));
    window->show();
  });
  return window;
}

// Text --------------------------------------------------------------------------------------------

void CCartWnd::AddText(std::u16string_view text) {
  lines_.AddText(text);
  update();
}

void CCartWnd::EraseChar() {
  lines_.EraseChar();
  update();
}

void CCartWnd::EndLine() {
  if (lines_.EndLine() && user_.settings.display.cart_smooth) {
    frames_left_ = kSlideFrames;
    slide_.start(kFrameMs, Qt::PreciseTimer, this);
  }
  update();
}

void CCartWnd::Clear() {
  lines_.Clear();
  update();
}

void CCartWnd::HideWord(const RedactedWord& word) {
  lines_.HideWord(word);
  update();
}

void CCartWnd::LoadFont() {
  setFont(ToQFont(user_.settings.display.cart_font));
  lines_.SetVisibleRows(height() / GetRowHeight());
  update();
}

int CCartWnd::GetRowHeight() const {
  return std::max(fontMetrics().height() * user_.settings.display.cart_spacing / 100, kSmallest);
}

/// While a dialog is open, this window doesn't get the mouse, so the user couldn't move it off the
/// dialog. Its readers go on reading.
bool CCartWnd::event(QEvent* event) {
  if (event->type() == QEvent::WindowBlocked && user_.settings.display.cart_on_top != 0) {
    const QWidget* const dialog = QApplication::activeModalWidget();
    const bool overlaps = dialog && dialog->frameGeometry().intersects(frameGeometry());
    if (overlaps) StayOnTop(*dialog, true);
  }
  return QWidget::event(event);
}

void CCartWnd::paintEvent(QPaintEvent* /*event*/) {
  const ColorScheme& colors = user_.settings.display.scheme;
  QPainter painter(this);
  painter.fillRect(rect(), ToQColor(colors.back_color[kColorCart]));
  painter.setPen(ToQColor(colors.color[kColorCart]));
  const int row_height = GetRowHeight();
  // The rows slide up and slow down towards the end.
  int top = frames_left_ * frames_left_ * row_height / (kSlideFrames * kSlideFrames) - row_height;
  // Captioners write it for a note of music.
  const auto shown = [](const std::u16string& row) {
    return ToQt(row).replace(u'\u00B6', u'\u266A');
  };
  const auto fits = [&](const std::u16string& row) {
    return fontMetrics().horizontalAdvance(shown(row)) <= width();
  };
  for (const std::u16string& row : lines_.GetRows(fits)) {
    if (top > -row_height) painter.drawText(0, top + fontMetrics().ascent(), shown(row));
    top += row_height;
  }
}

void CCartWnd::resizeEvent(QResizeEvent* /*event*/) {
  lines_.SetVisibleRows(height() / GetRowHeight());
}

void CCartWnd::timerEvent(QTimerEvent* event) {
  if (event->timerId() != slide_.timerId()) return QWidget::timerEvent(event);
  if (--frames_left_ == 0) slide_.stop();
  update();
}

// The window --------------------------------------------------------------------------------------

void CCartWnd::closeEvent(QCloseEvent* event) { event->setAccepted(!event->spontaneous()); }

void CCartWnd::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::RightButton) {
    // Queued, since the output may close this window while the dialog is open.
    QMetaObject::invokeMethod(
        this, [this] { EditSettings(); }, Qt::QueuedConnection);
  }
  if (event->button() != Qt::LeftButton) return;
  const auto is_at_end = [](int place, int size) {
    constexpr int kSmallestCorner = 3;
    return place >= size - std::max(size / 4, kSmallestCorner);
  };
  const QPoint place = event->position().toPoint();
  drag_ = Drag{is_at_end(place.x(), width()) && is_at_end(place.y(), height()),
               event->globalPosition().toPoint(), geometry()};
}

void CCartWnd::mouseMoveEvent(QMouseEvent* event) {
  if (!drag_) return;
  const QPoint travel = event->globalPosition().toPoint() - drag_->from;
  if (!drag_->resizes) return move(drag_->window.topLeft() + travel);
  resize((drag_->window.size() + QSize(travel.x(), travel.y())).expandedTo({kSmallest, kSmallest}));
}

void CCartWnd::mouseReleaseEvent(QMouseEvent* /*event*/) {
  if (std::exchange(drag_, std::nullopt)) KeepPlace();
}

void CCartWnd::KeepPlace() const {
  const QRect place = normalGeometry();
  const QString text = QString("%1,%2,%3,%4,%5")
                           .arg(place.x())
                           .arg(place.y())
                           .arg(place.width())
                           .arg(place.height())
                           .arg(isMaximized() ? 1 : 0);
  RememberForInstallation(kSection, kCartPlace, text.toStdString());
}

void CCartWnd::EditSettings() {
  const QPointer<CCartWnd> alive(this);
  const QPointer<QWidget> active(QApplication::activeWindow());
  StayOnTop(*this, false);
  RunDialog(CCartDlg(*this, user_.settings.display));
  if (active) active->activateWindow();  // this one takes no keys, and nobody else would get them
  if (!alive) return;
  StayOnTop(*this, user_.settings.display.cart_on_top != 0);
  KeepPlace();
}

}  // namespace quorvex
