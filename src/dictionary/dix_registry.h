#pragma once

#include <filesystem>
#include <map>
#include <memory>

#include "dictionary/dix_doc.h"

namespace quorvex {

/// The dictionaries that are open. A file has one document, however many windows, transcripts and
/// sessions use it; each of them holds a lease on that document. Only for the engine's thread.
class DixRegistry {
 public:
  using Lease = std::shared_ptr<CDixDoc>;

  explicit DixRegistry(std::shared_ptr<const DixOptions> options = {});

  /// Sets the options for dictionaries that are open and for those opened later.
  void SetOptions(std::shared_ptr<const DixOptions> options);

  /// The document of a file, opened now if it isn't yet; nothing when that failed, which the user
  /// has been told.
  Lease Open(const std::filesystem::path& path);
  /// The document of a file; null when it isn't open.
  Lease FindOpen(const std::filesystem::path& path) const;
  /// Gives a lease back. The last one saves and closes the dictionary. It closes even when saving
  /// fails: the changes wait in the journal for the next time, or in a copy elsewhere.
  void Close(Lease& lease);
  /// To be called when the user turns to another program. See CDixDoc::SaveForOthers.
  void SaveForOthers();
  /// See CDixDoc::TakeInOthers. Not while somebody writes with them.
  void TakeInOthers();

 private:
  std::map<std::filesystem::path, std::weak_ptr<CDixDoc>> open_;
  std::shared_ptr<const DixOptions> options_;
};

}  // namespace quorvex
