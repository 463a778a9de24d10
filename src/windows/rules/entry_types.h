#pragma once

#include <QWidget>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace quorvex {

/// The kinds of entry that the metadictionary page offers: "TXT: Plain text" and so on.
std::span<const std::string_view> GetEntryTypes();
std::string_view MnemonicOf(std::string_view entry_type);

/// Some kinds name a thing in their text: a paragraph format, a font. This lets the user pick it.
/// Nothing when cancelled, and for all other kinds.
std::optional<std::string> PickEntryArgument(std::string_view mnemonic, QWidget* parent);

}  // namespace quorvex
