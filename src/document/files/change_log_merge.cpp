#include "document/files/change_log_merge.h"

#include <algorithm>
#include <utility>

#include "document/model/paragraph_chain.h"

namespace quorvex {
namespace {

bool IsUsableId(int id) { return id > 0 && id <= ParagraphChain::kMaxGivenId; }

/// The first `kept` items of `start`, followed by `end`.
template <typename Sequence>
Sequence Continue(Sequence start, int kept, const Sequence& end) {
  start.resize(std::min<std::size_t>(std::max(kept, 0), start.size()));
  start.insert(start.end(), end.begin(), end.end());
  return start;
}

}  // namespace

ParagraphMerge::ParagraphMerge(std::vector<StoredParagraph> paragraphs) {
  int highest = 0;
  for (const StoredParagraph& paragraph : paragraphs) {
    if (IsUsableId(paragraph.content.id)) highest = std::max(highest, paragraph.content.id);
  }
  for (StoredParagraph& paragraph : paragraphs) {
    int& id = paragraph.content.id;
    if (!IsUsableId(id) || paragraphs_.contains(id)) id = ++highest;
    order_.push_back(id);
    paragraphs_.emplace(id, std::move(paragraph));
  }
  for (std::size_t i = 0; i < order_.size(); ++i) {
    StoredParagraph& paragraph = paragraphs_.at(order_[i]);
    paragraph.previous_id = i == 0 ? 0 : order_[i - 1];
    paragraph.next_id = i + 1 == order_.size() ? 0 : order_[i + 1];
  }
}

void ParagraphMerge::Apply(std::vector<StoredParagraph> changed) {
  for (StoredParagraph& paragraph : changed) {
    const int id = paragraph.content.id;
    if (id <= 0) continue;
    if (paragraph.deleted) {
      paragraphs_.erase(id);
      continue;
    }
    if (!paragraphs_.contains(id)) order_.push_back(id);
    StoredParagraph& known = paragraphs_[id];
    ParagraphContent& content = paragraph.content;
    content.text = Continue(std::move(known.content.text), paragraph.kept_text, content.text);
    content.units = Continue(std::move(known.content.units), paragraph.kept_units, content.units);
    known = std::move(paragraph);
  }
}

std::vector<StoredParagraph> ParagraphMerge::Take() {
  // The transcript begins with the paragraph that has none before it.
  const auto first = std::find_if(order_.begin(), order_.end(), [this](int id) {
    const auto found = paragraphs_.find(id);
    return found != paragraphs_.end() && found->second.previous_id == 0;
  });
  if (first != order_.end()) order_.insert(order_.begin(), *first);

  std::vector<StoredParagraph> result;
  result.reserve(paragraphs_.size());
  for (const int start : order_) {
    for (int id = start; paragraphs_.contains(id);) {
      auto node = paragraphs_.extract(id);
      id = node.mapped().next_id;
      result.push_back(std::move(node.mapped()));
    }
  }
  return result;
}

}  // namespace quorvex
