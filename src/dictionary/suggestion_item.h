#pragma once

#include <string>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// One of the numbered choices that are offered for the word, strokes or rows at hand. Picking it
/// either runs a command, or hands a word to the window, which acts by the item's code.
struct SuggestionItem {
  int command = 0;
  int label_id = 0;  ///< the string that names a command without label text; 0: the command's own
  int code = 0;      ///< of a word: the string that begins its label, and what kind of item it is
  std::u16string label;
  std::u16string value;  ///< what the window takes when a word is picked
  DixEntry entry;

  bool IsCommand() const { return command != 0; }

  struct Caption {
    std::u16string text;      ///< whole, with the shortcut
    std::u16string shortcut;  ///< from the first "[" on; empty without one
    int icon_command = 0;     ///< whose icon stands beside it; 0: none

    std::u16string WithoutShortcut() const { return text.substr(0, text.size() - shortcut.size()); }
  };
  /// What a list shows for the item.
  Caption GetCommandText() const;
};

}  // namespace quorvex
