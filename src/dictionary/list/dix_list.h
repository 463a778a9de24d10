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

/// A place in a dictionary that the user has given a name.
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
  /// An empty entry for a row that isn't there.
  DixEntry EntryAt(int row) const;
  /// 0 in an empty list.
  int CurrentRow() const { return RowOf(current_); }
  std::optional<DixEntry> CurrentEntry() const;
  /// After the dictionary has changed: where the current entry is gone, its row stays current.
  void FollowChanges();

  void SetOrder(DixSortKind kind, bool ascending);
  /// As a click on a heading does: the same column again turns the order round.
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
  /// Makes the row the current one. That is a jump, from which GoToLastEditPoint leads back.
  void SelectRow(int row);
  /// Goes to the entry with this key, or to the next in steno order.
  void SelectEntry(const DixEntry& entry);
  /// Goes to the first text that doesn't sort before this one; does nothing unless sorted by text.
  void SelectText(std::string_view text);
  /// Goes to what is being typed. Letters that follow each other quickly are one search: a text, or
  /// else the keys of a stroke.
  void TypeAhead(char letter, LayoutId layout);
  void NoteEditPoint() { previous_ = PlaceAt(CurrentRow()); }
  void GoToLastEditPoint() { SelectRow(RowOf(previous_)); }

  // --- Marking

  enum class Click { kPlain, kToggle, kExtend };
  void ClickRow(int row, Click click);
  /// Marks the current row or takes its mark; from now on moves leave the marks alone.
  void ToggleMark();
  /// From now on every move marks what lies between here and there.
  void BeginBlock();
  /// Ends both ways of marking and takes all marks.
  void DeselectAll();

  bool IsMarked(int row) const;
  int CountMarked() const { return static_cast<int>(marks_.size()); }
  /// In the order of the list.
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
  Place anchor_;  ///< the other end of a block
  Place previous_;
  std::unordered_set<std::uint32_t> marks_;
  bool keeps_marks_ = false;
  bool marks_block_ = false;
  std::string typed_;
  std::chrono::steady_clock::time_point last_typed_;
};

}  // namespace quorvex
