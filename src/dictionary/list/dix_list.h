#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "dictionary/dix_doc.h"

namespace quorvex {

/// An entry that the user has marked with a name to find it again.
struct DixMarker {
  std::string name;
  DixEntry entry;
};

/// The rows of a dictionary as one window lists them: their order and filters, the current one and
/// the marked ones.
///
/// Rows move while the user looks at them, since a translation adds entries and counts their use.
/// So marks stick to entries, never to row numbers: what is deleted is what was marked.
class DixList {
 public:
  explicit DixList(CDixDoc& dictionary);
  ~DixList();
  DixList(const DixList&) = delete;
  DixList& operator=(const DixList&) = delete;

  CDixDoc& dictionary() const { return dictionary_; }
  DixSortIndex& index() const { return index_; }

  // --- Rows

  int GetRowCount() const { return index_.GetCount(); }
  /// The entry of a row; an empty one if there is no such row.
  DixEntry EntryAt(int row) const;
  /// The current row; 0 in an empty list.
  int CurrentRow() const { return RowOf(current_); }
  std::optional<DixEntry> CurrentEntry() const;
  /// To be called after the dictionary has changed. If the current entry was deleted, the one that
  /// is in its row now becomes current.
  void FollowChanges();

  void SetOrder(DixSortKind kind, bool ascending);
  /// Sorts as a click on a column's heading does: the same column again reverses the order.
  void SortByColumn(DixSortKind kind);
  void SetFilters(std::string steno_pattern, std::string text_pattern);
  bool IsFiltered() const;

  // --- Moving

  enum class Move { kUp, kDown, kPageUp, kPageDown, kFirst, kLast, kScreenTop, kScreenBottom };
  struct Screen {
    int top_row = 0;
    int rows = 1;
  };
  void MoveCursor(Move move, bool extend, Screen screen);
  /// Makes the row current. Since this is a jump, GoToLastEditPoint leads back to where it began.
  void SelectRow(int row);
  /// Goes to the entry with this key, or to the next in steno order.
  void SelectEntry(const DixEntry& entry);
  /// Goes to the first entry whose text doesn't sort before this one. Only works while the list is
  /// sorted by text.
  void SelectText(std::string_view text);
  /// Adds a typed letter to the search and goes to what it finds. Letters that follow each other
  /// quickly are one search, for the beginning of a text or for the keys of a stroke.
  void TypeAhead(char letter, LayoutId layout);
  void NoteEditPoint() { previous_ = PlaceAt(CurrentRow()); }
  void GoToLastEditPoint() { SelectRow(RowOf(previous_)); }

  // --- Marking

  enum class Click { kPlain, kToggle, kExtend };
  void ClickRow(int row, Click click);
  /// Marks the current row, or removes its mark. From now on, moving leaves the marks as they are.
  void ToggleMark();
  /// From now on every move marks the rows between this one and the current one.
  void BeginBlock();
  /// Removes all marks, and ends what ToggleMark and BeginBlock have begun.
  void DeselectAll();

  bool IsMarked(int row) const;
  int CountMarked() const { return static_cast<int>(marks_.size()); }
  /// The marked rows in the order of the list.
  std::vector<int> MarkedRows() const;
  std::vector<DixEntry> MarkedEntries() const;

  std::vector<DixMarker> markers;

 private:
  struct Place {
    int row = 0;
    std::optional<std::uint32_t> id;
  };

  int Clamped(int row) const;
  Place PlaceAt(int row) const;
  std::optional<int> FindRow(std::uint32_t id) const;
  int RowOf(const Place& place) const;
  int RowNear(const DixEntry& probe) const;
  void GoTo(int row, bool extend);
  void MarkRows(int from, int to);

  CDixDoc& dictionary_;
  DixSortIndex& index_;
  Place current_;
  Place anchor_;  ///< where a block of marks began; the current row is its other end
  Place previous_;
  std::unordered_set<std::uint32_t> marks_;
  bool keeps_marks_ = false;
  bool marks_block_ = false;
  std::string typed_;
  std::chrono::steady_clock::time_point last_typed_;
};

}  // namespace quorvex
