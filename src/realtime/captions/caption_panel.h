#pragma once

#include <chrono>
#include <optional>

#include "realtime/output_event.h"

namespace quorvex {

class RealtimeOutputs;

/// What the captioner sets on the control panel, and how it reaches the outputs.
struct CaptionPanel {
  static constexpr int kFewestRows = 2;
  static constexpr int kMostRows = 4;
  static constexpr int kUpFromBottom = 12;

  /// The present settings of the last output that has an encoder.
  static CaptionPanel Of(const RealtimeOutputs& outputs);

  /// Changes the number of rows. The bottom row stays where it is.
  void SetRows(int count);
  void MoveToBottom();
  void ToggleTopAndBottom();

  void SendReset(RealtimeOutputs& outputs) const;
  /// Sends the settings to the outputs. The window only moves in block mode: in pass mode the
  /// captions on the screen aren't ours. One that is there already isn't set again, since text
  /// would go on in another row.
  void Apply(RealtimeOutputs& outputs) const;

  int starting_row = 1;
  int rows = 3;
  std::optional<CaptionMode> mode;
  std::optional<CaptionMode> style;
  bool pre_send = false;
};

/// How long the transmit test takes for a line of script.
std::chrono::milliseconds GetTransmitTestPeriod(const RealtimeOutputs& outputs);

}  // namespace quorvex
