#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "core/result.h"

namespace quorvex {

/// The copies of a transcript in the user's folder BACKUP. Every full save with a backup adds one,
/// ten at most: SMITH.bk0 is the newest of SMITH.qvx. The copies of a second transcript SMITH, from
/// another folder, are named SMITH.bkb0 and so on. A hidden note beside each series tells where its
/// transcript is; without it, nobody could say which series belongs to a transcript that is
/// damaged.
class BackupCopies {
 public:
  /// `created` is the time at which the transcript was created; empty when it isn't known.
  BackupCopies(std::filesystem::path folder, const std::filesystem::path& transcript,
               std::u16string created);

  /// Adds a copy, which holds `start` followed by `content`.
  Result Add(std::string_view content, std::string_view start = {}) const;
  /// Keeps the copies with their transcript, which has been renamed.
  void FollowTo(const std::filesystem::path& renamed) const;
  /// Detaches the copies of an earlier transcript from this path, since a new transcript begins
  /// there.
  void Disown() const;

  struct Copy {
    std::filesystem::path file;
    bool is_certain = false;
    std::filesystem::path origin;  ///< where its transcript was; empty when that isn't known
  };
  /// The copies that may belong to this transcript: first those that certainly do, and in both
  /// groups the newest first.
  std::vector<Copy> Find() const;
  /// The last copies of the times that the transcript was open before, the newest first. They stay
  /// when their numbers go, a few of them: somebody may have got the transcript as it was then.
  std::vector<std::filesystem::path> FindEarlier() const;
  /// The other transcript that a copy was made of: where it is, or where it was if this one has its
  /// name by now. Empty if it is this one.
  std::filesystem::path FindOther(const std::filesystem::path& copy) const;

 private:
  std::string FindSeries() const;
  bool IsElsewhere(const std::filesystem::path& origin, const std::filesystem::path& copy) const;
  std::filesystem::path CopyPath(const std::string& series, char digit) const;
  std::filesystem::path NotePath(const std::string& series) const;
  std::filesystem::path ReadOrigin(const std::string& series) const;
  void NoteOrigin(const std::string& series) const;
  std::filesystem::path EarlierPath(const std::string& series, char mark) const;
  void KeepLastOfOpening(const std::string& series) const;

  std::filesystem::path folder_;
  std::filesystem::path transcript_;
  std::u16string created_;
};

/// Leaves a copy of a transcript that is about to be replaced, unless one of the copies is the
/// same. A damaged one is kept too.
Result KeepPresentVersion(const std::filesystem::path& backup_folder,
                          const std::filesystem::path& transcript);

}  // namespace quorvex
