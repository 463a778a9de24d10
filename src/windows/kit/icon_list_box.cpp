#include "windows/kit/icon_list_box.h"

#include "core/resources.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

constexpr QSize kPicture{24, 24};
constexpr int kRowHeight = 31;

QString ShortName(int command) {
  const QString text = command == 0 ? QString() : ToQt(LoadResString(command));
  return text.isEmpty() ? "----------" : text.mid(text.indexOf('\n') + 1);
}

/// A command without a picture gets an empty one, so that all names begin at the same place.
QIcon PictureOf(int command, bool is_grey) {
  const QIcon icon = command == 0 ? QIcon() : CommandIcon(command);
  if (!icon.isNull()) return is_grey ? QIcon(icon.pixmap(kPicture, QIcon::Disabled)) : icon;
  QPixmap nothing(kPicture);
  nothing.fill(Qt::transparent);
  return nothing;
}

}  // namespace

CIconListBox::CIconListBox(QWidget* parent) : QListWidget(parent) {
  setIconSize(kPicture);
  setUniformItemSizes(true);
}

void CIconListBox::AddCommand(int command, bool is_grey, int row) {
  auto* item = new QListWidgetItem(PictureOf(command, is_grey), ShortName(command));
  item->setData(Qt::UserRole, command);
  item->setSizeHint({0, kRowHeight});
  insertItem(row < 0 ? count() : row, item);
}

int CIconListBox::GetCommand(int row) const {
  return item(row) ? item(row)->data(Qt::UserRole).toInt() : 0;
}

}  // namespace quorvex
