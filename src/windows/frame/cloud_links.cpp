#include "windows/frame/cloud_links.h"

#include <tuple>

#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/settings_dialogs.h"

namespace quorvex {
namespace {

auto PresentLogin() {
  const GeneralSettings& general = GetUserSet().settings.general;
  return std::tuple(general.trellis_url, general.trellis_email, general.trellis_password);
}

/// Lets the user edit the login. False when it hasn't changed.
bool EditLogin(QWidget* parent) {
  const auto* dialogs = FindService<SettingsDialogs>();
  if (!dialogs || !dialogs->confluxa) return false;
  const auto before = PresentLogin();
  dialogs->confluxa(parent);
  return PresentLogin() != before;
}

}  // namespace

FileServiceLinks MakeFileServiceLinks(QWidget* parent) {
  FileServiceLinks links;
  links.edit_login = [parent] { return EditLogin(parent); };
  links.show_server_message = [](std::string_view text) {
    if (CMainFrame* frame = GetMainFrame()) frame->ShowServerMessage(text, {}, Qt::gray);
  };
  return links;
}

}  // namespace quorvex
