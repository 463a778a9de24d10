#pragma once

#include <string>
#include <vector>

#include "editor/edit_session.h"

namespace quorvex {

/// Puts one name in the place of another in labels, in capitals and as by-lines write it. Only
/// whole names count: MR. LEE is neither MR. LEEDS nor MR. LEE JONES.
class SpeakerRenaming {
 public:
  /// `slot` is the speaker's entry in the list, which has the new name already. Undo restores the
  /// old name there.
  SpeakerRenaming(std::u16string_view old_name, std::u16string_view new_name, int slot = -1);
  SpeakerRenaming(std::string_view old_name, std::string_view new_name, int slot = -1);

  std::u16string Rename(std::u16string_view label) const;

  /// Changes the list of labels, which affects every paragraph. This is one undo step.
  void RenameAll(CEngDoc& document) const;
  /// Changes the paragraphs from that of `at` on, up to the last one that begins before `end`.
  void RenameFrom(CDocHandle at, const CDocHandle* end = nullptr) const;

 private:
  struct Spelling {
    std::u16string old_name;
    std::u16string new_name;
  };
  void RestoreNameOnUndo(CEngDoc& document) const;

  std::vector<Spelling> spellings_;
  std::string old_name_;
  std::string new_name_;
  int slot_;
};

}  // namespace quorvex
