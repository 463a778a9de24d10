#pragma once

#include <optional>
#include <string>
#include <vector>

#include "translation/globals/rewriting.h"
#include "translation/globals/translations.h"

namespace quorvex {

/// What strokes are to read as from now on.
struct Replacement {
  std::string text;  ///< as a dictionary has it
  std::string conflict_data = {};
  int type = kPlainText;  ///< of the text
  /// In place of the text, when the strokes make more than one translation.
  std::vector<WrittenPiece> pieces = {};
  /// Only text that the old entry has written is replaced.
  bool only_as_written = false;
};

/// Strokes that read otherwise now, and what their text was written from before.
struct ReplacedStrokes {
  ParagraphUnit first;
  int count = 0;
  std::vector<WrittenPiece> before;
  std::optional<std::u16string> text = {};  ///< what they read now, if it is written
  KeptText kept = {};                       ///< all that has changed, here and around them
};

/// Writes the replacement in the place of whole translations, so that the transcript reads as if it
/// had been written with them. A translation that is running goes on from the new text. Both ends
/// of the stretch stand behind it afterwards.
std::optional<ReplacedStrokes> ReplaceTranslated(Stretch& stretch, const Replacement& replacement);
/// The same for strokes that may share their translation with others.
std::optional<ReplacedStrokes> ReplaceStrokes(CEngDoc& document, const StrokeSpan& strokes,
                                              const Replacement& replacement, Stretch* place);

/// Puts the text back, letter for letter, that was replaced for `stroke` and those behind it. What
/// was corrected by hand beside it stays. False, and nothing changes, when the new words themselves
/// were corrected, or when live text goes on from them.
bool PutBack(CEngDoc& document, int stroke, const KeptText& kept);

/// Puts typed text in the place of so many characters. The position ends behind it; the result is
/// its start.
CDocHandle ReplaceByTyping(CDocHandle& at, int characters, std::u16string_view text);

/// Writes every stroke of the entry as an untranslate of its own.
Replacement AsUntranslates(const DixEntry& entry);

}  // namespace quorvex
