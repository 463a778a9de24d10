#pragma once

class QDialog;

namespace quorvex {

/// Lets an underlined letter or digit work without Alt while a button has the keyboard. Only for
/// dialogs full of switches that the user has opened on purpose: a question must not be answered by
/// stray typing.
void TakePlainMnemonics(QDialog& dialog);

}  // namespace quorvex
