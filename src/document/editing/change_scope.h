#pragma once

#include <cstdint>
#include <optional>

#include "document/model/doc_handle.h"
#include "document/model/document_links.h"

namespace quorvex {

class CEngDoc;
class UndoRecorder;

/// Says who makes the changes as long as it lives; without one, the user does. An undo step that is
/// recording pauses meanwhile: nobody's Undo may take back another's words.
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

/// Text that comes as long as it lives was written before, so it has the mark of that time.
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

/// Many changes under one notice. The views hear nothing while it lives; at its end they hear once,
/// if anything has changed or was announced. Of batches within each other the outermost counts.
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
  std::optional<CDocHandle> at_;  ///< the last one announced
};

}  // namespace quorvex
