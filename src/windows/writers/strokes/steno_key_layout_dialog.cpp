#include "windows/writers/strokes/steno_key_layout_dialog.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScreen>
#include <QStyle>
#include <QTimer>
#include <QWindow>
#include <algorithm>

#include "core/log.h"
#include "core/prompts.h"
#include "settings/user_set.h"
#include "string_ids/strokes.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/run_dialog.h"
#include "windows/writers/strokes/steno_button.h"
#include "writers/strokes/keyboard_pictures.h"

namespace quorvex {
namespace {

constexpr int kLetterHeight = 4;    ///< in units of the picture's grid
constexpr int kPickerIndent = 200;  ///< pixels from the owner's left edge
constexpr std::chrono::milliseconds kFocusCheck{500};

QFont KeyFont(const QSize& size, const KeyboardPicture& picture) {
  QFont font("Lucida Console");
  font.setStyleHint(QFont::Monospace);
  font.setPixelSize(std::max(1, std::min(size.width() * kLetterHeight / picture.width,
                                         size.height() * kLetterHeight / picture.height)));
  return font;
}

QRect PlaceOf(const KeyFace& face, const QSize& size, const KeyboardPicture& picture) {
  const auto scaled = [&](int x, int y) {
    return QPoint(x * size.width() / picture.width, y * size.height() / picture.height);
  };
  return {scaled(face.x, face.y), scaled(face.x + face.width, face.y + face.height) - QPoint(1, 1)};
}

/// Moves a place onto the screen if it is on one that is no longer connected, or beyond an edge.
QRect OnScreen(QRect place, const QScreen& usual) {
  const QScreen* there = QGuiApplication::screenAt(place.center());
  const QRect screen = (there != nullptr ? *there : usual).availableGeometry();
  place.setSize(place.size().boundedTo(screen.size()));
  place.moveRight(std::min(place.right(), screen.right()));
  place.moveBottom(std::min(place.bottom(), screen.bottom()));
  place.moveTo(std::max(place.left(), screen.left()), std::max(place.top(), screen.top()));
  return place;
}

/// Raises a window whenever the watched one is clicked or gets the keyboard.
class Raiser final : public QObject {
 public:
  using QObject::QObject;

  bool eventFilter(QObject* /*watched*/, QEvent* event) override {
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::FocusIn) {
      static_cast<QWidget*>(parent())->raise();
    }
    return false;
  }
};

/// Keeps the keyboard in front of its owner. Some desktops raise a modal dialog over all windows
/// that aren't modal, together with the windows from which it was opened. A click on the dialog's
/// title isn't reported to us, so a timer checks it too.
void StayInFront(QWidget& keyboard, QWidget& owner, QTimer& timer) {
  keyboard.raise();
  if (QWindow* window = owner.windowHandle()) window->installEventFilter(new Raiser(&keyboard));
  timer.callOnTimeout(&keyboard, [&keyboard, &owner] {
    if (QApplication::activeWindow() == &owner && !QApplication::activePopupWidget()) {
      keyboard.raise();
    }
  });
}

}  // namespace

CStenoKeyLayoutDlg::CStenoKeyLayoutDlg(QWidget* owner) : QDialog(owner) {
  setWindowTitle(ResourceText(str::kStenoKeyboard));
  setMinimumSize(sizeHint() / 3);
  GetLayoutKeyNames(GetUserSet().settings.translation.writer_language);
  resize(sizeHint());
}

QSize CStenoKeyLayoutDlg::sizeHint() const {
  const int line = fontMetrics().height();
  return {28 * line, 13 * line};
}

void CStenoKeyLayoutDlg::Create(const QRect& place) {
  QWidget& owner = *parentWidget()->window();
  setWindowFlags(Qt::Tool | Qt::WindowDoesNotAcceptFocus);
  setAttribute(Qt::WA_ShowWithoutActivating);
  setWindowOpacity(owner.windowOpacity());
  if (place.isEmpty()) {
    PlaceBelowOwner();
    // The desktop may place the owner only later, so the keyboard follows the owner's moves.
    owner.installEventFilter(this);
  } else {
    setGeometry(OnScreen(place, *owner.screen()));
  }
  UpdateKeyButtons();
  show();

  auto* timer = new QTimer(this);
  connect(timer, &QTimer::timeout, this, &CStenoKeyLayoutDlg::ReturnFocusToOwner);
  timer->start(kFocusCheck);
  if (owner.isModal()) StayInFront(*this, owner, *timer);
}

void CStenoKeyLayoutDlg::CenterWithOwner() {
  QWidget& owner = *parentWidget()->window();
  QRect both(0, 0, owner.width(), owner.height() + height() + RoomForFrames());
  const QRect room = owner.screen()->availableGeometry();
  both.moveCenter(room.center());
  owner.move(both.left(), std::max(both.top(), room.top()));
}

int CStenoKeyLayoutDlg::RoomForFrames() const {
  return style()->pixelMetric(QStyle::PM_TitleBarHeight, nullptr, this) +
         fontMetrics().height() / 2;
}

void CStenoKeyLayoutDlg::PlaceBelowOwner() {
  const QWidget& owner = *parentWidget()->window();
  QRect inside(QPoint(), size());
  inside.moveCenter(owner.geometry().center());
  inside.moveTop(owner.geometry().bottom() + RoomForFrames());
  setGeometry(OnScreen(inside, *owner.screen()));
}

bool CStenoKeyLayoutDlg::eventFilter(QObject* watched, QEvent* event) {
  const bool moved = event->type() == QEvent::Move || event->type() == QEvent::Resize;
  if (moved && watched != this && parentWidget() != nullptr) PlaceBelowOwner();
  return QDialog::eventFilter(watched, event);
}

/// Some desktops give this window the keyboard although it asks not to get it.
void CStenoKeyLayoutDlg::ReturnFocusToOwner() {
  if (QApplication::activeWindow() == this && QApplication::mouseButtons() == Qt::NoButton) {
    parentWidget()->activateWindow();
  }
}

std::optional<int> CStenoKeyLayoutDlg::PickKey() {
  picking_ = true;
  pressed_ = {};
  if (const QWidget* owner = parentWidget()) {
    const QPoint corner = owner->window()->geometry().topLeft() + QPoint(kPickerIndent, 0);
    setGeometry(OnScreen({corner, size()}, *owner->screen()));
  }
  UpdateKeyButtons();
  if (!RunDialog(*this)) return {};
  for (int bit = 0; bit < StenoKeys::kBits; ++bit) {
    if (pressed_.Test(bit)) return bit;
  }
  return {};
}

void CStenoKeyLayoutDlg::GetLayoutKeyNames(LayoutId layout) {
  const KeyboardChoice choice =
      ChooseKeyboard(layout, GetUserSet().settings.translation.current_writer);
  SetKeyboard(choice.picture);
  SetKeyNames(NamesOfKeys(layout));
  SetKeyMap(choice.keys);
}

void CStenoKeyLayoutDlg::SetKeyboard(int number) {
  const bool exists = number >= 0 && number < kKeyboardPictures;
  keyboard_ = exists ? number : 0;
  if (!exists) ShowAlert(str::kNoSuchKeyboard);
}

void CStenoKeyLayoutDlg::SetKeyNames(KeyNames names) {
  constexpr std::size_t kAllKeys = StenoKeys::kBits + 1;
  if (names.normal.size() < kAllKeys) WriteLog("NormTextMap! is Too short.");
  if (names.numbers.size() < kAllKeys) WriteLog("NumTextMap! is Too short.");
  names.normal.resize(kAllKeys, 'x');
  names.numbers.resize(kAllKeys, 'Y');
  names_ = std::move(names);
}

void CStenoKeyLayoutDlg::UpdateKeyButtons() {
  const KeyboardPicture& picture = GetKeyboardPicture(keyboard_);
  const QFont font = KeyFont(size(), picture);
  while (buttons_.size() < picture.faces.size()) AddButton();
  for (std::size_t i = 0; i < buttons_.size(); ++i) {
    CStenoButton& button = *buttons_[i];
    button.setVisible(i < picture.faces.size());
    if (i >= picture.faces.size()) continue;
    const int key = KeyOf(i);
    button.setGeometry(PlaceOf(picture.faces[i], size(), picture));
    button.setEnabled(!read_only_);
    button.setFont(font);
    button.setText(ToQt(std::string(1, NameOf(key))));
    button.SetLook(picture.faces[i].shade,
                   CompareKey(key, pressed_, read_only_ ? expected_ : pressed_));
  }
}

void CStenoKeyLayoutDlg::AddButton() {
  const std::size_t index = buttons_.size();
  buttons_.push_back(new CStenoButton(this));
  connect(buttons_.back(), &CStenoButton::clicked, this, [this, index] { OnClick(index); });
}

int CStenoKeyLayoutDlg::KeyOf(std::size_t button) const {
  const int key = button < key_map_.size() ? key_map_[button] : kNoKey;
  return picking_ ? key : DeliveredKey(key, GetUserSet().settings.translation);
}

char CStenoKeyLayoutDlg::NameOf(int key) const {
  const std::string& names = pressed_.HasNumberBar() ? names_.numbers : names_.normal;
  const auto index = static_cast<std::size_t>(key);
  return index < names.size() ? names[index] : ' ';
}

void CStenoKeyLayoutDlg::OnClick(std::size_t button) {
  const int key = KeyOf(button);
  if (key == kNoKey) return;
  pressed_.Set(key - 1, !pressed_.Test(key - 1));
  UpdateKeyButtons();
  emit KeyClicked();
  if (picking_) accept();
}

void CStenoKeyLayoutDlg::keyPressEvent(QKeyEvent* event) {
  const int key = event->key();
  if (picking_ && (key == Qt::Key_Escape || key == Qt::Key_Return || key == Qt::Key_Enter)) {
    reject();
  }
}

void CStenoKeyLayoutDlg::resizeEvent(QResizeEvent* event) {
  QDialog::resizeEvent(event);
  UpdateKeyButtons();
}

}  // namespace quorvex
