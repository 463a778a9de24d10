#pragma once

#include <atomic>
#include <vector>

#include "writers/machines/machine_writer.h"
#include "writers/machines/notes_file_reader.h"
#include "writers/machines/stenoram_packets.h"
#include "writers/writer_questions.h"

namespace quorvex {

/// StenoRAM II to Vision. The machine only answers: it is asked how many strokes it holds, and then
/// for those that are new, so a lost or damaged answer costs time but no stroke.
class CWriterSR : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterSR() override { Close(); }

  void ResumeLink() override;

 protected:
  void Converse() override;
  bool Greet() override;
  bool BeginRealtime() override;
  void Listen() override;
  void FetchLast() override;
  bool CanRepeat() const override { return true; }

 private:
  /// Sends a request, and returns the data of the answer; nothing when none comes or it is damaged.
  std::optional<std::string> Exchange(const std::string& request, stenoram::ReplyType type);
  std::optional<int> GetStrokeCount();
  bool AskForCount();
  std::optional<std::vector<StenoKeys>> RequestStrokes(int first, int count);
  KeptStrokes Reader();
  bool FollowCount(int total);
  bool FollowFile(bool was_cleared);
  bool FetchNewStrokes(Deadline asked);
  bool ReadMemory();

  Time pacing_{};  ///< behind each byte, for machines that can't keep up
  int total_ = 0;
  int next_stroke_ = 0;
  int failures_ = 0;  ///< in a row
  std::atomic<WriterStart> start_again_ = WriterStart::kOther;
};

/// The same records in files, with the times of their strokes to the minute.
class StenoRamStoredNotes : public NotesFileReader {
 public:
  using NotesFileReader::NotesFileReader;

 protected:
  std::vector<Stroke> Decode(const std::filesystem::path& path, std::string_view content) override;
};

}  // namespace quorvex
