#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// A file of definitions: the number of records and the place of each, as 32-bit numbers with the
/// low byte first, then the records. A record is the length of its headword in one byte, the
/// headword and the text. They are sorted by the headword in small letters, then as it is written.
class DefinitionReader {
 public:
  /// False when a file is open already, or when this one isn't a file of definitions.
  bool Open(const std::filesystem::path& file);
  void Reset();

  int record_count() const { return static_cast<int>(offsets_.size()); }
  /// The index of the word's record; otherwise of the record that would follow it, or of the last
  /// one. 0 when the file has no records.
  int FindWord(std::string_view word);
  /// The bytes of a record; empty when the index is out of range.
  std::string ReadRecord(int index);
  std::string ReadHeadword(int index);

 private:
  bool ReadTable();

  std::ifstream file_;
  std::uint64_t file_size_ = 0;
  std::vector<std::uint32_t> offsets_;
};

std::string_view HeadwordOf(std::string_view record);

}  // namespace quorvex
