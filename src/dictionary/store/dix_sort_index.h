#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "dictionary/dix_filter.h"

namespace quorvex {

class DixEntryStore;

/// The results of functions that change or read entries.
enum class DixResult {
  kDone = 0,
  kKeyExists = 1,
  kNoSuchEntry = 2,
  kUndoEmpty = 3,
  kUndoGroupEnd = 4,
  kRedoEmpty = 5,
  kRedoGroupEnd = 6,
  kIndexEmpty = 7,
  kNoSuchPosition = 8,
  kBadFile = 10,
};

/// The columns of a dictionary window, by which its rows can be sorted.
enum class DixSortKind : std::uint8_t {
  kSteno = 1,
  kText = 2,
  kCreated = 3,
  kModified = 4,
  kUsed = 5,
  kUseCount = 6,
  kComment = 7,
  kAIData = 8,   ///< by the length of the AI data
  kStrokes = 9,  ///< by the length of the key
  kWords = 10,   ///< by the number of blanks in the text
};

struct DixSort {
  DixSortKind kind = DixSortKind::kSteno;
  bool ascending = true;
  std::string steno_filter;  ///< regular expressions, see DixFilter
  std::string text_filter;

  bool operator==(const DixSort&) const = default;
};

/// The entries of a store in a certain order, with a filter only those that match it. Positions are
/// rows as a window shows them: the last entry of an ascending index is row 0 of a descending one.
/// The index follows every change of the store; another order or filter takes effect when it is
/// next read.
class DixSortIndex {
 public:
  /// For Find: only an entry with the same key will do, in an index by text one with the same text.
  static constexpr unsigned kExactMatch = 0x1000;

  DixSortIndex(DixEntryStore& store, bool is_main);
  DixSortIndex(const DixSortIndex&) = delete;
  DixSortIndex& operator=(const DixSortIndex&) = delete;

  void SetSort(const DixSort& sort);
  DixSort GetSort() const;

  int GetCount();
  /// Copies the entry of a row into `entry`, which stays as it is when there is no such row.
  DixResult GetEntryAt(int position, DixEntry& entry);
  /// The id of the entry in a row; 0 when there is no such row.
  std::uint32_t GetIdAt(int position);
  /// The ids of all rows from this one on, for work that moves rows as it goes.
  std::vector<std::uint32_t> GetIds(int first_position = 0);
  /// The row of the entry with this id; 0 when the index doesn't have it.
  int PositionOfId(std::uint32_t id);
  /// The position of the first entry that doesn't sort before the probe; -1 when all do. It is
  /// counted in ascending order, whatever the direction of the index.
  int Find(const DixEntry& probe, unsigned flags = 0);

  /// Deletes the entry of a row. `flags` are those of DixEntryStore.
  DixResult DeleteAt(int position, unsigned flags = 0);
  /// Deletes the entry of a row, but keeps the row until DixEntryStore::MarkAllIndexesStale. So
  /// further rows can be deleted by the positions that they had.
  DixResult MarkDeletedAt(int position, unsigned flags = 0);

 private:
  friend class DixEntryStore;

  bool HasRow(int position) const;
  /// Converts a row to an index into `ids_`, and back.
  std::size_t Turn(int position) const;
  void Refresh();
  /// The place of an entry in `ids_`, or where it would have to be inserted.
  std::vector<std::uint32_t>::iterator PlaceOf(std::uint32_t id);
  void Insert(std::uint32_t id);
  void Remove(std::uint32_t id);
  bool SortsByUse() const;

  DixEntryStore& store_;
  const bool is_main_;
  DixSort sort_;
  DixFilter filter_;
  bool stale_ = true;
  std::vector<std::uint32_t> ids_;  ///< in ascending order; where entries are equal, by id
};

}  // namespace quorvex
