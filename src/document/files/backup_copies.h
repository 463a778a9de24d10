#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "core/result.h"

namespace quorvex {

/// Every full save with a backup leaves a copy in the user's folder BACKUP, ten at most: SMITH.bk0
/// is the newest of SMITH.qvx. A second transcript SMITH from another folder gets SMITH.bkb0. A
/// hidden note beside each such series says where its transcript is, since a damaged file can't
/// tell which of them is its own.
class BackupCopies {
 public:
  /// `created` is the transcript's time of creation; empty when that isn't known.
  BackupCopies(std::filesystem::path folder, const std::filesystem::path& transcript,
               std::u16string created);

  /// The copy holds `start` and then `content`.
  Result Add(std::string_view content, std::string_view start = {}) const;
  /// Lets the copies follow their transcript, which has been given another name.
  void FollowTo(const std::filesystem::path& renamed) const;
  /// Gives up the copies of a transcript that was here before: a new one begins, and they aren't
  /// its own.
  void Disown() const;

  struct Copy {
    std::filesystem::path file;
    bool is_certain = false;
    std::filesystem::path origin;  ///< where its transcript was; empty when that isn't known
  };
  /// Copies that may be of this transcript: the certain ones first, and of each kind the latest.
  std::vector<Copy> Find() const;

 private:
  std::string FindSeries() const;
  bool IsElsewhere(const std::filesystem::path& origin) const;
  std::filesystem::path CopyPath(const std::string& series, char digit) const;
  std::filesystem::path NotePath(const std::string& series) const;
  std::filesystem::path ReadOrigin(const std::string& series) const;
  void NoteOrigin(const std::string& series) const;

  std::filesystem::path folder_;
  std::filesystem::path transcript_;
  std::u16string created_;
};

/// Leaves a copy of a transcript that is about to be replaced, unless one of the copies is the
/// same. A damaged one is kept too.
Result KeepPresentVersion(const std::filesystem::path& backup_folder,
                          const std::filesystem::path& transcript);

}  // namespace quorvex
