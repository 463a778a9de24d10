#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "editor/edit_session.h"

namespace quorvex {

/// What a window puts on the clipboard and takes from it.
struct ClipboardBlock {
  /// The format under which `transcript` goes.
  static constexpr std::string_view kMimeType = "application/x-quorvex-text";

  std::string transcript;  ///< a whole transcript file: strokes, times and formats travel with it
  std::u16string text;     ///< for other programs
};

/// Puts the copy where it stays, such as the clipboard. False when that failed.
using KeepCopy = std::function<bool(const ClipboardBlock&)>;

/// What is marked goes to `keep`; without a block there is only a sound.
void CopyBlock(EditSession& edit, const KeepCopy& keep);
/// The same, and the block is deleted once the copy is kept. False when it is still there.
bool CutBlock(EditSession& edit, const KeepCopy& keep);

/// Inserts a transcript, or else text, at the cursor.
void PasteBlock(EditSession& edit, const ClipboardBlock& block);

}  // namespace quorvex
