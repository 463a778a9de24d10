#pragma once

#include <optional>
#include <string>

#include "dictionary/dix_entry.h"
#include "document/model/text_codes.h"

namespace quorvex {

class CDixDoc;
class CEngDoc;

// What is written for strokes that no dictionary knows.

struct UntranslatedText {
  std::string text;
  int type = kUntranslated;
  bool is_mark = false;  ///< the reporter's own mark for places to come back to
};

/// Digits for a stroke of the number bar, the word that was meant for a misstroke, or the steno in
/// the form that the user wants. `entry` has a key and no text.
UntranslatedText WriteUntranslated(const DixEntry& entry, const CEngDoc& document, CDixDoc* main);

/// The most used entry among those that differ from the stroke in one neighbouring key: one that
/// was dragged along ("DragKeys") or missed ("DropKeys"). Nothing when there is none.
std::optional<std::string> FixMisstroke(const DixEntry& stroke, const CEngDoc& document,
                                        CDixDoc* main);

}  // namespace quorvex
