#pragma once

#include <string>
#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

// What a paragraph's format and label numbers stand for.

/// All print commands share one format.
const PghFormatData& GetFormatDefinition(const CEngDoc& document, const CParagraph& paragraph);
/// Whether the paragraph is a header or footer.
bool IsLinelessFormat(const CEngDoc& document, const CParagraph& paragraph);
/// Whether its lines count on the page: no header, footer or print command.
bool CountsOnPage(const CEngDoc& document, const CParagraph& paragraph);

/// What stands behind a speaker's name. Settings keep it in braces, so that blanks at its end
/// count.
std::u16string GetSpeakerPad(const CEngDoc& document);
/// The label of a speaker without that.
std::u16string GetLabelName(const CEngDoc& document, const CParagraph& speaker);
std::u16string GetLabelText(const CEngDoc& document, const CParagraph& paragraph);
/// Length of the label before its first tab field.
int GetLabelLength(const CEngDoc& document, const CParagraph& paragraph);

/// What stands in front of a paragraph's first line where text is plain: its label between the
/// margins of the format, and perhaps its number before them.
std::u16string PlaceLabel(const PghFormatData& format, std::u16string_view label,
                          std::u16string_view number = {});

}  // namespace quorvex
