#include "dictionary/store/dix_sort_index.h"

#include <algorithm>

#include "core/text/strings.h"
#include "dictionary/store/dix_entry_store.h"

namespace quorvex {
namespace {

int CompareNumbers(std::int64_t a, std::int64_t b) { return a < b ? -1 : a > b; }

std::int64_t NumberOf(DixSortKind kind, const DixEntry& entry) {
  switch (kind) {
    case DixSortKind::kCreated:
      return entry.created;
    case DixSortKind::kModified:
      return entry.modified;
    case DixSortKind::kUsed:
      return entry.used;
    case DixSortKind::kUseCount:
      return entry.use_count;
    case DixSortKind::kAIData:
      return static_cast<std::int64_t>(entry.AIData().size());
    case DixSortKind::kStrokes:
      return static_cast<std::int64_t>(entry.key.size());
    case DixSortKind::kWords:
      return static_cast<std::int64_t>(CountChar(entry.text, ' '));
    default:
      return 0;
  }
}

int Compare(DixSortKind kind, const DixEntry& a, const DixEntry& b) {
  switch (kind) {
    case DixSortKind::kSteno:
      if (a.KeyFlags() != b.KeyFlags()) return CompareNumbers(a.KeyFlags(), b.KeyFlags());
      return a.key.compare(b.key);
    case DixSortKind::kText:
      return a.text.compare(b.text);
    case DixSortKind::kComment:
      return a.Comment().compare(b.Comment());
    default:
      return CompareNumbers(NumberOf(kind, a), NumberOf(kind, b));
  }
}

/// An entry while it is sorted. It has the first bytes of the value that is compared, so that the
/// entry itself seldom has to be fetched from memory.
struct Row {
  std::uint64_t first;
  std::uint64_t second;  ///< ends with the value's length, or kMore if the value is longer
  std::uint32_t id;

  static constexpr std::uint64_t kMore = 16;
  bool HasMore() const { return (second & 0xFF) == kMore; }
};

std::uint64_t BigEndian(const unsigned char* bytes) {
  std::uint64_t value = 0;
  for (int i = 0; i < 8; ++i) value = value << 8 | bytes[i];
  return value;
}

Row TextRow(std::string_view lead, std::string_view value, std::uint32_t id) {
  unsigned char bytes[Row::kMore] = {};
  constexpr std::size_t kRoom = sizeof bytes - 1;
  const auto rest = std::ranges::copy(lead, bytes).out;
  std::ranges::copy(value.substr(0, kRoom - lead.size()), rest);
  bytes[kRoom] = static_cast<unsigned char>(std::min(lead.size() + value.size(), sizeof bytes));
  return {BigEndian(bytes), BigEndian(bytes + 8), id};
}

Row MakeRow(DixSortKind kind, const DixEntry& entry, std::uint32_t id) {
  switch (kind) {
    case DixSortKind::kSteno: {
      const char lead[] = {entry.IsTextKey() ? '\1' : '\0', static_cast<char>(entry.GetLayout())};
      return TextRow({lead, sizeof lead}, entry.key, id);
    }
    case DixSortKind::kText:
      return TextRow({}, entry.text, id);
    case DixSortKind::kComment:
      return TextRow({}, entry.Comment(), id);
    default:
      return {static_cast<std::uint64_t>(NumberOf(kind, entry)) ^ (1ull << 63), 0, id};
  }
}

}  // namespace

DixSortIndex::DixSortIndex(DixEntryStore& store, bool is_main) : store_(store), is_main_(is_main) {}

void DixSortIndex::SetSort(const DixSort& sort) {
  const std::lock_guard held(store_.mutex_);
  if (sort.steno_filter != sort_.steno_filter || sort.text_filter != sort_.text_filter) {
    filter_ = DixFilter(sort.steno_filter, sort.text_filter);
    stale_ = true;
  }
  stale_ = stale_ || sort.kind != sort_.kind;
  sort_ = sort;
}

DixSort DixSortIndex::GetSort() const {
  const std::lock_guard held(store_.mutex_);
  return sort_;
}

int DixSortIndex::GetCount() {
  const std::lock_guard held(store_.mutex_);
  Refresh();
  return static_cast<int>(ids_.size());
}

DixResult DixSortIndex::GetEntryAt(int position, DixEntry& entry) {
  const std::lock_guard held(store_.mutex_);
  Refresh();
  if (ids_.empty()) return DixResult::kIndexEmpty;
  if (!HasRow(position)) return DixResult::kNoSuchPosition;
  entry = store_.entries_[ids_[Turn(position)]];
  return DixResult::kDone;
}

std::uint32_t DixSortIndex::GetIdAt(int position) {
  const std::lock_guard held(store_.mutex_);
  Refresh();
  return HasRow(position) ? ids_[Turn(position)] : 0;
}

std::vector<std::uint32_t> DixSortIndex::GetIds(int first_position) {
  const std::lock_guard held(store_.mutex_);
  Refresh();
  std::vector<std::uint32_t> ids;
  for (int row = first_position; HasRow(row); ++row) ids.push_back(ids_[Turn(row)]);
  return ids;
}

int DixSortIndex::PositionOfId(std::uint32_t id) {
  const std::lock_guard held(store_.mutex_);
  Refresh();
  if (id >= store_.entries_.size()) return 0;
  const auto place = PlaceOf(id);
  if (place == ids_.end() || *place != id) return 0;
  return static_cast<int>(Turn(static_cast<int>(place - ids_.begin())));
}

int DixSortIndex::Find(const DixEntry& probe, unsigned flags) {
  const std::lock_guard held(store_.mutex_);
  Refresh();
  const auto place = std::ranges::partition_point(
      ids_, [&](std::uint32_t id) { return Compare(sort_.kind, store_.entries_[id], probe) < 0; });
  if (place == ids_.end()) return -1;
  if (flags & kExactMatch) {
    const DixEntry& found = store_.entries_[*place];
    const bool equal =
        sort_.kind == DixSortKind::kText ? found.text == probe.text : found.key == probe.key;
    if (!equal) return -1;
  }
  return static_cast<int>(place - ids_.begin());
}

DixResult DixSortIndex::DeleteAt(int position, unsigned flags) {
  const std::lock_guard held(store_.mutex_);
  Refresh();
  if (!HasRow(position)) return DixResult::kNoSuchPosition;
  return store_.DeleteEntry(ids_[Turn(position)], flags);
}

DixResult DixSortIndex::MarkDeletedAt(int position, unsigned flags) {
  const std::lock_guard held(store_.mutex_);
  Refresh();
  if (!HasRow(position)) return DixResult::kNoSuchPosition;
  store_.MarkDeleted(ids_[Turn(position)], flags);
  return DixResult::kDone;
}

bool DixSortIndex::HasRow(int position) const {
  return position >= 0 && static_cast<std::size_t>(position) < ids_.size();
}

std::size_t DixSortIndex::Turn(int position) const {
  return sort_.ascending ? position : ids_.size() - 1 - position;
}

void DixSortIndex::Refresh() {
  if (!stale_) return;
  stale_ = false;
  const DixSortIndex& main = store_.main_index();
  if (sort_.kind == DixSortKind::kSteno && !filter_.IsActive() && !is_main_ && !main.stale_) {
    ids_ = main.ids_;
    return;
  }

  std::vector<Row> rows;
  rows.reserve(store_.entries_.size());
  for (std::uint32_t id = 0; id < store_.entries_.size(); ++id) {
    const DixEntry& entry = store_.entries_[id];
    if (!entry.IsDeleted() && filter_.Matches(entry)) {
      rows.push_back(MakeRow(sort_.kind, entry, id));
    }
  }
  std::ranges::sort(rows, [&](const Row& a, const Row& b) {
    if (a.first != b.first) return a.first < b.first;
    if (a.second != b.second) return a.second < b.second;
    if (a.HasMore()) {
      const int order = Compare(sort_.kind, store_.entries_[a.id], store_.entries_[b.id]);
      if (order != 0) return order < 0;
    }
    return a.id < b.id;
  });
  ids_.resize(rows.size());
  std::ranges::transform(rows, ids_.begin(), &Row::id);
}

std::vector<std::uint32_t>::iterator DixSortIndex::PlaceOf(std::uint32_t id) {
  const DixEntry& entry = store_.entries_[id];
  return std::ranges::partition_point(ids_, [&](std::uint32_t other) {
    const int order = Compare(sort_.kind, store_.entries_[other], entry);
    return order != 0 ? order < 0 : other < id;
  });
}

void DixSortIndex::Insert(std::uint32_t id) {
  if (!stale_ && filter_.Matches(store_.entries_[id])) ids_.insert(PlaceOf(id), id);
}

void DixSortIndex::Remove(std::uint32_t id) {
  if (stale_) return;
  const auto place = PlaceOf(id);
  if (place != ids_.end() && *place == id) ids_.erase(place);
}

bool DixSortIndex::SortsByUse() const {
  return sort_.kind == DixSortKind::kUsed || sort_.kind == DixSortKind::kUseCount;
}

}  // namespace quorvex
