#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "document/model/paragraph.h"

namespace quorvex {

/// The paragraphs of a document in their order. There is always at least one. Ids are positive, and
/// none is given twice: new ones are larger than every id that was ever in the chain.
/// Walks go through CParagraph::Next and Previous.
class ParagraphChain {
 public:
  /// Greater ids can only come from a damaged file; new ones must still find room above all others.
  static constexpr int kMaxGivenId = 1 << 30;

  explicit ParagraphChain(ParagraphKeeper& keeper);

  CParagraph& first() const { return *first_; }
  CParagraph& last() const { return *last_; }
  int size() const { return static_cast<int>(paragraphs_.size()); }
  CParagraph* Find(int id) const;

  int TakeNextId() { return next_id_++; }
  int next_id() const { return next_id_; }

  /// A new paragraph behind another, or in front of all. An id that isn't free gives way to the
  /// next one that is.
  CParagraph& Insert(CParagraph* after, ParagraphContent content);
  CParagraph& Insert(CParagraph* after, std::unique_ptr<CParagraph> paragraph);
  std::unique_ptr<CParagraph> Remove(CParagraph& paragraph);
  /// Puts others in the place of all. Places in the old ones go to the start.
  void Assign(std::vector<ParagraphContent> contents);
  /// False when the new id is in use.
  bool Renumber(CParagraph& paragraph, int id);
  /// Puts the paragraphs into this order. The list names each of them once.
  void Reorder(const std::vector<CParagraph*>& order);

 private:
  bool IsFree(int id) const;
  void Link(CParagraph* after, CParagraph& paragraph);
  void NumberInOrder();

  ParagraphKeeper& keeper_;
  std::unordered_map<int, std::unique_ptr<CParagraph>> paragraphs_;
  CParagraph* first_ = nullptr;
  CParagraph* last_ = nullptr;
  int next_id_ = 1;
};

}  // namespace quorvex
