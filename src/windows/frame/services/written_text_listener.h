#pragma once

#include "windows/frame/services/services.h"

namespace quorvex {

/// Is told each character that a translation writes.
class WrittenTextListener {
 public:
  virtual void OnCharacterWritten(char character, int following) = 0;

 protected:
  ~WrittenTextListener() = default;
};

}  // namespace quorvex
