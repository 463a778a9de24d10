#pragma once

#include <string>
#include <vector>

#include "editor/edit_session.h"

namespace quorvex {

/// Puts one name in the place of another in labels, in capitals and as by-lines write it. Only
/// whole names count: MR. LEE is neither MR. LEEDS nor MR. LEE JONES.
class SpeakerRenaming {
 public:
  /// `slot` is the entry of the speaker list that has got the new name: Undo gives it the old one.
  SpeakerRenaming(std::u16string_view old_name, std::u16string_view new_name, int slot = -1);
  SpeakerRenaming(std::string_view old_name, std::string_view new_name, int slot = -1);

  std::u16string Rename(std::u16string_view label) const;

  /// Changes the table of labels, and so every paragraph at once. One undo step.
  void RenameAll(CEngDoc& document) const;
  /// The paragraphs from that of `at` on, as far as they begin before `end`.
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
