#include "commands.h"

#include "names.h"

namespace resources {
namespace {

constexpr std::size_t kColumns = 8;

std::vector<std::string_view> Columns(std::string_view line) {
  std::vector<std::string_view> columns;
  for (std::size_t bar = 0; bar != std::string_view::npos;) {
    bar = line.find('|');
    columns.push_back(Trim(line.substr(0, bar)));
    if (bar != std::string_view::npos) line.remove_prefix(bar + 1);
  }
  return columns;
}

/// The keys of one of the two key tables. A key runs one command only.
class KeyTable {
 public:
  std::vector<Key> Read(std::string_view column, const Place& place, Faults& faults) {
    std::vector<Key> keys;
    for (Scanner words(column); !words.AtEnd();) {
      const std::string text = words.Word();
      const std::optional<Key> key = ParseKey(text);
      if (!key) {
        faults.Add(place, "there is no key " + text);
        continue;
      }
      const auto [first, is_new] = taken_.emplace(*key, place.line);
      if (!is_new) {
        faults.Add(place, "line " + std::to_string(first->second) + " already has the key " + text);
      }
      keys.push_back(*key);
    }
    return keys;
  }

 private:
  std::map<Key, int> taken_;
};

}  // namespace

Commands ReadCommands(const std::filesystem::path& file, const std::filesystem::path& icons,
                      Faults& faults) {
  Commands commands;
  std::map<std::string, int> symbols;
  KeyTable keys;
  KeyTable letter_keys;
  for (const Line& line : ReadLines(file, faults)) {
    const std::vector<std::string_view> columns = Columns(line.text);
    const std::optional<int> id = ParseId(columns[0]);
    if (!id || columns.size() != kColumns) {
      faults.Add(line.place, "a command has an id and seven more columns, with | between them");
      continue;
    }
    Command command;
    command.place = line.place;
    command.symbol = columns[1];
    command.keys = keys.Read(columns[2], line.place, faults);
    command.keys_text = columns[2];
    command.letter_keys = letter_keys.Read(columns[3], line.place, faults);
    command.letters = columns[3];
    command.icon = columns[4];
    std::string* const texts[] = {&command.menu_text, &command.name, &command.prompt};
    for (std::size_t i = 0; i < std::size(texts); ++i) {
      const std::optional<std::string> text = Unescape(columns[5 + i]);
      if (!text || text->empty()) {
        faults.Add(line.place, "column " + std::to_string(6 + i) + " lacks a proper text");
      }
      *texts[i] = text.value_or("");
    }

    if (!IsSymbol(command.symbol)) {
      faults.Add(line.place, "\"" + command.symbol + "\" is no name for a command");
    }
    const auto [same_symbol, is_new_symbol] = symbols.emplace(command.symbol, line.place.line);
    if (!is_new_symbol) {
      faults.Add(line.place, "line " + std::to_string(same_symbol->second) +
                                 " already has the name " + command.symbol);
    }
    if (!command.icon.empty() && !std::filesystem::exists(icons / (command.icon + ".svg"))) {
      faults.Add(line.place, "there is no icon " + command.icon);
    }
    const auto [same_id, is_new_id] = commands.emplace(*id, std::move(command));
    if (!is_new_id) {
      faults.Add(line.place, "line " + std::to_string(same_id->second.place.line) +
                                 " already has the id " + std::to_string(*id));
    }
  }
  return commands;
}

}  // namespace resources
