#include "windows/dictionary/dix_info_bar.h"

#include <QPainter>

#include "core/resources.h"
#include "dictionary/editing/ai_items.h"
#include "settings/user_set.h"
#include "string_ids/dictionary.h"
#include "windows/dictionary/dix_view.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

constexpr int kMargin = 6;
constexpr int kPadding = 3;

const DisplaySettings& Display() { return GetUserSet().settings.display; }

int StenoColumns() {
  constexpr int kLeast = 8;
  constexpr int kMost = 80;
  return std::clamp(Display().scheme.steno_wid, kLeast, kMost);
}

}  // namespace

CDixInfoBar::CDixInfoBar(CDixView& view) : view_(view) {
  setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
  connect(&view, &CDixView::SelectionChanged, this, [this] { update(); });
  if (CMainFrame* frame = GetMainFrame()) {
    connect(frame, &CMainFrame::SettingsChanged, this, [this] {
      updateGeometry();
      update();
    });
  }
}

QSize CDixInfoBar::sizeHint() const {
  const QFontMetrics steno(ToQFont(Display().steno_font));
  return {steno.horizontalAdvance(QString(StenoColumns(), 'S')) + 2 * (kMargin + kPadding), 0};
}

void CDixInfoBar::paintEvent(QPaintEvent*) {
  const std::optional<DixEntry> entry = view_.list().CurrentEntry();
  if (!entry) return;
  QPainter painter(this);
  int y = kMargin;
  DrawSteno(painter, *entry, y);
  const auto draw = [&](const QString& caption, const std::string& text) {
    DrawCaption(painter, caption, y);
    DrawWrappedText(painter, text, y);
  };
  draw(ResourceText(str::kColumnText), entry->text);
  draw(ResourceText(str::kColumnType), DescribeEntryType(*entry));
  for (const auto& [caption, time] : {std::pair(str::kColumnCreated, entry->created),
                                      {str::kColumnModified, entry->modified},
                                      {str::kColumnUsed, entry->used}}) {
    if (time != 0) draw(ResourceText(caption), FormatEntryTime(time));
  }
  const auto cell = [&](DixSortKind column) { return CellText(*entry, column, {}); };
  DrawWrappedText(painter, "Times used: " + cell(DixSortKind::kUseCount), y);
  if (!entry->Comment().empty()) draw(tr("Comment:"), entry->GetComment());
  const std::string contexts = std::to_string(CountAIItems(entry->AIData()));
  DrawWrappedText(painter, LoadResString(str::kColumnAi) + " contexts: " + contexts, y);
  DrawWrappedText(painter, LoadResString(str::kColumnStrokes) + ": " + cell(DixSortKind::kStrokes),
                  y);
  DrawWrappedText(painter, LoadResString(str::kColumnWords) + ": " + cell(DixSortKind::kWords), y);
}

void CDixInfoBar::DrawCaption(QPainter& painter, const QString& caption, int& y) const {
  painter.setFont(view_.font());
  painter.setPen(QuietColor(palette()));
  painter.drawText(kMargin, y + painter.fontMetrics().ascent(), caption);
  y += painter.fontMetrics().height();
}

void CDixInfoBar::DrawSteno(QPainter& painter, const DixEntry& entry, int& y) const {
  DrawCaption(painter, ResourceText(str::kColumnSteno), y);
  painter.setFont(ToQFont(Display().steno_font));
  painter.setPen(palette().color(QPalette::WindowText));
  const QFontMetrics metrics = painter.fontMetrics();
  const StenoForm form = Display().scheme.nb_phonetics ? StenoForm::kCompact : StenoForm::kTape;
  for (std::string& line : StenoLines(entry, form)) {
    if (!entry.IsTextKey()) line = SqueezeSteno(line, static_cast<std::size_t>(StenoColumns()));
    painter.drawText(kMargin + kPadding, y + kPadding + metrics.ascent(), ToQt(line));
    y += metrics.height();
  }
  y += metrics.height();
}

void CDixInfoBar::DrawWrappedText(QPainter& painter, const std::string& text, int& y) const {
  painter.setFont(view_.font());
  painter.setPen(palette().color(QPalette::Text));
  const QFontMetrics metrics = painter.fontMetrics();
  const int box_width = width() - 2 * kMargin;
  const std::vector<std::string> lines =
      WrapCellText(text, box_width - 2 * kPadding,
                   [&](std::string_view piece) { return metrics.horizontalAdvance(ToQt(piece)); });
  const int box_height = static_cast<int>(lines.size()) * metrics.height() + 2 * kPadding;
  painter.fillRect(kMargin, y, box_width, box_height, palette().base());
  for (int line = 0; const std::string& piece : lines) {
    painter.drawText(kMargin + kPadding,
                     y + kPadding + line++ * metrics.height() + metrics.ascent(), ToQt(piece));
  }
  y += box_height + kPadding;
}

}  // namespace quorvex
