#pragma once

#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// Paragraphs that are put together before they go into a transcript, with that one's layout and
/// formats: they take the room here that they will take there. It has no file.
class DraftTranscript {
 public:
  explicit DraftTranscript(const CEngDoc& destination);

  CEngDoc& document() { return document_; }
  /// The end of the draft, in the paragraph that was added last.
  CDocHandle& end() { return end_; }

  void AddParagraph(int format, std::u16string_view typed_text = {});
  void AddPrintCommand(int command, std::u16string_view text = {});
  /// Adds all paragraphs of another transcript, without their strokes.
  void AddTranscript(const CEngDoc& source);
  /// Removes the paragraph that was added last.
  void TakeBack();

  /// Inserts the draft, as paragraphs of its own. To be called inside an edit's Change.
  void InsertAt(CDocHandle& at);

 private:
  void BeginParagraph();

  CEngDoc document_;
  CDocHandle end_{document_};
  bool is_empty_ = true;
};

}  // namespace quorvex
