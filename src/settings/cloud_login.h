#pragma once

#include <functional>

#include "settings/user_settings.h"

namespace quorvex {

/// Has the user fill in name and password for the cloud, before a transcript goes there, until both
/// are set. `edit_login` shows the dialog for them; when that returns false, so does this.
bool EnsureCloudStorageLogin(const GeneralSettings& settings,
                             const std::function<bool()>& edit_login);

}  // namespace quorvex
