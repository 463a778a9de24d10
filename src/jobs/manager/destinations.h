#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace quorvex {

class CUserSet;

/// DESKTOP, DOC and the names of the user's own folders, sorted, without JOB.
std::vector<std::string> ListOtherFolders(const CUserSet& user);
/// The same folders behind JOB, as the file manager's tabs show them.
std::vector<std::string> ListTabFolders(const CUserSet& user);

struct Destination {
  enum Kind { kFolder, kEmail, kDisc };

  Kind kind = kFolder;
  std::filesystem::path folder;
  std::int64_t room = 0;  ///< in kilobytes; that of a disc is known only once it is in the recorder
};

/// The rows of a list: "Prompt for destination", "e-mail", "Burn to CD", "Browse..", then the
/// folders.
std::vector<std::string> ListDestinations(const std::vector<std::string>& folders);

using BrowseFolder = std::function<bool(std::filesystem::path& folder)>;

/// What a row of that list means. Nothing when cancelled, or when the user has been told that the
/// folder can't be reached.
std::optional<Destination> ChooseDestination(int row, const std::vector<std::string>& folders,
                                             CUserSet& user, const BrowseFolder& browse);

}  // namespace quorvex
