#include "windows/dictionary/users_dictionary.h"

#include <QDateTime>
#include <QFileInfo>
#include <QLocale>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "dictionary/entry_actions.h"
#include "dictionary/files/dix_file.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "windows/frame/document_windows.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::optional<fs::path> PickMainDictionary() {
  CFilePicker picker(CFilePicker::kOpen, "dix", {},
                     CFilePicker::kFileMustExist | CFilePicker::kNothingSelected,
                     FindString(str::kDictionaryFilter));
  picker.SetFolder("DIXMAIN");
  picker.SetTitle(LoadResString(str::kChooseMainDictionary));
  if (!RunDialog(picker)) return std::nullopt;
  return picker.GetFilePath();
}

/// Renames a damaged dictionary and doesn't delete it, since it may hold newer entries than its
/// backup copy.
Result PutAside(const fs::path& damaged) {
  if (!PathExists(damaged)) return Result::Ok();
  fs::path aside = damaged;
  do {
    aside += ".damaged";
  } while (PathExists(aside));
  std::error_code error;
  fs::rename(damaged, aside, error);
  return error ? Result::Failure(PathText(damaged) + ": " + error.message()) : Result::Ok();
}

/// The newest backup copy that is whole and has entries: what has damaged the dictionary may have
/// hit its last copy, too.
std::optional<fs::path> FindBackup(const fs::path& dictionary) {
  for (char version = '0'; version <= '9'; ++version) {
    fs::path backup = GetUserSet().ResolveFolder("BACKUP") / dictionary.stem().concat(".db");
    backup += version;
    DixFile::Content content;
    if (DixFile(backup, false).Read(content, {}) && content.kind == DixFile::Kind::kNative &&
        !content.entries.empty()) {
      return backup;
    }
  }
  return std::nullopt;
}

/// Offers to restore a backup copy. True when it has taken the dictionary's place.
bool OfferBackup(const fs::path& dictionary, int question, Buttons buttons) {
  const std::optional<fs::path> backup = FindBackup(dictionary);
  if (!backup) return false;
  const QDateTime written = QFileInfo(PathToQt(*backup)).lastModified();
  const std::string made = FromQt(QLocale().toString(written, QLocale::ShortFormat));
  if (ShowAlert(question, buttons, made) != Answer::kYes) return false;
  Result result = PutAside(dictionary);
  if (result) result = CopyFileWhole(*backup, dictionary);
  ShowExceptionMessage("", result);
  return static_cast<bool>(result);
}

/// Sets "*" as the delete stroke if the user has none and the dictionary says that "*" deletes.
void LearnDeleteStroke(CDixDoc& dictionary) {
  StrokeRun& stroke = GetUserSet().settings.translation.delete_stroke;
  if (!KeysAt(stroke, 0).IsEmpty()) return;
  DixEntry asterisk;
  asterisk.key = EncodeStenoText(kStandardLayout, "*");
  asterisk.SetLayout(kStandardLayout);
  dictionary.Lookup(asterisk);
  if (IsDeleteCommand(asterisk.text)) stroke = asterisk.key;
}

}  // namespace

DixRegistry::Lease UsersDictionary::OpenFile(const fs::path& path) const {
  std::error_code error;
  if (!fs::is_regular_file(path, error)) return {};
  return DocumentRegistry::Get().dictionaries.Open(path);
}

void UsersDictionary::OpenMainDictionary() {
  OpenNamedDictionary();
  stand_in_.reset();
  for (DixChange& change : std::exchange(defined_meanwhile_, {})) {
    if (dictionary_) ApplyChange(dictionary_->store(), std::move(change));
  }
}

void UsersDictionary::OpenNamedDictionary() {
  CUserSet& user = GetUserSet();
  std::string& name = user.settings.general.main_dictionary;
  while (dictionary_ == nullptr) {
    const fs::path path = user.ResolveFolder("DIXMAIN", name);
    // A power cut can leave a file without a byte, which would open as an empty dictionary.
    std::error_code missing;
    if (fs::file_size(path, missing) == 0) {
      OfferBackup(path, str::kRestoreEmptyDictionary, Buttons::kYesNo);
    }
    dictionary_ = OpenFile(path);
    if (dictionary_) break;
    ShowAlert(str::kMainDictionaryNotOpened, Buttons::kOk, name);
    if (OfferBackup(path, str::kRestoreMainDictionary, Buttons::kYesNoSafe)) continue;
    const std::optional<fs::path> other = PickMainDictionary();
    if (!other) return;
    user.SetNamedFolder("DIXMAIN", *other, name);
  }
  dictionary_->SetBackupFolder(user.ResolveFolder("BACKUP"));
  LearnDeleteStroke(*dictionary_);
}

void UsersDictionary::CloseMainDictionary() {
  if (!dictionary_) return;
  DocumentRegistry::Get().dictionaries.Close(dictionary_);
  WriteLog("close main dictionary");
}

void UsersDictionary::CloseForReplacement() {
  if (!dictionary_) return;
  const ScratchFolder folder;
  auto copy = std::make_unique<CDixDoc>(std::make_shared<DixOptions>(MakeDixOptions(GetUserSet())));
  // With this name it has no journal.
  if (copy->OnOpenDocument(folder.path() / (std::string(CDixDoc::kSessionMark) + ".dix"))) {
    copy->store().Load(dictionary_->store().Snapshot());
    copy->store().SetChangeListener([this](bool added, const DixEntry& entry) {
      defined_meanwhile_.push_back({.added = added, .entry = entry});
    });
    stand_in_ = std::move(copy);
  }
  CloseMainDictionary();
}

void UsersDictionary::PropagateDictionaryEntry(DixEntry entry) {
  if (!GetUserSet().settings.edit.follow_in_dictionary) return;
  if (dictionary_) dictionary_->Lookup(entry);
  for (ChildFrame* frame : windows_.all()) {
    CDixDoc* dictionary = frame->dictionary();
    if (dictionary == nullptr || frame->isHidden()) continue;
    DixEntry own = entry;
    dictionary->Lookup(own);
    frame->SelectEntry(own, entry.text);
  }
}

}  // namespace quorvex
