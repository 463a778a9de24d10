#include "spelling/definitions/definition_reader.h"

#include <algorithm>
#include <utility>

#include "core/files/bytes.h"

namespace quorvex {
namespace {

constexpr std::size_t kNumberSize = 4;

/// How the file sorts its headwords. It doesn't depend on a code page: only A to Z are lowered.
std::pair<std::string, std::string> SortKey(std::string_view word) {
  std::string lowered(word);
  for (char& c : lowered) {
    if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
  }
  return {lowered, std::string(word)};
}

}  // namespace

bool DefinitionReader::Open(const std::filesystem::path& file) {
  if (file_.is_open()) return false;
  std::error_code error;
  file_size_ = std::filesystem::file_size(file, error);
  if (!error) file_.open(file, std::ios::binary);
  if (file_.is_open() && ReadTable()) return true;
  Reset();
  return false;
}

/// Lists of deleted words have the same extension, so every number of the table is checked before
/// the file counts as one of definitions.
bool DefinitionReader::ReadTable() {
  std::string bytes(kNumberSize, '\0');
  if (!file_.read(bytes.data(), std::ssize(bytes))) return false;
  const std::uint64_t table_size = NumberAt(bytes, 0, kNumberSize) * kNumberSize;
  const std::uint64_t first_record = kNumberSize + table_size;
  if (first_record > file_size_) return false;
  bytes.resize(table_size);
  if (!file_.read(bytes.data(), std::ssize(bytes))) return false;
  for (std::size_t at = 0; at < table_size; at += kNumberSize) {
    offsets_.push_back(static_cast<std::uint32_t>(NumberAt(bytes, at, kNumberSize)));
  }
  return offsets_.empty() || (std::ranges::is_sorted(offsets_) &&
                              offsets_.front() >= first_record && offsets_.back() <= file_size_);
}

void DefinitionReader::Reset() {
  file_ = std::ifstream();
  offsets_.clear();
}

int DefinitionReader::FindWord(std::string_view word) {
  const auto sought = SortKey(word);
  int low = 0;
  for (int high = record_count() - 1; low < high;) {
    const int middle = low + (high - low) / 2;
    if (SortKey(ReadHeadword(middle)) < sought) {
      low = middle + 1;
    } else {
      high = middle;
    }
  }
  // If only the capitals differ, the record before is the better answer: for "paris" that is
  // "Paris", and not the word that follows it.
  const auto is_same = [&](int index) {
    return SortKey(ReadHeadword(index)).first == sought.first;
  };
  return low > 0 && !is_same(low) && is_same(low - 1) ? low - 1 : low;
}

std::string DefinitionReader::ReadRecord(int index) {
  if (index < 0 || index >= record_count()) return {};
  const std::uint64_t end = index + 1 < record_count() ? offsets_[index + 1] : file_size_;
  std::string record(end - offsets_[index], '\0');
  file_.clear();
  file_.seekg(offsets_[index]);
  return file_.read(record.data(), std::ssize(record)) ? record : std::string();
}

std::string DefinitionReader::ReadHeadword(int index) {
  return std::string(HeadwordOf(ReadRecord(index)));
}

std::string_view HeadwordOf(std::string_view record) {
  return record.empty() ? record : record.substr(1, static_cast<unsigned char>(record.front()));
}

}  // namespace quorvex
