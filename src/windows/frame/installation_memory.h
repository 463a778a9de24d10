#pragma once

#include <string_view>

#include "core/log.h"
#include "settings/user_set.h"

namespace quorvex {

/// Keeps where windows stand and the like for this installation. Nobody is asked about that: when
/// it can't be written, the log says so.
inline void RememberForInstallation(std::string_view section, std::string_view key,
                                    std::string_view value) {
  const Result result = GetUserSet().profile.WriteText(section, key, value);
  if (!result) WriteLog(std::string(key) + " could not be kept. " + result.reason());
}

}  // namespace quorvex
