#include "menus.h"

namespace resources {
namespace {

class MenuReader {
 public:
  MenuReader(std::vector<Line> lines, const Commands& commands, Faults& faults)
      : lines_(std::move(lines)), faults_(faults) {
    for (const auto& [id, command] : commands) ids_.emplace(command.symbol, id);
    for (const auto& [id, command] : commands) texts_.emplace(id, command.menu_text);
  }

  Menus Read() {
    Menus menus;
    while (next_ < lines_.size()) {
      const Line& line = lines_[next_++];
      Scanner words(line.text);
      const bool is_menu = words.Word() == "menu";
      const std::optional<int> id = ParseId(words.Word());
      const std::optional<std::string> text = words.Quoted();
      if (!is_menu || !id || !text || !words.AtEnd()) {
        faults_.Add(line.place, "expected: menu ID \"TEXT\"");
      }
      Menu menu{line.place, text.value_or(""), ReadItems(line)};
      if (id && !menus.emplace(*id, std::move(menu)).second) {
        faults_.Add(line.place, "there already is a menu " + std::to_string(*id));
      }
    }
    return menus;
  }

 private:
  /// The lines below `parent` that are indented further than it.
  std::vector<MenuItem> ReadItems(const Line& parent) {
    std::vector<MenuItem> items;
    const int indent = next_ < lines_.size() ? lines_[next_].indent : 0;
    while (next_ < lines_.size() && lines_[next_].indent > parent.indent) {
      const Line& line = lines_[next_++];
      if (line.indent != indent) faults_.Add(line.place, "is indented unlike its neighbours");
      items.push_back(ReadItem(line));
    }
    if (items.empty()) faults_.Add(parent.place, "a menu needs items");
    return items;
  }

  MenuItem ReadItem(const Line& line) {
    using Kind = MenuItem::Kind;
    Scanner words(line.text);
    MenuItem item;
    if (words.AtQuote()) {
      item.kind = Kind::kSubmenu;
      item.text = words.Quoted().value_or("");
      item.items = ReadItems(line);
    } else if (words.Skip('-')) {
      item.kind = Kind::kSeparator;
    } else if (words.Skip('<')) {
      item.kind = Kind::kList;
      item.text = words.Word(">");
      words.Skip('>');
    } else {
      const std::string symbol = words.Word();
      const auto found = ids_.find(symbol);
      if (found == ids_.end()) {
        faults_.Add(line.place, "there is no command " + symbol);
        return item;
      }
      item.command = found->second;
      item.text = words.AtQuote() ? words.Quoted().value_or("") : texts_[item.command];
    }
    const bool needs_text = item.kind != Kind::kSeparator;
    if (!words.AtEnd() || (needs_text && item.text.empty())) {
      faults_.Add(line.place, "is no menu item");
    }
    return item;
  }

  std::vector<Line> lines_;
  std::size_t next_ = 0;
  std::map<std::string, int> ids_;
  std::map<int, std::string> texts_;
  Faults& faults_;
};

}  // namespace

Menus ReadMenus(const std::filesystem::path& file, const Commands& commands, Faults& faults) {
  return MenuReader(ReadLines(file, faults), commands, faults).Read();
}

}  // namespace resources
