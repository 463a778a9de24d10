#include "realtime/captions/caption_panel.h"

#include <algorithm>

#include "realtime/outputs.h"

namespace quorvex {
namespace {

constexpr int kBottomRow = 15;
constexpr int kLastStartingRow = 25;
constexpr int kLastUpperRow = 10;

void TakeWindow(CaptionPanel& panel, const COutReal& output) {
  const CaptionState& caption = output.caption();
  const bool has_window = caption.rows > 0;  // there is none before it was opened
  panel.starting_row = has_window ? caption.top_row : output.settings().starting_row;
  panel.rows = has_window ? caption.rows : output.settings().total_rows;
  panel.style = caption.style;
}

void StoreStyle(const CaptionPanel& panel, RealtimeOutputs& outputs) {
  for (int i = 0; i < outputs.size(); ++i) {
    outputs[i].caption().pre_send = panel.pre_send;
    if (panel.style) outputs[i].caption().style = panel.style;
  }
}

}  // namespace

CaptionPanel CaptionPanel::Of(const RealtimeOutputs& outputs) {
  CaptionPanel panel;
  for (int i = 0; i < outputs.size(); ++i) {
    if (!outputs[i].HasEncoder()) continue;
    TakeWindow(panel, outputs[i]);
    panel.mode = outputs[i].caption().mode;
    panel.pre_send = outputs[i].caption().pre_send;
  }
  return panel;
}

void CaptionPanel::SetRows(int count) {
  starting_row = std::clamp(starting_row + rows - count, 1, kLastStartingRow);
  rows = count;
}

void CaptionPanel::MoveToBottom() { starting_row = std::max(kBottomRow - rows + 1, 1); }

void CaptionPanel::ToggleTopAndBottom() {
  if (starting_row <= kLastUpperRow) return MoveToBottom();
  starting_row = 1;
}

void CaptionPanel::SendReset(RealtimeOutputs& outputs) const {
  StoreStyle(*this, outputs);
  outputs.BroadcastToOutputs({}, OutputEvent::kEncoderPing);
}

void CaptionPanel::Apply(RealtimeOutputs& outputs) const {
  const CaptionPanel present = Of(outputs);
  const bool is_there =
      mode == present.mode && starting_row == present.starting_row && rows == present.rows;
  if (mode == kBlockMode && !is_there) {
    outputs.BroadcastToOutputs(CaptionRowsText(starting_row, rows), OutputEvent::kCaptionRows);
  }
  StoreStyle(*this, outputs);
}

std::chrono::milliseconds GetTransmitTestPeriod(const RealtimeOutputs& outputs) {
  using namespace std::chrono_literals;
  constexpr auto kUsual = 700ms;
  constexpr int kWordsOnLine = 4;
  const int words_a_minute = outputs.empty() ? 0 : outputs[0].settings().maximum_wpm;
  return words_a_minute <= 0 ? kUsual : 60'000ms / std::max(words_a_minute / kWordsOnLine, 1);
}

}  // namespace quorvex
