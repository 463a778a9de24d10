#include "editor/blocks/text_block.h"

#include <utility>

#include "document/editing/index_marks.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/model/redaction.h"
#include "document/model/word_moves.h"
#include "document/sharing/letter_place.h"
#include "document/sharing/letters.h"
#include "document/sharing/words_of_text.h"

namespace quorvex {
namespace {

bool HasRunningText(const CDocHandle& at) {
  const CParagraph* above = &FindFirstAbove(at);
  while (above != at.paragraph() && !IsLinelessFormat(at.GetDocument(), *above)) {
    above = above->Next();
  }
  return above != at.paragraph();
}

/// Whether anything is said from one place up to the paragraph of another.
bool HasWordBetween(const CDocHandle& start, const CDocHandle& end) {
  int from = start.GetCharIndex();
  for (const CParagraph* each = start.paragraph(); each != end.paragraph(); each = each->Next()) {
    if (!each->IsPrintCommand() && HasWord(each->GetPlainText(from))) return true;
    from = 0;
  }
  return false;
}

}  // namespace

void TextBlock::Start(const CDocHandle& at) { Set(at, at); }

void TextBlock::ExtendTo(const CDocHandle& at) {
  if (Exists()) Set(anchor(), at);
}

void TextBlock::Set(const CDocHandle& anchor, const CDocHandle& moving_end) {
  // Copies, since the arguments may be the ends of this block.
  const CDocHandle fixed(anchor);
  const CDocHandle moving(moving_end);
  anchor_ = fixed;
  moving_end_ = moving;
  RememberLast();
  has_marked_ = !IsEmpty();
  is_last_matter_ = false;
  revision_ = fixed.GetDocument().revision();
}

void TextBlock::Clear() {
  anchor_.reset();
  moving_end_.reset();
  last_.reset();
  last_letter_ = 0;
  has_marked_ = is_last_matter_ = false;
}

void TextBlock::RememberLast() const {
  last_.reset();
  last_letter_ = 0;
  const CDocHandle& end = later_end();
  const int last = end.GetParagraph().text().PreviousText(end.index());
  if (last < 0 || *anchor_ == *moving_end_) return;
  if (!end.IsAtParagraphEnd()) {
    last_letter_ = LetterPlace({end.GetDocument(), end.GetParagraph(), last}).letter();
    return;
  }
  last_.emplace(end);
  last_->SetCharIndex(last);
}

/// A word that somebody else begins to type in front of the next one isn't marked.
void TextBlock::LeaveOthersText() const {
  CDocHandle& later = later_end();
  CEngDoc& document = later.GetDocument();
  if (std::exchange(seen_revision_, document.revision()) == document.revision()) return;
  const Letters::Place last = document.Get<Letters>().Find({last_letter_})[0];
  if (!last.paragraph || last.paragraph != later.paragraph()) return;
  const int next = last.paragraph->text().SkipCodes(last.index + 1);
  if (next < later.index()) later.SetCharIndex(next);
}

void TextBlock::LeaveNewText() const {
  if (last_letter_ != 0) LeaveOthersText();
  if (!last_) return;
  // The translator may have deleted the last word and written it anew. It begins where that stood,
  // and is still marked.
  CDocHandle end(*last_);
  if (IsOnWord(end)) {
    while (IsOnWord(end)) end.SetCharIndex(end.GetParagraph().text().NextText(end.index()));
  } else if (!end.IsAtParagraphEnd() && end.GetChar() != u' ') {
    end.SetCharIndex(end.GetParagraph().text().NextText(end.index()));
  }
  CDocHandle& later = later_end();
  CDocHandle& earlier = &later == &*anchor_ ? *moving_end_ : *anchor_;
  if (later != end) later = end;
  if (end.IsBefore(earlier)) earlier = end;  // nothing is left of the block
}

bool TextBlock::HasLostText() const {
  if (!has_marked_ || IsEmpty()) return has_marked_;
  // Codes of the text may be left.
  return IsInOneParagraph() && start().index() >= 0 &&
         start().GetParagraph().text().SkipCodes(start().index()) >= end().index();
}

bool TextBlock::TakesFirstLabel() const {
  return start().IsBeforeParagraphStart() ||
         (start().IsAtParagraphTextStart() && !IsInOneParagraph());
}

bool TextBlock::EndsBeforeParagraph() const {
  if (end().IsBeforeParagraphStart()) return true;
  if (IsInOneParagraph() || !end().IsAtParagraphTextStart()) return false;
  // Whoever marks no word before the break wants to join the paragraphs.
  return TakesFirstLabel() || HasWordBetween(start(), end());
}

void TextBlock::TakeMatter(bool takes_last_header) {
  const bool holds_paragraphs =
      Exists() && TakesFirstLabel() && end().IsAtParagraphEnd() && !EndsBeforeParagraph();
  if (!holds_paragraphs || !HasRunningText(start())) return;
  CEngDoc& document = end().GetDocument();
  CParagraph* next = end().GetParagraph().Next();
  while (next && !CountsOnPage(document, *next)) next = next->Next();
  if (!next) {
    // What people say next stands below this header.
    is_last_matter_ = takes_last_header && !document.TakesLiveStrokes();
  } else if (const CDocHandle behind(document, *next, -1); HasRunningText(behind)) {
    Set(start(), behind);
  }
}

bool TextBlock::TakesFirstMarks() const {
  return TakesFirstLabel() && !start().IsPrintCommand() &&
         (!IsInOneParagraph() || end().IsAtParagraphEnd());
}

CParagraph& TextBlock::FindFirstTaken() const {
  if (!TakesFirstMarks()) return start().GetParagraph();
  const bool is_followed =
      !IsInOneParagraph() && LeavesMark(*end().GetParagraph().Previous()) && HasRunningText(end());
  return is_followed || is_last_matter_ ? FindFirstAbove(start())
                                        : FindFirstMark(start().GetParagraph());
}

bool TextBlock::LeavesMark(const CParagraph& paragraph) const {
  const CEngDoc& document = end().GetDocument();
  const bool holds_end = end().IsAtParagraphEnd() && !EndsBeforeParagraph();
  if (holds_end || !CountsOnPage(document, end().GetParagraph())) return false;
  const CParagraph& first = FindFirstAbove(end());
  return start().GetParagraph().IsBefore(first) && !paragraph.IsBefore(first) &&
         !CountsOnPage(document, paragraph);
}

CParagraph& FindFirstAbove(const CDocHandle& at) {
  const CEngDoc& document = at.GetDocument();
  CParagraph* first = &FindFirstMark(at.GetParagraph());
  // A page break may stand between, or above a header that begins there.
  bool has_header = false;
  for (CParagraph* above = first->Previous(); above && !CountsOnPage(document, *above);
       above = above->Previous()) {
    const int command = above->IsPrintCommand() ? above->GetFormat() : 0;
    const bool begins_page = command == kPageBreak || command == kNewPageNumber;
    has_header = has_header || IsLinelessFormat(document, *above);
    if (IsLinelessFormat(document, *above) || (has_header && begins_page)) {
      first = &FindFirstMark(*above);
    }
  }
  return *first;
}

std::u16string GetBlockText(const TextBlock& block) {
  if (!block.IsInOneParagraph()) return {};
  const CDocHandle& start = block.start();
  return start.GetParagraph().GetPlainText(std::max(start.GetCharIndex(), 0),
                                           block.end().GetCharIndex());
}

std::u16string GetShownBlockText(const TextBlock& block) {
  if (!block.IsInOneParagraph()) return {};
  const CDocHandle& start = block.start();
  return GetShownText(start.GetDocument(), start.GetParagraph(), start.GetCharIndex(),
                      block.end().GetCharIndex());
}

}  // namespace quorvex
