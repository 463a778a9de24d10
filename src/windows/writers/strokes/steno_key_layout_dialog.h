#pragma once

#include <QDialog>
#include <optional>
#include <span>
#include <vector>

#include "writers/strokes/keyboard_keys.h"

namespace quorvex {

class CStenoButton;

/// A steno keyboard on the screen: a small window that moves with its owner and leaves the keyboard
/// to it. At first it shows the user's own kind of keyboard. Call UpdateKeyButtons after changing
/// layout or strokes.
class CStenoKeyLayoutDlg : public QDialog {
  Q_OBJECT

 public:
  explicit CStenoKeyLayoutDlg(QWidget* owner);

  /// Shows the keyboard. `place` is the inside of its window in screen coordinates. Without it, the
  /// keyboard is directly below the owner and follows it.
  void Create(const QRect& place = {});
  /// Moves the owner so that it and the keyboard below it are together in the middle of the screen.
  void CenterWithOwner();
  /// Lets the user pick a key of the machine with one click, regardless of the user's key map. The
  /// window is modal meanwhile. Returns the key's bit in StenoKeys; nothing when cancelled.
  std::optional<int> PickKey();

  /// Sets picture, keys and letters for a layout, as they are on the user's kind of machine.
  void GetLayoutKeyNames(LayoutId layout);
  void SetKeyboard(int number);
  /// Sets the number of the key that each button stands for.
  void SetKeyMap(std::span<const int> keys) { key_map_.assign(keys.begin(), keys.end()); }
  void SetKeyNames(KeyNames names);

  void SetPressedStroke(const StenoStroke& stroke) { pressed_ = stroke.keys; }
  void SetExpectedStroke(const StenoStroke& stroke) { expected_ = stroke.keys; }
  const StenoKeys& pressed_keys() const { return pressed_; }
  /// Makes the keyboard show strokes only: keys can't be clicked, and those that differ from the
  /// expected stroke are marked.
  void SetReadOnly(bool on) { read_only_ = on; }
  void UpdateKeyButtons();

  QSize sizeHint() const override;

 signals:
  /// A click has changed pressed_keys().
  void KeyClicked();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;

 private:
  int RoomForFrames() const;
  void PlaceBelowOwner();
  void AddButton();
  int KeyOf(std::size_t button) const;
  char NameOf(int key) const;
  void OnClick(std::size_t button);
  void ReturnFocusToOwner();

  int keyboard_ = 0;
  std::vector<int> key_map_;
  KeyNames names_;
  StenoKeys pressed_;
  StenoKeys expected_;
  bool read_only_ = false;
  bool picking_ = false;
  std::vector<CStenoButton*> buttons_;
};

}  // namespace quorvex
