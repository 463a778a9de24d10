#pragma once

#include <QString>
#include <functional>
#include <string>
#include <vector>

class QWidget;

namespace quorvex {

// What a control holds, whatever its kind, and being told when that changes.

QString ControlText(const QWidget& control);
void SetControlText(QWidget& control, const QString& text);

/// See CDialogExt about what the number of each kind is.
int ControlNumber(const QWidget& control);
void SetControlNumber(QWidget& control, int number);

void SetControlItems(QWidget& control, const std::vector<QString>& items);

void WhenControlChanges(QWidget& control, std::function<void()> action);

}  // namespace quorvex
