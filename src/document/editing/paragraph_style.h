#pragma once

#include <string_view>

#include "core/text/code_page.h"
#include "document/model/doc_handle.h"

namespace quorvex {

/// Gives the paragraph a format, with that format's spacing, label and fonts. If there is no format
/// with this number, it is format 0.
void ApplyFormat(CDocHandle& at, int format);
/// The format for a continuation: the one that follows the paragraph's own format or, if that has
/// none, the format of the nearest paragraph before it that has one.
int FindContinuationFormat(const CDocHandle& at);
/// Whether those who have spoken last speak on in a paragraph that ends at the position.
bool TakesTestimony(const CDocHandle& end);

/// Set the font of the text or of the label. The font that the format has anyway is stored as 0.
void SetFont(CDocHandle& at, int font);
void SetLabelFont(CDocHandle& at, int font);

/// Makes the speaker with this name the paragraph's label. A new speaker is added to the document's
/// speakers and labels.
void SetSpeakerLabel(CDocHandle& at, std::u16string_view name);
inline void SetSpeakerLabel(CDocHandle& at, std::string_view name) {
  SetSpeakerLabel(at, StdStringToWString(name));
}

/// Sets the time of the stroke behind the text or, if there is none, that of the paragraph.
void SetTime(CDocHandle& at, const ParagraphTime& time);

}  // namespace quorvex
