#pragma once

#include <filesystem>

#include "core/findings.h"
#include "dictionary/dix_registry.h"

namespace quorvex {

/// Stands for a text that was lost when an older file was damaged. A merge leaves such entries out.
inline constexpr std::string_view kLostText = "!Err!";

/// Adds every entry of another dictionary file, in one undo group. The user sees the progress, can
/// stop it, and decides about clashing entries one by one or for all the rest at once. Returns the
/// texts that were replaced. Updating the views is left to the caller.
Findings MergeDictionary(CDixDoc& into, const std::filesystem::path& file, DixRegistry& registry);
/// As above, from a dictionary that is open.
Findings MergeDictionary(CDixDoc& into, CDixDoc& from);

/// Adds what another version of the same dictionary has besides, or has defined later. Nobody is
/// asked, and every entry keeps its times, so the versions come to the same either way round.
/// Returns the texts that have given way, in either of them: a computer's clock may have been
/// wrong.
Findings AddLaterEntries(CDixDoc& into, const CDixDoc& from);

}  // namespace quorvex
