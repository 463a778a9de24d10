#include "dictionary/files/dix_file.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <iterator>
#include <map>
#include <new>

#include "core/files/file_version.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "dictionary/replaced_text.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// A save takes a second at most. If it lasts longer, the other program hangs.
constexpr std::chrono::seconds kPatience{5};

Result WriteEntries(const fs::path& path, std::vector<DixEntry> entries, std::string& image,
                    const DixProgress& progress) {
  try {
    image = BuildFileImage(std::move(entries), progress);
  } catch (const std::bad_alloc&) {
    return Result::Failure("Dictionary save error: 10");
  }
  FileReplacement file(path);
  file.Write(kDixMagic);
  file.Write(image);
  return file.Commit();
}

}  // namespace

/// The journal lies beside the file itself and not beside a link to it, so there is only one.
fs::path DixFile::JournalPath(const fs::path& dictionary) {
  return FollowLinks(dictionary).replace_extension("MOD");
}

DixFile::DixFile(fs::path path, bool shared)
    : path_(std::move(path)), shared_(shared), home_(path_), journal_(JournalPath(path_), path_) {}

void DixFile::Add(bool added, const DixEntry& entry) {
  if (shared_) journal_.Add(added, entry);
}

Result DixFile::Create() {
  // Earlier versions moved the old file away before the new one took its place, under names that
  // all dictionaries of a folder share. Only if there is a journal was it surely this dictionary's
  // file.
  if (journal_.GetState().version.size > 0) {
    for (const char* name : {"$$TEMP$$.TCX", "$$TEMP$$.TOX"}) {
      const fs::path left_behind = path_.parent_path() / name;
      std::string file;
      std::vector<DixEntry> entries;
      if (ReadWholeFile(left_behind, file) && file.starts_with(kDixMagic) &&
          ParseFileImage(std::string_view(file).substr(kDixMagic.size()), entries)) {
        return ReplaceFile(path_, file);
      }
    }
  }
  return ReplaceFile(path_, kDixMagic);
}

Result DixFile::Read(Content& content, const DixProgress& progress) {
  std::string file;
  DixJournal::Content journal;
  // Another program may save between reading the file and the journal, and delete the journal. Then
  // both are read again.
  do {
    known_ = GetStamp();
    if (Result read = ReadWholeFile(path_, file); !read) return read;
    journal = journal_.Read();
  } while (known_ != GetStamp());
  if (!journal.read) return journal.read;
  journal_.SetKnown(journal);
  content.changes = std::move(journal.changes);

  if (file.empty()) file = kDixMagic;  // another program has just made the file
  if (file.starts_with(kOldDixMagic)) {
    content.kind = Kind::kOldFormat;
  } else if (file.starts_with(kDixMagic)) {
    const std::string_view image = std::string_view(file).substr(kDixMagic.size());
    try {
      const bool whole = image.empty() || ParseFileImage(image, content.entries, progress);
      content.kind = whole ? Kind::kNative : Kind::kDamaged;
    } catch (const std::bad_alloc&) {
      return Result::Failure(PathText(path_) +
                             " could not be opened: the computer has not enough memory for it.");
    }
  }
  return Result::Ok();
}

DixFile::Outcome DixFile::Save(std::vector<DixEntry> entries, DixJournal::State journal,
                               const fs::path& backup_folder, const DixProgress& progress) {
  Outcome outcome;
  if (outcome.saved = home_.Check(path_); !outcome.saved) return outcome;
  const FileLock turn = FileLock::WaitFor(path_, kPatience);
  if (!turn) {
    outcome.saved = turn.IsBusy()
                        ? Result::Failure(PathText(path_) +
                                          " could not be saved: another program is saving it.")
                        : FailureAt(path_, "saved in its folder", turn.error());
    return outcome;
  }
  const bool alone = !shared_ || (known_ && !LacksOthers(journal));
  DixJournal::Content written;
  if (!alone && MergeWithOthers(entries, std::move(journal.waiting), written, outcome.replaced) !=
                    Merged::kNothing) {
    journal.version = std::move(written.version);
  }

  std::string image;
  outcome.saved = WriteEntries(path_, std::move(entries), image, progress);
  if (!outcome.saved) return outcome;
  journal_.Finish(journal);
  known_ = GetStamp();
  lags_ = !alone;
  KeepUntold(outcome.replaced);

  if (!backup_folder.empty()) {
    outcome.backed_up =
        WriteAutoBackup(backup_folder, PathText(path_.stem()) + ".db", image, kDixMagic);
  }
  return outcome;
}

Result DixFile::SaveCopy(const fs::path& path, std::vector<DixEntry> entries) {
  if (PathExists(path)) {
    return Result::Failure(PathText(path) + " exists already. Please choose another name.");
  }
  std::string image;
  return WriteEntries(path, std::move(entries), image, {});
}

bool DixFile::LacksOthers(const DixJournal::State& journal) const {
  return lags_ || !journal.all_known || known_ != GetStamp();
}

std::optional<Findings> DixFile::TakeInOthers(DixEntryStore& store, bool& is_due) {
  DixJournal::State journal = journal_.GetState();
  if (!shared_ || !LacksOthers(journal)) return {};
  const FileLock turn = FileLock::TryLock(path_);
  if (turn.IsBusy()) return {};  // another program is saving it
  // A service that puts another file there asks for no lock.
  const std::optional<Stamp> present = GetStamp();
  std::vector<DixEntry> entries = store.Snapshot();
  DixJournal::Content written;
  Findings replaced;
  const Merged merged = MergeWithOthers(entries, std::move(journal.waiting), written, replaced);
  if (merged == Merged::kNothing) return {};
  is_due = merged == Merged::kWithOwn;
  // Changes that are only in memory are joined with the file once more when it is saved.
  if (!is_due) {
    journal_.SetKnown(written);
    known_ = present;
    lags_ = false;
  }
  const bool is_modified = store.IsModified() || is_due || written.version.size > 0;
  store.Load(std::move(entries));
  if (is_modified) store.MarkSaved(0);
  KeepUntold(replaced);
  return replaced;
}

void DixFile::KeepUntold(Findings& replaced) {
  std::erase_if(replaced.all,
                [this](const std::u16string& text) { return !told_.insert(text).second; });
}

DixFile::Merged DixFile::MergeWithOthers(std::vector<DixEntry>& entries,
                                         std::vector<DixChange> waiting,
                                         DixJournal::Content& written, Findings& replaced) {
  std::string file;
  std::vector<DixEntry> saved;
  if (!ReadWholeFile(path_, file) || !file.starts_with(kDixMagic) ||
      (file.size() > kDixMagic.size() &&
       !ParseFileImage(std::string_view(file).substr(kDixMagic.size()), saved))) {
    return Merged::kNothing;
  }
  DixEntryStore everything;
  everything.Load(std::move(saved));
  written = journal_.Read();
  replaced = ApplyChanges(everything, std::move(written.changes));
  // Changes that the journal has no longer are in the file if another program has saved it since.
  // If not, the journal was replaced, and only this program still has them. A file from another
  // computer may even lack what was saved here.
  std::vector<DixChange> own;
  const bool is_known = known_ && known_ == GetStamp();
  if (is_known || CameAsCopy(path_)) own = journal_.GetOwnIfMissing(!is_known);
  std::ranges::move(waiting, std::back_inserter(own));
  const std::uint64_t on_disk = everything.revision();
  std::ranges::move(ApplyChanges(everything, std::move(own)).all, std::back_inserter(replaced.all));
  const bool has_own = everything.revision() != on_disk;

  // The use counts aren't in the journal, so the greater ones are taken from memory.
  DixEntryStore ours;
  ours.Load(std::move(entries));
  entries = everything.Snapshot();
  for (DixEntry& entry : entries) {
    DixEntry own = entry;
    if (ours.FindExact(own) && own.text == entry.text && own.use_count > entry.use_count) {
      entry.use_count = own.use_count;
      entry.used = own.used;
    }
  }
  return has_own ? Merged::kWithOwn : Merged::kFromDisk;
}

std::optional<DixFile::Stamp> DixFile::GetStamp() const {
  std::error_code error;
  Stamp stamp;
  stamp.time = fs::last_write_time(path_, error);
  std::ifstream file(path_, std::ios::binary | std::ios::ate);
  if (error || !file) return {};
  stamp.size = static_cast<std::uintmax_t>(file.tellg());
  stamp.end.resize(std::min<std::uintmax_t>(stamp.size, 4));
  file.seekg(-static_cast<std::streamoff>(stamp.end.size()), std::ios::end);
  file.read(stamp.end.data(), static_cast<std::streamsize>(stamp.end.size()));
  return stamp;
}

Findings ApplyChanges(DixEntryStore& store, std::vector<DixChange> changes) {
  struct Meeting {
    DixEntry present;
    bool is_foreign = false;  ///< none of the changes knows the entry that is present
    std::int64_t changed = 0;
  };
  std::map<std::pair<std::uint32_t, std::string>, Meeting> meetings;
  for (const DixChange& change : changes) {
    const DixEntry& entry = change.entry;
    const auto [at, is_first] = meetings.try_emplace({entry.KeyFlags(), entry.key});
    Meeting& meeting = at->second;
    if (is_first) {
      meeting.present = entry;
      meeting.is_foreign = store.FindExact(meeting.present);
    }
    const DixEntry& present = meeting.present;
    // Earlier versions didn't write when a change was made. Then it counts as the later one.
    if (change.made == 0 || (present.text == entry.text && present.modified == entry.modified)) {
      meeting.is_foreign = false;
    }
    meeting.changed = change.made;
  }

  for (DixChange& change : changes) {
    if (change.begins_step) store.MarkUndoBoundary();
    ApplyChange(store, std::move(change));
  }

  Findings replaced;
  for (auto& [key, meeting] : meetings) {
    if (!meeting.is_foreign) continue;
    DixEntry& present = meeting.present;
    DixEntry changed = present;
    const bool is_defined = store.FindExact(changed);
    const bool stays = std::max(present.created, present.modified) > meeting.changed;
    if (is_defined && changed.text != present.text) {
      AddReplacedText(stays ? changed : present, stays ? present : changed, replaced);
    }
    if (!stays) continue;
    store.DeleteEntry(changed, DixEntryStore::kForUndo);
    store.AddEntry(present, DixEntryStore::kForUndo);
  }
  return replaced;
}

void ApplyChange(DixEntryStore& store, DixChange change) {
  DixEntry stored = change.entry;
  if (store.FindExact(stored)) {
    if (change.added && stored.text == change.entry.text &&
        stored.remarks == change.entry.remarks) {
      return;
    }
    store.DeleteEntry(stored, DixEntryStore::kForUndo);
  }
  if (!change.added) return;
  const unsigned stamp = change.entry.created == 0 ? DixEntryStore::kStampCreated : 0;
  store.AddEntry(change.entry, DixEntryStore::kForUndo | stamp);
}

}  // namespace quorvex
