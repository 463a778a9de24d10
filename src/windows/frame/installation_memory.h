#pragma once

#include <string_view>

#include "core/log.h"
#include "settings/user_set.h"

namespace quorvex {

/// Stores something such as a window's place for this installation. If it can't be written, that is
/// only logged: the user needn't be asked about it.
inline void RememberForInstallation(std::string_view section, std::string_view key,
                                    std::string_view value) {
  const Result result = GetUserSet().profile.WriteText(section, key, value);
  if (!result) WriteLog(std::string(key) + " could not be kept. " + result.reason());
}

}  // namespace quorvex
