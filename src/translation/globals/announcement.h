#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/model/stretch.h"

namespace quorvex {

class RealtimeOutputs;

/// Tells viewers that keep their own copy of the text to correct an untranslate there, too. They
/// do so everywhere, so once it is redacted in one of its places they aren't told any more.
void AnnounceGlobal(RealtimeOutputs& outputs, std::string old_text, std::string_view new_text,
                    const std::vector<Stretch>& places);

}  // namespace quorvex
