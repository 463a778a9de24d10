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
  std::uint8_t key = 0;  ///< as a Windows virtual-key code

  bool operator==(const KeyStroke&) const = default;
};

/// A command of the program. Code names commands by the constants of `command_ids.h`.
struct CommandInfo {
  int id;
  std::string_view prompt;     ///< explains the command in the status bar
  std::string_view name;       ///< short, for tool tips and lists
  std::string_view menu_text;  ///< with "&" before the mnemonic; behind a tab the key to show
  std::string_view icon;  ///< name of a file in resources/icons, without ".svg"; empty for none
  std::span<const KeyStroke> keys;         ///< in the standard key table of a new user
  std::span<const KeyStroke> letter_keys;  ///< in the key table that counts while Letterkeys is on
};

const CommandInfo* FindCommand(int id);
/// All commands in ascending order of their ids.
std::span<const CommandInfo> AllCommands();

/// The text with this id; empty when there is none. `string_ids/SUBJECT.h` has names for the ids. A
/// command's id gives its prompt, a line feed and its name.
std::string_view FindString(int id);
/// As FindString, in the user's code page, so that it can be joined with other text.
std::string LoadResString(int id);
std::u16string LoadResStringW(int id);

struct MenuNode {
  enum class Kind : std::uint8_t {
    kCommand,
    kSeparator,
    kSubmenu,
    kList,  ///< a place for items that the program adds: recent files, open windows
  };

  Kind kind;
  int command;            ///< 0 for other kinds
  std::string_view text;  ///< as the menu shows it; the name of a kList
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
  kListing,  ///< a table that asks for its rows when they come into sight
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

/// The ids of the buttons that end a dialog. `dialog_ids/SUBJECT.h` names the other controls and
/// the templates.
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
  int depth;  ///< how many controls it is nested in, as the resource file's indents say

  /// The value of an option; empty when the control doesn't have it.
  std::string_view Option(std::string_view key) const;
};

struct DialogTemplate {
  int id;
  std::string_view name;  ///< its name in the resource file, such as "GoTo"
  std::string_view caption;
  std::span<const DialogControl> controls;
  bool is_page = false;  ///< a page of a dialog with tabs
};

const DialogTemplate* FindDialog(int id);
std::span<const DialogTemplate> AllDialogs();

}  // namespace quorvex
