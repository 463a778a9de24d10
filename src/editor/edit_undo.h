#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>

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
    const bool is_new_;  ///< a new step in which nothing has changed is dropped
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
  bool CanAddToNewest() const;

  struct Done {
    std::optional<CUndo> undo;  ///< empty for a final step
    bool has_pasted = false;
  };

  CEngDoc& document_;
  std::deque<Done> steps_;
  bool typing_ = false;
  bool recording_ = false;
};

}  // namespace quorvex
