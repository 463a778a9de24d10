#pragma once

#include <functional>
#include <string_view>

#include "core/steno/steno.h"
#include "interchange/dictionaries/read_dictionary.h"

namespace quorvex {

// Dictionaries with an entry on each line. `is_dos_text` is asked once, at the first text that
// leaves a doubt.

/// Lines such as "KAT  =  cat", or "cat = KAT" with the text as we or version 8 spell it.
ReadDictionary ReadTextDictionary(std::string_view content, LayoutId layout,
                                  const std::function<bool()>& is_dos_text);
/// Lines such as "[S:KAT/HROG]catalog".
ReadDictionary ReadSdfDictionary(std::string_view content, LayoutId layout,
                                 const std::function<bool()>& is_dos_text);

}  // namespace quorvex
