#include "tables.h"

#include <cstdio>

namespace resources {
namespace {

std::string Literal(std::string_view text) {
  std::string literal = "\"";
  for (const char c : text) {
    if (c == '"' || c == '\\') {
      literal += {'\\', c};
    } else if (static_cast<unsigned char>(c) < ' ') {
      char octal[8];
      std::snprintf(octal, sizeof octal, "\\%03o", static_cast<unsigned>(c));
      literal += octal;
    } else {
      literal += c;
    }
  }
  return literal + '"';
}

/// One static array. Entries that point into it say where they start and how many they are, since
/// C++ has no arrays of length 0.
class Table {
 public:
  Table(std::string type, std::string name) : type_(std::move(type)), name_(std::move(name)) {}

  void Add(const std::string& entry) {
    rows_ += "    {" + entry + "},\n";
    ++size_;
  }
  std::size_t size() const { return size_; }
  /// A span of the entries from `first` to the last one added.
  std::string SpanFrom(std::size_t first) const {
    if (first == size_) return "{}";
    return "{" + name_ + ".data() + " + std::to_string(first) + ", " +
           std::to_string(size_ - first) + "}";
  }
  std::string Text() const {
    return "constexpr std::array<" + type_ + ", " + std::to_string(size_) + "> " + name_ +
           (size_ == 0 ? " = {};\n\n" : " = {{\n" + rows_ + "}};\n\n");
  }

 private:
  std::string type_;
  std::string name_;
  std::string rows_;
  std::size_t size_ = 0;
};

std::string CommandTables(const Commands& commands) {
  Table keys("KeyStroke", "kKeyStrokes");
  Table table("CommandInfo", "kCommands");
  const auto add_keys = [&](const std::vector<Key>& list) {
    const std::size_t first = keys.size();
    for (const Key& key : list) {
      keys.Add(std::to_string(key.modifiers) + ", " + std::to_string(key.code));
    }
    return keys.SpanFrom(first);
  };
  for (const auto& [id, command] : commands) {
    const std::string standard = add_keys(command.keys);
    const std::string letters = add_keys(command.letter_keys);
    table.Add(std::to_string(id) + ", " + Literal(command.prompt) + ", " + Literal(command.name) +
              ", " + Literal(command.menu_text) + ", " + Literal(command.icon) + ", " + standard +
              ", " + letters);
  }
  return keys.Text() + table.Text();
}

std::string StringTable(const Strings& strings) {
  Table table("StringInfo", "kStrings");
  for (const auto& [id, string] : strings) {
    table.Add(std::to_string(id) + ", " + Literal(string.text));
  }
  return table.Text();
}

/// Adds the table of these items to `text`, those of submenus before it, and returns its span.
std::string AddItems(const std::vector<MenuItem>& items, int& tables, std::string& text) {
  static constexpr const char* kKinds[] = {"kCommand", "kSeparator", "kSubmenu", "kList"};
  std::vector<std::string> inner;
  for (const MenuItem& item : items) {
    inner.push_back(item.items.empty() ? "{}" : AddItems(item.items, tables, text));
  }
  Table table("MenuNode", "kMenuItems" + std::to_string(++tables));
  for (std::size_t i = 0; i < items.size(); ++i) {
    table.Add(std::string("MenuNode::Kind::") + kKinds[static_cast<int>(items[i].kind)] + ", " +
              std::to_string(items[i].command) + ", " + Literal(items[i].text) + ", " + inner[i]);
  }
  text += table.Text();
  return table.SpanFrom(0);
}

std::string MenuTables(const Menus& menus) {
  std::string text;
  int tables = 0;
  Table table("Menu", "kMenus");
  for (const auto& [id, menu] : menus) {
    table.Add(std::to_string(id) + ", " + Literal(menu.text) + ", " +
              AddItems(menu.items, tables, text));
  }
  return text + table.Text();
}

std::string DialogTables(const Dialogs& dialogs) {
  Table options("DialogOption", "kDialogOptions");
  Table controls("DialogControl", "kDialogControls");
  Table table("DialogTemplate", "kDialogs");
  for (const auto& [id, dialog] : dialogs) {
    const std::size_t first_control = controls.size();
    for (const Control& control : dialog.controls) {
      const std::size_t first_option = options.size();
      for (const auto& [key, value] : control.options) {
        options.Add(Literal(key) + ", " + Literal(value));
      }
      std::string kind = control.kind;
      kind[0] = static_cast<char>(kind[0] - 'a' + 'A');
      controls.Add("ControlKind::k" + kind + ", " + std::to_string(control.id) + ", " +
                   Literal(control.caption) + ", " + options.SpanFrom(first_option) + ", " +
                   std::to_string(control.depth));
    }
    table.Add(std::to_string(id) + ", " + Literal(dialog.symbol) + ", " + Literal(dialog.caption) +
              ", " + controls.SpanFrom(first_control) + (dialog.is_page ? ", true" : ", false"));
  }
  return options.Text() + controls.Text() + table.Text();
}

}  // namespace

std::string MakeTables(const Commands& commands, const Strings& strings, const Menus& menus,
                       const Dialogs& dialogs) {
  return "// Made from the text files of the folder resources.\n\n" + CommandTables(commands) +
         StringTable(strings) + MenuTables(menus) + DialogTables(dialogs);
}

}  // namespace resources
