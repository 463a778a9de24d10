#pragma once

#include <string>
#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// All that stands before the first paragraph: fonts, who wrote it, the page, the style sheet.
std::string MakeRtfHeader(const CEngDoc& document, int strokes);

/// What other systems call the style of such a format.
std::string MapStyleName(const std::string& format_name);
/// The width of the text in twips.
int GetRtfTextWidth(const PageLayout& layout);
/// The number of the style for a format. "Question(indented)" goes out as a "Question".
int GetRtfStyle(const std::vector<PghFormatData>& formats, int format);

/// A control word with its number: "\li720".
std::string RtfWord(std::string_view word, int number);
void AppendRtfCharacter(std::string& rtf, char16_t character);
std::string RtfText(std::u16string_view text);
std::string_view RtfAlignment(int align);

}  // namespace quorvex
