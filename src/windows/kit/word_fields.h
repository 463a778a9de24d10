#pragma once

#include <functional>

class QWidget;

namespace quorvex {

// Fields that take words are marked by words=yes in their template. Automatic replacements,
// spelling marks and a menu are added to them by a folder above this one.

/// Sets the function that is called for each field for words that is made from now on. The field is
/// a QLineEdit, which may belong to a combo box, or a QPlainTextEdit. The function extends it by
/// event filters and child objects. The small button in a field sends it a context menu event.
void SetWordServices(std::function<void(QWidget& field)> add_to);

/// Makes a field one that takes words. For fields that aren't made from a template.
void MakeWordField(QWidget& field);

/// Says that the fields of this window, and of windows that it opens, hold rules or names of files
/// and no prose: no word in them is replaced or marked, and no command changes a field with several
/// lines as a whole.
void MarkAsHoldingRules(QWidget& window);
bool HoldsRules(const QWidget& field);

}  // namespace quorvex
