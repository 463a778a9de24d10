#pragma once

#include <QStringList>
#include <functional>
#include <vector>

class QObject;
class QWidget;

namespace quorvex {

// What a control holds, whatever its kind, and being told when that changes.

QString ControlText(const QWidget& control);
void SetControlText(QWidget& control, const QString& text);
bool TakesTyping(const QWidget& control);

/// See FormControls about what the number of each kind is.
int ControlNumber(const QWidget& control);
void SetControlNumber(QWidget& control, int number);

void SetControlItems(QWidget& control, const QStringList& rows);
std::vector<int> SelectedRows(const QWidget& control);
void SelectRows(QWidget& control, const std::vector<int>& rows);

/// For as long as the listener lives.
void WhenControlChanges(QWidget& control, QObject& listener, std::function<void()> action);

}  // namespace quorvex
