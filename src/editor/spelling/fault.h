#pragma once

#include <string>

#include "editor/edit_session.h"
#include "spelling/spell_choice.h"

namespace quorvex {

/// Something wrong in a transcript. It stays at its place while the text around it changes.
struct Fault {
  FaultKind kind = FaultKind::kSpelling;
  CDocHandle start;        ///< of a paragraph's fault: before that paragraph's start
  std::u16string written;  ///< what stands there
  /// For the user: without the marks of literal text; of a double speaker, the label.
  std::u16string text;

  /// Whether it is still there: the user or live text may have changed the place since it was
  /// found.
  bool IsStillThere() const;
};

/// Brings the cursor there and marks the fault, or the break before a faulty paragraph.
void ShowFault(EditSession& edit, const Fault& fault);

/// Carries out what the user chose. The cursor ends where checking has to go on. What needs a
/// dialog is left to a command, which is returned and is to be run next; 0 without one.
int CorrectFault(EditSession& edit, const Fault& fault, const SpellChoice& choice);

constexpr bool ChangesText(SpellAction action) {
  return action >= SpellAction::kChange && action <= SpellAction::kChangeAll;
}

}  // namespace quorvex
