#pragma once

#include <atomic>
#include <filesystem>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"
#include "dictionary/dix_options.h"
#include "dictionary/files/dix_file.h"
#include "dictionary/store/dix_entry_store.h"

namespace quorvex {

/// Hears of changed entries, so that windows can show them.
class DixObserver {
 public:
  virtual ~DixObserver() = default;
  virtual void OnDictionaryChanged() = 0;
};

/// One steno dictionary: the reporter's main one, a job's, or one that the program keeps for
/// itself.
///
/// Every change is in a journal beside the file before the call returns, and saving puts the
/// journal's changes into the file. So a dictionary that is closed without saving has lost nothing.
///
/// Every function locks the dictionary by itself. Hold Lock() around calls that belong together.
class CDixDoc {
 public:
  using Guard = std::unique_lock<std::recursive_mutex>;

  /// Opening this path gives the dictionary that comes with the program. It is only searched for
  /// exact keys.
  static constexpr std::string_view kBuiltInPath = "\\$$$MKBR$$$.DIX";
  /// A path that contains this belongs to the dictionary of one session, which starts empty and has
  /// no journal.
  static constexpr std::string_view kSessionMark = "$tranjob";

  explicit CDixDoc(std::shared_ptr<const DixOptions> options = {});
  /// Waits for a save that is under way and frees the memory. It doesn't save; DixRegistry::Close
  /// does.
  ~CDixDoc();
  CDixDoc(const CDixDoc&) = delete;
  CDixDoc& operator=(const CDixDoc&) = delete;

  void SetOptions(std::shared_ptr<const DixOptions> options);
  void AddObserver(DixObserver& observer);
  void RemoveObserver(DixObserver& observer);
  void UpdateAllViews();

  [[nodiscard]] Guard Lock() const { return Guard(store_.mutex()); }

  // --- Opening and saving -----------------------------------------------------------------------

  /// Opens a dictionary file, or an empty new dictionary if there is none. On failure it tells the
  /// user why.
  bool OnOpenDocument(const std::filesystem::path& path);
  const std::filesystem::path& GetPathName() const { return path_; }

  /// Saves the dictionary and waits until that is done. Tells the user when it fails.
  bool SaveDictionary();
  /// Starts saving and returns at once.
  void SaveInBackground();
  /// The same for changes that only the journal has, and without a backup copy. For other programs,
  /// which copy or mail the file alone.
  void SaveForOthers();
  bool IsSaving() const;
  /// Takes in what other programs, or another computer, have written into the file meanwhile. Undo
  /// ends there. The user is told, but not at once, what has given way.
  void TakeInOthers();
  /// Saves for the last time. For changes that neither the file nor its journal takes, the user is
  /// offered another place.
  void OnCloseDocument();
  bool IsModified() const { return store_.IsModified(); }
  /// Counts the changes so far as saved. For the session's own dictionary, whose file nobody needs.
  void ForgetChanges() { store_.MarkSaved(store_.revision()); }

  /// Sets whether the file is never written, as for a dictionary that others share or that is
  /// read-only. Its changes stay in the journal.
  void SetNoWrite(bool on);
  bool IsNoWrite() const;
  /// Sets a folder that keeps the last ten saved versions. For the reporter's main dictionary.
  void SetBackupFolder(std::filesystem::path folder);

  // --- Looking up -------------------------------------------------------------------------------

  // Flags for Lookup, combined by "|". Any of them makes it follow redirections.
  static constexpr unsigned kCopyText = 1;  ///< copy text, comment and AI data of the final target
  static constexpr unsigned kCopyKey = 2;
  static constexpr unsigned kCompose = 8;      ///< compose a missing key by the one-stroke rules
  static constexpr unsigned kFollow = 0x1000;  ///< follow only to learn whether every target exists

  /// Finds the entry with the key of `entry` and copies it there. When the key is missing, the text
  /// becomes empty and the result is false. With kCompose the result is true even then: the text,
  /// and `composed`, tell whether a translation was found.
  bool Lookup(DixEntry& entry, unsigned flags = 0, bool* composed = nullptr);

  /// Finds the longest entry whose key the key of `entry` begins with, and puts its text there.
  /// Returns how many strokes it covers, 0 when there is none. `longer` tells whether there are
  /// entries that begin with the whole key and go on; only if not, one-stroke rules may give a
  /// longer text, as `composed` says.
  int LookupPrefix(DixEntry& entry, bool& longer, bool follow_redirections, bool count_use,
                   bool& composed);

  /// See DixEntryStore::MatchTextKeys.
  int MatchTextKeys(DixEntry& target, std::string& typed) {
    return store_.MatchTextKeys(target, typed);
  }

  /// All entries, sorted by steno.
  DixSortIndex& GetIndex() { return store_.main_index(); }
  /// All entries by text.
  DixSortIndex& GetTextIndex();
  DixEntryStore& store() { return store_; }
  const DixEntryStore& store() const { return store_; }

  // --- Changing entries --------------------------------------------------------------------------
  // These functions do nothing until a file has been opened.

  /// The flags of a new definition.
  static constexpr unsigned kNewEntry = DixEntryStore::kForUndo | DixEntryStore::kStampCreated;

  /// Adds the entry. One with the same key is replaced.
  void StoreEntry(DixEntry entry, unsigned flags = 0);
  /// Replaces an entry. False when the new key belongs to another entry; nothing has changed then.
  bool ReplaceEntry(const DixEntry& old_entry, DixEntry new_entry);
  void DeleteEntry(const DixEntry& entry);
  /// Stores an abbreviation: the letters that are typed, and the text that they stand for.
  void AddTextKeyEntry(std::string_view key_text, std::string_view text);

  // What AddEntryWithPrompt returns.
  static constexpr int kCancelled = -2;
  static constexpr int kSingle = -1;
  static constexpr int kOverwrite = 0;
  static constexpr int kMakeConflict = 1;
  static constexpr int kKeepOriginal = 2;
  static constexpr int kOverwriteRest = 3;
  static constexpr int kKeepRest = 4;

  /// Stores an entry. When its steno has another text already, the user is asked first, if he wants
  /// to be. In a batch, `answer` is kOverwrite for the first entry and the last result for each
  /// further one, so that an answer can hold for the rest. `is_stored` tells whether the key has
  /// the entry's text afterwards, alone or in a conflict. The comment and what was learned about a
  /// conflict are kept when the same text comes again or one conflict replaces another.
  int AddEntryWithPrompt(DixEntry entry, int answer = kSingle, bool* is_stored = nullptr);

  /// What changes from now on is another step for Undo. See UndoGroup.
  void BeginStep();
  /// Take back or repeat one group of changes. The views are updated once.
  void Undo();
  void Redo();

  /// From this number of changes on, sorting the indexes anew is quicker than following each
  /// change.
  static constexpr std::size_t kFewChanges = 500;

  /// For many changes at once. While this object lives, the dictionary is locked, its views aren't
  /// updated and journal lines are collected; they are written at the end. Updating the views is
  /// left to the caller.
  class Batch {
   public:
    explicit Batch(CDixDoc& dictionary);
    ~Batch();
    Batch(const Batch&) = delete;
    Batch& operator=(const Batch&) = delete;

   private:
    CDixDoc& dictionary_;
    Guard guard_;
  };

 private:
  bool OpenBuiltIn();
  bool ConvertOldFile();
  void KeepJournal();
  void EntriesChanged();
  void TakeBackGroup(DixResult (DixEntryStore::*step)());
  /// Saves into the file, or into the journal when the file is never written.
  Result Save();
  Result WithFateOfChanges(const Result& failure);
  /// Offers to save the changes elsewhere after a failure. False when the user wants to try the
  /// same file again.
  bool RescueChanges(const Result& failure);
  /// Starts writing and returns the number of entries; nothing when there is nothing to save.
  std::optional<std::size_t> StartSaving(bool tell_user,
                                         const std::filesystem::path& backup_folder);

  bool FollowRedirections(DixEntry& entry, unsigned flags);
  void TakeTextOfTarget(DixEntry& entry, bool count_use);
  /// Makes a translation for an unknown key by the one-stroke rules, if that covers more bytes of
  /// the key than `best_length`. In prefix mode the beginning of the key will do.
  bool ComposeFromParts(DixEntry& entry, std::size_t& best_length, bool& longer, bool prefix_mode);
  bool ComposePrefix(const OneStrokeRule& rule, DixEntry& entry, std::size_t& best_length,
                     bool& longer, bool prefix_mode);
  bool ComposeSuffix(const OneStrokeRule& rule, DixEntry& entry, std::size_t& best_length,
                     bool prefix_mode);

  DixEntryStore store_;
  // The members below are guarded by the store's mutex.
  std::shared_ptr<const DixOptions> options_;
  std::vector<DixObserver*> observers_;
  DixSortIndex* text_index_ = nullptr;
  std::filesystem::path path_;
  std::filesystem::path backup_folder_;
  bool loaded_ = false;
  bool no_write_ = false;
  int batches_ = 0;

  std::shared_ptr<DixFile> file_;  ///< null for the built-in dictionary
  std::atomic<std::int64_t> entries_written_ = 0;
  bool lacks_backup_ = false;                    ///< since the last save was for other programs
  std::shared_future<DixFile::Outcome> saving_;  ///< the last save, perhaps still under way
};

}  // namespace quorvex
