#include "jobs/reports/index_preview.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "document/model/copied_paragraph.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/pages/header_text.h"
#include "document/pages/pagination.h"
#include "jobs/reports/index_check.h"
#include "jobs/reports/inserted_index.h"
#include "jobs/reports/report_scope.h"

namespace quorvex {
namespace {

/// An index doesn't begin within so many half lines of a page's end.
constexpr int kRoomForHeading = 6;

bool IsBlank(const CDocHandle& at) {
  return at.GetParagraphText().empty() && at.GetLabelText().empty();
}

/// Whether the first line that follows the position is the first of a page and has text.
bool TextBeginsPageAt(const CDocHandle& position) {
  CDocHandle at(position);
  if (at.IsAtParagraphEnd() && !IsBlank(at) && at.GetParagraph().Next()) {
    at.MoveTo(*at.GetParagraph().Next(), 0);
  }
  while (!CountsOnPage(at.GetDocument(), at.GetParagraph()) && at.GetParagraph().Next()) {
    at.MoveTo(*at.GetParagraph().Next(), 0);
  }
  return at.IsAtPageTop() && !IsBlank(at);
}

}  // namespace

IndexPreview::IndexPreview(const CEngDoc& destination, const std::vector<AutoIndex>& indexes)
    : draft_(destination) {
  draft_.AddPrintCommand(kCommentCommand, kIndexStart);
  for (const AutoIndex& index : indexes) {
    if (!index.items.empty()) AddIndex(index);
  }
  own_pages_ = CountPages();
  draft_.AddPrintCommand(kCommentCommand, kIndexEnd);
  SetPageCount(own_pages_);
}

// --- Laying out

void IndexPreview::AddIndex(const AutoIndex& index) {
  if (GetNextLine().line + kRoomForHeading >= GetPageLength(document())) {
    draft_.AddPrintCommand(kPageBreak);
  }
  AddBlock(index.name);
  draft_.AddPrintCommand(kIndexCommand, index.name);
  page_ = GetNextLine().abs_page;
  for (const AutoIndexItem& item : index.items) AddItem(index, item);
}

void IndexPreview::AddItem(const AutoIndex& index, const AutoIndexItem& item) {
  CDocHandle& end = draft_.end();
  if (item.blank_line_before && !IsBlank(end) && GetNextLine().abs_page == page_) {
    const int spacing = end.GetParagraphSpacing();
    draft_.AddParagraph(kFixedFormat);
    end.GetParagraph().SetSpacing(spacing);
  }
  AddItemParagraph(item);
  if (document().pagination().GetFirstLine(end.GetParagraph()).abs_page != page_) {
    draft_.TakeBack();
    AddBlock(index.name + u"2");
    AddItemParagraph(item);
  }
  page_ = end.GetAbsPage();
}

void IndexPreview::AddItemParagraph(AutoIndexItem item) {
  if (!item.text.empty() && !item.description.empty()) item.text += u' ';
  draft_.AddParagraph(FindFormat(item.format), item.description);
  // Each item has a label of its own, though another may be equal: the page number of one may move
  // and that of the other not.
  auto& labels = document().EditHeader().labels;
  labels.push_back(item.text + item.GetLocation());
  item_labels_.push_back({static_cast<int>(labels.size()) - 1, std::move(item)});
  draft_.end().GetParagraph().SetLabel(item_labels_.back().label);
}

/// Adds the block file of this name, if there is one. The name comes from a transcript, which may
/// be anybody's, so it must not lead out of the folder.
void IndexPreview::AddBlock(const std::u16string& name) {
  const std::filesystem::path file = WideToUtf8(name) + ".qvx";
  if (file.has_parent_path()) return;
  WithTranscript(GetUserSet().ResolveFolder("BLOCK", PathText(file)),
                 [this](CEngDoc& block) { draft_.AddTranscript(block); });
}

/// The transcript's own format of that name, else the user's. Without a name it is the plainest. A
/// name that nobody has defined, as the one that the item dialog proposes, stands for lines with
/// columns for numbers at their right edge.
int IndexPreview::FindFormat(const std::u16string& name) {
  const std::string wanted = WStringToStdString(name);
  const auto find_last = [&wanted](const std::vector<PghFormatData>& formats) {
    const auto found =
        std::ranges::find(formats.rbegin(), formats.rend(), wanted, &PghFormatData::name);
    return static_cast<int>(formats.rend() - found) - 1;
  };
  if (const int own = find_last(document().header().formats); own >= 0) return own;
  const CUserSet& user = document().user();
  const int users = find_last(user.settings.document.pgh_formats);
  if (users >= 0) return CopyFormat(CEngDoc(user), document(), users);
  if (wanted.empty()) return kFixedFormat;
  constexpr int kColumns = 4;  // as many as the proposed locations use
  constexpr int kColumnWidth = 5 * kTwipsPerColumn;
  PghFormatData format = document().GetPghFormat(kFixedFormat);
  format.name = wanted;
  for (int i = kColumns; i > 0; --i, format.right -= kColumnWidth) {
    format.tab_stops[i - 1] = format.right;
  }
  auto& formats = document().EditHeader().formats;
  formats.push_back(std::move(format));
  return static_cast<int>(formats.size()) - 1;
}

PagePosition IndexPreview::GetNextLine() {
  draft_.AddParagraph(kFixedFormat);
  const PagePosition position = draft_.end().GetPagePosition();
  draft_.TakeBack();
  return position;
}

int IndexPreview::CountPages() {
  return draft_.end().IsFirstParagraph() ? 0 : draft_.end().GetAbsPage();
}

// --- Using

void IndexPreview::SetPageCount(int pages) {
  page_count_ = pages;
  auto& labels = document().EditHeader().labels;
  for (const auto& [label, item] : item_labels_) {
    const bool is_known = pages == own_pages_ && !item.printed_location.empty();
    labels[static_cast<std::size_t>(label)] =
        item.text + (is_known ? item.printed_location : item.GetLocation(pages));
  }
  document().UpdateAllViews(UpdateHint::kLayout);
}

void IndexPreview::InsertIndexText(EditSession& edit) {
  CDocHandle& cursor = edit.cursor;
  const bool is_within_paragraph = !cursor.IsBeforeParagraphStart() &&
                                   !cursor.IsAtParagraphTextStart() && !cursor.IsAtParagraphEnd();
  if (is_within_paragraph) cursor.MoveToParagraphEnd();
  draft_.TakeBack();
  if (!draft_.end().IsFirstParagraph()) {
    KeepEdgesOfIndex(edit.document(), document());
    for (CParagraph* at = &document().GetFirstParagraph(); at; at = at->Next()) {
      const auto item = std::ranges::find(item_labels_, at->GetLabel(), &ItemLabel::label);
      if (item == item_labels_.end()) continue;
      RedactAsBefore(edit.document(), *at, document(), item->item.text);
    }
    if (TextBeginsPageAt(cursor)) draft_.AddPrintCommand(kPageBreak);
  }
  draft_.AddPrintCommand(kCommentCommand, kIndexEnd);
  // No text may end up in that comment: neither the rest of a paragraph nor what is written next.
  if (cursor.IsAtDocumentEnd()) draft_.AddParagraph(kFixedFormat);
  edit.Change([&] { draft_.InsertAt(cursor); });
  KeepItemsOfIndex(edit.document());
}

}  // namespace quorvex
