#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"
#include "dictionary/store/dix_key_table.h"
#include "dictionary/store/dix_sort_index.h"
#include "dictionary/store/dix_text_keys.h"

namespace quorvex {

/// The entries of one dictionary. An entry's id is its index in the store and never changes:
/// deleted entries stay there, marked as deleted, and Undo brings them back. Among the others, no
/// two have the same key in the same layout.
///
/// Every function locks the store's mutex, so that the translator can look up entries while a
/// window changes them. Whoever needs several calls to belong together holds the mutex around them.
class DixEntryStore {
 public:
  /// Flags for changes, combined by "|".
  static constexpr unsigned kForUndo = 0x100;
  static constexpr unsigned kStampModified = 0x200;
  static constexpr unsigned kStampCreated = 0x400;
  static constexpr unsigned kStampUsed = 0x800;

  /// Hears of every entry that enters or leaves the dictionary, undo and redo included.
  using ChangeListener = std::function<void(bool added, const DixEntry& entry)>;

  DixEntryStore();

  std::recursive_mutex& mutex() const { return mutex_; }
  void SetChangeListener(ChangeListener listener);

  /// All entries, sorted by steno.
  DixSortIndex& main_index() { return *main_index_; }
  DixSortIndex& CreateIndex();
  void DestroyIndex(DixSortIndex& index);
  void MarkAllIndexesStale();

  /// Adds an entry, and sets the times that the flags name in `entry` as well. Returns kKeyExists
  /// when another one has this key.
  DixResult AddEntry(DixEntry& entry, unsigned flags = 0);
  /// Deletes the entry with this key.
  DixResult DeleteEntry(const DixEntry& entry, unsigned flags = 0);
  DixResult DeleteEntry(std::uint32_t id, unsigned flags = 0);
  /// Deletes an entry, but leaves its row in the indexes until they are marked stale.
  void MarkDeleted(std::uint32_t id, unsigned flags = 0);
  /// Replaces an entry. The new one keeps the times of creation and last use.
  DixResult ReplaceEntry(const DixEntry& old_entry, DixEntry& new_entry, unsigned flags = 0);

  // Undo and Redo take one change at a time and say when a group of changes ends. A window marks a
  // boundary before each change that its user makes.
  bool CanUndo() const;
  bool CanRedo() const;
  DixResult MarkUndoBoundary();
  DixResult MarkRedoBoundary();
  DixResult Undo();
  DixResult Redo();

  /// The entry with this id; nothing when it is deleted.
  std::optional<DixEntry> GetEntry(std::uint32_t id) const;
  /// Copies the stored entry with the key and layout of `entry` into it. With `count_use` the entry
  /// counts as used.
  bool FindExact(DixEntry& entry, bool count_use = false);
  struct PrefixMatch {
    std::size_t key_bytes = 0;  ///< bytes of the longest entry's key
    bool longer = false;  ///< whether there are entries that begin with the whole key and go on
  };
  /// Finds the longest entry whose key a run of strokes begins with. `query` holds the strokes, and
  /// gets the entry's text, times and AI data and its use count plus one; its comment stays. With
  /// `count_use` the entry counts as used, unless a longer one may still follow.
  PrefixMatch FindByKeyPrefix(DixEntry& query, bool count_use);
  /// Applies the abbreviations among the entries. If the target's text has one as a whole word,
  /// that is replaced and the result is 0. Otherwise, if `typed` ends with one, `typed` becomes the
  /// text that it stands for, and the result is the length of the abbreviation.
  int MatchTextKeys(DixEntry& target, std::string& typed);

  bool IsModified() const;
  /// A number that is different after every change.
  std::uint64_t revision() const;
  /// Says that a file holds everything up to this revision. Takes no lock, since a thread that
  /// saves may call it while somebody waits for that thread and holds the mutex.
  void MarkSaved(std::uint64_t revision);

  /// Replaces everything by the entries of a file and forgets undo and redo.
  void Load(std::vector<DixEntry> entries);
  /// Copies of all entries that aren't deleted, in no particular order.
  std::vector<DixEntry> Snapshot() const;

 private:
  friend class DixSortIndex;

  void FlipDeleted(std::uint32_t id);
  void SetDeleted(std::uint32_t id, bool deleted);
  bool TakeBack(std::vector<std::int32_t>& from, std::vector<std::int32_t>& to);
  void CountUse(std::uint32_t id);

  mutable std::recursive_mutex mutex_;
  std::vector<DixEntry> entries_;
  DixKeyTable keys_;
  DixTextKeys text_keys_;
  std::vector<std::unique_ptr<DixSortIndex>> indexes_;  ///< the first one is the main index
  DixSortIndex* const main_index_;
  std::vector<std::int32_t> undo_;  ///< ids that an undo deletes or brings back, -1 between groups
  std::vector<std::int32_t> redo_;
  std::uint64_t revision_ = 0;
  std::atomic<std::uint64_t> saved_revision_ = 0;
  ChangeListener listener_;
};

}  // namespace quorvex
