#include "windows/kit/new_user_wizard.h"

#include <QGuiApplication>
#include <QScreen>
#include <algorithm>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "layout/pages/screen_zoom.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/kit.h"
#include "windows/kit/pick_lists.h"

namespace quorvex {
namespace {

constexpr char kInvalid[] = "<>:\"/\\|?*";

/// Whether the name can be part of a file name. If it can't, the user is told.
bool IsUsable(const std::string& name) {
  if (name.find_first_of(kInvalid) == std::string::npos) return true;
  ShowAlert(str::kInvalidCharacters, Buttons::kOk, kInvalid);
  return false;
}

/// Whether no other user has files of this name. If one has, the user is told.
bool IsFree(const std::string& name) {
  const Result free = GetUserSet().CheckNewName(TrimBlanks(name));
  if (!free) Prompts::Get().ShowText(free.reason(), Buttons::kOk);
  return static_cast<bool>(free);
}

/// Sets the zoom so that live lines are seen in full width beside the information bar and the steno
/// tape.
void FitToScreen(UserSettings& settings) {
  constexpr int kTapeAndBars = 220;
  const int room = QGuiApplication::primaryScreen()->availableSize().width() -
                   settings.display.info_width - kTapeAndBars;
  ColorScheme scheme = settings.display.scheme;
  scheme.zoom_type = 1;
  const int whole_lines = GetZoom(scheme, settings.document.page_layout, room, 0);
  settings.display.scheme.zoom = std::clamp(whole_lines, 50, settings.display.scheme.zoom);
}

}  // namespace

std::array<std::string, 3> OfferShortNames(std::string_view full_name) {
  const QString name = NameToQt(full_name);
  const QString first = name.section(' ', 0, 0);
  QString last = name.section(' ', 1);
  if (last.isEmpty()) last = "X";
  return {NameFromQt(first.left(8)), NameFromQt(first.left(7) + last.left(1)),
          NameFromQt(first.left(1) + last.left(7))};
}

CWizNewUser::CWizNewUser(QWidget* parent) : CWizDlg(str::kNewUserWizard, parent) {}

void CWizNewUser::ExchangePage() {
  switch (page_id()) {
    case str::kNewUserFullNamePage:
      ExchangeName(full_name);
      if (!filling) full_name = TrimBlanks(full_name);
      break;
    case str::kNewUserOffersPage: {
      const std::array<std::string, 3> offers = OfferShortNames(full_name);
      if (filling) {
        values.more_items.assign(offers.begin(), offers.end());
      } else {
        // The first radio button lets the user type a name, so the offers begin at the second.
        short_name = values.radio > 0 ? offers[static_cast<std::size_t>(values.radio - 1)] : "";
      }
      break;
    }
    case str::kNewUserShortNamePage:
      if (filling && short_name.empty()) short_name = full_name;
      ExchangeName(short_name);
      break;
  }
}

void CWizNewUser::NextPage() {
  if (page_id() == str::kNewUserFullNamePage) {
    if (full_name.empty() || !IsUsable(full_name)) return;
  } else {
    if (!IsUsable(short_name)) return;
    const bool is_last = page_id() == str::kNewUserShortNamePage || !short_name.empty();
    if (is_last && !IsFree(short_name.empty() ? full_name : short_name)) return;
    if (!short_name.empty()) ++page;
  }
  ++page;
}

void ConnectUserDialogs(CUserSet& user) {
  user.hooks.fit_to_screen = FitToScreen;
  user.hooks.name_new_user = []() -> std::optional<std::pair<std::string, std::string>> {
    CWizNewUser wizard;
    if (!RunDialog(wizard)) return std::nullopt;
    return std::pair(wizard.full_name, wizard.short_name);
  };
  user.hooks.choose_user =
      [&user](
          const std::vector<std::filesystem::path>& files) -> std::optional<std::filesystem::path> {
    CPickUDlg picker(files);
    picker.selected_file =
        user.UserLoaded() ? user.user_file() : StoredPath(user.installation.user_file);
    if (!RunDialog(picker)) return std::nullopt;
    return picker.selected_file;
  };
}

}  // namespace quorvex
