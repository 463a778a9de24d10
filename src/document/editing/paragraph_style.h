#pragma once

#include <string_view>

#include "core/text/code_page.h"
#include "document/model/doc_handle.h"

namespace quorvex {

/// Gives the paragraph a format with its spacing, its label and its fonts. Format 0 for a number
/// that there isn't.
void ApplyFormat(CDocHandle& at, int format);

/// 0 is stored for the font that the format has anyway.
void SetFont(CDocHandle& at, int font);
void SetLabelFont(CDocHandle& at, int font);

/// Makes the paragraph's label the speaker of that name, who joins the document's speakers and
/// labels when new.
void SetSpeakerLabel(CDocHandle& at, std::u16string_view name);
inline void SetSpeakerLabel(CDocHandle& at, std::string_view name) {
  SetSpeakerLabel(at, StdStringToWString(name));
}

/// Sets the time of the stroke behind the text, or the paragraph's own where there is none.
void SetTime(CDocHandle& at, const ParagraphTime& time);

}  // namespace quorvex
