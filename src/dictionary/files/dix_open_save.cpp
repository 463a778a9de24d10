#include <chrono>
#include <fstream>

#include "core/files/paths.h"
#include "core/post.h"
#include "core/prompts.h"
#include "dictionary/dix_doc.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"

namespace quorvex {
namespace {

constexpr int kCaption = 32802;

// Below these sizes nobody notices the wait.
constexpr std::uintmax_t kQuickBytes = 50016;
constexpr std::size_t kQuickEntries = 500;

bool IsReadOnly(const std::filesystem::path& path) {
  using std::filesystem::perms;
  const perms mode = std::filesystem::status(path).permissions();
  const perms writing = perms::owner_write | perms::group_write | perms::others_write;
  return (mode & writing) == perms::none || !std::ofstream(path, std::ios::app);
}

bool Tell(const Result& result) {
  if (!result) Prompts::Get().ShowText(result.reason(), Buttons::kOk);
  return static_cast<bool>(result);
}

void Tell(const DixFile::Outcome& outcome) {
  if (Tell(outcome.saved) && !outcome.backed_up) {
    Tell(Result::Failure("Auto-backup error: " + outcome.backed_up.reason()));
  }
}

}  // namespace

bool CDixDoc::OnOpenDocument(const std::filesystem::path& path) {
  const Guard held = Lock();
  if (path == kBuiltInPath) return OpenBuiltIn();

  path_ = path;
  const bool is_session = path.native().find(kSessionMark) != std::string::npos;
  file_ = std::make_unique<DixFile>(path, !is_session);
  if (!std::filesystem::exists(path) || is_session) {
    if (!Tell(file_->Create())) return false;
  } else if (IsReadOnly(path)) {
    ShowAlert(str::kReadOnlyFile, Buttons::kOk, PathText(path));
    no_write_ = true;
  }

  std::error_code error;
  const std::uintmax_t size = std::filesystem::file_size(path, error);
  std::unique_ptr<Progress> progress;
  if (!error && size > kQuickBytes) {
    progress = StartProgress(kCaption, str::kReading, false);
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
      Tell(Result::Failure("Dictionary load error: 10"));
      return false;
    case DixFile::Kind::kOther:
      ShowAlert(str::kNotOurFile, Buttons::kOk, PathText(path));
      return false;
  }
  loaded_ = true;
  if (is_session) return true;
  for (DixChange& change : content.changes) ApplyChange(store_, std::move(change));
  store_.SetChangeListener([this](bool added, const DixEntry& entry) { file_->Add(added, entry); });
  return true;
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
  // Added one by one, so that they count as changes and the next save writes the new format.
  for (DixEntry& entry : entries) store_.AddEntry(entry);
  return true;
}

bool CDixDoc::SaveDictionary() {
  if (IsSaving()) saving_.wait();
  const auto count = StartSaving(false);
  if (!count) return true;

  const auto saving = saving_;
  std::unique_ptr<Progress> progress;
  if (*count > kQuickEntries) {
    progress = StartProgress(kCaption, str::kWriting, false);
    progress->SetRange(0, static_cast<std::int64_t>(*count));
  }
  while (saving.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready) {
    if (progress) progress->Advance(entries_written_);
  }
  progress.reset();
  Tell(saving.get());
  return static_cast<bool>(saving.get().saved);
}

void CDixDoc::SaveInBackground() {
  if (!IsSaving()) StartSaving(true);
}

bool CDixDoc::IsSaving() const {
  return saving_.valid() && saving_.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

std::optional<std::size_t> CDixDoc::StartSaving(bool tell_user) {
  const Guard held = Lock();
  if (!loaded_ || no_write_ || !store_.IsModified()) return {};
  entries_written_ = 0;
  const std::uint64_t revision = store_.revision();
  std::vector<DixEntry> entries = store_.Snapshot();
  const std::size_t count = entries.size();
  auto save = [this, tell_user, revision, folder = backup_folder_,
               journal = file_->journal().GetState(), entries = std::move(entries)]() mutable {
    const auto advance = [this](std::int64_t written) { entries_written_ = written; };
    DixFile::Outcome outcome = file_->Save(std::move(entries), std::move(journal), folder, advance);
    if (outcome.saved) store_.MarkSaved(revision);
    if (tell_user && !(outcome.saved && outcome.backed_up)) {
      Post::Get().Send([outcome] { Tell(outcome); });
    }
    return outcome;
  };
  saving_ = std::async(std::launch::async, std::move(save));
  return count;
}

}  // namespace quorvex
