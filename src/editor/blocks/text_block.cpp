#include "editor/blocks/text_block.h"

namespace quorvex {

void TextBlock::Start(const CDocHandle& at) { Set(at, at); }

void TextBlock::ExtendTo(const CDocHandle& at) {
  if (Exists()) moving_end_ = at;
}

void TextBlock::Set(const CDocHandle& anchor, const CDocHandle& moving_end) {
  // Either may be an end of this very block.
  const CDocHandle fixed(anchor);
  const CDocHandle moving(moving_end);
  anchor_ = fixed;
  moving_end_ = moving;
}

void TextBlock::Clear() {
  anchor_.reset();
  moving_end_.reset();
}

bool TextBlock::TakesFirstLabel() const {
  return start().IsBeforeParagraphStart() ||
         (start().IsAtParagraphTextStart() && !IsInOneParagraph());
}

bool TextBlock::EndsBeforeParagraph() const {
  if (end().IsBeforeParagraphStart()) return true;
  if (IsInOneParagraph() || !end().IsAtParagraphTextStart()) return false;
  const CodedText& text = start().GetParagraph().text();
  const bool begins_line = text.PreviousText(start().GetCharIndex()) < start().GetLineStart();
  return TakesFirstLabel() || begins_line;
}

std::u16string GetBlockText(const TextBlock& block) {
  if (!block.IsInOneParagraph()) return {};
  const CDocHandle& start = block.start();
  return start.GetParagraph().GetPlainText(std::max(start.GetCharIndex(), 0),
                                           block.end().GetCharIndex());
}

}  // namespace quorvex
