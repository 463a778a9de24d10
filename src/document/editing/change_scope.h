#pragma once

#include <cstdint>
#include <optional>

#include "document/model/doc_handle.h"
#include "document/model/document_links.h"

namespace quorvex {

class CEngDoc;
class UndoRecorder;

/// Says who makes the changes during its life; otherwise it is the user. A recording undo step
/// pauses meanwhile, since Undo must not take back what others have written.
///
///   const ChangeScope scope(document, ChangeOrigin::kPeer);
///   paragraph.InsertText(text, index);  // saved and sent to the outputs, but not back to the
///   peers
class ChangeScope {
 public:
  ChangeScope(CEngDoc& document, ChangeOrigin origin);
  ~ChangeScope();
  ChangeScope(const ChangeScope&) = delete;
  ChangeScope& operator=(const ChangeScope&) = delete;

 private:
  CEngDoc& document_;
  const ChangeOrigin before_;
  UndoRecorder* const paused_;
};

/// Gives new text another air mark during its life. For text that was written earlier and only
/// comes back, or moves.
class EarlierAirMark {
 public:
  EarlierAirMark(CEngDoc& document, AirMark mark);
  ~EarlierAirMark();
  EarlierAirMark(const EarlierAirMark&) = delete;
  EarlierAirMark& operator=(const EarlierAirMark&) = delete;

 private:
  CEngDoc& document_;
  const AirMark before_;
};

/// Joins many changes into one notice. During its life the observers hear nothing; at its end they
/// are told once, if anything has changed or was announced. Of nested batches only the outermost
/// counts.
class ChangeBatch {
 public:
  explicit ChangeBatch(CEngDoc& document);
  ~ChangeBatch();
  ChangeBatch(const ChangeBatch&) = delete;
  ChangeBatch& operator=(const ChangeBatch&) = delete;

 private:
  friend class CEngDoc;

  void Hold(UpdateHint hint, const CDocHandle* at);

  CEngDoc& document_;
  const std::uint64_t revision_;
  std::optional<UpdateHint> hint_;
  std::optional<CDocHandle> at_;  ///< position of the last change that was announced
};

}  // namespace quorvex
