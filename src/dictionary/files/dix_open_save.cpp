#include <algorithm>
#include <chrono>
#include <fstream>

#include "command_ids.h"
#include "core/files/file_version.h"
#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/post.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"

namespace quorvex {
namespace {

// Reading and saving dictionaries below these sizes is too quick for a progress window.
constexpr std::uintmax_t kQuickBytes = 50016;
constexpr std::size_t kQuickEntries = 500;

bool Tell(const Result& result) {
  if (!result) Prompts::Get().ShowText(result.reason(), Buttons::kOk);
  return static_cast<bool>(result);
}

void TellReplaced(const std::filesystem::path& dictionary, const Findings& replaced) {
  if (replaced.all.empty()) return;
  ShowAlert(str::kDictionaryChangedElsewhere, Buttons::kOk,
            PathText(dictionary.filename()) + ':' + EscapedText(replaced.FirstLines()));
}

/// A service that finds changes of two computers keeps one file and puts the other aside.
void TellPutAside(const std::filesystem::path& dictionary) {
  constexpr std::string_view kSection = "Quorvex";
  constexpr std::string_view kTold = "Versions of dictionaries";
  const std::vector<std::filesystem::path> versions = FindOtherVersions(dictionary);
  if (versions.empty()) return;
  Profile& profile = GetUserSet().profile;
  std::vector<std::string> told = SplitString(profile.ReadText(kSection, kTold), '\t');
  std::erase_if(told, [](const std::string& file) { return !PathExists(StoredPath(file)); });
  std::string untold;
  for (const std::filesystem::path& version : versions) {
    if (std::ranges::count(told, PathText(version)) > 0) continue;
    told.push_back(PathText(version));
    untold += '\n' + PathText(version.filename());
  }
  if (untold.empty()) return;
  // If that fails, the user is told again.
  static_cast<void>(bool(profile.WriteText(kSection, kTold, JoinStrings(told, '\t'))));
  ShowAlert(str::kDictionaryPutAside, Buttons::kOk, untold);
}

void Tell(const std::filesystem::path& dictionary, const DixFile::Outcome& outcome) {
  if (!Tell(outcome.saved)) return;
  if (!outcome.backed_up) {
    Tell(Result::Failure("Auto-backup error: " + outcome.backed_up.reason()));
  }
  TellReplaced(dictionary, outcome.replaced);
}

std::string NotOnDisk(const std::filesystem::path& dictionary) {
  std::string text = LoadResString(str::kDictionaryChangesNotOnDisk);
  ReplaceAll(text, "%s", PathText(dictionary.filename()));
  return text;
}

void WarnOfLostJournal(DixFile& file) {
  const Result written = file.journal().CatchUp();
  if (written) return;
  ShowAlert(str::kDictionaryChangesInMemory, Buttons::kOk,
            written.reason() + '\n' + NotOnDisk(file.path()));
}

std::filesystem::path EmergencyPath(const std::filesystem::path& dictionary) {
  constexpr std::size_t kLongestName = 200;
  const std::string name = dictionary.stem().native().substr(0, kLongestName);
  for (int number = 0;; ++number) {
    const std::filesystem::path copy =
        GetUserSet().documents_folder() /
        ("EMERGENCY BACKUP " + std::to_string(number) + " of " + name + ".dix");
    if (!PathExists(copy)) return copy;
  }
}

}  // namespace

bool CDixDoc::OnOpenDocument(const std::filesystem::path& path) {
  const Guard held = Lock();
  if (path == kBuiltInPath) return OpenBuiltIn();

  path_ = path;
  const bool is_session = path.native().find(kSessionMark) != std::string::npos;
  file_ = std::make_shared<DixFile>(path, !is_session);
  std::error_code error;
  const std::filesystem::file_type type = std::filesystem::status(path, error).type();
  if (type == std::filesystem::file_type::not_found || is_session) {
    if (!Tell(file_->Create())) return false;
  } else if (error) {
    return Tell(FailureAt(path, "opened", error.value()));
  } else if (type != std::filesystem::file_type::regular) {
    ShowAlert(str::kNotOurFile, Buttons::kOk, PathText(path));
    return false;
  } else if (IsReadOnly(path)) {
    ShowAlert(str::kReadOnlyFile, Buttons::kOk, PathText(path));
    no_write_ = true;
  }

  const std::uintmax_t size = std::filesystem::file_size(path, error);
  std::unique_ptr<Progress> progress;
  if (!error && size > kQuickBytes) {
    progress = StartProgress(cmd::kOpenDictionary, str::kReading, false);
    progress->SetRange(0, static_cast<std::int64_t>(size));
  }
  DixFile::Content content;
  if (!Tell(file_->Read(content, [&](std::int64_t position) {
        if (progress) progress->Advance(position);
      }))) {
    return false;
  }
  progress.reset();

  switch (content.kind) {
    case DixFile::Kind::kNative:
      store_.Load(std::move(content.entries));
      break;
    case DixFile::Kind::kOldFormat:
      if (!ConvertOldFile()) return false;
      break;
    case DixFile::Kind::kDamaged:
      Tell(Result::Failure(PathText(path) + ": Dictionary load error: 10"));
      return false;
    case DixFile::Kind::kOther:
      ShowAlert(str::kNotOurFile, Buttons::kOk, PathText(path));
      return false;
  }
  loaded_ = true;
  if (is_session) return true;
  const Findings replaced = ApplyChanges(store_, std::move(content.changes));
  KeepJournal();
  TellReplaced(path_, replaced);
  TellPutAside(path_);
  // When this save fails, the old file stays and the entries are in memory all the same.
  if (content.kind == DixFile::Kind::kOldFormat) SaveInBackground();
  return true;
}

void CDixDoc::KeepJournal() {
  store_.SetChangeListener([this](bool added, const DixEntry& entry) { file_->Add(added, entry); });
  // The message is posted, since entries also change during a translation pass, when no window may
  // open.
  file_->journal().SetOnFailure([file = std::weak_ptr(file_)] {
    Post::Get().Send([file] {
      if (const std::shared_ptr<DixFile> open = file.lock()) WarnOfLostJournal(*open);
    });
  });
}

bool CDixDoc::OpenBuiltIn() {
  if (!options_->built_in) return false;
  store_.Load(options_->built_in());
  return true;
}

bool CDixDoc::ConvertOldFile() {
  const std::string name = PathText(path_);
  if (!options_->convert_old) {
    ShowAlert(str::kNotOurFile, Buttons::kOk, name);
    return false;
  }
  if (ShowAlert(str::kConvertOlderDictionary, Buttons::kYesNo, name) != Answer::kYes) return false;
  std::vector<DixEntry> entries;
  if (!options_->convert_old(path_, entries)) return false;
  // Entries that are added one by one count as changes, so the next save writes the file in the new
  // format.
  for (DixEntry& entry : entries) store_.AddEntry(entry, DixEntryStore::kStampCreated);
  return true;
}

bool CDixDoc::SaveDictionary() {
  const Result saved = Save();
  return saved || Tell(WithFateOfChanges(saved));
}

void CDixDoc::OnCloseDocument() {
  for (;;) {
    const Result saved = Save();
    if (saved) return;
    if (!file_->journal().CatchUp()) {
      if (RescueChanges(saved)) return;
    } else if (file_->journal().GetState().version.size > 0) {
      Tell(WithFateOfChanges(saved));
      return;
    } else {
      WriteLog(saved.reason());  // the journal has all changes; only the use counts are lost
      return;
    }
  }
}

Result CDixDoc::WithFateOfChanges(const Result& failure) {
  if (!file_->journal().CatchUp())
    return Result::Failure(failure.reason() + '\n' + NotOnDisk(path_));
  if (file_->journal().GetState().version.size == 0) return failure;
  return Result::Failure(failure.reason() + '\n' + LoadResString(str::kDictionaryChangesKept));
}

bool CDixDoc::RescueChanges(const Result& failure) {
  enum { kTryAgain, kOtherFile, kGiveUp };
  const int answer =
      ShowAlert(str::kRescueDictionary, Buttons::kOwnLabels, WithFateOfChanges(failure).reason());
  if (answer == kTryAgain) return false;
  if (answer == kGiveUp) {
    WriteLog("Changes to " + PathText(path_) + " were given up.");
    return true;
  }
  // The dictionary closes in any case, so when the user just closes the message, a copy is saved
  // without asking.
  std::filesystem::path copy = EmergencyPath(path_);
  if (answer == kOtherFile) {
    std::string name = PathText(copy);
    if (!AskForName(str::kEnterFileName, name)) return false;
    copy = StoredPath(SetFileExtension(name, "dix"), copy.parent_path());
  }
  if (!Tell(DixFile::SaveCopy(copy, store_.Snapshot()))) return answer != kOtherFile;
  ShowAlert(str::kDictionaryRescued, Buttons::kOk, PathText(copy));
  return true;
}

Result CDixDoc::Save() {
  if (IsSaving()) saving_.wait();
  const auto count = StartSaving(false, backup_folder_);
  if (!count) return file_ ? file_->journal().CatchUp() : Result::Ok();

  const auto saving = saving_;
  std::unique_ptr<Progress> progress;
  if (*count > kQuickEntries) {
    progress = StartProgress(cmd::kOpenDictionary, str::kWriting, false);
    progress->SetRange(0, static_cast<std::int64_t>(*count));
  }
  while (saving.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready) {
    if (progress) progress->Advance(entries_written_);
  }
  progress.reset();
  if (saving.get().saved) Tell(path_, saving.get());
  return saving.get().saved;
}

void CDixDoc::SaveInBackground() {
  if (!IsSaving()) StartSaving(true, backup_folder_);
}

void CDixDoc::SaveForOthers() {
  if (!IsSaving() && file_ && file_->journal().GetState().version.size > 0) StartSaving(true, {});
}

void CDixDoc::TakeInOthers() {
  if (!file_ || !loaded_) return;
  if (IsSaving()) saving_.wait();
  bool is_due = false;
  const std::optional<Findings> replaced = [&] {
    const Guard held = Lock();
    return file_->TakeInOthers(store_, is_due);
  }();
  if (!replaced) return;
  if (is_due) SaveInBackground();
  UpdateAllViews();
  Post::Get().Send([path = path_, told = *replaced] { TellReplaced(path, told); });
}

bool CDixDoc::IsSaving() const {
  return saving_.valid() && saving_.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

std::optional<std::size_t> CDixDoc::StartSaving(bool tell_user,
                                                const std::filesystem::path& backup_folder) {
  const Guard held = Lock();
  const bool is_backup_due = lacks_backup_ && !backup_folder.empty();
  if (!loaded_ || no_write_ || (!store_.IsModified() && !is_backup_due)) return {};
  lacks_backup_ = backup_folder.empty() && !backup_folder_.empty();
  entries_written_ = 0;
  const std::uint64_t revision = store_.revision();
  std::vector<DixEntry> entries = store_.Snapshot();
  const std::size_t count = entries.size();
  auto save = [this, tell_user, revision, folder = backup_folder,
               journal = file_->journal().GetState(), entries = std::move(entries)]() mutable {
    const auto advance = [this](std::int64_t written) { entries_written_ = written; };
    DixFile::Outcome outcome = file_->Save(std::move(entries), std::move(journal), folder, advance);
    if (outcome.saved) store_.MarkSaved(revision);
    if (tell_user) {
      Post::Get().Send([path = file_->path(), outcome] { Tell(path, outcome); });
    }
    return outcome;
  };
  saving_ = std::async(std::launch::async, std::move(save));
  return count;
}

}  // namespace quorvex
