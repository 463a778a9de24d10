#pragma once

#include <optional>
#include <string>

#include "settings/rules/rule_lists.h"

class QWidget;

namespace quorvex {

/// Lets the user edit a list of the settings as plain text, a line for each entry. Nothing when
/// cancelled.
std::optional<std::string> EditListAsText(QWidget* parent, SettingsList list, std::string text);

}  // namespace quorvex
