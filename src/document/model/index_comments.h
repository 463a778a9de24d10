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

}  // namespace quorvex
