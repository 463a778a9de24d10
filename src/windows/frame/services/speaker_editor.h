#pragma once

#include "windows/frame/services/services.h"

namespace quorvex {

class CEngDoc;

/// Lets the user edit the list of a transcript's speakers.
class SpeakerEditor {
 public:
  virtual void EditSpeakers(CEngDoc& document) = 0;

 protected:
  ~SpeakerEditor() = default;
};

}  // namespace quorvex
