#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

// What the numbers of a paragraph's format and label stand for.

/// The definition of a paragraph's format. All print commands share one.
const PghFormatData& GetFormatDefinition(const CEngDoc& document, const CParagraph& paragraph);
/// Whether the paragraph is a header or footer.
bool IsLinelessFormat(const CEngDoc& document, const CParagraph& paragraph);
/// Whether the paragraph's lines count on the page. Those of headers, footers and print commands
/// don't.
bool CountsOnPage(const CEngDoc& document, const CParagraph& paragraph);

/// The text that follows a speaker's name in a label. The settings have it in braces, so that
/// blanks at its end are kept.
std::u16string GetSpeakerPad(const CEngDoc& document);
/// The name in a speaker's label, without the text that follows it.
std::u16string GetLabelName(const CEngDoc& document, int label);
inline std::u16string GetLabelName(const CEngDoc& document, const CParagraph& speaker) {
  return GetLabelName(document, speaker.GetLabel());
}
std::u16string GetLabelText(const CEngDoc& document, const CParagraph& paragraph);
/// Length of the label before its first tab field.
int GetLabelLength(const CEngDoc& document, const CParagraph& paragraph);

/// The paragraph with the label of whoever speaks in this one. It may stand above: he goes on
/// without one in a new paragraph, also behind "(Pause.)" and the like. Null if nobody is named.
/// The search ends with the first paragraph above for which `ends_at` is true, whatever its label.
const CParagraph* FindSpeech(const CEngDoc& document, const CParagraph& words,
                             const std::function<bool(const CParagraph&)>& ends_at = {});

/// The text in front of a paragraph's first line in plain text: the label, placed by the margins of
/// the format, and in front of it the number if there is one.
std::u16string PlaceLabel(const PghFormatData& format, std::u16string_view label,
                          std::u16string_view number = {});

}  // namespace quorvex
