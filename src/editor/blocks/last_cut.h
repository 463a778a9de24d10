#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "document/eng_doc.h"
#include "editor/blocks/clipboard_block.h"

namespace quorvex {

/// The passage that was cut out last, for as long as it stands nowhere. A crash would take the
/// clipboard along while the transcript on the disk is without the passage already, so it lies
/// there, too.
class LastCut {
 public:
  /// To be called first. Returns what an earlier run of the program has left in this file.
  std::optional<ClipboardBlock> KeepIn(std::filesystem::path file);

  /// To be called right behind the command that has cut the block out, or pasted it.
  void NoteCut(CEngDoc& document, const ClipboardBlock& block);
  void NotePaste(CEngDoc& document, const ClipboardBlock& block);
  /// To be called regularly. The file only goes when the transcript on the disk has the passage.
  void Pump();
  /// To be called when the user leaves the program.
  void Drop();

 private:
  using Passage = std::shared_ptr<const ClipboardBlock>;

  void Change(CEngDoc& document, const Passage& missing);
  void Set(CEngDoc& document, const Passage& missing);

  std::filesystem::path file_;
  Passage missing_;
  const CEngDoc* changed_ = nullptr;  ///< where it was cut out or pasted just now
  bool is_log_due_ = false;
};

}  // namespace quorvex
