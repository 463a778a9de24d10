#pragma once

#include <functional>
#include <string_view>

#include "core/steno/steno.h"
#include "interchange/dictionaries/read_dictionary.h"

namespace quorvex {

struct RtfDictionaryOptions {
  LayoutId layout = kStandardLayout;
  std::function<bool()> is_dos_text;  ///< asked when the file leaves that open
  /// The file is a transcript, whose strokes become entries. The end of a paragraph ends its last
  /// one.
  bool is_transcript = false;
};

/// Reads a dictionary in RTF/CRE, however its lines, groups and letters are laid out.
ReadDictionary ReadRtfDictionary(std::string_view rtf, const RtfDictionaryOptions& options);

}  // namespace quorvex
