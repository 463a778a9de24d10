#pragma once

#include <functional>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

// Changes of a transcript's tables as undo steps. They touch no paragraph, so live text never
// stands in their way, and the block stays. Undo leaves an entry that was changed again since.

/// Makes all that `work` changes by the functions below one step.
void AsOneStep(CEngDoc& document, const std::function<void()>& work);

/// Replaces all labels. None may be removed, since paragraphs refer to them by number.
void ChangeLabels(CEngDoc& document, std::vector<std::u16string> labels);
void ChangeFormat(CEngDoc& document, int number, const PghFormatData& format);
void ChangeBoxLines(CEngDoc& document, const PageLayout& layout);

}  // namespace quorvex
