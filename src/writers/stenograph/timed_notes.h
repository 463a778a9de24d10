#pragma once

#include "writers/machines/notes_file_reader.h"

namespace quorvex {

/// The ".SGSTN" files of the newer machines: every stroke with its time of day, beside them a
/// recording and a map from that time to the place in the recording.
class StenographTimedNotes : public NotesFileReader {
 public:
  explicit StenographTimedNotes(WriterOptions options);

 protected:
  std::vector<Stroke> Decode(const std::filesystem::path& path, std::string_view content) override;
};

}  // namespace quorvex
