#pragma once

#include <string>

namespace quorvex {

/// Who keeps a device busy: "is used by another program". Often it is this one, as when the user
/// wants to read a writer's memory during realtime.
std::string DescribeUseOf(const std::string& device);

}  // namespace quorvex
