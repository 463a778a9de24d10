#include "dictionary/list/dix_list.h"

#include <algorithm>

#include "core/time/clock.h"

namespace quorvex {
namespace {

constexpr std::chrono::seconds kTypingPause{1};
/// With more marks than this, going through all rows is quicker than looking for each marked entry.
constexpr std::size_t kFewMarks = 1000;

}  // namespace

DixList::DixList(CDixDoc& dictionary)
    : dictionary_(dictionary), index_(dictionary.store().CreateIndex()) {
  GoTo(0, false);
}

DixList::~DixList() { dictionary_.store().DestroyIndex(index_); }

// Rows --------------------------------------------------------------------------------------------

DixEntry DixList::EntryAt(int row) const {
  DixEntry entry;
  index_.GetEntryAt(row, entry);
  return entry;
}

std::optional<DixEntry> DixList::CurrentEntry() const {
  if (GetRowCount() == 0) return {};
  return EntryAt(CurrentRow());
}

int DixList::Clamped(int row) const { return std::max(0, std::min(row, GetRowCount() - 1)); }

DixList::Place DixList::PlaceAt(int row) const {
  if (GetRowCount() == 0) return {};
  row = Clamped(row);
  return {row, index_.GetIdAt(row)};
}

std::optional<int> DixList::FindRow(std::uint32_t id) const {
  const int row = index_.PositionOfId(id);
  if (GetRowCount() == 0 || index_.GetIdAt(row) != id) return {};
  return row;
}

int DixList::RowOf(const Place& place) const {
  const std::optional<int> row = place.id ? FindRow(*place.id) : std::nullopt;
  return row ? *row : Clamped(place.row);
}

void DixList::FollowChanges() {
  const bool wants_mark = !marks_.empty() || !current_.id;
  const std::vector<int> rows = MarkedRows();
  if (rows.size() != marks_.size()) {
    marks_.clear();
    for (const int row : rows) MarkRows(row, row);
  }
  current_ = PlaceAt(CurrentRow());
  if (wants_mark && marks_.empty()) {
    keeps_marks_ = marks_block_ = false;
    GoTo(current_.row, false);
  }
}

void DixList::SetOrder(DixSortKind kind, bool ascending) {
  DixSort sort = index_.GetSort();
  sort.kind = kind;
  sort.ascending = ascending;
  index_.SetSort(sort);
  GoTo(CurrentRow(), false);
}

void DixList::SortByColumn(DixSortKind kind) {
  const DixSort sort = index_.GetSort();
  SetOrder(kind, sort.kind != kind || !sort.ascending);
}

void DixList::SetFilters(std::string steno_pattern, std::string text_pattern) {
  DixSort sort = index_.GetSort();
  sort.steno_filter = std::move(steno_pattern);
  sort.text_filter = std::move(text_pattern);
  index_.SetSort(sort);
  DeselectAll();
  SelectRow(0);
}

bool DixList::IsFiltered() const {
  const DixSort sort = index_.GetSort();
  return !sort.steno_filter.empty() || !sort.text_filter.empty();
}

// Moving ------------------------------------------------------------------------------------------

void DixList::GoTo(int row, bool extend) {
  current_ = PlaceAt(row);
  if (!extend && !marks_block_) anchor_ = current_;
  if (!keeps_marks_) marks_.clear();
  if (!keeps_marks_ || extend || marks_block_) MarkRows(RowOf(anchor_), current_.row);
}

void DixList::MoveCursor(Move move, bool extend, Screen screen) {
  const int row = CurrentRow();
  const auto target = [&] {
    switch (move) {
      case Move::kUp:
        return row - 1;
      case Move::kDown:
        return row + 1;
      case Move::kPageUp:
        return row - screen.rows;
      case Move::kPageDown:
        return row + screen.rows;
      case Move::kFirst:
        return 0;
      case Move::kLast:
        return GetRowCount() - 1;
      case Move::kScreenTop:
        return screen.top_row;
      case Move::kScreenBottom:
        return screen.top_row + screen.rows - 1;
    }
    return row;
  };
  GoTo(target(), extend);
}

void DixList::SelectRow(int row) {
  NoteEditPoint();
  GoTo(row, false);
}

/// The row where the probe stands, or where it would stand in this list's order.
int DixList::RowNear(const DixEntry& probe) const {
  const int last = GetRowCount() - 1;
  const int found = index_.Find(probe);
  const int position = found < 0 ? last : found;
  return index_.GetSort().ascending ? position : last - position;
}

void DixList::SelectEntry(const DixEntry& entry) {
  if (index_.GetSort().kind == DixSortKind::kSteno) return SelectRow(RowNear(entry));
  DixSortIndex& by_steno = dictionary_.GetIndex();
  const int found = by_steno.Find(entry);
  SelectRow(index_.PositionOfId(by_steno.GetIdAt(found < 0 ? by_steno.GetCount() - 1 : found)));
}

void DixList::SelectText(std::string_view text) {
  if (index_.GetSort().kind != DixSortKind::kText) return;
  DixEntry probe;
  probe.text = text;
  SelectRow(RowNear(probe));
}

void DixList::TypeAhead(char letter, LayoutId layout) {
  const auto now = Clock::Get().Steady();
  if (now - std::exchange(last_typed_, now) > kTypingPause) typed_.clear();
  typed_ += letter;
  if (index_.GetSort().kind == DixSortKind::kText) return SelectText(typed_);
  DixEntry probe;
  probe.AppendStroke({.layout = layout, .keys = DigitsToNumberStroke(typed_, layout)});
  SelectEntry(probe);
}

// Marking -----------------------------------------------------------------------------------------

void DixList::MarkRows(int from, int to) {
  const int last = std::min(std::max(from, to), GetRowCount() - 1);
  for (int row = std::min(from, to); row <= last; ++row) marks_.insert(index_.GetIdAt(row));
}

void DixList::ClickRow(int row, Click click) {
  marks_block_ = false;
  const bool kept_marks = std::exchange(keeps_marks_, click == Click::kToggle);
  GoTo(row, click == Click::kExtend);
  if (click == Click::kToggle) ToggleMark();
  keeps_marks_ = kept_marks;
}

void DixList::ToggleMark() {
  keeps_marks_ = true;
  anchor_ = current_ = PlaceAt(CurrentRow());
  if (current_.id && marks_.erase(*current_.id) == 0) marks_.insert(*current_.id);
}

void DixList::BeginBlock() {
  marks_block_ = true;
  anchor_ = PlaceAt(CurrentRow());
  MarkRows(anchor_.row, anchor_.row);
}

void DixList::DeselectAll() {
  keeps_marks_ = marks_block_ = false;
  anchor_ = current_;
  marks_.clear();
}

bool DixList::IsMarked(int row) const {
  return row >= 0 && row < GetRowCount() && marks_.contains(index_.GetIdAt(row));
}

std::vector<int> DixList::MarkedRows() const {
  std::vector<int> rows;
  if (marks_.size() > kFewMarks) {
    for (int row = 0, count = GetRowCount(); row < count; ++row) {
      if (marks_.contains(index_.GetIdAt(row))) rows.push_back(row);
    }
    return rows;
  }
  for (const std::uint32_t id : marks_) {
    if (const std::optional<int> row = FindRow(id)) rows.push_back(*row);
  }
  std::ranges::sort(rows);
  return rows;
}

std::vector<DixEntry> DixList::MarkedEntries() const {
  std::vector<DixEntry> entries;
  for (const int row : MarkedRows()) entries.push_back(EntryAt(row));
  return entries;
}

}  // namespace quorvex
