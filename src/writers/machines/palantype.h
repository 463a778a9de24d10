#pragma once

#include "writers/machines/machine_writer.h"
#include "writers/machines/notes_file_reader.h"

namespace quorvex {

/// The Palantype machine. It is polled, and answers with frames of four inverted bytes.
class CWriterPT : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterPT() override { Close(); }

 protected:
  bool BeginRealtime() override;
  void Listen() override;
  void FetchLast() override { Listen(); }
  void OnLinkLost() override { frame_.clear(); }

 private:
  /// Takes a received byte. True when it has completed a stroke.
  bool AddByte(std::uint8_t byte);

  bool is_in_step_ = false;  ///< a byte between frames has been seen
  std::string frame_;
};

/// Its notes are steno text with a marker before each stroke.
class PalantypeStoredNotes : public NotesFileReader {
 public:
  using NotesFileReader::NotesFileReader;

 protected:
  std::vector<Stroke> Decode(const std::filesystem::path& path, std::string_view content) override;
};

/// PalanScribe is polled, too, and sends steno text with a blank behind each stroke.
class CWriterPS : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterPS() override { Close(); }

 protected:
  void Listen() override;
  void FetchLast() override { Listen(); }
  void OnLinkLost() override { text_.clear(); }

 private:
  std::string text_;
};

}  // namespace quorvex
