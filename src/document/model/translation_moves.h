#pragma once

#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

// Moves by translations. A translation is the text that one dictionary entry gave for one or more
// strokes.

/// Moves over one character or one code, and keeps `strokes` at the strokes of the new position.
/// Doesn't leave the paragraph.
void StepCode(CDocHandle& at, StrokeRange& strokes, bool forward);
/// Moves to the start of the translation that begins with this stroke of the paragraph. If there is
/// none, to that of the next one.
void MoveToStroke(CDocHandle& at, int stroke);

/// Moves to the start of the present translation, or forward to the next one. False when typed text
/// lies between and `cross_typed` isn't set.
bool MoveToTranslationEdge(CDocHandle& at, bool forward, bool cross_typed = false);

/// The keys of some of a paragraph's strokes, six bytes each. What lies beyond its end is left out.
std::string ReadKeys(const CParagraph& paragraph, const StrokeRange& strokes);

/// The strokes of the translation, six bytes each.
struct TextSteno {
  std::string keys;
  LayoutId layout = kStandardLayout;
};
TextSteno GetSteno(const CDocHandle& at);

}  // namespace quorvex
