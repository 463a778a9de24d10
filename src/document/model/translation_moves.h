#pragma once

#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

// A translation is the text that one dictionary entry gave for one or more strokes.

/// Over one character or one code, keeping the strokes behind the position up to date. Stays in the
/// paragraph.
void StepCode(CDocHandle& at, StrokeRange& strokes, bool forward);
/// To the start of the translation that begins with this stroke of the paragraph, or of the next.
void MoveToStroke(CDocHandle& at, int stroke);

/// To the start of the current translation, or forward to the next. False when typed text lay in
/// the way and is not to be crossed.
bool MoveToTranslationEdge(CDocHandle& at, bool forward, bool cross_typed = false);

/// The strokes of the translation, six bytes each.
struct TextSteno {
  std::string keys;
  LayoutId layout = kStandardLayout;
};
TextSteno GetSteno(const CDocHandle& at);

}  // namespace quorvex
