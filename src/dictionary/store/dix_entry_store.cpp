#include "dictionary/store/dix_entry_store.h"

#include <algorithm>
#include <chrono>
#include <tuple>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"

namespace quorvex {
namespace {

constexpr std::int32_t kGroupBoundary = -1;

/// Whether the typed text ends with this abbreviation as a word of its own. Something has to stand
/// before it.
bool EndsInWord(std::string_view typed, std::string_view key) {
  return key.size() < typed.size() && typed.ends_with(key) &&
         !IsWordChar(typed[typed.size() - key.size() - 1]);
}

}  // namespace

DixEntryStore::DixEntryStore()
    : keys_(entries_),
      main_index_(indexes_.emplace_back(std::make_unique<DixSortIndex>(*this, true)).get()) {}

void DixEntryStore::SetChangeListener(ChangeListener listener) {
  const std::lock_guard held(mutex_);
  listener_ = std::move(listener);
}

DixSortIndex& DixEntryStore::CreateIndex() {
  const std::lock_guard held(mutex_);
  return *indexes_.emplace_back(std::make_unique<DixSortIndex>(*this, false));
}

void DixEntryStore::DestroyIndex(DixSortIndex& index) {
  const std::lock_guard held(mutex_);
  std::erase_if(indexes_, [&](const auto& owned) { return owned.get() == &index; });
}

void DixEntryStore::MarkAllIndexesStale() {
  const std::lock_guard held(mutex_);
  for (const auto& index : indexes_) index->stale_ = true;
}

DixResult DixEntryStore::AddEntry(DixEntry& entry, unsigned flags) {
  const std::lock_guard held(mutex_);
  if (keys_.Find(entry.KeyFlags(), entry.key)) return DixResult::kKeyExists;
  entry.text = StorableText(std::move(entry.text));
  const std::int64_t now = GetUnixTime();
  if (flags & kStampModified) entry.modified = now;
  if (flags & kStampCreated) entry.created = now;
  if (flags & kStampUsed) entry.used = now;

  const auto id = static_cast<std::uint32_t>(entries_.size());
  // The entry is added as a deleted one and then brought back, which puts it into all indexes.
  entries_.push_back(entry);
  entries_.back().flags |= DixEntry::kDeletedBit;
  SetDeleted(id, false);
  if (flags & kForUndo) undo_.push_back(static_cast<std::int32_t>(id));
  redo_.clear();
  return DixResult::kDone;
}

DixResult DixEntryStore::DeleteEntry(const DixEntry& entry, unsigned flags) {
  const std::lock_guard held(mutex_);
  const auto id = keys_.Find(entry.KeyFlags(), entry.key);
  return id ? DeleteEntry(*id, flags) : DixResult::kNoSuchEntry;
}

DixResult DixEntryStore::DeleteEntry(std::uint32_t id, unsigned flags) {
  const std::lock_guard held(mutex_);
  if (id >= entries_.size() || entries_[id].IsDeleted()) return DixResult::kNoSuchEntry;
  MarkDeleted(id, flags);
  for (const auto& index : indexes_) index->Remove(id);
  return DixResult::kDone;
}

void DixEntryStore::MarkDeleted(std::uint32_t id, unsigned flags) {
  const std::lock_guard held(mutex_);
  if (id >= entries_.size() || entries_[id].IsDeleted()) return;
  FlipDeleted(id);
  if (flags & kForUndo) undo_.push_back(static_cast<std::int32_t>(id));
  redo_.clear();
}

DixResult DixEntryStore::ReplaceEntry(const DixEntry& old_entry, DixEntry& new_entry,
                                      unsigned flags) {
  const std::lock_guard held(mutex_);
  const auto old_id = keys_.Find(old_entry.KeyFlags(), old_entry.key);
  if (!old_id) return DixResult::kNoSuchEntry;
  const auto in_the_way = keys_.Find(new_entry.KeyFlags(), new_entry.key);
  if (in_the_way && in_the_way != old_id) return DixResult::kKeyExists;
  new_entry.created = entries_[*old_id].created;
  new_entry.used = entries_[*old_id].used;
  DeleteEntry(*old_id, flags);
  return AddEntry(new_entry, flags | kStampModified);
}

/// Deletes an entry or brings it back, in everything but the sorted indexes.
void DixEntryStore::FlipDeleted(std::uint32_t id) {
  DixEntry& entry = entries_[id];
  entry.flags ^= DixEntry::kDeletedBit;
  if (entry.IsDeleted()) {
    keys_.Remove(id);
    text_keys_.Remove(entry, id);
  } else {
    keys_.Add(id);
    text_keys_.Add(entry, id);
  }
  ++revision_;
  if (listener_) listener_(!entry.IsDeleted(), entry);
}

void DixEntryStore::SetDeleted(std::uint32_t id, bool deleted) {
  if (entries_[id].IsDeleted() == deleted) return;
  FlipDeleted(id);
  for (const auto& index : indexes_) deleted ? index->Remove(id) : index->Insert(id);
}

bool DixEntryStore::CanUndo() const {
  const std::lock_guard held(mutex_);
  return !undo_.empty();
}

bool DixEntryStore::CanRedo() const {
  const std::lock_guard held(mutex_);
  return !redo_.empty();
}

DixResult DixEntryStore::MarkUndoBoundary() {
  const std::lock_guard held(mutex_);
  if (undo_.empty()) return DixResult::kUndoEmpty;
  undo_.push_back(kGroupBoundary);
  return DixResult::kDone;
}

DixResult DixEntryStore::MarkRedoBoundary() {
  const std::lock_guard held(mutex_);
  if (redo_.empty()) return DixResult::kRedoEmpty;
  redo_.push_back(kGroupBoundary);
  return DixResult::kDone;
}

DixResult DixEntryStore::Undo() {
  const std::lock_guard held(mutex_);
  if (undo_.empty()) return DixResult::kUndoEmpty;
  return TakeBack(undo_, redo_) ? DixResult::kDone : DixResult::kUndoGroupEnd;
}

DixResult DixEntryStore::Redo() {
  const std::lock_guard held(mutex_);
  if (redo_.empty()) return DixResult::kRedoEmpty;
  return TakeBack(redo_, undo_) ? DixResult::kDone : DixResult::kRedoGroupEnd;
}

/// Reverses the last change in `from` and adds it to `to`. False at the boundary of a group.
bool DixEntryStore::TakeBack(std::vector<std::int32_t>& from, std::vector<std::int32_t>& to) {
  const std::int32_t last = from.back();
  from.pop_back();
  if (last == kGroupBoundary) return false;

  const auto id = static_cast<std::uint32_t>(last);
  const DixEntry& entry = entries_[id];
  if (entry.IsDeleted()) {
    // A change that can't be undone may have given the key to another entry meanwhile. That one is
    // deleted, and comes back when this step is reversed in turn.
    if (const auto other = keys_.Find(entry.KeyFlags(), entry.key)) {
      SetDeleted(*other, true);
      to.push_back(static_cast<std::int32_t>(*other));
    }
  }
  SetDeleted(id, !entry.IsDeleted());
  to.push_back(last);
  return true;
}

std::optional<DixEntry> DixEntryStore::GetEntry(std::uint32_t id) const {
  const std::lock_guard held(mutex_);
  if (id >= entries_.size() || entries_[id].IsDeleted()) return {};
  return entries_[id];
}

bool DixEntryStore::FindExact(DixEntry& entry, bool count_use) {
  const std::lock_guard held(mutex_);
  const auto id = keys_.Find(entry.KeyFlags(), entry.key);
  if (!id) return false;
  if (count_use) {
    CountUse(*id);
    ++revision_;
  }
  entry = entries_[*id];
  return true;
}

DixEntryStore::PrefixMatch DixEntryStore::FindByKeyPrefix(DixEntry& query, bool count_use) {
  const std::lock_guard held(mutex_);
  const DixKeyTable::Match match = keys_.FindLongest(query.KeyFlags(), query.key);
  if (!match.id) return {.longer = match.longer};

  const DixEntry& found = entries_[*match.id];
  query.text = found.text;
  query.SetAIData(found.AIData());
  query.created = found.created;
  query.modified = found.modified;
  query.use_count = found.use_count + 1;
  if (count_use && !match.longer) {
    CountUse(*match.id);
    ++revision_;
  }
  return {found.key.size(), match.longer};
}

int DixEntryStore::MatchTextKeys(DixEntry& target, std::string& typed) {
  const std::lock_guard held(mutex_);
  if (text_keys_.IsEmpty()) return 0;
  std::vector<std::uint32_t> candidates;
  text_keys_.CollectFor(target.text, candidates);
  text_keys_.CollectFor(typed, candidates);
  std::ranges::sort(candidates, [&](std::uint32_t a, std::uint32_t b) {
    return std::tuple(entries_[a].KeyFlags(), std::string_view(entries_[a].key)) <
           std::tuple(entries_[b].KeyFlags(), std::string_view(entries_[b].key));
  });

  for (const std::uint32_t id : candidates) {
    const DixEntry& entry = entries_[id];
    if (ReplaceAll(target.text, entry.key, entry.text, true)) {
      CountUse(id);
      return 0;
    }
    if (EndsInWord(typed, entry.key)) {
      typed = entry.text;
      CountUse(id);
      return static_cast<int>(entry.key.size());
    }
  }
  return 0;
}

void DixEntryStore::CountUse(std::uint32_t id) {
  for (const auto& index : indexes_) {
    if (index->SortsByUse()) index->Remove(id);
  }
  ++entries_[id].use_count;
  entries_[id].used = GetUnixTime();
  for (const auto& index : indexes_) {
    if (index->SortsByUse()) index->Insert(id);
  }
}

bool DixEntryStore::IsModified() const {
  const std::lock_guard held(mutex_);
  return revision_ != saved_revision_;
}

std::uint64_t DixEntryStore::revision() const {
  const std::lock_guard held(mutex_);
  return revision_;
}

void DixEntryStore::MarkSaved(std::uint64_t revision) { saved_revision_ = revision; }

void DixEntryStore::Load(std::vector<DixEntry> entries) {
  const std::lock_guard held(mutex_);
  undo_.clear();
  redo_.clear();
  keys_.Clear();
  text_keys_.Clear();
  entries_ = std::move(entries);
  keys_.Reserve(entries_.size());
  std::uint32_t id = 0;
  for (DixEntry& entry : entries_) {
    if (entry.IsDeleted() || keys_.Find(entry.KeyFlags(), entry.key)) continue;
    if (&entry != &entries_[id]) entries_[id] = std::move(entry);
    keys_.Add(id);
    text_keys_.Add(entries_[id], id);
    ++id;
  }
  entries_.resize(id);
  MarkAllIndexesStale();
  saved_revision_ = ++revision_;
}

std::vector<DixEntry> DixEntryStore::Snapshot() const {
  const std::lock_guard held(mutex_);
  std::vector<DixEntry> living;
  living.reserve(entries_.size());
  std::ranges::copy_if(entries_, std::back_inserter(living),
                       [](const DixEntry& entry) { return !entry.IsDeleted(); });
  return living;
}

}  // namespace quorvex
