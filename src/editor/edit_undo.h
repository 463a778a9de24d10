#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "document/editing/undo.h"
#include "document/eng_doc.h"

namespace quorvex {

/// The undo steps of a transcript's last commands, from whatever window, the newest first:
/// `document.Get<UndoHistory>()`.
class UndoHistory {
 public:
  static constexpr std::size_t kSteps = 10;

  explicit UndoHistory(CEngDoc& document) : document_(document) {}
  UndoHistory(const UndoHistory&) = delete;
  UndoHistory& operator=(const UndoHistory&) = delete;

  enum class Step {
    kNew,     ///< a command, which is a step of its own
    kTyping,  ///< one key of a run of typing, which is taken back as a whole
    kFinal,   ///< can't be taken back, and keeps Undo from older steps
  };

  /// During the life of this object changes belong to the step. The user must not be asked anything
  /// meanwhile, since live text would get into the step.
  class Recording {
   public:
    ~Recording();
    Recording(const Recording&) = delete;
    Recording& operator=(const Recording&) = delete;

   private:
    friend class UndoHistory;
    Recording(UndoHistory& history, bool is_new);

    UndoHistory& history_;
    const std::uint64_t revision_;
    const bool is_new_;  ///< a new step, or part of one, in which nothing has changed is dropped
    std::unique_ptr<CUndo::Recording> recording_;
  };

  /// Begins to record. Null when a command around this one is recording already.
  [[nodiscard]] std::unique_ptr<Recording> Record(const CDocHandle& at, Step step);
  /// Records changes that a command has left to be done later. They belong to the newest step.
  [[nodiscard]] std::unique_ptr<Recording> RecordMore();
  /// To be called when the newest step has brought words: an older one may have taken them away
  /// from where they stood. If the newest can't be taken back, the older ones can't either, or
  /// these words would stand twice.
  void NotePaste() {
    if (!steps_.empty()) steps_.front().has_pasted = true;
  }
  /// A passage that was cut out, and where it was.
  struct Cut {
    std::string passage;  ///< as the clipboard got it
    CDocHandle place;
    bool has_rest = false;  ///< its last paragraph goes on behind it
  };
  /// To be called when the newest step has cut one out.
  void NoteCut(const Cut& cut);
  /// To be called when a passage is pasted: the cut that it comes back from, if it was here.
  std::optional<Cut> TakeCut(const std::string& passage, const CDocHandle& place);
  /// Puts a passage back that is pasted where it was cut out. Nobody may have changed anything
  /// around it since, or pasted it elsewhere. All is as it was before then, and Undo cuts it out
  /// again. False when it has to be pasted as anywhere else.
  bool PutBack(const std::string& passage, const CDocHandle& place);
  /// Makes what is typed next a step of its own.
  void EndTyping() { typing_ = false; }

  /// Drops all steps after a change throughout the transcript, which they can't be applied to.
  void Clear() {
    if (!recording_) steps_.clear();
  }

  bool IsEmpty() const { return steps_.empty(); }
  bool IsRecording() const { return recording_; }
  /// Takes back the newest step and returns the place where it began. Nothing if the step was final
  /// or others have changed its paragraphs since; it is dropped in any case.
  std::optional<CDocHandle> Undo();

 private:
  struct Done {
    /// Typing has a new part each time that others have changed the paragraph in the midst of it. A
    /// final step has none.
    std::vector<CUndo> parts;
    bool has_pasted = false;
    std::optional<Cut> cut;
    bool is_back = false;  ///< the step has put back what an earlier one had cut out
  };

  bool CanAddToNewest() const;
  /// Takes back all parts of a step, or none.
  static bool TakeBack(Done& step);
  std::deque<Done>::iterator FindCut(const std::string& passage, const CDocHandle& place);
  /// Takes back a step that has cut something out, or has put it back, and makes it the newest one.
  /// Taking that back does the same again.
  bool Reverse(std::deque<Done>::iterator step);

  CEngDoc& document_;
  std::deque<Done> steps_;
  bool typing_ = false;
  bool recording_ = false;
};

}  // namespace quorvex
