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

  /// Where the step began. The position moves with later edits.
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
  /// Changes belong to the step during the life of the returned object. May be called again to add
  /// to the step, as for a run of typing.
  [[nodiscard]] Recording Record();

  /// False when everything is as it was before the step.
  bool HasChanged() const;
  /// Whether nobody else has worked on the step's paragraphs since.
  bool IsUntouched() const;
  /// Takes the step back. What somebody else (a translation, a peer) has written among its text
  /// since stays. False, without any change, when he has changed the same words. Also false when
  /// called again.
  bool Undo();

 private:
  std::unique_ptr<class UndoRecorder> recorder_;
};

}  // namespace quorvex
