#include "strings.h"

#include "names.h"

namespace resources {
namespace {

/// Takes one blank along: further ones belong to the text.
std::string_view TakeWord(std::string_view& line) {
  const std::string_view word = line.substr(0, line.find(' '));
  line.remove_prefix(std::min(line.size(), word.size() + 1));
  return word;
}

bool CanBeSilenced(const std::string& text) {
  return text.find("|10|") != text.npos || text.find("|11|") != text.npos;
}

void AddString(const Line& line, const std::string& subject, Strings& strings, Register& taken,
               Faults& faults) {
  std::string_view rest = line.text;
  std::string symbol(TakeWord(rest));
  const std::optional<int> number = ParseId(symbol);
  if (number) symbol = TakeWord(rest);
  if (!IsSymbol(symbol) || rest.empty()) return faults.Add(line.place, "expected: [ID] NAME TEXT");
  const std::optional<std::string> text = Unescape(rest);
  if (!text) return faults.Add(line.place, "only \\n, \\t, \\\" and \\\\ are escapes");
  if (!number && CanBeSilenced(*text)) {
    return faults.Add(line.place, "a message that can be silenced needs a number for user files");
  }
  const int id = number.value_or(IdFromName(symbol));
  if (taken.Claim(id, symbol, line.place, faults)) strings[id] = {subject, symbol, *text};
}

}  // namespace

Strings ReadStrings(const std::filesystem::path& folder, const Commands& commands, Faults& faults) {
  Strings strings;
  Register taken;
  for (const auto& [id, command] : commands) {
    taken.Claim(id, {}, command.place, faults);
    strings[id].text = command.prompt + "\n" + command.name;
  }
  for (const std::string& subject : ListSubjects(folder)) {
    for (const Line& line : ReadLines(folder / (subject + ".txt"), faults)) {
      AddString(line, subject, strings, taken, faults);
    }
  }
  return strings;
}

}  // namespace resources
