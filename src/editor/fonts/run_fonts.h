#pragma once

#include <string>

#include "editor/edit_session.h"

namespace quorvex {

/// The font of the text at a position; the format's own where it has none.
const FontEntry& GetFontAt(const CDocHandle& at);
/// The one that ChangeRunFont would replace.
const FontEntry& GetRunFont(const EditSession& edit);
/// For the block; without one for the cursor's paragraph, or its label when the cursor is on that.
void ChangeRunFont(EditSession& edit, const FontEntry& font);
/// The number under which the transcript has this font for the position's paragraph, from now on.
int AddDocumentFont(const CDocHandle& at, const FontEntry& font);

struct TextAttributes {
  bool underscore = false;
  bool bold = false;
  bool italics = false;
  bool superscript = false;
  bool subscript = false;
};

/// The font with these attributes and no others, in the user's measures.
FontEntry WithAttributes(FontEntry font, const TextAttributes& attributes,
                         const DocumentSettings& measures);

/// A line of the font table: "2: Arial/12/700/0/italic".
std::string DescribeFont(int number, const FontEntry& font);

}  // namespace quorvex
