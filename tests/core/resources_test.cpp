#include "core/resources.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <set>
#include <string>

#include <gtest/gtest.h>

#include "command_ids.h"

namespace quorvex {
namespace {

void Visit(std::span<const MenuNode> items, const auto& visit) {
  for (const MenuNode& item : items) {
    visit(item);
    Visit(item.items, visit);
  }
}

TEST(Resources, FindsTextsById) {
  EXPECT_EQ(FindCommand(cmd::kReadNotes)->name, "Read notes");
  EXPECT_EQ(FindString(cmd::kReadNotes), "Read notes from writer\nRead notes");
  for (const int unknown : {-1, 0, 33018, 1000000}) {
    EXPECT_EQ(FindCommand(unknown), nullptr) << unknown;
    EXPECT_EQ(FindString(unknown), "") << unknown;
  }
  EXPECT_NE(FindCommand(AllCommands().front().id), nullptr);
  EXPECT_NE(FindCommand(AllCommands().back().id), nullptr);
}

TEST(Resources, KeysBecomeVirtualKeyCodes) {
  const struct {
    int command;
    KeyStroke key;
  } cases[] = {
      {cmd::kBlockTop, {KeyStroke::kCtrl | KeyStroke::kShift, 0x21}},
      {cmd::kNextUnresolvedConflict, {KeyStroke::kCtrl, 0xDC}},
      {cmd::kWriteBlock, {KeyStroke::kAlt, 'W'}},
      {cmd::kFind, {0, 0x74}},
      {cmd::kZoomIn, {KeyStroke::kCtrl, 0xBB}},
  };
  for (const auto& c : cases) {
    const CommandInfo* command = FindCommand(c.command);
    ASSERT_NE(command, nullptr);
    EXPECT_EQ(command->keys.front(), c.key) << command->name;
  }
}

// The list from which users choose commands for keys and toolbars is made from the main menu. A
// command that isn't there can't be assigned, and one that is there twice is shown twice.
TEST(MainMenu, HoldsEveryCommandOnceUnlessAContextMenuDoes) {
  std::set<int> in_context_menus;
  for (const int id : {158, 170, 187, 282, 283, 284, 285, 286, 287, 492, 542, 549}) {
    const Menu* menu = FindMenu(id);
    ASSERT_NE(menu, nullptr) << id;
    Visit(menu->items, [&](const MenuNode& item) { in_context_menus.insert(item.command); });
  }
  std::map<int, int> times;
  Visit(FindMenu(kMainMenu)->items, [&](const MenuNode& item) { ++times[item.command]; });
  for (const CommandInfo& command : AllCommands()) {
    const bool is_macro_variable = command.id >= cmd::kMacroVariable1;
    const bool is_elsewhere = is_macro_variable || in_context_menus.contains(command.id);
    EXPECT_LE(times[command.id], 1) << command.name;
    EXPECT_TRUE(times[command.id] == 1 || is_elsewhere) << command.name;
  }
}

void ExpectNoMnemonicTwice(std::span<const MenuNode> items) {
  std::map<int, std::string_view> taken;
  for (const MenuNode& item : items) {
    const std::size_t mark = item.text.find('&');
    if (mark != std::string_view::npos) {
      const int letter = std::toupper(static_cast<unsigned char>(item.text.at(mark + 1)));
      const auto [first, is_new] = taken.emplace(letter, item.text);
      EXPECT_TRUE(is_new) << first->second << " and " << item.text;
    }
    ExpectNoMnemonicTwice(item.items);
  }
}

TEST(MainMenu, HasNoMnemonicTwice) { ExpectNoMnemonicTwice(FindMenu(kMainMenu)->items); }

// The standard keys are looked up before the menu bar sees them. If they had Alt+W, for example, it
// would never open a menu.
TEST(MainMenu, OpensByAltAndItsLetters) {
  std::set<int> letters;
  for (const MenuNode& item : FindMenu(kMainMenu)->items) {
    const std::size_t mark = item.text.find('&');
    ASSERT_NE(mark, std::string_view::npos) << item.text;
    letters.insert(std::toupper(static_cast<unsigned char>(item.text.at(mark + 1))));
  }
  for (const CommandInfo& command : AllCommands()) {
    for (const KeyStroke& key : command.keys) {
      EXPECT_FALSE(key.modifiers == KeyStroke::kAlt && letters.contains(key.key)) << command.name;
    }
  }
}

}  // namespace
}  // namespace quorvex
