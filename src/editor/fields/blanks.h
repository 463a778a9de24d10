#pragma once

#include <optional>
#include <string>

#include "editor/edit_session.h"
#include "editor/fields/blank_definition.h"

namespace quorvex {

/// A blank of a form, filled or not: a run of field text, up to the next "{".
struct Blank {
  CDocHandle start;
  CDocHandle end;
  std::u16string text;

  bool IsFilled() const { return !text.starts_with(u'{'); }
};

/// The blank in which the position is. At a paragraph's end also the one that ends there.
std::optional<Blank> FindBlankAt(const CDocHandle& at);
/// The first blank that begins at the position or behind it.
std::optional<Blank> FindNextBlank(const CDocHandle& from);
/// The last blank that begins in front of the position.
std::optional<Blank> FindPreviousBlank(const CDocHandle& from);

/// Writes a definition in place of a blank, or at the cursor if there is none. With `marks` it
/// becomes the block.
void PutBlank(EditSession& edit, const std::optional<Blank>& old, const BlankDefinition& definition,
              bool marks = false);

}  // namespace quorvex
