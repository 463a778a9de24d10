#include <cstdlib>
#include <string>

#include "core/files/files.h"
#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

fs::path Environment(const char* name) {
  const char* const value = std::getenv(name);
  return value == nullptr ? fs::path() : fs::path(value);
}

/// The path of a folder that the desktop names in user-dirs.dirs:
/// XDG_DOCUMENTS_DIR="$HOME/Documents".
fs::path UserFolder(const fs::path& home, const fs::path& config, std::string_view key,
                    const char* missing) {
  std::string text;
  if (ReadWholeFile(config / "user-dirs.dirs", text)) {
    constexpr std::string_view kHome = "$HOME/";
    for (const std::string_view line : SplitString(text, '\n')) {
      if (!line.starts_with(key) || !line.ends_with('"')) continue;
      auto value = line.substr(line.find('"') + 1);
      value.remove_suffix(1);
      if (value.starts_with(kHome)) return home / value.substr(kHome.size());
      if (value.starts_with('/')) return value;
    }
  }
  return home / missing;
}

}  // namespace

SystemPlaces SystemPlaces::OfThisSystem() {
  const auto home = Environment("HOME");
  auto config = Environment("XDG_CONFIG_HOME");
  if (config.empty()) config = home / ".config";
  std::error_code error;
  SystemPlaces places;
  places.program = fs::read_symlink("/proc/self/exe", error).parent_path();
  places.documents = UserFolder(home, config, "XDG_DOCUMENTS_DIR=", "Documents");
  places.desktop = UserFolder(home, config, "XDG_DESKTOP_DIR=", "Desktop");
  places.profile = config / "quorvex" / "Quorvex.ini";
  return places;
}

}  // namespace quorvex
