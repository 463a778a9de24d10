#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace quorvex {

// The program's commands, menus, texts and dialog templates. They are written in the text files
// of the folder `resources`, which the build compiles into tables: nothing is read at run time.
// Their text is UTF-8. User files store the ids, so an id never changes its meaning.

/// A key with its modifiers, as key tables of user files store it.
struct KeyStroke {
  enum Modifier : std::uint8_t { kShift = 1, kCtrl = 2, kAlt = 4 };

  std::uint8_t modifiers = 0;
  std::uint8_t key = 0;  ///< Windows virtual-key code

  bool operator==(const KeyStroke&) const = default;
};

/// What the program can be asked to do. Code names commands by the constants of `command_ids.h`.
struct CommandInfo {
  int id;
  std::string_view prompt;          ///< for the status bar
  std::string_view name;            ///< short, for tool tips and lists
  std::string_view menu_text;       ///< with "&" before the mnemonic; after a tab, a key of its own
  std::string_view icon;            ///< resources/icons/<icon>.svg; empty for none
  std::span<const KeyStroke> keys;  ///< of the standard table of a new user
  std::span<const KeyStroke> letter_keys;  ///< of the table in force while Letterkeys is on
};

const CommandInfo* FindCommand(int id);
/// In ascending order of id.
std::span<const CommandInfo> AllCommands();

/// The text with this id, which `string_ids/SUBJECT.h` names; empty when there is none. A command's
/// text is its prompt, a line feed and its name.
std::string_view FindString(int id);
/// The same in the user's code page, to be joined with other text.
std::string LoadResString(int id);
std::u16string LoadResStringW(int id);

struct MenuNode {
  enum class Kind : std::uint8_t {
    kCommand,
    kSeparator,
    kSubmenu,
    kList,  ///< place of items that the program adds: recent files, open windows
  };

  Kind kind;
  int command;            ///< of a command, else 0
  std::string_view text;  ///< as the menu shows it; of a list its name
  std::span<const MenuNode> items;
};

struct Menu {
  int id;
  std::string_view text;
  std::span<const MenuNode> items;
};

inline constexpr int kMainMenu = 109;

const Menu* FindMenu(int id);

enum class ControlKind : std::uint8_t {
  kLabel,
  kEdit,
  kMemo,  ///< text of several lines
  kButton,
  kCheck,
  kRadio,
  kGroup,
  kList,
  kTable,
  kTree,
  kListing,  ///< table that asks for the rows in sight
  kChoice,   ///< drop-down list
  kCombo,    ///< drop-down list that takes typed text
  kNumber,
  kDecimal,
  kColor,
  kSlider,
  kProgress,
  kTabs,
  kDate,
  kKey,     ///< takes a keystroke
  kCustom,  ///< drawn by the dialog itself
};

/// The buttons that end a dialog. Other controls, and the templates, have their names in
/// `dialog_ids/SUBJECT.h`.
namespace dlg {
inline constexpr int kOk = 1;
inline constexpr int kCancel = 2;
}  // namespace dlg

struct DialogOption {
  std::string_view key;
  std::string_view value;
};

struct DialogControl {
  ControlKind kind;
  int id;
  std::string_view caption;
  std::span<const DialogOption> options;
  int depth;  ///< how many controls it stands in: those that the file indents less, above it

  /// Empty when the control has no such option.
  std::string_view Option(std::string_view key) const;
};

struct DialogTemplate {
  int id;
  std::string_view name;  ///< as the resource file calls it: "GoTo"
  std::string_view caption;
  std::span<const DialogControl> controls;
  bool is_page = false;  ///< of a sheet
};

const DialogTemplate* FindDialog(int id);
std::span<const DialogTemplate> AllDialogs();

}  // namespace quorvex
