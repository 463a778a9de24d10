#pragma once

#include <QStringList>
#include <functional>
#include <vector>

class QObject;
class QWidget;

namespace quorvex {

// Reads and sets the value of a control, whatever its kind, and reports changes of it.

QString ControlText(const QWidget& control);
void SetControlText(QWidget& control, const QString& text);
bool TakesTyping(const QWidget& control);

/// FormControls says what this number means for each kind of control.
int ControlNumber(const QWidget& control);
void SetControlNumber(QWidget& control, int number);

void SetControlItems(QWidget& control, const QStringList& rows);
std::vector<int> SelectedRows(const QWidget& control);
void SelectRows(QWidget& control, const std::vector<int>& rows);

/// Calls `action` after each change of the control, as long as the listener exists.
void WhenControlChanges(QWidget& control, QObject& listener, std::function<void()> action);

}  // namespace quorvex
