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

/// The entries of one dictionary. An entry's id is its place in the store and never changes:
/// deleted entries stay, marked, and undo brings them back. No two living entries have the same key
/// in the same layout.
///
/// Every operation holds the store's mutex, so that the translator may look up while a window
/// changes entries; who needs several operations to belong together holds it around them.
class DixEntryStore {
 public:
  /// How a change is made; combined by "|".
  static constexpr unsigned kForUndo = 0x100;
  static constexpr unsigned kStampModified = 0x200;
  static constexpr unsigned kStampCreated = 0x400;
  static constexpr unsigned kStampUsed = 0x800;

  /// Hears of every entry that enters or leaves the dictionary, undo and redo included.
  using ChangeListener = std::function<void(bool added, const DixEntry& entry)>;

  DixEntryStore();

  std::recursive_mutex& mutex() const { return mutex_; }
  void SetChangeListener(ChangeListener listener);

  /// All entries in steno order.
  DixSortIndex& main_index() { return *main_index_; }
  DixSortIndex& CreateIndex();
  void DestroyIndex(DixSortIndex& index);
  void MarkAllIndexesStale();

  /// Stamps the times in the caller's entry too. kKeyExists when there is one with this key.
  DixResult AddEntry(DixEntry& entry, unsigned flags = 0);
  /// Deletes the entry with this key.
  DixResult DeleteEntry(const DixEntry& entry, unsigned flags = 0);
  DixResult DeleteEntry(std::uint32_t id, unsigned flags = 0);
  /// The same, but leaves the entry listed until the indexes are marked stale.
  void MarkDeleted(std::uint32_t id, unsigned flags = 0);
  /// The new entry keeps the old one's times of creation and last use.
  DixResult ReplaceEntry(const DixEntry& old_entry, DixEntry& new_entry, unsigned flags = 0);

  // Undo and redo go through changes one by one until they answer that a group ends. A window marks
  // a boundary before each change that its user makes.
  bool CanUndo() const;
  bool CanRedo() const;
  DixResult MarkUndoBoundary();
  DixResult MarkRedoBoundary();
  DixResult Undo();
  DixResult Redo();

  /// Nothing when it is deleted.
  std::optional<DixEntry> GetEntry(std::uint32_t id) const;
  /// Copies the stored entry with the key and layout of `entry` into it. With `count_use` the entry
  /// counts as used.
  bool FindExact(DixEntry& entry, bool count_use = false);
  struct PrefixMatch {
    std::size_t key_bytes = 0;  ///< of the longest entry that the key begins with
    bool longer = false;        ///< whether entries go on after the whole key
  };
  /// Asks with a run of strokes. `query` receives text, times, AI data and the use count plus one
  /// of the entry found; its comment stays. With `count_use` the entry counts as used, unless a
  /// longer one may still come.
  PrefixMatch FindByKeyPrefix(DixEntry& query, bool count_use);
  /// Replaces the first text key that stands as a word in the target's text and returns 0; else
  /// replaces `typed` by the text of the key that it ends with and returns that key's length.
  int MatchTextKeys(DixEntry& target, std::string& typed);

  bool IsModified() const;
  /// A number that changes with every change.
  std::uint64_t revision() const;
  /// Says that a file holds everything up to a revision. Locks nothing: a thread that saves may
  /// call this while somebody waits for it with the mutex held.
  void MarkSaved(std::uint64_t revision);

  /// Replaces everything by the entries of a file and forgets undo and redo.
  void Load(std::vector<DixEntry> entries);
  /// Copies of all living entries, in no order.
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
  std::vector<std::unique_ptr<DixSortIndex>> indexes_;  ///< the main index first
  DixSortIndex* const main_index_;
  std::vector<std::int32_t> undo_;  ///< ids whose deletion an undo flips, -1 between groups
  std::vector<std::int32_t> redo_;
  std::uint64_t revision_ = 0;
  std::atomic<std::uint64_t> saved_revision_ = 0;
  ChangeListener listener_;
};

}  // namespace quorvex
