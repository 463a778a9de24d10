#pragma once

#include <optional>

#include "settings/values/delivery_task.h"

class QWidget;

namespace quorvex {

// The dialogs in which a task of the delivery is made or changed. They return nothing when
// cancelled.

std::optional<DeliveryTask> AskForNewTask(QWidget* parent);
std::optional<DeliveryTask> EditDeliveryTask(const DeliveryTask& task, QWidget* parent);

}  // namespace quorvex
