#pragma once

#include "settings/values/color_scheme.h"

namespace quorvex {

/// The colour of a kind of text: a TextRunType or TextUnitKind.
ColorNumber GetColorNumber(int kind);

/// With "match text" everything has the colours of plain text.
inline Color GetTextColor(const ColorScheme& scheme, ColorNumber number) {
  return scheme.color[scheme.match_text ? kColorText : number];
}
inline Color GetBackColor(const ColorScheme& scheme, ColorNumber number) {
  return scheme.back_color[scheme.match_text ? kColorText : number];
}

}  // namespace quorvex
