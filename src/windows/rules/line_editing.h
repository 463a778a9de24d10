#pragma once

#include <QWidget>
#include <optional>
#include <string>
#include <string_view>

#include "settings/rules/rule_lists.h"

namespace quorvex {

/// Whether a list's lines can be edited in a dialog, and not only as text.
bool HasLinePage(SettingsList list);

/// Opens the dialog for a line of this list; an empty line begins a new one. Returns the edited
/// line; nothing when cancelled.
std::optional<std::string> EditRuleLine(SettingsList list, const std::string& line,
                                        QWidget* parent);

}  // namespace quorvex
