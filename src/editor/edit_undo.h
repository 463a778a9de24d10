#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>

#include "document/editing/undo.h"
#include "document/eng_doc.h"

namespace quorvex {

/// The last commands that changed a transcript, whatever window they came from, newest first:
/// `document.Get<UndoHistory>()`.
class UndoHistory {
 public:
  static constexpr std::size_t kSteps = 10;

  explicit UndoHistory(CEngDoc& document) : document_(document) {}
  UndoHistory(const UndoHistory&) = delete;
  UndoHistory& operator=(const UndoHistory&) = delete;

  enum class Step {
    kNew,     ///< a command
    kTyping,  ///< one key of a run of typing, which is undone at once
    kFinal,   ///< can't be taken back; it is kept so that Undo doesn't silently take an older one
  };

  /// Changes belong to a step as long as this lives. Nobody may be asked anything meanwhile: live
  /// text would be written into the step.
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
    const bool is_new_;  ///< a step in which nothing changes is none
    std::unique_ptr<CUndo::Recording> recording_;
  };

  /// None, and nothing to do, while a command around this one is recording.
  [[nodiscard]] std::unique_ptr<Recording> Record(const CDocHandle& at, Step step);
  /// For what a command leaves to be tidied up: belongs to the newest step.
  [[nodiscard]] std::unique_ptr<Recording> RecordMore();
  /// What is typed next can be undone by itself.
  void EndTyping() { typing_ = false; }

  /// For changes all through the transcript, behind which no step fits any more.
  void Clear() {
    if (!recording_) steps_.clear();
  }

  bool IsEmpty() const { return steps_.empty(); }
  bool IsRecording() const { return recording_; }
  /// Takes back the newest step and returns the place where it began. None when it was final or
  /// somebody else has written over it since; it is gone either way.
  std::optional<CDocHandle> Undo();

 private:
  bool CanAddToNewest() const;

  CEngDoc& document_;
  std::deque<std::optional<CUndo>> steps_;  ///< none: a final one
  bool typing_ = false;
  bool recording_ = false;
};

}  // namespace quorvex
