#pragma once

#include <filesystem>

#include "core/findings.h"
#include "dictionary/dix_registry.h"

namespace quorvex {

/// The text of an entry that a damaged older file no longer has. One's own is better.
inline constexpr std::string_view kLostText = "!Err!";

/// Adds every entry of another dictionary file, as one undo group. The user sees how far it is, can
/// stop it, and answers for clashing entries one by one or for all the rest at once. The caller
/// updates the views, and may tell which texts were replaced.
Findings MergeDictionary(CDixDoc& into, const std::filesystem::path& file, DixRegistry& registry);
/// The same with a dictionary that is open.
Findings MergeDictionary(CDixDoc& into, CDixDoc& from);

}  // namespace quorvex
