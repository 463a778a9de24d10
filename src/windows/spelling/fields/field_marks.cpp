#include "windows/spelling/fields/field_marks.h"

#include <QEvent>
#include <QPainter>

#include "windows/kit/qt_text.h"
#include "windows/kit/word_fields.h"

namespace quorvex {

FieldMarks::FieldMarks(const TextField& field) : QWidget(&field.surface()), field_(field) {
  setAttribute(Qt::WA_TransparentForMouseEvents);
  resize(parentWidget()->size());
  parentWidget()->installEventFilter(this);
}

bool FieldMarks::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::Resize) resize(parentWidget()->size());
  return false;
}

void FieldMarks::paintEvent(QPaintEvent*) {
  constexpr int kBand = 2;
  if (HoldsRules(field_.widget())) return;
  const QString text = field_.text();
  // Long texts are lists and rules, not prose, and aren't checked. The first comparison is the
  // quick one: no letter is narrower than a pixel.
  if (text.size() > width() || fontMetrics().horizontalAdvance(text) > width()) return;
  QPainter painter(this);
  for (const WordRange& word : FindMisspelledWords(FromQtWide(text))) {
    const QRect start = field_.CaretAt(word.start);
    const QRect end = field_.CaretAt(word.start + word.length);
    painter.fillRect(start.x(), start.bottom() + 1 - kBand, end.x() - start.x(), kBand,
                     QBrush(Qt::red, Qt::Dense4Pattern));
  }
}

}  // namespace quorvex
