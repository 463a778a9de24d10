#pragma once

#include <QDialog>
#include <optional>
#include <span>
#include <vector>

#include "writers/strokes/keyboard_keys.h"

namespace quorvex {

class CStenoButton;

/// A steno keyboard on the screen: a small window that goes with its owner and leaves the typing to
/// it. It starts as the user's own keyboard. After changing layout or strokes call
/// UpdateKeyButtons.
class CStenoKeyLayoutDlg : public QDialog {
  Q_OBJECT

 public:
  explicit CStenoKeyLayoutDlg(QWidget* owner);

  /// Shows it beside the work: at `place`, the inside of the window in screen coordinates, or
  /// without one right below the owner, wherever that goes.
  void Create(const QRect& place = {});
  /// Moves the owner so that the two, one above the other, are in the middle of the screen.
  void CenterWithOwner();
  /// Modal: one click picks a key of the machine, whatever the user's key map makes of it. Returns
  /// its bit in StenoKeys; nothing when cancelled.
  std::optional<int> PickKey();

  /// Chooses picture, keys and letters for a layout on the user's kind of machine.
  void GetLayoutKeyNames(LayoutId layout);
  void SetKeyboard(int number);
  /// The key number of each button.
  void SetKeyMap(std::span<const int> keys) { key_map_.assign(keys.begin(), keys.end()); }
  void SetKeyNames(KeyNames names);

  void SetPressedStroke(const StenoStroke& stroke) { pressed_ = stroke.keys; }
  void SetExpectedStroke(const StenoStroke& stroke) { expected_ = stroke.keys; }
  const StenoKeys& pressed_keys() const { return pressed_; }
  /// Keys can't be clicked, and those that differ from the expected stroke are marked.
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
