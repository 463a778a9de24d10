#pragma once

#include <memory>

#include "document/model/doc_handle.h"

namespace quorvex {

/// One undo step: whatever was done to the document while the step was recording. Undoing it gives
/// back the paragraphs as they were, with their strokes and times, and leaves every position on its
/// character. Steps are undone newest first.
///
///   CUndo step(cursor);
///   {
///     const auto recording = step.Record();
///     SplitParagraph(cursor);
///   }
///   ...
///   step.Undo();
class CUndo {
 public:
  explicit CUndo(const CDocHandle& at);
  ~CUndo();
  CUndo(CUndo&&) noexcept;
  CUndo& operator=(CUndo&&) noexcept;

  /// Where the step began. It moves with later edits.
  const CDocHandle& position() const;

  class Recording {
   public:
    ~Recording();
    Recording(const Recording&) = delete;
    Recording& operator=(const Recording&) = delete;

   private:
    friend class CUndo;
    explicit Recording(class UndoRecorder& recorder);
    class UndoRecorder& recorder_;
  };
  /// Changes belong to the step as long as the answer lives. May be called again to add to the
  /// step, as for a run of typing.
  [[nodiscard]] Recording Record();

  /// False when what was done has left everything as it was before.
  bool HasChanged() const;
  /// Whether nobody else has worked on the step's paragraphs since.
  bool IsUntouched() const;
  /// False, and nothing changes, when somebody else has worked on the same paragraphs since (a
  /// translation, a peer): their text and strokes would be lost. Also false the second time.
  /// What a translation has only added at the end is no obstacle, and stays.
  bool Undo();

 private:
  std::unique_ptr<class UndoRecorder> recorder_;
};

}  // namespace quorvex
