#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// What was written while a single output was off. Strokes are known again wherever their text
/// stands, also when it was taken back and is written anew. New words that were typed bear the
/// number of the switching before them, and corrections that of the words whose place they take.
/// All other text belongs to the output's receiver.
class MissedText {
 public:
  /// From here on all text is missed.
  void Begin(const CDocHandle& at);
  void End(const CDocHandle& at);
  /// Whether a character was missed. A mark belongs to the text that it ends.
  bool Holds(const CDocHandle& at) const;
  /// Whether the receiver lacks what stands in front of a paragraph.
  bool HoldsStart(int paragraph) const { return starts_.contains(paragraph); }
  void NoteStart(int paragraph, bool is_missed) {
    is_missed ? void(starts_.insert(paragraph)) : void(starts_.erase(paragraph));
  }

  /// Whether words of the paragraph were missed.
  bool HoldsWordsOf(int paragraph) const { return paragraphs_.contains(paragraph); }
  void NoteWordsOf(int paragraph);
  /// The same for a paragraph that others have been sent by hand: nobody knows which words these
  /// are.
  void NoteUnclear(int paragraph);
  bool IsUnclear(int paragraph) const { return unclear_.contains(paragraph); }
  /// To be called when the receiver has got all of a paragraph.
  void Forget(CEngDoc& document, CParagraph& paragraph);

  /// From one stroke to another, by their times in milliseconds. The first one wasn't missed.
  struct Times {
    int from;
    int to;  ///< behind midnight it goes on counting

    bool Hold(int time) const;
  };
  /// From one switching of the document's outputs to another.
  struct Switchings {
    int off;
    int on;
  };
  /// What a job keeps, so that the output is corrected in the rest when it goes on.
  struct Kept {
    std::vector<Times> times;
    std::vector<Switchings> switchings;
    std::vector<std::pair<int, int>> known_since;
    std::vector<int> sent;  ///< paragraphs of which it has got all since, by id
    std::vector<int> unclear;
  };
  Kept GetKept() const;
  void Recall(const CEngDoc& document, const Kept& kept);

 private:
  struct Range {
    StayingPosition from;
    StayingPosition to;
    bool is_open;  ///< it has no end yet

    bool Holds(const CDocHandle& at) const;
  };
  enum class Stroke { kKnown, kMissed, kMissedEarlier };

  void NoteStrokes(const CEngDoc& document, Stroke what);
  bool HoldsTyped(const CDocHandle& at) const;
  std::optional<bool> HoldsStrokes(const CDocHandle& at) const;

  std::vector<Range> ranges_;
  std::map<std::string, Stroke> strokes_;
  std::vector<Times> times_;
  std::vector<Switchings> switchings_;
  std::map<int, int> known_since_;  ///< after how many switchings it got all of a paragraph
  std::set<int> paragraphs_;
  std::set<int> sent_;
  std::set<int> unclear_;
  std::set<int> starts_;
};

}  // namespace quorvex
