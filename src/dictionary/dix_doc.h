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

/// Is told when entries have changed, so that windows can show them anew.
class DixObserver {
 public:
  virtual ~DixObserver() = default;
  virtual void OnDictionaryChanged() = 0;
};

/// One steno dictionary: the reader's own, a job's, or one that the program keeps for itself.
///
/// Every change is in a journal beside the file before the call returns; saving folds the journal
/// into the file. A dictionary that is let go without saving has lost nothing.
///
/// Every operation locks the dictionary by itself. Hold Lock() around calls that belong together.
class CDixDoc {
 public:
  using Guard = std::unique_lock<std::recursive_mutex>;

  /// Opens the dictionary that comes with the program. It answers exact lookups only.
  static constexpr std::string_view kBuiltInPath = "\\$$$MKBR$$$.DIX";
  /// In the path of the session's own dictionary, which starts empty and has no journal.
  static constexpr std::string_view kSessionMark = "$tranjob";

  explicit CDixDoc(std::shared_ptr<const DixOptions> options = {});
  /// Lets go of the memory, once a save that is under way has ended. DixRegistry::Close saves.
  ~CDixDoc();
  CDixDoc(const CDixDoc&) = delete;
  CDixDoc& operator=(const CDixDoc&) = delete;

  void SetOptions(std::shared_ptr<const DixOptions> options);
  void AddObserver(DixObserver& observer);
  void RemoveObserver(DixObserver& observer);
  void UpdateAllViews();

  [[nodiscard]] Guard Lock() const { return Guard(store_.mutex()); }

  // --- Opening and saving -----------------------------------------------------------------------

  /// Opens a dictionary file, an empty new one when there is none. Tells the user what went wrong.
  bool OnOpenDocument(const std::filesystem::path& path);
  const std::filesystem::path& GetPathName() const { return path_; }

  /// Writes the changes into the file and waits for it; tells the user when that fails.
  bool SaveDictionary();
  /// The same without waiting.
  void SaveInBackground();
  bool IsSaving() const;
  /// Saves for the last time. For changes that neither the file nor its journal takes, the user is
  /// offered another place.
  void OnCloseDocument();
  bool IsModified() const { return store_.IsModified(); }
  /// For the session's own dictionary: what has changed so far needn't reach the file.
  void ForgetChanges() { store_.MarkSaved(store_.revision()); }

  /// Says that the file is never written back, as that of a dictionary which others share or which
  /// is read-only. The changes stay in the journal.
  void SetNoWrite(bool on);
  bool IsNoWrite() const;
  /// Keeps the last ten saved versions there: for the reader's main dictionary.
  void SetBackupFolder(std::filesystem::path folder);

  // --- Looking up -------------------------------------------------------------------------------

  // How Lookup answers; combined by "|". Any of these follows redirections.
  static constexpr unsigned kCopyText = 1;  ///< text, comment and AI data of the last target
  static constexpr unsigned kCopyKey = 2;
  static constexpr unsigned kCompose = 8;      ///< by the one-stroke rules, if the key is missing
  static constexpr unsigned kFollow = 0x1000;  ///< only to learn whether every target exists

  /// Finds the entry with the key of `entry` and copies it there. A missing key empties the text.
  /// With kCompose a missing key is no failure: the text and `composed` tell what came of it.
  bool Lookup(DixEntry& entry, unsigned flags = 0, bool* composed = nullptr);

  /// How many strokes of the key the longest entry covers that the key begins with; 0 when there is
  /// none. That entry's text goes into `entry`. `longer` tells whether entries go on after the
  /// whole key; only when none does, a longer text may be composed.
  int LookupPrefix(DixEntry& entry, bool& longer, bool follow_redirections, bool count_use,
                   bool& composed);

  /// See DixEntryStore::MatchTextKeys.
  int MatchTextKeys(DixEntry& target, std::string& typed) {
    return store_.MatchTextKeys(target, typed);
  }

  /// All entries in steno order.
  DixSortIndex& GetIndex() { return store_.main_index(); }
  /// All entries by text.
  DixSortIndex& GetTextIndex();
  DixEntryStore& store() { return store_; }

  // --- Changing entries -------------------------------------------------------------------------
  // All of this does nothing until a file has been opened.

  /// The flags of a new definition.
  static constexpr unsigned kNewEntry = DixEntryStore::kForUndo | DixEntryStore::kStampCreated;

  /// Adds the entry, or puts it in the place of the one with the same key.
  void StoreEntry(DixEntry entry, unsigned flags = 0);
  /// False when another entry has the new key; nothing has changed then.
  bool ReplaceEntry(const DixEntry& old_entry, DixEntry new_entry);
  void DeleteEntry(const DixEntry& entry);
  /// Stores an abbreviation: what is typed, and what it stands for.
  void AddTextKeyEntry(std::string_view key_text, std::string_view text);

  // Answers of AddEntryWithPrompt.
  static constexpr int kCancelled = -2;
  static constexpr int kSingle = -1;
  static constexpr int kOverwrite = 0;
  static constexpr int kMakeConflict = 1;
  static constexpr int kKeepOriginal = 2;
  static constexpr int kOverwriteRest = 3;
  static constexpr int kKeepRest = 4;

  /// Stores the entry, asking first when its steno has another text and the user wants to be asked.
  /// The first entry of a batch comes with kOverwrite, each further one with the answer before it.
  /// `is_stored` tells whether the key has the entry's text afterwards, alone or in a conflict.
  /// What a dictionary knows about a text stays when the same text comes again, and what a conflict
  /// has learned when another one takes its place.
  int AddEntryWithPrompt(DixEntry entry, int answer = kSingle, bool* is_stored = nullptr);

  /// Take back, or make again, a group of changes, and tell the views once.
  void Undo();
  void Redo();

  /// After more changes than these it is quicker to sort anew than to follow each.
  static constexpr std::size_t kFewChanges = 500;

  /// Many changes at once: while it lives the dictionary is locked, views are not updated, and what
  /// goes to the journal is written at the end. The caller updates the views.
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
  /// Brings the changes into the file or, where that is never written, into the journal.
  Result Save();
  Result WithFateOfChanges(const Result& failure);
  /// False when the user wants to try again.
  bool RescueChanges(const Result& failure);
  /// The number of entries that are being written; nothing when there is nothing to save.
  std::optional<std::size_t> StartSaving(bool tell_user);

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
  // The rest is guarded by the store's mutex.
  std::shared_ptr<const DixOptions> options_;
  std::vector<DixObserver*> observers_;
  DixSortIndex* text_index_ = nullptr;
  std::filesystem::path path_;
  std::filesystem::path backup_folder_;
  bool loaded_ = false;
  bool no_write_ = false;
  int batches_ = 0;

  std::shared_ptr<DixFile> file_;  ///< none for the built-in dictionary
  std::atomic<std::int64_t> entries_written_ = 0;
  std::shared_future<DixFile::Outcome> saving_;  ///< the last save, perhaps still under way
};

}  // namespace quorvex
