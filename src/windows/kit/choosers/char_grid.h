#pragma once

#include <QWidget>
#include <functional>
#include <optional>

namespace quorvex {

/// One half of the user's code page as a table, in which a character is chosen.
class CCharGrid : public QWidget {
 public:
  explicit CCharGrid(const QString& face);

  void SetFace(const QString& face);
  const QString& face() const { return face_; }
  /// The lower half in place of the upper one.
  void SetNormal(bool normal);
  /// Control characters count as a blank.
  std::optional<unsigned char> GetChosen() const;

  /// A letter goes to the first character that looks like it, a digit on to one of its forms.
  void FollowMnemonic(QChar key, bool in_pick_field);
  /// False for a key that is no arrow.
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
  std::optional<int> chosen_;  ///< counted row by row
};

}  // namespace quorvex
