#include "translation/session/closing_block.h"

#include <cstdint>
#include <optional>
#include <sstream>
#include <string>

#include "core/text/code_page.h"
#include "document/editing/delete_range.h"
#include "document/eng_doc.h"

namespace quorvex {
namespace {

/// Counted from the end of the transcript, since passages before it may be moved or deleted.
struct ClosingBlock {
  int paragraphs = 0;  ///< that it has begun
  EndOfTestimony end;
  std::uint32_t text = 0;  ///< what it was, as a number
};

std::optional<ClosingBlock> ReadBlock(const CEngDoc& document) {
  std::istringstream text(WideToUtf8(document.GetInfoString(DocInfoKey::kClosingBlock)));
  ClosingBlock block;
  if (!(text >> block.paragraphs >> block.end.letters >> block.text)) return {};
  return block;
}

void WriteBlock(CEngDoc& document, const std::string& block) {
  document.SetInfoString(DocInfoKey::kClosingBlock, Utf8ToWide(block));
  document.EditHeaderKeepingLayout();  // the change log takes it with the header
}

int CountLetters(const CodedText& text) {
  int letters = 0;
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) ++letters;
  return letters;
}

int PlaceBehind(const CodedText& text, int letters) {
  int index = text.SkipCodes(0);
  for (; letters > 0 && index < text.size(); --letters) index = text.NextText(index);
  return index;
}

/// The text and the look of all that stands behind the testimony.
std::uint32_t DescribeRest(const CParagraph& first, int letters) {
  std::string all = WideToUtf8(first.GetPlainText(PlaceBehind(first.text(), letters)));
  for (const CParagraph* at = first.Next(); at != nullptr; at = at->Next()) {
    all += '\n' + std::to_string(at->GetFormat()) + ' ' + WideToUtf8(at->GetPlainText());
  }
  return HashBytes(all);
}

}  // namespace

bool HasText(const CEngDoc& document) {
  const CParagraph& first = document.GetFirstParagraph();
  return first.Next() != nullptr || first.IsPrintCommand() || !first.GetPlainText().empty();
}

EndOfTestimony FindEndOfTestimony(const CEngDoc& document) {
  const CParagraph& last = document.GetLastParagraph();
  return {last.GetId(), CountLetters(last.text())};
}

void RememberClosingBlock(CEngDoc& document, const EndOfTestimony& end) {
  const CParagraph* first = &document.GetLastParagraph();
  int paragraphs = 0;
  for (; first != nullptr && first->GetId() != end.paragraph; first = first->Previous()) {
    ++paragraphs;
  }
  if (first == nullptr) return;
  WriteBlock(document, std::to_string(paragraphs) + ' ' + std::to_string(end.letters) + ' ' +
                           std::to_string(DescribeRest(*first, end.letters)));
}

bool TakeOutClosingBlock(CEngDoc& document) {
  const std::optional<ClosingBlock> block = ReadBlock(document);
  if (!block) return false;
  WriteBlock(document, {});
  CParagraph* first = &document.GetLastParagraph();
  for (int i = 0; i < block->paragraphs && first != nullptr; ++i) first = first->Previous();
  if (first == nullptr || DescribeRest(*first, block->end.letters) != block->text) return false;
  CDocHandle start(document, *first, PlaceBehind(first->text(), block->end.letters));
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  DeleteRange(start, end);
  return true;
}

}  // namespace quorvex
