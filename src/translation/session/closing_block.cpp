#include "translation/session/closing_block.h"

#include <algorithm>
#include <cstdint>
#include <iomanip>
#include <optional>
#include <sstream>
#include <string>

#include "core/text/code_page.h"
#include "document/editing/delete_range.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/model/names_in_labels.h"
#include "document/model/speakers.h"
#include "document/pages/header_text.h"

namespace quorvex {
namespace {

/// Where the closing block stands and what it has replaced. Its place is counted from the end of
/// the transcript, since passages before it may be corrected, moved or deleted.
struct ClosingBlock {
  int paragraphs = 0;      ///< how many stand behind the last one of testimony
  std::uint32_t text = 0;  ///< a hash of the block's text and formats
  std::string mark;        ///< closes the last sentence, in the place of `replaced`
  std::string replaced;
  int replaced_type = kPlainText;
  /// Only when the last paragraph was still empty, so the block begins in it: how that looked
  /// before.
  std::optional<ParagraphAttributes> attributes;
  std::string label;  ///< of that paragraph, by its text, since the user may delete others
  int codes = 0;      ///< the length of the codes in that paragraph, behind which the block begins
};

std::optional<ClosingBlock> ReadBlock(const CEngDoc& document) {
  std::istringstream text(WideToUtf8(document.GetInfoString(DocInfoKey::kClosingBlock)));
  ClosingBlock block;
  text >> block.paragraphs >> block.text >> std::quoted(block.mark) >> std::quoted(block.replaced);
  if (!text) return {};
  if (!block.replaced.empty()) {
    text >> block.replaced_type;
    return block;
  }
  ParagraphAttributes empty;
  if (text >> empty.format >> empty.label >> empty.font >> empty.label_font >> empty.spacing >>
      empty.print_command >> empty.strokes >> std::quoted(block.label) >> block.codes) {
    block.attributes = empty;
  }
  return block;
}

void WriteBlock(CEngDoc& document, const std::string& block) {
  document.SetInfoString(DocInfoKey::kClosingBlock, Utf8ToWide(block));
  document.EditHeaderKeepingLayout();  // the change log takes it with the header
}

std::string Describe(const ClosingBlock& block) {
  std::ostringstream text;
  text << block.paragraphs << ' ' << block.text << ' ' << std::quoted(block.mark) << ' '
       << std::quoted(block.replaced);
  if (!block.replaced.empty()) text << ' ' << block.replaced_type;
  if (const auto& empty = block.attributes) {
    text << ' ' << empty->format << ' ' << empty->label << ' ' << empty->font << ' '
         << empty->label_font << ' ' << empty->spacing << ' ' << empty->print_command << ' '
         << empty->strokes << ' ' << std::quoted(block.label) << ' ' << block.codes;
  }
  return text.str();
}

/// A hash of the text and the format of a paragraph and of all behind it.
std::uint32_t DescribeFrom(const CParagraph* at) {
  std::string all;
  for (; at != nullptr; at = at->Next()) {
    all += '\n' + std::to_string(at->GetFormat()) + ' ' + WideToUtf8(at->GetPlainText());
  }
  return HashBytes(all);
}

/// Where the block begins; nothing when somebody has changed it.
std::optional<CDocHandle> FindStart(CEngDoc& document, const ClosingBlock& block) {
  CParagraph* last = &document.GetLastParagraph();
  for (int i = 0; i < block.paragraphs && last != nullptr; ++i) last = last->Previous();
  if (last == nullptr || DescribeFrom(block.attributes ? last : last->Next()) != block.text) {
    return {};
  }
  const int length = last->GetTextLength();
  return CDocHandle(document, *last, block.attributes ? std::min(block.codes, length) : length);
}

/// Puts back how the last sentence ended before the block closed it with a mark, unless somebody
/// has corrected that mark.
void OpenSentence(CDocHandle& end, const ClosingBlock& block) {
  const std::u16string mark = Utf8ToWide(block.mark);
  const CParagraph& paragraph = end.GetParagraph();
  CDocHandle last = LetterBefore(end);
  const bool has_mark = !last.IsBeforeParagraphStart() && last.GetTextType() == kAutoText;
  if (!paragraph.GetPlainText().ends_with(mark) || (has_mark && mark.empty())) {
    // Taking a global back may have given the sentence another one.
    if (has_mark) DeleteChars(last, 1);
    return;
  }
  int start = paragraph.GetTextLength();
  for (std::size_t i = 0; i < mark.size(); ++i) start = paragraph.text().PreviousText(start);
  if (!mark.empty() && paragraph.GetRunAttributesAt(start).type == kTypedText) return;
  end.SetCharIndex(start);
  DeleteChars(end, static_cast<int>(mark.size()));
  InsertTypedText(end, Utf8ToWide(block.replaced), block.replaced_type);
}

}  // namespace

bool HasText(const CEngDoc& document) {
  const CParagraph& first = document.GetFirstParagraph();
  return first.Next() != nullptr || first.IsPrintCommand() || !first.GetPlainText().empty();
}

EndOfTestimony FindEndOfTestimony(const CEngDoc& document) {
  const CParagraph& last = document.GetLastParagraph();
  const int letter = last.text().PreviousText(last.GetTextLength());
  return {.paragraph = last.GetId(),
          .text = last.GetPlainText(),
          .length = last.GetTextLength(),
          .last_type = letter == -1 ? int{kPlainText} : last.GetRunAttributesAt(letter).type,
          .attributes = last.attributes()};
}

void RememberClosingBlock(CEngDoc& document, const EndOfTestimony& end) {
  ClosingBlock block;
  const CParagraph* last = &document.GetLastParagraph();
  for (; last != nullptr && last->GetId() != end.paragraph; last = last->Previous()) {
    ++block.paragraphs;
  }
  if (last == nullptr) return;
  if (end.text.empty()) {
    block.attributes = end.attributes;
    block.label = WideToUtf8(document.GetPghLabel(end.attributes.label));
    block.codes = end.length;
  } else {
    const std::u16string now = last->GetPlainText();
    const auto [old_end, new_end] = std::ranges::mismatch(end.text, now);
    block.replaced = WideToUtf8({old_end, end.text.end()});
    block.replaced_type = end.last_type;
    block.mark = WideToUtf8({new_end, now.end()});
  }
  block.text = DescribeFrom(block.attributes ? last : last->Next());
  WriteBlock(document, Describe(block));
}

std::optional<CDocHandle> FindClosingBlock(CEngDoc& document) {
  const std::optional<ClosingBlock> block = ReadBlock(document);
  return block ? FindStart(document, *block) : std::nullopt;
}

bool TakeOutClosingBlock(CEngDoc& document) {
  const std::optional<ClosingBlock> block = ReadBlock(document);
  if (!block) return false;
  WriteBlock(document, {});
  std::optional<CDocHandle> start = FindStart(document, *block);
  if (!start) return false;
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  DeleteRange(*start, end);
  if (!block->attributes) {
    OpenSentence(*start, *block);
  } else {
    ParagraphAttributes attributes = *block->attributes;
    attributes.time = start->GetParagraph().GetTimeStamp();
    if (attributes.print_command == 0) {
      std::u16string label = Utf8ToWide(block->label);
      for (const auto& [old_name, new_name] : ListRenamedSince(document)) {
        label = RenameInLabel(document.header(), label, StdStringToWString(old_name),
                              WithNamesOfLabels(document, new_name));
      }
      attributes.label = FindOrAddLabel(document, label);
    }
    start->GetParagraph().SetAttributes(attributes);
  }
  return true;
}

}  // namespace quorvex
