#pragma once

class QDialog;

namespace quorvex {

/// While a button has the keyboard, an underlined letter or digit needs no Alt. For dialogs of
/// switches that the user has asked for; a question must not be answered by stray typing.
void TakePlainMnemonics(QDialog& dialog);

}  // namespace quorvex
