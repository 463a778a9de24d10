#pragma once

#include <filesystem>
#include <optional>
#include <string_view>
#include <vector>

#include "writers/writer.h"

namespace quorvex {

/// Notes that a machine has stored as files in a folder. A file is decoded whole when it is opened,
/// so no stroke is cut by the end of a read.
class NotesFileReader : public CWriter {
 public:
  using CWriter::CWriter;

  bool OpenStoredFile(std::size_t index) override;
  void ReadStoredStrokes(int first, int count) override;
  void CloseNotesFile() override { strokes_.clear(); }

 protected:
  struct Stroke {
    StenoKeys keys;
    std::optional<StrokeTime> time = {};
    std::int32_t milliseconds = 0;
  };

  virtual std::vector<Stroke> Decode(const std::filesystem::path& path,
                                     std::string_view content) = 0;

  /// The file of the same name with another extension, in any letter case; empty when there is
  /// none.
  static std::filesystem::path FindCompanion(const std::filesystem::path& notes,
                                             std::string_view extension);
  /// The content of such a file; empty when there is none.
  static std::string ReadCompanion(const std::filesystem::path& notes, std::string_view extension);
  // While notes are being written, these copy what lies beside the stored ones under their name: a
  // recording to the jobs, the shadows of the keys to where those notes are.
  void CopyRecording(const std::filesystem::path& notes) const;
  void CopyShadows(const std::filesystem::path& notes) const;

 private:
  void CopyCompanion(const std::filesystem::path& notes, std::string_view extension,
                     const std::string& name) const;

  std::vector<Stroke> strokes_;
};

}  // namespace quorvex
