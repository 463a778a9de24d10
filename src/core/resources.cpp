#include "core/resources.h"

#include <algorithm>
#include <array>

#include "core/text/code_page.h"

namespace quorvex {
namespace {

struct StringInfo {
  int id;
  std::string_view text;
};

#include "resource_tables.inc"

/// Finds an entry by halving: the resource compiler sorts every table by id.
template <typename Entry>
const Entry* Find(std::span<const Entry> table, int id) {
  const auto found = std::ranges::lower_bound(table, id, {}, &Entry::id);
  return found != table.end() && found->id == id ? &*found : nullptr;
}

}  // namespace

const CommandInfo* FindCommand(int id) { return Find<CommandInfo>(kCommands, id); }

std::span<const CommandInfo> AllCommands() { return kCommands; }

std::string_view FindString(int id) {
  const StringInfo* found = Find<StringInfo>(kStrings, id);
  return found ? found->text : std::string_view();
}

std::string LoadResString(int id) { return Utf8ToNarrow(FindString(id)); }

std::u16string LoadResStringW(int id) { return Utf8ToWide(FindString(id)); }

const Menu* FindMenu(int id) { return Find<Menu>(kMenus, id); }

std::string_view DialogControl::Option(std::string_view key) const {
  const auto found = std::ranges::find(options, key, &DialogOption::key);
  return found != options.end() ? found->value : std::string_view();
}

const DialogTemplate* FindDialog(int id) { return Find<DialogTemplate>(kDialogs, id); }

std::span<const DialogTemplate> AllDialogs() { return kDialogs; }

}  // namespace quorvex
