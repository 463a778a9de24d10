#include "windows/realtime/status_dialog.h"

#include <QGridLayout>
#include <QLabel>
#include <QProgressBar>
#include <QScreen>
#include <QStyle>

#include "audio/files/wave_format.h"
#include "command_ids.h"
#include "dialog_ids/audio.h"
#include "settings/user_set.h"
#include "windows/frame/services/info_display.h"

namespace quorvex {
namespace {

constexpr int kColumns = 3;
constexpr int kLoudest = 255;

int& ChosenRows() { return GetUserSet().settings.display.status_rows; }

/// The rows to show. The second level is for the other side of the first recording. In a mono
/// recording it would always be silent and look like a dead microphone, so it is left out.
int ShownRows() {
  const std::vector<AudioChannel>& channels = GetUserSet().settings.translation.audio_channels;
  const bool has_two_sides =
      !channels.empty() &&
      WaveFormat::FromSetting(channels.front().format).ForRecording().channels > 1;
  return has_two_sides ? ChosenRows() : ChosenRows() & ~kAudio2Row;
}

}  // namespace

CRTStatusDlg::CRTStatusDlg(QWidget* parent) : CDialogExt(dlg::kRealtimeStatus, parent) {
  SetCaptionIcon(cmd::kRealtime);
  // The window opens by itself while the reporter is working, and has no fields. So it never takes
  // the keyboard.
  setWindowFlag(Qt::WindowDoesNotAcceptFocus);
  auto* rows = new QWidget;
  grid_ = new QGridLayout(rows);
  grid_->setContentsMargins({});
  // The window must not be wider than the information bar that it covers, since the text begins
  // beside that.
  grid_->setHorizontalSpacing(0);
  const QString names[] = {tr("Entries:"),      tr("Untranslates:"), tr("Conflicts:"),
                           tr("A/I Selected:"), tr("WPM:"),          tr("Audio 1:"),
                           tr("Audio 2:")};
  for (std::size_t i = 0; i < names_.size(); ++i) names_[i] = new QLabel(names[i], rows);
  for (auto& row : figures_) {
    for (const int i : {0, 1}) {
      row[i] = new QLabel(rows);
      row[i]->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
      row[i]->setMinimumWidth(fontMetrics().horizontalAdvance(i == 0 ? "00000" : " 00.00%"));
    }
  }
  for (QProgressBar*& level : levels_) {
    level = new QProgressBar(rows);
    level->setRange(0, kLoudest);
    level->setTextVisible(false);
  }
  SetCustomControl(dlg::realtime_status::kRows, rows);
  RecalcLayout();
}

void CRTStatusDlg::Show(const StatusFigures& figures, std::uint16_t level) {
  const std::string texts[kFigureRows][2] = {{figures.entries, {}},
                                             {figures.untranslates, figures.untranslates_share},
                                             {figures.conflicts, figures.conflicts_share},
                                             {figures.selected, figures.selected_share},
                                             {figures.current_rate, figures.total_rate}};
  for (int row = 0; row < kFigureRows; ++row) {
    for (const int i : {0, 1}) figures_[row][i]->setText(ToQt(texts[row][i]));
  }
  levels_[0]->setValue(level & kLoudest);
  levels_[1]->setValue(level >> 8);
  // The layouts of the last change are up to date by now, so the window can be fitted to its rows.
  if (std::exchange(needs_fitting_, false)) FitToRows();
  RecalcLayout();
}

void CRTStatusDlg::RecalcLayout() {
  if (const int rows = ShownRows(); std::exchange(rows_, rows) == rows) return;
  const bool across = rows_ & kRowsSideBySide;
  int shown = 0;
  for (int row = 0; row < std::ssize(names_); ++row) {
    const bool is_shown = rows_ & 1 << row;
    const auto place = [&](QWidget* widget, int column, int span = 1) {
      grid_->removeWidget(widget);
      widget->setVisible(is_shown);
      if (!is_shown) return;
      grid_->addWidget(widget, across ? 0 : shown, (across ? shown * kColumns : 0) + column, 1,
                       span);
    };
    names_[row]->setIndent(across && shown > 0 ? fontMetrics().height() : 0);
    place(names_[row], 0);
    if (row < kFigureRows) {
      for (const int i : {0, 1}) place(figures_[row][i], 1 + i);
    } else {
      place(levels_[row - kFigureRows], 1, 2);
    }
    if (is_shown) ++shown;
  }
  needs_fitting_ = is_placed_;
}

void CRTStatusDlg::FitToRows() {
  resize(minimumSize());
  const QRect room = screen()->availableGeometry();
  move(std::max(std::min(x(), room.right() - frameGeometry().width()), room.left()),
       std::max(std::min(y(), room.bottom() - frameGeometry().height()), room.top()));
}

void CRTStatusDlg::showEvent(QShowEvent* event) {
  CDialogExt::showEvent(event);
  if (std::exchange(is_placed_, true) || saved_layout().anchored || !parentWidget()) return;
  // The window must cover neither the place of new text nor the newest strokes.
  const InfoDisplay* const bar = FindService<InfoDisplay>();
  if (const QRect place = bar ? bar->GetPlace() : QRect(); !place.isEmpty()) {
    move(place.left(), place.bottom() - height() - style()->pixelMetric(QStyle::PM_TitleBarHeight));
    return;
  }
  constexpr QPoint kMargin(30, 150);
  move(parentWidget()->geometry().bottomRight() - rect().bottomRight() - kMargin);
}

void CRTStatusDlg::contextMenuEvent(QContextMenuEvent* /*event*/) {
  RunDialog(CRTStatusCfgDlg(parentWidget()));
}

void CRTStatusDlg::done(int result) {
  SaveWindowPosition();
  CDialogExt::done(result);
}

CRTStatusCfgDlg::CRTStatusCfgDlg(QWidget* parent) : CDialogExt(dlg::kStatusSetup, parent) {
  using namespace dlg::status_setup;
  SetCaptionIcon(cmd::kRealtime);
  int bit = kEntriesRow;
  for (const int id :
       {kEntries, kUntrans, kConflicts, kSelections, kSpeed, kAudio1, kAudio2, kHorizontal}) {
    BindFlag(id, ChosenRows(), std::exchange(bit, bit * 2));
  }
}

}  // namespace quorvex
