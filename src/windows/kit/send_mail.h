#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace quorvex {

/// Opens a letter in the user's mail program, with the files attached and the subject and text from
/// the user's settings. False when that fails at once. The user is told of every failure, also of a
/// later one.
bool SendMapiMail(const std::vector<std::filesystem::path>& files,
                  const std::vector<std::string>& recipients = {});

}  // namespace quorvex
