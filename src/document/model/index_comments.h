#pragma once

#include <string_view>

#include "document/model/paragraph.h"
#include "document/model/print_command.h"

namespace quorvex {

// An automatic index stands between two comments, by which the next one finds it.

inline constexpr std::u16string_view kIndexStart = u"<<INDEX START>>";
inline constexpr std::u16string_view kIndexEnd = u"<<INDEX END>>";

inline bool IsComment(const CParagraph& paragraph, std::u16string_view text) {
  return paragraph.IsPrintCommand() && paragraph.GetFormat() == kCommentCommand &&
         paragraph.GetPlainText().find(text) != text.npos;
}

/// The last paragraph of the index that begins with this one; none when no index begins here.
CParagraph* FindEndOfIndex(const CParagraph& paragraph);

/// The paragraph whose text a command in front of it speaks of; none at the document's end. A page
/// break, another page number, a header or an index may have been put between the two.
CParagraph* FindTextBehind(const CEngDoc& document, const CParagraph& command);

}  // namespace quorvex
