#pragma once

#include <string>
#include <string_view>

namespace quorvex {

class RealtimeOutputs;

/// Viewers that keep their own copy of the text correct an untranslate there, too.
void AnnounceGlobal(RealtimeOutputs& outputs, std::string old_text, std::string_view new_text);

}  // namespace quorvex
