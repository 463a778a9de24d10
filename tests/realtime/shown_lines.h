#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "settings/values/output_settings.h"

namespace quorvex {

/// Every line that somebody has seen who had these bytes from an output, also those that have left
/// the screen, each as it looked at last. Pop-on captions are a line each.
std::vector<std::string> ReadShownLines(const OutputSettings& output, std::string_view bytes);

}  // namespace quorvex
