#pragma once

#include "windows/frame/services/services.h"

namespace quorvex {

class CDocHandle;

/// The script list, which sends prepared text to the outputs.
class ScriptSender {
 public:
  virtual void SendScriptItem(const CDocHandle* at) = 0;

 protected:
  ~ScriptSender() = default;
};

}  // namespace quorvex
