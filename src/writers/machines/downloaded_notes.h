#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "core/result.h"
#include "core/steno/steno.h"
#include "writers/stored_notes.h"

namespace quorvex {

/// What has come out of a machine's memory: a file for each recording, three bytes a stroke. The
/// files lie in a private folder, which goes with this object.
class DownloadedNotes {
 public:
  DownloadedNotes() = default;
  ~DownloadedNotes();
  DownloadedNotes(const DownloadedNotes&) = delete;
  DownloadedNotes& operator=(const DownloadedNotes&) = delete;

  void Add(const StenoKeys& keys);
  /// The next strokes belong to another file. False when this one has none.
  bool EndRecording();
  /// The present recording lacks strokes, and its line says so.
  void MarkIncomplete() { recordings_.back().is_whole = false; }
  bool IsWhole() const;
  int strokes() const { return strokes_; }

  /// Writes NAME.000, NAME.001 and so on, and lists those that could be written.
  Result Save(std::string_view name, std::vector<StoredNotes>& listed);

 private:
  struct Recording {
    std::string strokes;
    bool is_whole = true;
  };

  Result MakeFolder();

  std::vector<Recording> recordings_{1};
  int strokes_ = 0;
  std::filesystem::path folder_;
};

}  // namespace quorvex
