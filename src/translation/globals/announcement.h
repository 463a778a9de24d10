#pragma once

#include <string>
#include <string_view>

namespace quorvex {

class RealtimeOutputs;

/// Tells viewers that keep their own copy of the text to correct an untranslate there, too.
void AnnounceGlobal(RealtimeOutputs& outputs, std::string old_text, std::string_view new_text);

}  // namespace quorvex
