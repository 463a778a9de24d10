#include "document/model/paragraph_chain.h"

#include <algorithm>
#include <utility>

namespace quorvex {

namespace {
// The distance between the order numbers of neighbours, which leaves room for paragraphs inserted
// later.
constexpr std::uint64_t kOrderStep = std::uint64_t{1} << 32;
}  // namespace

ParagraphChain::ParagraphChain(ParagraphKeeper& keeper) : keeper_(keeper) { Assign({}); }

CParagraph* ParagraphChain::Find(int id) const {
  const auto found = paragraphs_.find(id);
  return found == paragraphs_.end() ? nullptr : found->second.get();
}

bool ParagraphChain::IsFree(int id) const { return id > 0 && id <= kMaxGivenId && !Find(id); }

CParagraph& ParagraphChain::Insert(CParagraph* after, ParagraphContent content) {
  if (!IsFree(content.id)) content.id = TakeNextId();
  return Insert(after, std::make_unique<CParagraph>(keeper_, std::move(content)));
}

CParagraph& ParagraphChain::Insert(CParagraph* after, std::unique_ptr<CParagraph> paragraph) {
  CParagraph& inserted = *paragraph;
  next_id_ = std::max(next_id_, inserted.id_ + 1);
  paragraphs_[inserted.id_] = std::move(paragraph);
  Link(after, inserted);
  return inserted;
}

void ParagraphChain::Link(CParagraph* after, CParagraph& paragraph) {
  CParagraph* const before = after ? after->next_ : first_;
  paragraph.previous_ = after;
  paragraph.next_ = before;
  (after ? after->next_ : first_) = &paragraph;
  (before ? before->previous_ : last_) = &paragraph;

  const std::uint64_t low = after ? after->order_ : 0;
  const std::uint64_t high = before ? before->order_ : low + 2 * kOrderStep;
  paragraph.order_ = low + (high - low) / 2;
  if (paragraph.order_ == low) NumberInOrder();
}

void ParagraphChain::NumberInOrder() {
  std::uint64_t order = 0;
  for (CParagraph* paragraph = first_; paragraph; paragraph = paragraph->next_) {
    paragraph->order_ = order += kOrderStep;
  }
}

std::unique_ptr<CParagraph> ParagraphChain::Remove(CParagraph& paragraph) {
  (paragraph.previous_ ? paragraph.previous_->next_ : first_) = paragraph.next_;
  (paragraph.next_ ? paragraph.next_->previous_ : last_) = paragraph.previous_;
  paragraph.next_ = paragraph.previous_ = nullptr;
  auto node = paragraphs_.extract(paragraph.id_);
  return std::move(node.mapped());
}

void ParagraphChain::Assign(std::vector<ParagraphContent> contents) {
  const auto old = std::exchange(paragraphs_, {});
  first_ = last_ = nullptr;
  if (contents.empty()) contents.emplace_back();
  // Some paragraphs may need a new id, which must not be one that comes later in the list.
  next_id_ = 1;
  for (const ParagraphContent& content : contents) {
    if (content.id <= kMaxGivenId) next_id_ = std::max(next_id_, content.id + 1);
  }
  for (ParagraphContent& content : contents) Insert(last_, std::move(content));
  for (const auto& [id, paragraph] : old) paragraph->SendPlaces(*first_, 0);
}

bool ParagraphChain::Renumber(CParagraph& paragraph, int id) {
  if (id == paragraph.id_) return true;
  if (!IsFree(id)) return false;
  auto node = paragraphs_.extract(paragraph.id_);
  node.key() = id;
  paragraphs_.insert(std::move(node));
  paragraph.id_ = id;
  next_id_ = std::max(next_id_, id + 1);
  return true;
}

void ParagraphChain::Reorder(const std::vector<CParagraph*>& order) {
  first_ = last_ = nullptr;
  for (CParagraph* paragraph : order) {
    paragraph->previous_ = last_;
    paragraph->next_ = nullptr;
    (last_ ? last_->next_ : first_) = paragraph;
    last_ = paragraph;
  }
  NumberInOrder();
}

}  // namespace quorvex
