#pragma once

#include <vector>

#include "editor/edit_session.h"
#include "jobs/reports/auto_index.h"
#include "jobs/reports/draft_transcript.h"

namespace quorvex {

/// Indexes laid out as the paragraphs that will go into a transcript. Each begins with the block
/// file of its name, "EXBT.qvx", and on a further page with "EXBT2.qvx".
class IndexPreview {
 public:
  IndexPreview(const CEngDoc& destination, const std::vector<AutoIndex>& indexes);

  CEngDoc& document() { return draft_.document(); }

  /// What is added to the page numbers of the text behind the index: at first its own pages.
  int page_count() const { return page_count_; }
  void SetPageCount(int pages);

  /// Inserts the indexes at the cursor, or behind the paragraph in whose midst that is, as one
  /// step. To be called once. Text that began a page begins one again, so that it is moved by whole
  /// pages.
  void InsertIndexText(EditSession& edit);

 private:
  struct ItemLabel {
    int label;
    AutoIndexItem item;
  };

  void AddIndex(const AutoIndex& index);
  void AddItem(const AutoIndex& index, const AutoIndexItem& item);
  void AddItemParagraph(AutoIndexItem item);
  void AddBlock(const std::u16string& name);
  int FindFormat(const std::u16string& name);
  /// Where a line would stand that was added now.
  PagePosition GetNextLine();
  int CountPages();

  DraftTranscript draft_;
  int page_ = 1;  ///< on which the last item or heading ended
  int own_pages_ = 0;
  int page_count_ = 0;
  std::vector<ItemLabel> item_labels_;
};

}  // namespace quorvex
