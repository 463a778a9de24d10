#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// What was written while a single output was off. All text bears the number of the last switching
/// before it, wherever it stands, and corrections that of the words whose place they take.
class MissedText {
 public:
  /// From now on all text is missed.
  void Begin(CEngDoc& document);
  void End(CEngDoc& document);
  /// Whether a character was missed. A mark belongs to the text that it ends.
  bool Holds(const CDocHandle& at) const;
  /// The same of what was written after so many switchings.
  bool Holds(int switchings) const;
  /// Without what had been written before the output was there: nobody has kept that from it.
  MissedText WhileSwitchedOff() const;
  /// Whether the receiver lacks what stands in front of a paragraph.
  bool HoldsStart(int paragraph) const { return starts_.contains(paragraph); }
  void NoteStart(int paragraph, bool is_missed) {
    is_missed ? void(starts_.insert(paragraph)) : void(starts_.erase(paragraph));
  }

  /// Whether words of the paragraph were missed.
  bool HoldsWordsOf(int paragraph) const { return paragraphs_.contains(paragraph); }
  void NoteWordsOf(int paragraph) { paragraphs_.insert(paragraph); }
  /// The same for a paragraph that others have been sent by hand: nobody knows which words these
  /// are.
  void NoteUnclear(int paragraph);
  bool IsUnclear(int paragraph) const { return unclear_.contains(paragraph); }
  /// To be called when the receiver has got all of a paragraph.
  void Forget(const CEngDoc& document, const CParagraph& paragraph);

  /// From one switching of the document's outputs to another.
  struct Switchings {
    int off;
    int on;
  };
  /// What a job keeps, so that the output is corrected in the rest when it goes on.
  struct Kept {
    std::vector<Switchings> switchings;
    std::vector<std::pair<int, int>> known_since;
    std::vector<int> unclear;
  };
  Kept GetKept() const;
  void Recall(const CEngDoc& document, const Kept& kept);

 private:
  bool HoldsMark(const CParagraph& paragraph, int index) const;
  bool HoldsMark(const CParagraph& paragraph, AirMark mark) const;
  bool HoldsAllStrokesOf(const CEngDoc& document, const CParagraph& paragraph) const;

  std::vector<Switchings> switchings_;
  std::map<int, int> known_since_;  ///< after how many switchings it got all of a paragraph
  std::set<int> paragraphs_;
  std::set<int> unclear_;
  std::set<int> starts_;
};

}  // namespace quorvex
