#pragma once

#include "writers/machines/machine_writer.h"
#include "writers/machines/notes_file_reader.h"

namespace quorvex {

// Machines that send their strokes as characters.

/// Accuwriter: a line of steno text for each stroke.
class CWriterAC : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterAC() override { Close(); }

 protected:
  void Listen() override;
};

/// Foniks: steno text between braces.
class CWriterFN : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterFN() override { Close(); }

 protected:
  void Listen() override;
  void OnLinkLost() override { frame_.clear(); }

 private:
  std::string frame_;  ///< from its opening brace on
};

class FoniksStoredNotes : public NotesFileReader {
 public:
  explicit FoniksStoredNotes(WriterOptions options);

 protected:
  std::vector<Stroke> Decode(const std::filesystem::path& path, std::string_view content) override;
};

/// Grandjean: a letter for each key, "A" for the first, and a blank behind the stroke.
class CWriterGJ : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterGJ() override { Close(); }

 protected:
  void Listen() override;
};

}  // namespace quorvex
