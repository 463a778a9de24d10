#include "document/model/doc_handle.h"

#include <algorithm>

#include "document/eng_doc.h"
#include "document/model/header_limits.h"
#include "document/model/paragraph_label.h"
#include "document/pages/pagination.h"

namespace quorvex {

CDocHandle::CDocHandle(CEngDoc& document) : CDocHandle(document, document.GetFirstParagraph()) {}

CDocHandle::CDocHandle(CEngDoc& document, CParagraph& paragraph, int index) : document_(&document) {
  MoveTo(paragraph, index);
}

CDocHandle::CDocHandle(const CDocHandle& other) : TextPlace(), document_(other.document_) {
  MoveTo(other.GetParagraph(), other.index());
}

CDocHandle& CDocHandle::operator=(const CDocHandle& other) {
  document_ = other.document_;
  MoveTo(other.GetParagraph(), other.index());
  return *this;
}

bool CDocHandle::SetParagraphId(int id) {
  CParagraph* const paragraph = document_->GetParagraphById(id);
  if (paragraph) MoveTo(*paragraph, index());
  return paragraph != nullptr;
}

bool CDocHandle::IsBefore(const CDocHandle& other) const {
  if (paragraph() == other.paragraph()) return index() < other.index();
  return GetParagraph().IsBefore(other.GetParagraph());
}

// Where the position is ---------------------------------------------------------------------------

bool CDocHandle::IsAtParagraphTextStart() const {
  return !IsBeforeParagraphStart() && GetParagraph().text().PreviousText(index()) == -1;
}

bool CDocHandle::IsAtDocumentStart() const {
  return IsFirstParagraph() && (IsBeforeParagraphStart() || IsAtParagraphTextStart());
}

// Text --------------------------------------------------------------------------------------------

char16_t CDocHandle::GetPreviousChar() const {
  if (IsBeforeParagraphStart()) return u' ';
  const int before = GetParagraph().text().PreviousText(index());
  return before == -1 ? u'.' : GetCharAt(before);
}

std::u16string CDocHandle::GetTextToIndex(int end) const {
  const int start = std::clamp(index(), 0, GetParagraphLength());
  return GetParagraph().GetText().substr(start, std::max(end - start, 0));
}

// Strokes -----------------------------------------------------------------------------------------

ParagraphTime CDocHandle::GetTime() const {
  const CParagraph& here = GetParagraph();
  const int stroke = here.FindTimedStroke(index());
  if (stroke == -1) return here.GetTimeStamp();
  const ParagraphUnit unit = here.GetStrokeUnit(stroke);
  // Strokes keep the time that a writer or file gave them, so an impossible one is corrected here.
  return {unit.time, CorrectTime(unit.milliseconds)};
}

// Paragraph ---------------------------------------------------------------------------------------

const PghFormatData& CDocHandle::GetFormatDefinition() const {
  return quorvex::GetFormatDefinition(*document_, GetParagraph());
}
bool CDocHandle::IsLinelessFormat() const {
  return quorvex::IsLinelessFormat(*document_, GetParagraph());
}
std::u16string CDocHandle::GetLabelText() const {
  return quorvex::GetLabelText(*document_, GetParagraph());
}
int CDocHandle::GetLabelLength() const {
  return quorvex::GetLabelLength(*document_, GetParagraph());
}

// Lines and pages ---------------------------------------------------------------------------------

PagePosition CDocHandle::GetPagePosition() const {
  return document_->pagination().GetPosition(GetParagraph(), index());
}

bool CDocHandle::IsAtPageTop() const {
  return CountsOnPage(*document_, GetParagraph()) && GetLine() <= GetFirstLineOfPage(*document_);
}

int CDocHandle::GetPageLength() const { return quorvex::GetPageLength(*document_); }

int CDocHandle::GetLineHeight() const {
  const int height = GetFormatDefinition().line_height;
  return height != 0 ? height : document_->header().layout.line_height;
}

int CDocHandle::GetLineStart() const {
  Pagination& pagination = document_->pagination();
  return pagination.GetLines(GetParagraph())[pagination.FindLine(GetParagraph(), index())].start;
}

int CDocHandle::GetLineColumn() const {
  const bool is_first = document_->pagination().FindLine(GetParagraph(), index()) == 0;
  return CPghFormat(GetFormatDefinition()).GetWrapColumn(is_first, GetLabelLength());
}

int CDocHandle::FindNextLineStart() const {
  Pagination& pagination = document_->pagination();
  const std::size_t next = pagination.FindLine(GetParagraph(), index()) + 1;
  const auto& lines = pagination.GetLines(GetParagraph());
  return next < lines.size() ? lines[next].start : GetParagraphLength();
}

int CDocHandle::CountLines() const {
  return static_cast<int>(document_->pagination().GetLines(GetParagraph()).size());
}

std::u16string CDocHandle::GetTextToLineEnd() const {
  return GetParagraph().GetPlainText(index(), FindNextLineStart());
}

}  // namespace quorvex
