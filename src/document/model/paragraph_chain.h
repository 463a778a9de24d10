#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "document/model/paragraph.h"

namespace quorvex {

/// The paragraphs of a document in their order. There is always at least one. Ids are positive, and
/// a new one is greater than all that were ever in the chain. CParagraph::Next and Previous lead
/// from one paragraph to the next.
class ParagraphChain {
 public:
  /// The greatest id that a paragraph may bring along. A greater one can only come from a damaged
  /// file, and new ids need room above all others.
  static constexpr int kMaxGivenId = 1 << 30;

  explicit ParagraphChain(ParagraphKeeper& keeper);

  CParagraph& first() const { return *first_; }
  CParagraph& last() const { return *last_; }
  int size() const { return static_cast<int>(paragraphs_.size()); }
  CParagraph* Find(int id) const;

  int TakeNextId() { return next_id_++; }
  int next_id() const { return next_id_; }

  /// Inserts a paragraph behind `after`, or in front of all if that is null. If its id is in use,
  /// it gets a new one.
  CParagraph& Insert(CParagraph* after, ParagraphContent content);
  CParagraph& Insert(CParagraph* after, std::unique_ptr<CParagraph> paragraph);
  std::unique_ptr<CParagraph> Remove(CParagraph& paragraph);
  /// Replaces all paragraphs. Places in the old ones move to the start.
  void Assign(std::vector<ParagraphContent> contents);
  /// Gives a paragraph another id. False when that is in use.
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
