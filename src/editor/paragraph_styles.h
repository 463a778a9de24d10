#pragma once

#include <optional>
#include <string>

#include "editor/edit_session.h"

namespace quorvex {

/// Values that may stand in place of a format's number.
enum ParagraphStyle : int {
  kContinuationStyle = -1,  ///< the format that follows the paragraph's own
  kSplitOnly = -5,          ///< the same format, without a closing mark or a capital
};

/// Begins a new paragraph with this format at the cursor. The text before gets a closing mark if it
/// needs one, and the new paragraph a capital and, if given, its speaker. If the cursor is in front
/// of a paragraph, that one gets the format instead.
void ChangeParagraphStyle(EditSession& edit, int format,
                          const std::optional<std::u16string>& speaker = {});
/// To be called before words are written at the cursor. If the user has just begun a paragraph
/// there that has become a by-line, they are what that speaker says.
void TakeBackByLine(EditSession& edit);
/// Gives the cursor's paragraph a format. The continuation paragraphs behind it change to match.
void ApplyStyleToParagraph(EditSession& edit, int format,
                           const std::optional<std::u16string>& speaker = {});

/// Gives every paragraph of the block a format. Words within one paragraph get one of their own.
void FormatBlock(EditSession& edit, int format, const std::optional<std::u16string>& speaker = {});

/// What the paragraph window can change. Empty members leave things as they are.
struct ParagraphLook {
  std::optional<int> format;
  std::optional<int> spacing;  ///< 1 single, 2 double
  std::optional<int> font;
  std::optional<int> label;
  std::optional<int> label_font;
};
void SetParagraphLook(EditSession& edit, const ParagraphLook& look);
/// Makes this speaker the label of the cursor's paragraph, which keeps its format.
void SetParagraphSpeaker(EditSession& edit, const std::u16string& speaker);
/// Whether the paragraph's format is one of speakers: a new paragraph of it needs a name.
bool NeedsSpeaker(const EditSession& edit);

/// Sets the line spacing of the block's paragraphs, or of the cursor's.
void SetSpacing(EditSession& edit, int spacing);

}  // namespace quorvex
