#include "windows/kit/choosers/char_grid.h"

#include <QKeyEvent>
#include <QPainter>
#include <algorithm>
#include <map>

#include "core/text/code_page.h"

namespace quorvex {
namespace {

constexpr int kColumns = 16;
constexpr int kRows = 8;
constexpr int kCells = kColumns * kRows;

/// The character of the upper half that a key stands for.
std::optional<int> FindMnemonic(char key, bool in_pick_field) {
  static const std::map<char, int> kEverywhere = {
      {'!', 0xA1}, {'"', 0x93}, {'$', 0xA2}, {'-', 0xA8}, {'?', 0xBF}, {'A', 0xC0},
      {'B', 0xDF}, {'C', 0xC7}, {'D', 0xD0}, {'E', 0xC8}, {'I', 0xCC}, {'N', 0xD1},
      {'O', 0xD2}, {'U', 0xD9}, {'Y', 0xDD}, {'a', 0xE0}, {'c', 0xE7}, {'d', 0xF0},
      {'e', 0xE8}, {'i', 0xEC}, {'n', 0xF1}, {'o', 0xF2}, {'u', 0xF9}, {'y', 0xFD}};
  static const std::map<char, int> kInPickField = {
      {'-', 0x96}, {'\'', 0x91}, {'P', 0xB6}, {'p', 0xB6}};
  if (in_pick_field && kInPickField.contains(key)) return kInPickField.at(key);
  if (kEverywhere.contains(key)) return kEverywhere.at(key);
  return {};
}

}  // namespace

CCharGrid::CCharGrid(const QString& face) : face_(face) { setFocusPolicy(Qt::StrongFocus); }

void CCharGrid::SetFace(const QString& face) {
  face_ = face;
  update();
}

void CCharGrid::SetNormal(bool normal) {
  normal_ = normal;
  update();
}

unsigned char CCharGrid::GetCharacter(int cell) const {
  return static_cast<unsigned char>(std::max<int>(normal_ ? cell : kCells + cell, ' '));
}

std::optional<unsigned char> CCharGrid::GetChosen() const {
  if (!chosen_) return {};
  return GetCharacter(*chosen_);
}

void CCharGrid::Choose(int cell) {
  chosen_ = cell;
  update();
}

void CCharGrid::FollowMnemonic(QChar key, bool in_pick_field) {
  if (const auto character = FindMnemonic(key.toLatin1(), in_pick_field)) {
    Choose(*character - kCells);
  } else if (chosen_ && key >= u'1' && key <= u'8') {
    const int end_of_row = *chosen_ - *chosen_ % kColumns + kColumns - 1;
    Choose(std::min(*chosen_ + key.digitValue() - 1, end_of_row));
  }
}

bool CCharGrid::FollowArrow(int key) {
  const int right = (key == Qt::Key_Right) - (key == Qt::Key_Left);
  const int down = (key == Qt::Key_Down) - (key == Qt::Key_Up);
  if (right == 0 && down == 0) return false;
  if (!chosen_) {
    Choose(0);
    return true;
  }
  const int column = (*chosen_ + right + kColumns) % kColumns;
  const int row = (*chosen_ / kColumns + down + kRows) % kRows;
  Choose(row * kColumns + column);
  return true;
}

QRect CCharGrid::GetCellArea(int cell) const {
  const auto corner = [this](int column, int row) {
    return QPoint(column * (width() - 1) / kColumns, row * (height() - 1) / kRows);
  };
  const int column = cell % kColumns;
  const int row = cell / kColumns;
  return {corner(column, row), corner(column + 1, row + 1) - QPoint(1, 1)};
}

void CCharGrid::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  QFont font(face_);
  font.setPixelSize(std::max(GetCellArea(0).height() * 2 / 3, 1));
  painter.setFont(font);
  for (int cell = 0; cell < kCells; ++cell) {
    const QRect area = GetCellArea(cell);
    const bool is_chosen = cell == chosen_;
    painter.fillRect(area, is_chosen ? palette().highlight() : palette().base());
    painter.setPen(palette().color(QPalette::Mid));
    painter.drawRect(area);
    painter.setPen(palette().color(is_chosen ? QPalette::HighlightedText : QPalette::Text));
    const QChar character(ByteToWide(GetCharacter(cell)));
    if (character.isPrint()) painter.drawText(area, Qt::AlignCenter, character);
  }
}

void CCharGrid::keyPressEvent(QKeyEvent* event) {
  if (FollowArrow(event->key())) return;
  if (event->text().isEmpty() || !event->text()[0].isPrint()) {
    event->ignore();
    return;
  }
  if (!chosen_) Choose(0);
  FollowMnemonic(event->text()[0], false);
}

void CCharGrid::mousePressEvent(QMouseEvent* event) {
  for (int cell = 0; cell < kCells; ++cell) {
    if (GetCellArea(cell).contains(event->position().toPoint())) Choose(cell);
  }
}

void CCharGrid::mouseDoubleClickEvent(QMouseEvent* event) {
  mousePressEvent(event);
  if (on_double_click) on_double_click();
}

}  // namespace quorvex
