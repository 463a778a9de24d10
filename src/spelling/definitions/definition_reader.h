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
  /// False when one is open already, or this is no such file.
  bool Open(const std::filesystem::path& file);
  void Reset();

  int record_count() const { return static_cast<int>(offsets_.size()); }
  /// The word's record, or else the one that would follow it, or else the last; 0 without any.
  int FindWord(std::string_view word);
  /// Empty when there is no such record.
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
