#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "settings/keys/key_tables.h"

namespace quorvex {

// A macro's name says more than what it is called: "Depo|Witness|Case number" is the macro Depo
// with the prompts of its variables, "{Speakers:Witness}" one of the group Speakers.

inline constexpr std::string_view kMacroReference = "{M:";

inline bool IsMacroCommand(int command) {
  return command >= CMacro::kFirstCommand && command <= CMacro::kLastCommand;
}

/// "{M:name}", as dictionary entries and automatic replacements call a macro.
std::string MacroReference(std::string_view name);

/// Text to type, then a macro to run.
struct InlineMacro {
  std::string text_before;
  std::string name;  ///< empty when the reference isn't closed

  bool operator==(const InlineMacro&) const = default;
};
/// What stands behind the last reference isn't typed.
std::vector<InlineMacro> SplitInlineMacros(std::string_view text);

/// The last one of this name, with prompts or without.
const CMacro* FindMacroByName(const std::vector<CMacro>& macros, std::string_view name);

/// A "/" would end the name in a file.
std::string StorableMacroName(std::string typed);

struct MacroGroup {
  struct Member {
    std::string name;
    int command;

    bool operator==(const Member&) const = default;
  };
  std::string name;
  std::vector<Member> members;  ///< by their names
};
bool IsInGroup(const CMacro& macro);
MacroGroup GroupOf(const CMacro& member, const std::vector<CMacro>& macros);

}  // namespace quorvex
