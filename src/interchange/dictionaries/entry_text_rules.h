#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Other systems give blanks, marks and affixes a meaning by where they stand. A character that
/// stands for nothing but itself is moved up by this much, out of reach of the rules.
inline constexpr char16_t kLiteral = 0xE000;

/// The command that takes away the blank between the words around it.
inline constexpr std::u16string_view kAttach = u"{^}";

/// Makes our own spelling of a text that has its commands in braces already: "{^}ing" becomes
/// "{^ing}". The text is a whole entry, or one choice of a conflict.
std::u16string ApplyEntryTextRules(std::u16string text);

/// A number alone between commands would be taken for a dictated one, which is spelled out or
/// joined by the next: "Class{b}2{n}felony" becomes "Class{b}{2}{n}felony".
void KeepNumbersAsWritten(std::u16string& text);

/// Literal characters as a text of ours spells them: "_{" is a brace and no command.
std::u16string SpellLiterals(std::u16string_view text, bool is_choice);

}  // namespace quorvex
