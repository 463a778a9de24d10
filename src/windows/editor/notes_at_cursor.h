#pragma once

namespace quorvex {

class DocumentWindows;

/// From now on a window of notes opens at the strokes of the paragraph that was edited last.
void OpenNotesAtEditedParagraph(DocumentWindows& windows);

}  // namespace quorvex
