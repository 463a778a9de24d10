#pragma once

#include <QWidget>
#include <functional>
#include <optional>

namespace quorvex {

/// A table of one half of the user's code page, from which a character is chosen.
class CCharGrid : public QWidget {
 public:
  explicit CCharGrid(const QString& face);

  void SetFace(const QString& face);
  const QString& face() const { return face_; }
  /// Shows the lower half of the code page instead of the upper one.
  void SetNormal(bool normal);
  /// The chosen character. A control character counts as a blank.
  std::optional<unsigned char> GetChosen() const;

  /// Chooses a character by a key: for a letter the first character that looks like it, for a digit
  /// the next of its forms.
  void FollowMnemonic(QChar key, bool in_pick_field);
  /// Moves the choice with an arrow key. False for any other key.
  bool FollowArrow(int key);

  std::function<void()> on_double_click;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  QRect GetCellArea(int cell) const;
  unsigned char GetCharacter(int cell) const;
  void Choose(int cell);

  QString face_;
  bool normal_ = false;
  std::optional<int> chosen_;  ///< the index of the cell, counted row by row
};

}  // namespace quorvex
