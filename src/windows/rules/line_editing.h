#pragma once

#include <QWidget>
#include <optional>
#include <string>
#include <string_view>

#include "settings/rules/rule_lists.h"

namespace quorvex {

/// Whether the list's lines can be edited through dialogs, and not only as text.
bool HasLinePage(SettingsList list);

/// Opens the page of that list on a line, or on nothing for a new one. Nothing when cancelled.
std::optional<std::string> EditRuleLine(SettingsList list, const std::string& line,
                                        QWidget* parent);

}  // namespace quorvex
