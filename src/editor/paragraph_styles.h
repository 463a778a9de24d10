#pragma once

#include <optional>
#include <string>

#include "editor/edit_session.h"

namespace quorvex {

/// In place of a format's number.
enum ParagraphStyle : int {
  kContinuationStyle = -1,  ///< what follows the present paragraph's format
  kSplitOnly = -5,          ///< the same format, no mark, no capital
};

/// Begins a paragraph of the format at the cursor. The one before gets the end of a sentence, the
/// new one a capital and, when named, its speaker. In front of a paragraph that one gets the
/// format.
void ChangeParagraphStyle(EditSession& edit, int format,
                          const std::optional<std::u16string>& speaker = {});
/// Gives the cursor's paragraph the format. Continuations behind it change along.
void ApplyStyleToParagraph(EditSession& edit, int format,
                           const std::optional<std::u16string>& speaker = {});

/// Every paragraph of the block gets the format.
void FormatBlock(EditSession& edit, int format);

/// What the paragraph window changes. Absent values stay.
struct ParagraphLook {
  std::optional<int> format;
  std::optional<int> spacing;  ///< 1 single, 2 double
  std::optional<int> font;
  std::optional<int> label;
  std::optional<int> label_font;
};
void SetParagraphLook(EditSession& edit, const ParagraphLook& look);
/// The cursor's paragraph keeps its format and is the speaker's from now on.
void SetParagraphSpeaker(EditSession& edit, const std::u16string& speaker);
/// Whether the paragraph's format is one of speakers: a new paragraph of it needs a name.
bool NeedsSpeaker(const EditSession& edit);

/// Sets the spacing of the block or the cursor's paragraph.
void SetSpacing(EditSession& edit, int spacing);

}  // namespace quorvex
