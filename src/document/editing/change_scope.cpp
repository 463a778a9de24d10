#include "document/editing/change_scope.h"

#include <utility>

#include "document/editing/undo_recorder.h"
#include "document/eng_doc.h"

namespace quorvex {

ChangeScope::ChangeScope(CEngDoc& document, ChangeOrigin origin)
    : document_(document),
      before_(std::exchange(document.origin_, origin)),
      paused_(origin == ChangeOrigin::kUser || origin == before_ ? nullptr : document.undo_) {
  if (paused_) paused_->Stop();
}

ChangeScope::~ChangeScope() {
  document_.origin_ = before_;
  if (paused_) paused_->Start();
}

EarlierAirMark::EarlierAirMark(CEngDoc& document, AirMark mark)
    : document_(document), before_(document.GetAirMark()) {
  document_.TakeAirMark(mark);
}

EarlierAirMark::~EarlierAirMark() { document_.TakeAirMark(before_); }

ChangeBatch::ChangeBatch(CEngDoc& document) : document_(document), revision_(document.revision()) {
  if (!document.batch_) document.batch_ = this;
}

ChangeBatch::~ChangeBatch() {
  if (document_.batch_ != this) return;
  document_.batch_ = nullptr;
  if (!hint_ && document_.revision() == revision_) return;
  document_.UpdateAllViews(hint_.value_or(UpdateHint::kLayout), at_ ? &*at_ : nullptr);
}

void ChangeBatch::Hold(UpdateHint hint, const CDocHandle* at) {
  hint_ = hint_.value_or(hint) == hint ? hint : UpdateHint::kLayout;
  if (at) at_ = *at;
}

}  // namespace quorvex
