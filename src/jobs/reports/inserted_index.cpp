#include "jobs/reports/inserted_index.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/model/index_command.h"
#include "document/model/paragraph_label.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

/// The start of the index whose place the next one takes: of the cursor's volume, or else the first
/// one of the chosen volumes. Each volume may have its own.
CParagraph* FindStartOfIndex(const EditSession& edit, const ReportScope& scope) {
  CEngDoc& document = edit.document();
  const int volume = edit.cursor.GetVolumeNumber();
  CParagraph* first = nullptr;
  for (CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    if (!FindEndOfIndex(*each)) continue;
    const CDocHandle start(document, *each);
    if (start.GetVolumeNumber() == volume) return each;
    if (!first && scope.HoldsVolumeOf(start)) first = each;
  }
  return first;
}

std::u16string DescribeLine(const CEngDoc& document, const CParagraph& paragraph) {
  const std::u16string text = GetLabelText(document, paragraph) + paragraph.GetPlainText();
  return StdStringToWString(std::to_string(HashBytes(WideToUtf8(text))));
}

/// The lines of an index that had redacted words and was removed.
struct RedactedItems {
  struct Line {
    std::u16string label;
    std::u16string text;
    std::vector<bool> is_redacted;  ///< for each character of the text
  };
  explicit RedactedItems(CEngDoc& /*document*/) {}

  std::vector<Line> lines;
};

/// Calls `take` with each character of the text and its place.
void ForEachCharacter(const CParagraph& paragraph, const std::function<void(int place)>& take) {
  const CodedText& text = paragraph.text();
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) take(i);
}

void KeepRedacted(CEngDoc& document, const std::vector<CParagraph*>& lines) {
  std::vector<RedactedItems::Line>& kept = document.Get<RedactedItems>().lines;
  kept.clear();
  for (const CParagraph* const line : lines) {
    std::vector<bool> is_redacted;
    ForEachCharacter(*line, [&](int place) {
      is_redacted.push_back(line->GetRunAttributesAt(place).type == kRedactedText);
    });
    if (std::ranges::find(is_redacted, true) == is_redacted.end()) continue;
    kept.push_back({GetLabelText(document, *line), line->GetPlainText(), std::move(is_redacted)});
  }
}

void EraseParagraphs(EditSession& edit, CParagraph& first, CParagraph& last) {
  CEngDoc& document = edit.document();
  const bool ends_document = last.Next() == nullptr;
  edit.block.Set({document, first, -1}, ends_document
                                            ? CDocHandle(document, last, last.GetTextLength())
                                            : CDocHandle(document, *last.Next(), -1));
  edit.EraseBlock();
  // What is left of it then is an empty comment.
  if (ends_document) ApplyFormat(edit.cursor, kFixedFormat);
}

/// Whether the index has put the paragraph there, which is struck off the list of its own then.
bool TakeOwn(std::vector<std::u16string>& own, const std::u16string& line) {
  const auto known = std::ranges::find(own, line);
  if (known == own.end()) return false;
  own.erase(known);
  return true;
}

/// The paragraphs behind `start` up to `end` that go with an index, whose first line is `first`.
/// What somebody has put among its lines and stands on none, such as "New page number", holds for
/// the text behind them, too. Only a page break between two lines was meant for these.
std::vector<CParagraph*> FindLines(const CEngDoc& document, const CParagraph& start,
                                   const CParagraph* first, const CParagraph* end,
                                   std::vector<std::u16string> own) {
  std::vector<CParagraph*> lines;
  bool follows_line = false;
  bool has_begun = false;
  for (CParagraph* at = start.Next(); at != end; at = at->Next()) {
    has_begun = has_begun || at == first;
    const bool is_line = has_begun && CountsOnPage(document, *at);
    const bool is_own = TakeOwn(own, DescribeLine(document, *at)) || IsIndexItem(*at);
    const bool parts_lines = follows_line && at->GetFormat() == kPageBreak;
    if (is_line || is_own || parts_lines) lines.push_back(at);
    follows_line = follows_line || is_line;
  }
  return lines;
}

/// Erases paragraphs, which are in the document's order. The last ones go first, since what follows
/// an erased paragraph takes its place.
void EraseAll(EditSession& edit, std::vector<CParagraph*> paragraphs) {
  while (!paragraphs.empty()) {
    CParagraph* const last = paragraphs.back();
    CParagraph* first = last;
    for (paragraphs.pop_back(); !paragraphs.empty() && paragraphs.back() == first->Previous();) {
      first = paragraphs.back();
      paragraphs.pop_back();
    }
    EraseParagraphs(edit, *first, *last);
  }
}

void RemoveIndex(EditSession& edit, CParagraph& start) {
  CEngDoc& document = edit.document();
  CParagraph& end = *FindEndOfIndex(start);
  const std::vector<std::u16string> edges =
      SplitString(document.GetInfoString(DocInfoKey::kIndexEdges), u' ');
  CParagraph* first = start.Next();
  while (first != &end && DescribeLine(document, *first) != edges.front()) first = first->Next();
  if (first == &end) first = start.Next();
  CParagraph* last = end.Previous();
  while (last != &start && DescribeLine(document, *last) != edges.back()) last = last->Previous();
  if (last != &start && last->Next()->GetFormat() == kPageBreak) last = last->Next();
  CParagraph* const behind = last == &start ? &end : last->Next();

  std::vector<CParagraph*> gone = FindLines(document, start, first, behind, edges);
  gone.insert(gone.begin(), &start);
  gone.push_back(&end);
  // The next index goes where this one was, behind the commands that stay.
  CParagraph* const next = behind == &end ? end.Next() : behind;
  KeepRedacted(document, gone);
  edit.Change([&] {
    const std::optional<CDocHandle> place =
        next ? std::optional<CDocHandle>(std::in_place, document, *next) : std::nullopt;
    EraseAll(edit, std::move(gone));
    document.Get<TypingGap>().Close();  // the next index corrects no single word of this one
    if (place) edit.PlaceCursor(*place);
  });
}

}  // namespace

void KeepEdgesOfIndex(CEngDoc& document, const CEngDoc& draft) {
  const CParagraph* const start = draft.GetFirstParagraph().Next();
  const CParagraph* first = start;
  while (first->Next() && !CountsOnPage(draft, *first)) first = first->Next();
  std::u16string edges = DescribeLine(draft, *first);
  for (const CParagraph* at = start; at && at->Next(); at = at->Next()) {
    if (!CountsOnPage(draft, *at)) edges += u' ' + DescribeLine(draft, *at);
  }
  document.SetInfoString(DocInfoKey::kIndexEdges,
                         edges + u' ' + DescribeLine(draft, draft.GetLastParagraph()));
}

void RedactAsBefore(CEngDoc& document, CParagraph& line, CEngDoc& draft, std::u16string_view item) {
  for (const RedactedItems::Line& before : document.Get<RedactedItems>().lines) {
    if (!before.label.starts_with(item)) continue;
    // Nobody knows which words of another description are the sealed ones.
    const bool is_same = before.text == line.GetPlainText();
    if (!is_same && item.empty()) continue;
    std::size_t character = 0;
    std::vector<int> places;
    ForEachCharacter(line, [&](int place) {
      if (!is_same || before.is_redacted[character++]) places.push_back(place);
    });
    // The codes that this puts in would move those behind it.
    for (const int place : std::views::reverse(places)) {
      RedactText({draft, line, place}, {draft, line, place + 1});
    }
  }
}

void OfferToRemoveIndex(EditSession& edit, const ReportScope& scope) {
  edit.ClearBlock();
  edit.Show();
  if (!FindStartOfIndex(edit, scope)) return;
  if (ShowAlert(str::kRemoveExistingIndex, Buttons::kYesNo) != Answer::kYes) return;
  // Others may have edited while the user was asked.
  if (CParagraph* const start = FindStartOfIndex(edit, scope)) RemoveIndex(edit, *start);
}

}  // namespace quorvex
