#pragma once

#include <optional>
#include <string>
#include <vector>

namespace quorvex {

class CParagraph;
class CUserSet;

/// Stored passages, transcripts in the folder AUTOBLOCK, that are offered while the reporter writes
/// their beginning.
class AutoBlocks {
 public:
  /// Reads the files that have changed since the last translation.
  void LoadAutoBlocks(CUserSet& user, bool show_progress);

  /// Offers the passages that begin like the paragraph. Returns a numbered line for each.
  std::string FindAutoBlocks(const CParagraph& paragraph);

  /// The name of the passage that is offered under this number.
  std::optional<std::string> GetOffered(int number) const;

 private:
  const CUserSet* user_ = nullptr;  ///< holds the passages' beginnings; null without the folder
  std::vector<std::string> offered_;
};

}  // namespace quorvex
