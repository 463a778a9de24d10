#pragma once

#include "windows/frame/services/services.h"

namespace quorvex {

/// The user settings.
class SettingsEditor {
 public:
  virtual void EditUserSettings(int page) = 0;

 protected:
  ~SettingsEditor() = default;
};

}  // namespace quorvex
