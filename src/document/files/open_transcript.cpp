#include "document/files/open_transcript.h"

#include <chrono>
#include <functional>
#include <new>
#include <string>
#include <utility>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "document/document_registry.h"
#include "document/editing/paragraph_style.h"
#include "document/files/case_files.h"
#include "document/files/job_files.h"
#include "document/files/logged_work.h"
#include "document/files/open_recovery.h"
#include "document/files/saving.h"
#include "document/files/transcript_file.h"
#include "document/job/edit_time.h"
#include "document/job/job_dictionaries.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

bool LiesBelow(const fs::path& path, const fs::path& folder) {
  return !folder.empty() && MakeRelativePath(path, folder) != path;
}

/// Offers to copy a transcript out of the system's temporary folder. Other programs put files there
/// when they hand them over, and it is emptied without asking. The program's own folder in there
/// doesn't count.
fs::path LeaveTemporaryFolder(const fs::path& path) {
  std::error_code error;
  const fs::path whole = WholePath(path);
  if (!fs::exists(whole, error) || !LiesBelow(whole, fs::temp_directory_path(error)) ||
      LiesBelow(whole, GetTempEnvironmentFolder())) {
    return path;
  }
  if (ShowAlert(str::kCopyFromTemporaryFolder, Buttons::kYesNo, PathText(path)) != Answer::kYes)
    return path;
  const fs::path copy = GetUserSet().ResolveFolder("JOB") / path.filename();
  if (DocumentRegistry::Get().transcripts.FindOpen(copy) != nullptr ||
      FileLock::TryLock(copy).IsBusy()) {
    return path;
  }
  return CopyFileWithPrompt(path, copy) ? copy : path;
}

/// Makes the document read-only if its file is, or if another program has opened it first.
void ClaimOrOnlyRead(CEngDoc& document, const fs::path& path) {
  if (IsReadOnly(path)) {
    ShowAlert(str::kReadOnlyFile, Buttons::kOk, PathText(path));
    document.DisableSaving();
  } else if (!document.Get<Saving>().Claim()) {
    document.DisableSaving();
    document.WarnReadOnly(str::kOnlyReadBesideOtherCopy);
  }
  document.WarnReadOnly();
}

/// Warns that the file's folder is read-only. Saving replaces the file, which needs a folder that
/// can be written to.
void WarnOfReadOnlyFolder(const CEngDoc& document) {
  const fs::path folder = WholePath(document.GetPath()).parent_path();
  if (document.IsSavingDisabled() || !IsReadOnly(folder)) return;
  ShowAlert(str::kReadOnlyFolder, Buttons::kOk, PathText(folder));
}

/// The words of which the user wants to be warned in every transcript, with commas between them.
std::u16string WatchedWords(const CUserSet& user) {
  std::string words;
  for (const std::string& entry : user.List(SettingsList::kSpellAux)) {
    if (!entry.starts_with('!')) continue;
    if (!words.empty()) words += ',';
    words += entry.substr(1);
  }
  return StdStringToWString(words);
}

/// The data into which a file is read. It has the user's own values for everything that the file
/// lacks.
TranscriptData EmptyTranscript(const CEngDoc& document) {
  TranscriptData data;
  data.header = document.header();
  return data;
}

bool AddLoggedWork(const CEngDoc& document, TranscriptData& data) {
  if (document.IsSessionGuest()) return false;
  if (!document.IsSavingDisabled()) return TakeUpLoggedWork(document.GetPath(), data);
  // The log may belong to another program that has the transcript open, so it must not be changed.
  return ReadLoggedWork(document.GetPath(), data);
}

void Load(CEngDoc& document, TranscriptData data) {
  const bool is_ahead_of_file = AddLoggedWork(document, data);
  LoadSnapshot(document, std::move(data));
  if (!is_ahead_of_file) document.Get<Saving>().MarkSaved();
}

/// Loads a transcript that didn't come from its own file, and saves it there at once.
bool LoadRecovered(CEngDoc& document, TranscriptData data, bool keep_damaged_file) {
  if (keep_damaged_file && !document.IsSavingDisabled() &&
      !PutDamagedFileAside(document.GetPath())) {
    document.DisableSaving();
    document.WarnReadOnly();
  }
  Load(document, std::move(data));
  document.SetFormatChanged();
  document.Get<Saving>().Finish(false);
  return true;
}

/// `problem` says why the file is empty; nothing when it is a new one.
bool OpenEmptyFile(CEngDoc& document, std::string_view problem) {
  if (!problem.empty()) {
    TranscriptData data = EmptyTranscript(document);
    switch (RecoverTranscript(document.GetPath(), problem, data)) {
      case Recovery::kDone:
        return LoadRecovered(document, std::move(data), false);
      case Recovery::kCancelled:
        return false;
      default:
        break;
    }
  }
  if (!document.IsSavingDisabled()) document.Get<Saving>().LeaveEarlierFiles();
  BeginTranscript(document);
  document.Get<Saving>().Finish(false);
  return true;
}

/// Shows a problem together with the file's name, since several files may be opened when the
/// program starts.
void TellOfFile(const CEngDoc& document, const Result& problem) {
  ShowExceptionMessage(PathText(document.GetPath()) + ": ", problem);
}

bool OpenDamagedFile(CEngDoc& document, const std::function<void()>& tell_problem) {
  TranscriptData data = EmptyTranscript(document);
  const Recovery recovery = RecoverTranscript(document.GetPath(), "is damaged.", data);
  if (recovery == Recovery::kNothingLeft) tell_problem();
  return recovery == Recovery::kDone && LoadRecovered(document, std::move(data), true);
}

bool OpenTranscript(CEngDoc& document, std::string_view file) {
  TranscriptData data = EmptyTranscript(document);
  const Result read = ReadTranscript(file, data);
  if (!read) return OpenDamagedFile(document, [&] { TellOfFile(document, read); });
  Load(document, std::move(data));
  return true;
}

bool OpenUnknownFile(CEngDoc& document) {
  const auto tell = [&document] {
    ShowAlert(str::kNotOurFile, Buttons::kOk, PathText(document.GetPath()));
  };
  // The file doesn't begin like a transcript, but its name says that it was one. A power cut may
  // have left only zeros.
  const std::string extension = GetFileExtension(PathText(document.GetPath()));
  if (ToLowerCase(extension) == "qvx") return OpenDamagedFile(document, tell);
  tell();
  return false;
}

bool OpenOlderTranscript(CEngDoc& document, std::string_view file) {
  const auto& read = DocumentRegistry::Get().hooks.read_older_transcript;
  if (!read) {
    ShowAlert(str::kNotOurFile, Buttons::kOk, PathText(document.GetPath()));
    return false;
  }
  if (!read(document, file.substr(kOlderTranscriptSignature.size()))) return false;
  document.DisableSaving();
  return true;
}

bool IsOwnDictionary(const CEngDoc& document, const fs::path& file) {
  return !file.empty() && file == FindFileOfJob(document.GetPath(), "DIXJOB", ".dix");
}

/// Names the first job dictionary after the transcript if the listed one can't be found or belongs
/// to another job or case, or if none is listed. In the last case there may already be such a
/// file, but only listed dictionaries are searched.
void NameJobDictionary(CEngDoc& document) {
  const fs::path& path = document.GetPath();
  const std::vector<JobDictionaryRef>& dictionaries = document.header().dictionaries;
  if (GetJobDictionaryPath(document, 0, kWithoutSearch).empty()) return;
  const bool is_named = !dictionaries.empty() && !dictionaries.front().name.empty();
  const fs::path used = is_named ? GetJobDictionaryPath(document, 0, 0) : fs::path();
  const bool has_name_of_case = IsOwnDictionary(document, used) &&
                                !GetCaseOf(path.parent_path()).empty() &&
                                !FindFormerPlace(path, dictionaries.front().name).empty();
  const bool is_anothers = is_named && !FindOtherOwner(path, dictionaries.front().name).empty();
  if (!used.empty() && !has_name_of_case && !is_anothers) return;
  const std::string name = NameOwnDictionary(path);
  if (is_named && dictionaries.front().name == name) return;
  TranscriptHeader& header = document.EditHeaderKeepingLayout();
  if (header.dictionaries.empty()) header.dictionaries.emplace_back();
  header.dictionaries.front().name = name;
}

/// A job has a second dictionary of its own when the folder for these was another one for a while,
/// as when a disk was away. The words in both count.
void ListSecondDictionary(CEngDoc& document) {
  const fs::path& path = document.GetPath();
  const fs::path used = GetJobDictionaryPath(document, 0, 0);
  if (!IsJob(path) || !IsOwnDictionary(document, used)) return;
  const fs::path beside = fs::path(path).replace_extension(".dix");
  for (const fs::path& other : {beside, GetFolderFor(path, "DIXJOB") / beside.filename()}) {
    std::error_code error;
    if (!PathExists(other) || fs::equivalent(other, used, error)) continue;
    const fs::path name = MakeRelativePath(other, GetDictionaryFolder(1)).replace_extension();
    const auto& listed = document.header().dictionaries;
    const bool is_listed = std::any_of(listed.begin() + 1, listed.end(), [&](const auto& each) {
      return each.name == PathText(name);
    });
    if (is_listed) continue;
    const int use = listed.front().use;
    document.EditHeaderKeepingLayout().dictionaries.push_back({use, PathText(name)});
  }
}

void NoteWhoOpens(CEngDoc& document) {
  const QuietChange quiet(document);
  const CUserSet& user = document.user();
  const std::u16string name = Utf8ToWide(NameFromText(user.settings.general.user_name));
  if (document.GetInfoString(DocInfoKey::kState) == u"translate") {
    document.SetInfoString(DocInfoKey::kState, u"edit");
  }
  if (user.settings.edit.edit_station) {
    document.SetInfoString(DocInfoKey::kScopist, name);
    document.SetInfoString(DocInfoKey::kState, u"scope");
  }
  document.SetInfoString(DocInfoKey::kEditor, name);
  document.SetInfoString(DocInfoKey::kVersion, StdStringToWString(user.session.program_version));
}

/// Reads the file, or makes an empty one if there is none.
Result ReadOrCreate(const CEngDoc& document, const fs::file_status& status, std::string& file) {
  const fs::path& path = document.GetPath();
  if (!fs::exists(status) && !document.IsSavingDisabled()) {
    LeaveWordsToVolumes(path);
    return ReplaceFile(path, "");
  }
  // A pipe or a device may never end.
  if (fs::is_other(status)) return Result::Failure(PathText(path) + " is no file.");
  return ReadWholeFile(path, file);
}

bool OpenFile(CEngDoc& document) {
  std::error_code error;
  const fs::file_status status = fs::status(document.GetPath(), error);
  const bool was_taken_away = WasTakenAway(document.GetPath());
  std::string file;
  if (const Result opened = ReadOrCreate(document, status, file); !opened) {
    ShowExceptionMessage("", opened);
    return false;
  }
  document.Get<Saving>().NoteFileContent(file);
  if (document.GetPath() == DocumentRegistry::Get().begun_anew) {
    document.Get<Saving>().AwaitPlace();
    BeginTranscript(document);
    return true;
  }
  if (file.empty()) {
    const std::string_view problem = was_taken_away ? "is missing." : "is empty.";
    return OpenEmptyFile(document, was_taken_away || fs::exists(status) ? problem : "");
  }
  if (file.starts_with(kTranscriptSignature)) return OpenTranscript(document, file);
  if (file.starts_with(kOlderTranscriptSignature)) return OpenOlderTranscript(document, file);
  return OpenUnknownFile(document);
}

}  // namespace

/// Completes a new transcript, which has the user's layout, formats, fonts and labels already.
void BeginTranscript(CEngDoc& document) {
  const CUserSet& user = document.user();
  const std::u16string name = Utf8ToWide(NameFromText(user.settings.general.user_name));
  const std::u16string version = StdStringToWString(user.session.program_version);
  document.SetInfoString(DocInfoKey::kVersion, version);
  document.SetInfoString(DocInfoKey::kCreateVersion, version);
  document.SetInfoInt(DocInfoKey::kDateTime, GetUnixTime());
  document.SetInfoString(DocInfoKey::kUser, name);
  if (document.header().labels.empty()) document.EditHeader().labels.emplace_back();
  if (const std::u16string watched = WatchedWords(user); !watched.empty()) {
    document.SetUserData(u"WATCH", watched);
  }
  CDocHandle start(document);
  ApplyFormat(start, user.settings.document.default_pgh);
  document.SetFormatChanged();
}

bool OnOpenDocument(CEngDoc& document, const fs::path& asked_for) {
  const fs::path path = LeaveTemporaryFolder(asked_for);
  document.SetPath(path);
  ClaimOrOnlyRead(document, path);
  try {
    if (!OpenFile(document)) return false;
  } catch (const std::bad_alloc&) {
    // An exception would end the program, and with it other open transcripts, one of which may be
    // being written.
    TellOfFile(document, Result::Failure(kTooLargeToLoad));
    return false;
  }
  // Changes that were made while loading don't count in a transcript that can't be saved.
  if (document.IsSavingDisabled()) document.TakeChanges();
  WarnOfReadOnlyFolder(document);
  BringFilesOfJob(document);
  NameJobDictionary(document);
  ListSecondDictionary(document);
  NoteWhoOpens(document);
  StartEditTime(document);
  return true;
}

}  // namespace quorvex
