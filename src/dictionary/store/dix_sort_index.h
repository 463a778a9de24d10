#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "dictionary/dix_filter.h"

namespace quorvex {

class DixEntryStore;

/// What the operations on entries answer.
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
  kAIData = 8,   ///< its length
  kStrokes = 9,  ///< the length of the key
  kWords = 10,   ///< the number of blanks in the text
};

struct DixSort {
  DixSortKind kind = DixSortKind::kSteno;
  bool ascending = true;
  std::string steno_filter;  ///< regular expressions, see DixFilter
  std::string text_filter;

  bool operator==(const DixSort&) const = default;
};

/// The entries of a store in some order, perhaps only those that pass a filter. Positions are rows
/// as a window shows them, so that the last entry of an ascending index is row 0 of a descending
/// one. Follows every change of the store; a new sort or filter takes effect with the next read.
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
  /// Copies the entry of a row; leaves `entry` alone when there is no such row.
  DixResult GetEntryAt(int position, DixEntry& entry);
  /// 0 for a row that isn't there.
  std::uint32_t GetIdAt(int position);
  /// Of all rows from this one on, for work that moves rows as it goes.
  std::vector<std::uint32_t> GetIds(int first_position = 0);
  /// The row of an entry; 0 when this index doesn't list it.
  int PositionOfId(std::uint32_t id);
  /// Where the first entry stands that doesn't sort below the probe, counted in ascending order
  /// whatever the direction; -1 when all do.
  int Find(const DixEntry& probe, unsigned flags = 0);

  /// Deletes the entry of a row. `flags` are those of DixEntryStore.
  DixResult DeleteAt(int position, unsigned flags = 0);
  /// The same, but the row stays until DixEntryStore::MarkAllIndexesStale, so that further rows can
  /// be deleted by the positions they had.
  DixResult MarkDeletedAt(int position, unsigned flags = 0);

 private:
  friend class DixEntryStore;

  bool HasRow(int position) const;
  /// From a row to a place among the ids and back.
  std::size_t Turn(int position) const;
  void Refresh();
  /// Where an entry stands among the ids, or would stand.
  std::vector<std::uint32_t>::iterator PlaceOf(std::uint32_t id);
  void Insert(std::uint32_t id);
  void Remove(std::uint32_t id);
  bool SortsByUse() const;

  DixEntryStore& store_;
  const bool is_main_;
  DixSort sort_;
  DixFilter filter_;
  bool stale_ = true;
  std::vector<std::uint32_t> ids_;  ///< in ascending order, equal entries by id
};

}  // namespace quorvex
