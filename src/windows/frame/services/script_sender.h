#pragma once

#include "windows/frame/services/services.h"

namespace quorvex {

class CDocHandle;

/// The script list, which sends prepared text to the outputs.
class ScriptSender {
 public:
  virtual void SendScriptItem(const CDocHandle* at) = 0;
  /// Runs the command "Send script" for a stroke or a clock, which can't answer questions.
  virtual void SendUnasked() = 0;

 protected:
  ~ScriptSender() = default;
};

}  // namespace quorvex
