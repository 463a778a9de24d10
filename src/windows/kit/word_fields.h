#pragma once

#include <functional>

class QWidget;

namespace quorvex {

// Fields that take words (words=yes in their template) get automatic replacements, spelling marks
// and their menu from a folder above the kit.

/// Called once for every such field that is made from now on: a QLineEdit, also that of a combo, or
/// a QPlainTextEdit. It adds what it has to add as event filters and children of the field. The
/// small button in a field sends it a context menu event.
void SetWordServices(std::function<void(QWidget& field)> add_to);

/// Also for fields that stand in no template.
void MakeWordField(QWidget& field);

/// The fields of this window, and of the windows that it opens, hold rules or names of files and
/// not prose: no word is replaced or marked in them, and no command rewrites a field of many lines
/// as a whole.
void MarkAsHoldingRules(QWidget& window);
bool HoldsRules(const QWidget& field);

}  // namespace quorvex
