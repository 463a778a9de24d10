#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace quorvex {

/// Opens a letter in the user's mail program, with the files in it and the user's subject and text.
/// False when that fails at once; of a failure the user is told whenever it comes.
bool SendMapiMail(const std::vector<std::filesystem::path>& files,
                  const std::vector<std::string>& recipients = {});

}  // namespace quorvex
