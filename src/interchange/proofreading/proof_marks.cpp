#include "interchange/proofreading/proof_marks.h"

#include <algorithm>

#include "core/time/clock.h"
#include "document/editing/change_scope.h"
#include "document/editing/text_edit.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/pages/line_numbers.h"
#include "document/pages/pagination.h"

namespace quorvex {
namespace {

/// The index of the text unit at this offset, or the text's length if there is none.
int IndexOf(const CParagraph& paragraph, int offset) {
  int index = 0;
  for (const char16_t unit : paragraph.GetText()) {
    if (IsText(unit) && offset-- == 0) break;
    ++index;
  }
  return index;
}

/// Whether text keeps its type when it is marked as edited. These types say more than how the text
/// came about.
bool KeepsType(int type) {
  return type == kRedactedText || type == kConflict || type == kFieldText;
}

void MarkAsEdited(CParagraph& paragraph, int start, int end) {
  const int from = IndexOf(paragraph, start);
  const int to = std::min(IndexOf(paragraph, end - 1) + 1, paragraph.GetTextLength());
  if (from >= to) return;
  const RunAttributes before = paragraph.GetRunAttributesAt(from);
  const RunAttributes behind = paragraph.GetRunAttributesAt(to);
  const std::u16string& text = paragraph.GetText();
  std::u16string marked;
  int type = before.type;
  const auto change_type = [&](int wanted) {
    if (std::exchange(type, wanted) != wanted) marked += EncodeCode(kTypeCode, wanted);
  };
  for (int index = from; index < to;) {
    const int length = IsCodeStart(text[index]) ? ReadCode(text, index).length : 1;
    if (IsText(text[index])) {
      const int own = paragraph.GetRunAttributesAt(index).type;
      change_type(KeepsType(own) ? own : kEditedText);
    }
    if (text[index] != kTypeCode && text[index] != kFontCode) marked += text.substr(index, length);
    index += length;
  }
  change_type(behind.type);
  if (behind.font != before.font) marked += EncodeCode(kFontCode, behind.font);
  paragraph.InsertText(marked, to);
  paragraph.PassOn(from, to, to, to + static_cast<int>(marked.size()));
  paragraph.EraseText(from, to - from);
}

}  // namespace

ProofMarks::ProofMarks(CEngDoc& document) : document_(document) {
  for (CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    if (!CountsOnPage(document, *paragraph)) continue;
    const std::vector<DisplayLines::Line> starts = document.pagination().GetLines(*paragraph);
    int offset = 0;
    const std::size_t first = document.pagination().HasLabelLine(*paragraph) ? 1 : 0;
    for (std::size_t i = first; i < starts.size(); ++i) {
      CDocHandle at(document, *paragraph, starts[i].start);
      at.SkipToTextChar();
      const int next = i + 1 < starts.size() ? starts[i + 1].start : CParagraph::kEverything;
      const int start = offset;
      offset += static_cast<int>(paragraph->GetPlainText(starts[i].start, next).size());
      const PagePosition place = at.GetPagePosition();
      const int number = GetLineNumber(at);
      by_place_.emplace(std::pair(place.page, number), lines_.size());
      by_sheet_.emplace(std::pair(place.abs_page, number), lines_.size());
      lines_.push_back({paragraph, starts[i].start, start, offset, place.page, place.abs_page,
                        number, TimeBytesToMs(at.GetTime().time)});
    }
  }
}

std::size_t ProofMarks::FindLine(int page, int number) const {
  const auto found = by_place_.lower_bound({page, number});
  return found == by_place_.end() ? lines_.size() - 1 : found->second;
}

std::size_t ProofMarks::FindLineOnSheet(int sheet, int page, int number) const {
  const auto found = by_sheet_.lower_bound({sheet, number});
  // The transcript may have grown since it went out.
  const bool is_there = found != by_sheet_.end() && lines_[found->second].sheet == sheet &&
                        lines_[found->second].page == page;
  return is_there ? found->second : FindLine(page, number);
}

std::vector<std::size_t> ProofMarks::FindLines(int page, int number) const {
  std::vector<std::size_t> found;
  const auto [first, last] = by_place_.equal_range({page, number});
  for (auto line = first; line != last; ++line) found.push_back(line->second);
  return found;
}

std::u16string ProofMarks::TextOf(const CParagraph& paragraph) {
  std::u16string text = paragraph.GetText();
  std::erase_if(text, [](char16_t unit) { return !IsText(unit); });
  std::ranges::replace_if(
      text, [](char16_t c) { return c >= kLockSpace && c <= kNunTab; }, u' ');
  return text;
}

void ProofMarks::AddPassage(const ProofLine& line, int start, int end) {
  if (start < end) passages_.push_back({line.paragraph, start, end});
}

void ProofMarks::AddComment(const ProofLine& line, std::u16string remark) {
  std::ranges::replace_if(
      remark, [](char16_t c) { return c < u' '; }, u' ');
  comments_.emplace_back(CDocHandle(document_, *line.paragraph), std::move(remark));
}

int ProofMarks::Apply() {
  const ChangeBatch batch(document_);
  for (const Passage& passage : passages_) {
    MarkAsEdited(*passage.paragraph, passage.start, passage.end);
  }
  for (auto& [at, remark] : comments_) {
    at.MoveToParagraphStart();
    CDocHandle comment = InsertPrintCommand(at, kCommentCommand, 0);
    InsertTypedText(comment, remark, kPlainText);
  }
  return static_cast<int>(passages_.size() + comments_.size());
}

}  // namespace quorvex
