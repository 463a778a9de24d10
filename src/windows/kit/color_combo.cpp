#include "windows/kit/color_combo.h"

#include <QStylePainter>
#include <QStyledItemDelegate>

#include <qdrawutil.h>

#include "string_ids/pickers.h"
#include "windows/kit/qt_color.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {

/// Paints the rows. The chosen row keeps its colours and is marked by a frame.
class CColorCombo::Rows : public QStyledItemDelegate {
 public:
  explicit Rows(CColorCombo& box) : QStyledItemDelegate(&box), box_(box) {}

  void paint(QPainter* painter, const QStyleOptionViewItem& option,
             const QModelIndex& index) const override {
    constexpr int kFrameWidth = 2;
    box_.PaintRow(*painter, option.rect, index.row());
    if (option.state & QStyle::State_Selected) {
      qDrawShadePanel(painter, option.rect, option.palette, true, kFrameWidth);
    }
  }

 private:
  const CColorCombo& box_;
};

CColorCombo::CColorCombo(const ColorScheme& scheme, QWidget* parent)
    : QComboBox(parent), scheme_(scheme) {
  addItems(ResourceText(str::kColorNames).split(','));
  setItemDelegate(new Rows(*this));
}

void CColorCombo::paintEvent(QPaintEvent*) {
  QStylePainter painter(this);
  QStyleOptionComboBox option;
  initStyleOption(&option);
  painter.drawComplexControl(QStyle::CC_ComboBox, option);
  const QRect field =
      style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
  PaintRow(painter, field.adjusted(1, 1, -1, -1), currentIndex());
}

void CColorCombo::PaintRow(QPainter& painter, const QRect& place, int row) const {
  if (row < 0 || row >= kColorCount) return;
  painter.save();
  painter.fillRect(place, ToQColor(scheme_.back_color[row]));
  painter.setPen(ToQColor(scheme_.color[row]));
  painter.drawText(place.adjusted(Gap(*this) / 2, 0, 0, 0), Qt::AlignVCenter, itemText(row));
  painter.restore();
}

}  // namespace quorvex
