#pragma once

#include <string>

#include "editor/edit_session.h"

namespace quorvex {

/// The font of the text at a position. If the text has none, it is that of the format.
const FontEntry& GetFontAt(const CDocHandle& at);
/// The font that ChangeRunFont would replace.
const FontEntry& GetRunFont(const EditSession& edit);
/// Changes the font of the block. Without a block it is that of the cursor's paragraph, or of its
/// label if the cursor is on that.
void ChangeRunFont(EditSession& edit, const FontEntry& font);
/// The number of this font in the transcript, for use in the position's paragraph. The font is
/// added if necessary.
int AddDocumentFont(const CDocHandle& at, const FontEntry& font);

struct TextAttributes {
  bool underscore = false;
  bool bold = false;
  bool italics = false;
  bool superscript = false;
  bool subscript = false;
};

/// The font with exactly these attributes. `measures` has the user's weights, sizes and offsets for
/// them.
FontEntry WithAttributes(FontEntry font, const TextAttributes& attributes,
                         const DocumentSettings& measures);

/// A font as a line of the font table: "2: Arial/12/700/0/italic".
std::string DescribeFont(int number, const FontEntry& font);

}  // namespace quorvex
