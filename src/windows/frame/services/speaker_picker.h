#pragma once

#include <optional>
#include <string>

#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

class CEngDoc;

/// Lets the user choose one of a transcript's speakers.
class SpeakerPicker {
 public:
  /// Returns the speaker's name; nothing when cancelled.
  virtual std::optional<std::string> PickSpeaker(QWidget* parent, CEngDoc& document) = 0;

 protected:
  ~SpeakerPicker() = default;
};

}  // namespace quorvex
