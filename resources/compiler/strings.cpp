#include "strings.h"

namespace resources {

Strings ReadStrings(const std::filesystem::path& file, const Commands& commands, Faults& faults) {
  Strings strings;
  for (const auto& [id, command] : commands) {
    strings.emplace(id, String{command.place, command.prompt + "\n" + command.name});
  }
  for (const Line& line : ReadLines(file, faults)) {
    const std::size_t blank = line.text.find(' ');
    const std::optional<int> id = ParseId(line.text.substr(0, blank));
    const std::optional<std::string> text =
        blank == std::string::npos ? "" : Unescape(line.text.substr(blank + 1));
    if (!id || !text) {
      faults.Add(line.place, id ? "only \\n, \\t, \\\" and \\\\ are escapes"
                                : "a text stands behind its id and one blank");
      continue;
    }
    const auto [same, is_new] = strings.emplace(*id, String{line.place, *text});
    if (!is_new) {
      faults.Add(line.place, same->second.place.file + ":" +
                                 std::to_string(same->second.place.line) + " already has the id " +
                                 std::to_string(*id));
    }
  }
  return strings;
}

}  // namespace resources
