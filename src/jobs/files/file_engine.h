#pragma once

#include <filesystem>
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "core/files/file_version.h"
#include "core/result.h"

namespace quorvex {

// Copies, moves, renames and deletes files for the user: with questions, progress and Cancel. Every
// failure has been shown when a call returns, and no file is ever half written.

enum class FileOutcome {
  kNotReached,  ///< the work had stopped before it, or was cancelled in its midst
  kDone,
  kSkipped,  ///< the user kept what was there
  kFailed,
};

struct FileTransfer {
  std::filesystem::path source;
  std::filesystem::path target;  ///< an existing file in another letter case counts as this one
};

/// What became of each file, in the order in which they were given.
struct FileReport {
  std::vector<FileOutcome> outcomes;

  int Count(FileOutcome outcome) const;
  bool IsAllDone() const;
  /// Whether nothing failed and nothing was cancelled, though the user may have left files out.
  bool IsComplete() const;
};

/// Frees a file from the program's own use. False when it stays in use.
using ReleaseFile = std::function<bool(const std::filesystem::path& file)>;

struct TransferRules {
  bool move = false;
  /// An older copy gives way to its newer one for good, whatever either of them has redacted, and
  /// without a question where it surely is one. What is overwritten otherwise goes into the recycle
  /// bin, where there is one.
  bool renews_backup = false;
  bool ask_before_overwriting = true;
  /// Called before an existing file is written over; one that stays in use is skipped.
  ReleaseFile release_target = {};
  int caption_id = 0;  ///< of the progress window, if "Copying.." or "Moving.." won't do
};

/// Texts that the user keeps where those of other jobs with their names come. Notes, sound and
/// words of these would pass for theirs if they have none.
class KeptTexts {
 public:
  /// To be told of every file that stays, and of what has come.
  void Add(const std::filesystem::path& target, const std::filesystem::path& coming);
  bool HaveNoUseFor(const std::filesystem::path& target) const;

 private:
  std::set<std::string> files_;  ///< the names that such files have
};

/// The files under their own names in another folder.
std::vector<FileTransfer> IntoFolder(const std::vector<std::filesystem::path>& files,
                                     const std::filesystem::path& folder);

/// Copies or moves files. After a failure the user can try again; otherwise the work stops there.
FileReport TransferFiles(const std::vector<FileTransfer>& files, const TransferRules& rules = {});

/// Whether a file may be written where one may be already: asks, and releases the old one. One that
/// is newer stays unless the user says otherwise. `source` is the file that comes, if it is one.
enum class Overwriting { kGoOn, kSkip, kStop };
Overwriting PrepareTarget(const std::filesystem::path& target, const FileVersion& coming,
                          const TransferRules& rules, const std::filesystem::path& source = {});
/// Puts the file that is about to be overwritten into the recycle bin, if the rules want it. To be
/// called right before the target is written, on any thread.
void KeepOverwritten(const std::filesystem::path& target, const FileVersion& coming,
                     const TransferRules& rules);

/// Deletes files, into the recycle bin or for good. Asks only about a file that the bin doesn't
/// take.
FileReport DeleteFiles(const std::vector<std::filesystem::path>& files, bool to_trash);

/// Renames that stand or fall together.
class RenameBatch {
 public:
  /// Fails where the name is taken, in whatever letter case. The caller tells the user.
  Result Rename(const std::filesystem::path& from, const std::filesystem::path& to);
  /// Gives every file its old name back, and tells of one that it can't.
  void RollBack();

 private:
  std::vector<FileTransfer> done_;
};

}  // namespace quorvex
