#pragma once

#include <optional>

#include "translation/globals/replacement.h"

namespace quorvex {

struct LiveRewriting;

/// `ReplaceStrokes` for a global. Near the live end of a shared session, a guest leaves it to the
/// host: what is said next depends on what her translation has written, and not on the text alone.
std::optional<ReplacedStrokes> ReplaceForGlobal(CEngDoc& document, const StrokeSpan& strokes,
                                                const Replacement& replacement, Stretch* place);
/// To be called behind such a global: the same strokes may have been written since, and the guest
/// doesn't have their words yet.
void ReplaceUnseen(CEngDoc& document, const DixEntry& entry);
/// The host's part of both. False, and nothing changes, if the strokes were taken back meanwhile.
bool WriteForGuest(CEngDoc& document, const LiveRewriting& words);

}  // namespace quorvex
