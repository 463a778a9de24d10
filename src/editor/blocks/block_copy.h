#pragma once

#include <memory>

#include "document/eng_doc.h"
#include "editor/blocks/text_block.h"

namespace quorvex {

/// A transcript of its own from what is marked: text, strokes, times, formats and speakers.
std::unique_ptr<CEngDoc> MakeTranscriptOf(const TextBlock& block);

/// Adds all paragraphs behind the last one of another transcript, whose settings stay.
void AppendTranscript(const CEngDoc& source, CEngDoc& target);

}  // namespace quorvex
