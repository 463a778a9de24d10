#pragma once

#include <cstddef>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "writers/dictionaries/steno_dict_entry.h"

namespace quorvex {

/// The dictionary file of a Passport writer (".pdx"), held whole in memory: a header, a table of
/// offsets in the order of the keys, and the entries in the order in which they came. What is
/// deleted or replaced only loses its place in the table.
///
/// Whatever returns false has told the user.
class StenoDict {
 public:
  /// Makes the file, empty, when there is none.
  bool Open(const std::filesystem::path& path);
  /// Writes the file if it has changed, whole or not at all. Changes that aren't closed are lost.
  bool Close();
  bool IsOpen() const { return !image_.empty(); }
  const std::filesystem::path& path() const { return path_; }

  int GetCount() const;
  /// The entry is cleared when there is no such one, or it is damaged.
  bool ReadEntry(int index, StenoDictEntry& entry) const;
  /// The place of the entry with these strokes. When there is none, it is -1 if `exact`, else the
  /// place where the entry belongs.
  int FindIndex(const StenoDictEntry& entry, bool exact) const;
  /// Finds the longest key with which the entry's strokes begin. Returns how many strokes it has,
  /// and gives the entry its text. `more` says that the key has all of the strokes, and that a
  /// longer key begins with them, too.
  int FindLongestMatch(StenoDictEntry& entry, bool& more) const;

  /// Adds an entry, or puts it in the place of one with the same strokes. It needs a stroke and a
  /// text.
  bool AddEntry(const StenoDictEntry& entry);
  bool ReplaceAt(int index, const StenoDictEntry& entry);
  void DeleteAt(int index);
  void DeleteEntry(const StenoDictEntry& entry) { DeleteAt(FindIndex(entry, true)); }

 private:
  struct Record {
    std::string_view whole;
    std::string_view key;
    std::string_view text;
  };

  bool ParseHeader();
  std::size_t Field(std::size_t at) const;
  void SetField(std::size_t at, std::size_t value);
  std::size_t Slot(int index) const;
  std::optional<Record> RecordAt(std::size_t offset) const;
  /// The key of an entry; empty when there is no such entry.
  std::string_view KeyAt(int index) const;
  int PlaceOf(std::string_view key) const;
  bool CanStore(const StenoDictEntry& entry) const;
  bool MakeRoomInTable();

  std::filesystem::path path_;
  std::string image_;
  bool made_ = false;
  bool changed_ = false;
};

}  // namespace quorvex
