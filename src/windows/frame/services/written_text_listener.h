#pragma once

#include "windows/frame/services/services.h"

namespace quorvex {

/// Follows the text of a translation character by character.
class WrittenTextListener {
 public:
  virtual void OnCharacterWritten(char character, int following) = 0;

 protected:
  ~WrittenTextListener() = default;
};

}  // namespace quorvex
