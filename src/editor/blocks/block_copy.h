#pragma once

#include <memory>

#include "document/eng_doc.h"
#include "editor/blocks/text_block.h"

namespace quorvex {

/// A new transcript with the content of the block: text, strokes, times, formats and speakers.
std::unique_ptr<CEngDoc> MakeTranscriptOf(const TextBlock& block);

/// Whether the words of a block or transcript were recorded elsewhere than those of the target.
bool HasOtherSound(const CEngDoc& source, const CEngDoc& target);

/// Appends all paragraphs of one transcript to another, which keeps its own settings. For
/// `has_other_sound` see InsertOptions.
void AppendTranscript(const CEngDoc& source, CEngDoc& target, bool has_other_sound);

}  // namespace quorvex
