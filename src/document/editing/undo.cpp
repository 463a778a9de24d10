#include "document/editing/undo.h"

#include "document/editing/undo_recorder.h"

namespace quorvex {

CUndo::CUndo(const CDocHandle& at) : recorder_(std::make_unique<UndoRecorder>(at)) {}
CUndo::~CUndo() = default;
CUndo::CUndo(CUndo&&) noexcept = default;
CUndo& CUndo::operator=(CUndo&&) noexcept = default;

const CDocHandle& CUndo::position() const { return recorder_->position; }
CUndo::Recording CUndo::Record() { return Recording(*recorder_); }
bool CUndo::HasChanged() const { return recorder_->HasChanged(); }
bool CUndo::IsUntouched() const { return recorder_->IsUntouched(); }
bool CUndo::Undo() { return recorder_->Undo(); }

CUndo::Recording::Recording(UndoRecorder& recorder) : recorder_(recorder) { recorder_.Start(); }
CUndo::Recording::~Recording() { recorder_.Stop(); }

}  // namespace quorvex
