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

/// The one that the position is in, or that ends its paragraph there.
std::optional<Blank> FindBlankAt(const CDocHandle& at);
/// The first that begins at the position or behind it.
std::optional<Blank> FindNextBlank(const CDocHandle& from);
/// The last that begins before the position.
std::optional<Blank> FindPreviousBlank(const CDocHandle& from);

/// Puts a definition in the place of a blank, or at the cursor. It is marked afterwards if `marks`.
void PutBlank(EditSession& edit, const std::optional<Blank>& old, const BlankDefinition& definition,
              bool marks = false);

}  // namespace quorvex
