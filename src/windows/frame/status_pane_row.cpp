#include "windows/frame/status_pane_row.h"

#include <QHBoxLayout>
#include <QLabel>

#include "string_ids/frame.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

struct PaneInfo {
  int text_id;  ///< as wide as this text of the table
  const char* tip;
};

constexpr PaneInfo kPanes[kStatusPanes] = {
    {str::kPanePosition, "Where the cursor stands"},
    {str::kPaneTextKind, "What the cursor stands on"},
    {str::kPaneOvertype, "Typing inserts text (INS) or replaces it (OVR)"},
    {str::kPaneMultiScan, "Multi-scan"},
    {str::kPaneLetterkeys, "Letterkeys: letters run commands"},
    {str::kPaneServer, "Connected with the session server"},
    {str::kPaneCapsLock, "Caps lock"},
    {str::kPaneNumLock, "Num lock"},
};

}  // namespace

StatusPaneRow::StatusPaneRow(QWidget* parent) : QWidget(parent) {
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(0, 0, Gap(*this), 0);
  row->setSpacing(Gap(*this));
  for (std::size_t i = 0; i < kStatusPanes; ++i) {
    auto* label = labels_[i] = new QLabel(this);
    const QString widest = ResourceText(kPanes[i].text_id);
    label->setMinimumWidth(label->fontMetrics().horizontalAdvance(widest));
    label->setAlignment(Qt::AlignCenter);
    label->setToolTip(tr(kPanes[i].tip));
    row->addWidget(label);
  }
  // In a narrow window the end of the place gives way, and the others stay whole.
  Label(StatusPane::kPlace).setMinimumWidth(1);
  Label(StatusPane::kPlace).setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
  for (const StatusPane pane : {StatusPane::kMulti, StatusPane::kKeys, StatusPane::kService,
                                StatusPane::kCapsLock, StatusPane::kNumLock}) {
    Label(pane).setText(ResourceText(kPanes[static_cast<std::size_t>(pane)].text_id));
    SetOn(pane, false);
  }
}

void StatusPaneRow::SetText(StatusPane pane, const QString& text) { Label(pane).setText(text); }

void StatusPaneRow::SetOn(StatusPane pane, bool on) { Label(pane).setEnabled(on); }

}  // namespace quorvex
