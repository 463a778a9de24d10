#include "settings/cloud_login.h"

#include "core/prompts.h"
#include "string_ids/session.h"

namespace quorvex {

bool EnsureCloudStorageLogin(const GeneralSettings& settings,
                             const std::function<bool()>& edit_login) {
  while (settings.trellis_email.empty() || settings.trellis_password.empty()) {
    ShowAlert(str::kCloudLoginMissing);
    if (!edit_login()) return false;
  }
  return true;
}

}  // namespace quorvex
