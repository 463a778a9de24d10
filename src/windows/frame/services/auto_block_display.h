#pragma once

#include <string_view>

#include "windows/frame/services/services.h"

namespace quorvex {

/// Shows the blocks that a translation offers to insert.
class AutoBlockDisplay {
 public:
  virtual void ShowAutoBlocks(std::string_view lines) = 0;

 protected:
  ~AutoBlockDisplay() = default;
};

}  // namespace quorvex
