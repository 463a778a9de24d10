#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "settings/keys/key_tables.h"

namespace quorvex {

// A macro's name may hold more than its title: "Depo|Witness|Case number" is the macro Depo with
// the prompts of its variables, and "{Speakers:Witness}" is Witness in the group Speakers.

inline constexpr std::string_view kMacroReference = "{M:";

inline bool IsMacroCommand(int command) {
  return command >= CMacro::kFirstCommand && command <= CMacro::kLastCommand;
}

/// "{M:name}", as dictionary entries and automatic replacements call a macro.
std::string MacroReference(std::string_view name);

/// A text to type and the macro to run behind it.
struct InlineMacro {
  std::string text_before;
  std::string name;  ///< empty when no macro follows, or its reference lacks the "}"

  bool operator==(const InlineMacro&) const = default;
};
/// Splits a text such as "Yes{M:Save}" at its macro references. Text behind the last reference is
/// dropped.
std::vector<InlineMacro> SplitInlineMacros(std::string_view text);

/// The last macro of this name. The prompts that may follow the name don't count.
const CMacro* FindMacroByName(const std::vector<CMacro>& macros, std::string_view name);

/// The typed name without "/", which would end the name in the user file.
std::string StorableMacroName(std::string typed);

struct MacroGroup {
  struct Member {
    std::string name;
    int command;

    bool operator==(const Member&) const = default;
  };
  std::string name;
  std::vector<Member> members;  ///< sorted by name
};
bool IsInGroup(const CMacro& macro);
MacroGroup GroupOf(const CMacro& member, const std::vector<CMacro>& macros);

}  // namespace quorvex
