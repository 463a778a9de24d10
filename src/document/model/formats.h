#pragma once

#include <string_view>

#include "document/eng_doc.h"
#include "document/model/doc_handle.h"

namespace quorvex {

/// The number of the format with this name; -1 when there is none.
int FindPghFormatByName(const CEngDoc& document, std::u16string_view name);
/// The number of the format with these margins, in columns. If there is none, a copy of the user's
/// default format gets them.
int AddPghFormatFromSize(CEngDoc& document, int left, int right);
/// Whether what people say stands in paragraphs of this format, as opposed to "(Pause.)" or a
/// heading.
bool IsForTestimony(const CEngDoc& document, int format);
/// Whether people speak in the paragraph.
bool HoldsTestimony(const CEngDoc& document, const CParagraph& paragraph);
/// Whether strokes have written the last letter before the position.
bool IsBehindWrittenLetter(const CDocHandle& at);
/// Whether people speak on in a paragraph that ends at the position. `next_format` is that of the
/// next words that begin one. Where nobody has a name, people may speak in any format, but a
/// heading or "(Pause.)" that strokes have neither begun nor gone on with is somebody's who makes
/// it by hand, however empty it still is.
bool TakesTestimony(const CDocHandle& end, int next_format);

}  // namespace quorvex
