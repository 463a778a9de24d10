#include "editor/blocks/last_cut.h"

#include <string>
#include <utility>

#include "core/files/files.h"
#include "core/log.h"
#include "core/text/code_page.h"
#include "document/document_registry.h"
#include "document/editing/undo_recorder.h"
#include "document/files/saving.h"
#include "editor/edit_undo.h"

namespace quorvex {

std::optional<ClipboardBlock> LastCut::KeepIn(std::filesystem::path file) {
  file_ = std::move(file);
  std::string content;
  if (!ReadWholeFile(file_, content)) return {};
  const std::size_t end = content.find('\0');
  if (end == content.npos) return {};
  missing_ = std::make_shared<ClipboardBlock>(
      ClipboardBlock{content.substr(end + 1), Utf8ToWide(content.substr(0, end))});
  return *missing_;
}

void LastCut::NoteCut(CEngDoc& document, const ClipboardBlock& block) {
  Change(document, std::make_shared<ClipboardBlock>(block));
}

void LastCut::NotePaste(CEngDoc& document, const ClipboardBlock& block) {
  if (missing_ && missing_->transcript == block.transcript) Change(document, nullptr);
}

void LastCut::Change(CEngDoc& document, const Passage& missing) {
  const auto step = document.Get<UndoHistory>().RecordMore();
  Set(document, missing);
}

void LastCut::Set(CEngDoc& document, const Passage& missing) {
  // Whoever takes the cut back, or the paste, has what was there before.
  UndoRecorder::OnUndo(document, [this, &document, before = missing_] { Set(document, before); });
  missing_ = missing;
  changed_ = &document;
  is_log_due_ = true;
  if (!missing) return;
  const Result kept =
      ReplaceFile(file_, WideToUtf8(missing->text) + '\0' + missing->transcript, kOnlyOwner);
  if (!kept) WriteLog("What was cut out is on the clipboard alone. " + kept.reason());
}

void LastCut::Pump() {
  if (!changed_) return;
  for (const auto& document : DocumentRegistry::Get().transcripts.all()) {
    if (document.get() != changed_) continue;  // one that has closed was saved
    if (std::exchange(is_log_due_, false)) CheckAutoSave(*document, true);
    if (!document->changes().empty() || !document->Get<Saving>().StartLogWrite()) return;
  }
  changed_ = nullptr;
  if (!missing_) DeleteFileForced(file_);
}

void LastCut::Drop() {
  missing_ = nullptr;
  DeleteFileForced(file_);
}

}  // namespace quorvex
