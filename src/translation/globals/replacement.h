#pragma once

#include <string>

#include "translation/globals/translations.h"

namespace quorvex {

/// What strokes are to read as from now on.
struct Replacement {
  std::string text;  ///< as a dictionary has it
  /// In its place where that is not empty and nothing is redacted: text as a transcript has it,
  /// with its codes for strokes and kinds of text.
  std::u16string coded_text;
  int type = kPlainText;  ///< of the text
  /// The entry that wrote the old text, if it is known: what it joined is parted again.
  std::string old_entry = {};
};

/// A prefix, a suffix or a letter to spell with.
bool JoinsNeighbours(std::string_view entry);

/// Writes the replacement in the place of translated text, the way the translator would have. The
/// strokes, the font and a redaction stay, and a translation that is running goes on from the new
/// text. Both ends of the stretch stand behind it afterwards.
void ReplaceTranslated(Stretch& stretch, const Replacement& replacement);

/// Puts typed text in the place of so many characters. The position ends behind it; the answer
/// is its start.
CDocHandle ReplaceByTyping(CDocHandle& at, int characters, std::u16string_view text);

/// Every stroke of the entry as an untranslate of its own.
Replacement AsUntranslates(const DixEntry& entry);

}  // namespace quorvex
