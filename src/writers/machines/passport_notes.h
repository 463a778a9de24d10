#pragma once

#include "writers/machines/notes_file_reader.h"

namespace quorvex {

/// When a Passport's recorder ran, from the ".pnf" file beside its notes. Moments are milliseconds
/// since 1601.
class PassportAudioLog {
 public:
  /// `text` is the file's content, in UTF-16.
  explicit PassportAudioLog(std::string_view text);

  /// Where a moment lies in the recording. Without a log it runs from the first moment asked for.
  std::int64_t GetAudioPosition(std::int64_t moment);

 private:
  struct Entry {
    std::int64_t moment;
    bool is_stop;
  };

  std::int64_t RecordedBefore(std::int64_t moment) const;

  std::vector<Entry> entries_;
  std::uint32_t audio_size_ = 0;
};

/// A Passport's ".pnt" files, with the times of their strokes and their recordings.
class PassportStoredNotes : public NotesFileReader {
 public:
  explicit PassportStoredNotes(WriterOptions options);

 protected:
  std::vector<Stroke> Decode(const std::filesystem::path& path, std::string_view content) override;
};

}  // namespace quorvex
