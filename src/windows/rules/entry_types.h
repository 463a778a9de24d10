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

/// For a kind of entry whose text names something, such as a paragraph format or a font, lets the
/// user pick it. Nothing when cancelled, and for all other kinds.
std::optional<std::string> PickEntryArgument(std::string_view mnemonic, QWidget* parent);

}  // namespace quorvex
