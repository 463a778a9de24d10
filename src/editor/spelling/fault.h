#pragma once

#include <string>

#include "editor/edit_session.h"
#include "spelling/spell_choice.h"

namespace quorvex {

/// An error in a transcript. Its place stays the same when the text around it changes.
struct Fault {
  FaultKind kind = FaultKind::kSpelling;
  CDocHandle start;        ///< for a fault of a whole paragraph, it is in front of that
  std::u16string written;  ///< the text as it stands there
  /// The text that the user is shown, without the marks of literal text. For a double speaker it is
  /// the label.
  std::u16string text;

  /// Whether the fault still exists. The user or live text may have changed the place since.
  bool IsStillThere() const;
};

/// Moves the cursor to the fault and marks it. If a whole paragraph is at fault, the break before
/// it is marked.
void ShowFault(EditSession& edit, const Fault& fault);

/// Does what the user has chosen, and moves the cursor to where the check has to continue. If a
/// dialog is needed, the result is the command that opens it and that has to be run next; otherwise
/// 0.
int CorrectFault(EditSession& edit, const Fault& fault, const SpellChoice& choice);

constexpr bool ChangesText(SpellAction action) {
  return action >= SpellAction::kChange && action <= SpellAction::kChangeAll;
}

}  // namespace quorvex
