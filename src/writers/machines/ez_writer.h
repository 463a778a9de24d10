#pragma once

#include "writers/machines/machine_writer.h"
#include "writers/machines/notes_file_reader.h"

namespace quorvex {

/// The EZ Writer: a stroke is a sync byte and three bytes of keys.
class CWriterEZ : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterEZ() override { Close(); }

 protected:
  void Converse() override;
  bool Greet() override;
  bool BeginRealtime() override;
  void Listen() override;

 private:
  bool ReadMemory();
  /// Receives strokes until a run of zeros or a silence.
  void ReceiveStrokes(Time silence);
  void ReceiveMarkedStroke();
  bool HasSentAll();
};

class EzStoredNotes : public NotesFileReader {
 public:
  using NotesFileReader::NotesFileReader;

 protected:
  std::vector<Stroke> Decode(const std::filesystem::path& path, std::string_view content) override;
};

}  // namespace quorvex
