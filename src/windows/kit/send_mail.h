#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace quorvex {

/// Opens a letter in the user's mail program, with the files in it.
void SendMapiMail(const std::vector<std::filesystem::path>& files,
                  const std::vector<std::string>& recipients = {});

}  // namespace quorvex
