#pragma once

#include "writers/stenograph/stored_file.h"
#include "writers/writer.h"

namespace quorvex {

/// Notes that machines of this family have stored in a folder, with their times and sound.
class StenographStoredNotes : public CWriter {
 public:
  using CWriter::CWriter;

  bool OpenStoredFile(std::size_t index) override;
  void ReadStoredStrokes(int first, int count) override;
  void CloseNotesFile() override;

 protected:
  void DecodeBuffer() override;

 private:
  stenograph::TimeFile times_;
  int next_stroke_ = 0;
};

}  // namespace quorvex
