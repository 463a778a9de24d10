#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "editor/edit_session.h"

namespace quorvex {

/// The content of the clipboard in the two forms that the editor uses.
struct ClipboardBlock {
  /// The clipboard's name for the format of `transcript`.
  static constexpr std::string_view kMimeType = "application/x-quorvex-text";

  std::string transcript;  ///< a whole transcript file, so that strokes, times and formats are kept
  std::u16string text;     ///< plain text for other programs
};

/// Stores a copy, for example on the clipboard. False when that failed.
using KeepCopy = std::function<bool(const ClipboardBlock&)>;

/// Hands the block to `keep`. Without a block it only beeps.
void CopyBlock(EditSession& edit, const KeepCopy& keep);
/// Copies the block and deletes it when the copy is safe. False when the block is still there.
bool CutBlock(EditSession& edit, const KeepCopy& keep);

/// Inserts the block's transcript at the cursor or, if it has none, its text.
void PasteBlock(EditSession& edit, const ClipboardBlock& block);

}  // namespace quorvex
