#pragma once

#include <string>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// One of the numbered suggestions for the word, strokes or rows at hand. Picking it either runs a
/// command or gives the window a word, with which it does what the item's code says.
struct SuggestionItem {
  int command = 0;
  int label_id = 0;  ///< string to show for a command without a label; 0: the command's own name
  int code = 0;      ///< of a word: the string that begins its label; tells the kind
  std::u16string label;
  std::u16string value;  ///< the word that the window gets
  DixEntry entry;

  bool IsCommand() const { return command != 0; }

  struct Caption {
    std::u16string text;      ///< with the shortcut
    std::u16string shortcut;  ///< the text from the first "[" on; empty if there is none
    int icon_command = 0;     ///< command whose icon is shown; 0: no icon

    std::u16string WithoutShortcut() const { return text.substr(0, text.size() - shortcut.size()); }
  };
  /// The text and icon that a list shows for the item.
  Caption GetCommandText() const;
};

}  // namespace quorvex
