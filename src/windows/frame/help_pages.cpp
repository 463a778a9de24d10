#include "windows/frame/help_pages.h"

#include <QDesktopServices>
#include <QUrl>
#include <string>

#include "settings/user_set.h"
#include "windows/kit/qt_text.h"

namespace quorvex {

std::filesystem::path FindDocumentation(std::string_view name) {
  const std::filesystem::path path = GetUserSet().program_folder() / "Documentation" / name;
  std::error_code error;
  return std::filesystem::exists(path, error) ? path : std::filesystem::path();
}

std::filesystem::path FindHelpPage(int id) {
  const std::filesystem::path page = FindDocumentation("html/" + std::to_string(id) + ".html");
  return id != 0 && !page.empty() ? page : FindDocumentation("html/index.html");
}

void OpenInBrowser(const std::filesystem::path& path) {
  QDesktopServices::openUrl(QUrl::fromLocalFile(PathToQt(path)));
}

}  // namespace quorvex
