#include "settings/keys/macro_names.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {

std::string MacroReference(std::string_view name) {
  return std::string(kMacroReference) + std::string(name) + '}';
}

std::vector<InlineMacro> SplitInlineMacros(std::string_view text) {
  constexpr auto kNowhere = std::string_view::npos;
  std::vector<InlineMacro> pieces;
  for (std::size_t start; (start = text.find(kMacroReference)) != kNowhere;) {
    InlineMacro& piece = pieces.emplace_back();
    piece.text_before = text.substr(0, start);
    text.remove_prefix(start + kMacroReference.size());
    std::size_t end = text.find('}');
    if (end == kNowhere) break;
    // The name of a group's member is in braces itself: "{M:{Speakers:Witness}}".
    if (text.starts_with('{') && text.substr(end).starts_with("}}")) ++end;
    piece.name = text.substr(0, end);
    text.remove_prefix(end + 1);
  }
  return pieces;
}

const CMacro* FindMacroByName(const std::vector<CMacro>& macros, std::string_view name) {
  if (name.empty()) return nullptr;
  const std::string with_prompts = std::string(name) + '|';
  const auto found = std::find_if(macros.rbegin(), macros.rend(), [&](const CMacro& macro) {
    return macro.name == name || macro.name.starts_with(with_prompts);
  });
  return found == macros.rend() ? nullptr : &*found;
}

std::string StorableMacroName(std::string typed) {
  ReplaceAll(typed, "/", "(Slash)");
  return typed;
}

bool IsInGroup(const CMacro& macro) { return macro.name.size() >= 2 && macro.name[0] == '{'; }

MacroGroup GroupOf(const CMacro& member, const std::vector<CMacro>& macros) {
  const auto start_of = [](const std::string& name) {
    return name.substr(0, std::min(name.find(':'), name.size() - 1));
  };
  const std::string start = start_of(member.name);
  MacroGroup group{start.substr(1), {}};
  for (const CMacro& macro : macros) {
    if (!IsInGroup(macro) || start_of(macro.name) != start) continue;
    std::string name = macro.name.substr(start.size() + 1);
    if (name.ends_with('}')) name.pop_back();
    group.members.push_back({std::move(name), macro.command});
  }
  std::ranges::stable_sort(group.members, {},
                           [](const MacroGroup::Member& each) { return ToUpperCase(each.name); });
  return group;
}

}  // namespace quorvex
