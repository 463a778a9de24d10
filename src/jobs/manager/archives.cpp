#include "jobs/manager/archives.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/file_version.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "core/files/zip_archive.h"
#include "core/prompts.h"
#include "core/text/name_list.h"
#include "document/files/job_files.h"
#include "jobs/files/earlier_part.h"
#include "jobs/files/file_engine.h"
#include "jobs/files/file_steps.h"
#include "jobs/files/returned_dictionary.h"
#include "jobs/files/watched_work.h"
#include "jobs/manager/files_apart.h"
#include "jobs/manager/shared_files.h"
#include "string_ids/backup.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

// --- Packing

struct PlannedArchive {
  fs::path path;
  std::vector<fs::path> files;  ///< none: it is taken as it is
  fs::path folder;              ///< of the case, so that a restore puts it there again
};

void ExcludeAudioAndVideo(std::string& excluded) {
  excluded += ',' + std::string(kAudioAndVideoTypes);
  excluded.erase(0, excluded.find_first_not_of(','));
}

/// Whether an archive of this name may be replaced. It may hold the only copy of a file, or a newer
/// one that somebody has sent back.
bool MayReplace(const PlannedArchive& archive) {
  constexpr std::time_t kSecondsOfZipTimes = 2;
  ZipReader old;
  if (!old.Open(archive.path)) return ConfirmOverwrite(archive.path);
  std::map<std::u16string, FileVersion> coming;
  for (const fs::path& file : archive.files) {
    coming[JobKey(PathText(file.filename()))] = FileVersion::Of(file);
  }
  std::vector<std::string> vanishing;
  for (const ZipItem& item : old.items()) {
    const auto same = coming.find(JobKey(GetFileNamePart(item.name)));
    if (same == coming.end()) {
      vanishing.push_back(item.name);
    } else if (item.size != same->second.size &&  // archives know the hour, but not its time zone
               item.modified >= same->second.written + kSecondsOfZipTimes) {
      vanishing.push_back(item.name + ' ' + FileVersion{item.modified, item.size}.ToText());
    }
  }
  return vanishing.empty() || ShowAlert(str::kArchiveLosesFiles, Buttons::kYesNoSafe,
                                        PathText(archive.path.filename()) + ":\n" +
                                            ListNames(vanishing)) == Answer::kYes;
}

bool HasOnlyArchivesSelected(const CJobInfo& job) {
  return std::ranges::all_of(
      job.files, [](const CJobFileInfo& file) { return !file.selected || file.name.Is("ZIP"); });
}

/// Finds out which files go into which archive, and which into none.
class Packing {
 public:
  Packing(const JobFolder& folder, std::string& excluded, FileReleaser& release,
          const std::vector<fs::path>& of_others)
      : folder_(folder), excluded_(excluded), release_(release), of_others_(of_others) {}

  std::vector<PlannedArchive> archives;
  MissingFiles missing;

  /// Plans all archives. False when the user cancels.
  bool Plan() {
    return std::ranges::all_of(folder_.jobs(), [this](const CJobInfo& job) {
      return HasOnlyArchivesSelected(job) ? TakeArchivesOf(job) : PackJob(job);
    });
  }

 private:
  bool TakeArchivesOf(const CJobInfo& job) {
    for (const CJobFileInfo& file : job.files) {
      if (file.selected) archives.push_back({folder_.GetJobFilePath(file), {}});
    }
    return true;
  }

  bool PackJob(const CJobInfo& job) {
    const CJobFileInfo* const old = job.FindFile({}, "ZIP");
    PlannedArchive archive{
        old ? folder_.GetJobFilePath(*old) : folder_.path() / NameFromText(job.name + ".zip"),
        {},
        GetCaseOf(folder_.path())};
    std::set<std::u16string> names;
    for (const fs::path& file : ListSelected(job)) {
      if (!names.insert(JobKey(PathText(file.filename()))).second) {
        missing.Add(file, str::kFileNameIsTaken);
        continue;
      }
      const int answer = MayPack(file);
      if (answer == Answer::kYes) archive.files.push_back(file);
      if (answer != Answer::kYes && answer != Answer::kNo) return false;
    }
    if (archive.files.empty()) return true;
    if (MayReplace(archive)) {
      archives.push_back(std::move(archive));
    } else {
      missing.Add(archive.path, str::kOldArchiveStays);
    }
    return true;
  }

  std::vector<fs::path> ListSelected(const CJobInfo& job) const {
    std::vector<fs::path> files;
    for (const CJobFileInfo& file : job.files) {
      if (file.selected && !file.name.Is("ZIP")) files.push_back(folder_.GetJobFilePath(file));
    }
    std::ranges::copy(FindFilesApart(folder_.path(), job), std::back_inserter(files));
    if (of_others_.empty()) return files;
    std::ranges::copy_if(
        FindFilesOfOthers(files), std::back_inserter(files),
        [&](const auto& file) { return std::ranges::count(of_others_, file) > 0; });
    return files;
  }

  int MayPack(const fs::path& file) {
    const std::string type = JobFileName::Of(file).extension;
    if (!IsListedType(excluded_, type) && IsAudioOrVideo(type)) {
      const int answer = ShowAlert(str::kZipMediaFiles, Buttons::kYesNo);
      if (answer == Answer::kNo) ExcludeAudioAndVideo(excluded_);
      if (answer != Answer::kYes && answer != Answer::kNo) return answer;
    }
    int reason = 0;
    if (IsListedType(excluded_, type)) {
      reason = str::kLeftOutByOptions;
    } else if (!release_.ReleaseOpenFile(file, FileUse::kRead)) {
      reason = str::kFileStaysInUse;
    }
    if (reason != 0) missing.Add(file, reason);
    return reason == 0 ? Answer::kYes : Answer::kNo;
  }

  const JobFolder& folder_;
  std::string& excluded_;
  FileReleaser& release_;
  const std::vector<fs::path>& of_others_;
};

Result WriteArchive(const PlannedArchive& archive, const ByteWatch& watch) {
  if (archive.files.empty()) return Result::Ok();
  ZipWriter writer(archive.path);
  for (const fs::path& file : archive.files) {
    const std::string name = PathText(archive.folder / file.filename());
    if (Result added = writer.AddFile(file, name, watch); !added) return added;
  }
  return writer.Close();
}

// --- Unpacking

class Unpacking {
 public:
  Unpacking(fs::path folder, int caption_id, std::uint64_t bytes, FileReleaser& release)
      : folder_(std::move(folder)),
        restores_(caption_id == cmd::kRestore),
        rules_{.release_target = release.ForTargets()},
        work_(caption_id, str::kProcessing, bytes) {}

  UnzippedFiles result;

  /// Unpacks an archive. False when the user wants no more.
  bool Unpack(const fs::path& archive) {
    ZipReader reader;
    if (const Result opened = reader.Open(archive); !opened) return Fail(opened);
    std::vector<ZipItem> files = ListFiles(reader);
    // While the job's transcript is still the one from here, it tells whether they are its words.
    // Then comes the text: without it, nothing of its job is put beside another one.
    const auto get_turn = [this](const ZipItem& item) {
      const fs::path name = NameFromText(GetFileNamePart(item.name));
      const bool is_there = PathExists(FindPlaceAmongJobs(folder_, name) / name);
      return IsOfType(item, "DIX") && is_there ? 0 : IsOfType(item, "QVX") ? 1 : 2;
    };
    std::ranges::stable_sort(files, {}, get_turn);
    return std::ranges::all_of(files,
                               [&](const ZipItem& item) { return UnpackItem(reader, item); });
  }

 private:
  static bool IsOfType(const ZipItem& item, std::string_view type) {
    return JobFileName::Of(std::string_view(GetFileNamePart(item.name))).Is(type);
  }

  /// The archive's files, with the names that they will get. Lists of jobs show no folders, so a
  /// job's files leave those of the archive, unless two of them have the same name. Cases that are
  /// restored have their folders again.
  std::vector<ZipItem> ListFiles(const ZipReader& reader) const {
    const auto name_of = [](const ZipItem& item) { return GetFileNamePart(item.name); };
    const auto job_of = [&](const ZipItem& item) {
      return JobKey(JobFileName::Of(std::string_view(name_of(item))).job);
    };
    std::vector<ZipItem> files;
    std::set<std::u16string> names;
    std::set<std::u16string> jobs_in_folders;
    for (const ZipItem& item : reader.items()) {
      if (item.name.ends_with('/') || IsDesktopsFile(name_of(item))) continue;
      files.push_back(item);
      if (!names.insert(JobKey(name_of(item))).second) jobs_in_folders.insert(job_of(item));
    }
    if (restores_) return files;
    for (ZipItem& file : files) {
      if (!jobs_in_folders.contains(job_of(file)) && !ZipReader::GetTarget(file, folder_).empty()) {
        file.name = name_of(file);
      }
    }
    return files;
  }

  Overwriting Prepare(ZipReader& reader, const ZipItem& item, const fs::path& target,
                      const FileVersion& coming) {
    if (kept_.HaveNoUseFor(target)) return Overwriting::kSkip;
    if (!PathExists(target) || !HasExtension(target, "QVX")) {
      return PrepareTarget(target, coming, rules_);
    }
    // Without the transcript, nobody knows what it hides, and the user is asked.
    const ScratchFolder scratch;
    static_cast<void>(reader.UnzipItemToFile(item, scratch.path()));
    const fs::path source = ZipReader::GetTarget(item, scratch.path());
    const Overwriting way = PrepareTarget(target, coming, rules_, source);
    if (way == Overwriting::kSkip) kept_.Add(target, source);
    return way;
  }

  bool JoinDictionary(ZipReader& reader, const ZipItem& item, const fs::path& target) const {
    if (!IsOfType(item, "DIX") || !PathExists(target)) return false;
    const ScratchFolder scratch;
    const std::string title = GetFileBaseName(item.name);
    for (const ZipItem& each : reader.items()) {
      const bool is_transcript =
          IsOfType(each, "QVX") && JobKey(GetFileBaseName(each.name)) == JobKey(title);
      if (!is_transcript && each.index != item.index) continue;
      ZipItem flat = each;
      flat.name = GetFileNamePart(each.name);
      if (!reader.UnzipItemToFile(flat, scratch.path())) return false;
    }
    const fs::path coming = StoredPath(GetFileNamePart(item.name), scratch.path());
    const fs::path jobs = ZipReader::GetTarget(item, folder_).parent_path();
    return JoinReturnedDictionary(coming, target, StoredPath(title + ".qvx", jobs));
  }

  bool UnpackItem(ZipReader& reader, const ZipItem& item) {
    const fs::path listed = ZipReader::GetTarget(item, folder_);
    // Where files of a type are kept apart, those of a case have a folder of the same name.
    const bool is_apart =
        listed.parent_path() == folder_ || (restores_ && IsAmongJobs(folder_ / listed.filename()));
    const fs::path folder = is_apart ? FindPlaceAmongJobs(folder_, listed.filename()) : folder_;
    const fs::path target = ZipReader::GetTarget(item, folder);
    const FileVersion coming{item.modified, item.size};
    const bool is_file = !target.empty();
    bool is_there = false;
    bool is_earlier_part = false;
    const Result compared = work_.Run(item.name, [&](const ByteWatch&) {
      is_there = is_file && reader.IsSame(item, target);
      is_earlier_part = is_file && IsEarlierPart(reader, item, target);
      return Result::Ok();
    });
    if (!compared) return Fail(compared);
    if (is_earlier_part) {
      work_.Pass(item.size);
      return true;
    }
    if (is_file && !is_there && JoinDictionary(reader, item, target)) {
      work_.Pass(item.size);
      result.files.push_back(target);
      return true;
    }
    const Overwriting way =
        is_file && !is_there ? Prepare(reader, item, target, coming) : Overwriting::kGoOn;
    if (way == Overwriting::kStop) return result.is_complete = false;
    if (way == Overwriting::kSkip) {
      work_.Pass(item.size);
      return true;
    }
    const Result written = work_.Run(item.name, [&](const ByteWatch& watch) {
      if (is_there) return watch(item.size) ? Result::Ok() : GivenUp();
      if (is_file) KeepOverwritten(target, coming, rules_);
      return reader.UnzipItemToFile(item, folder, watch);
    });
    if (written && is_file) result.files.push_back(target);
    if (written && listed.parent_path() != folder_) result.in_folders.push_back(item.name);
    return written || Fail(written);
  }

  bool Fail(const Result& failure) {
    result.is_complete = false;
    return !work_.IsCancelled() &&
           ShowAlert(str::kGoOnWithOtherFiles, Buttons::kYesNo, failure.reason()) == Answer::kYes;
  }

  fs::path folder_;
  bool restores_;
  TransferRules rules_;
  KeptTexts kept_;
  WatchedWork work_;
};

std::uint64_t CountUnpackedBytes(const std::vector<fs::path>& archives) {
  std::uint64_t bytes = 0;
  for (const fs::path& archive : archives) {
    ZipReader reader;
    if (!reader.Open(archive)) continue;
    for (const ZipItem& item : reader.items()) bytes += item.size;
  }
  return bytes;
}

/// One that can't be read counts: unpacking tells the user.
bool HoldsJob(const fs::path& archive) {
  ZipReader reader;
  if (!reader.Open(archive)) return true;
  const std::u16string job = JobKey(JobFileName::Of(archive).job);
  return std::ranges::any_of(reader.items(), [&job](const ZipItem& item) {
    const JobFileName name = JobFileName::Of(std::string_view(GetFileNamePart(item.name)));
    return name.Is("QVX") || JobKey(name.job) == job;
  });
}

bool IsOlderStateOf(const fs::path& archive, const fs::path& file) {
  return !HasExtension(file, "zip") && file.parent_path() == archive.parent_path() &&
         JobKey(JobFileName::Of(file).job) == JobKey(JobFileName::Of(archive).job) &&
         FileVersion::Of(file).written > FileVersion::Of(archive).written;
}

}  // namespace

ZippedJobs ZipSelectedJobs(const JobFolder& folder, std::string& excluded, FileReleaser& release,
                           const std::vector<fs::path>& of_others) {
  ZippedJobs zipped;
  Packing packing(folder, excluded, release, of_others);
  zipped.is_cancelled = !packing.Plan();
  zipped.missing = std::move(packing.missing);
  if (zipped.is_cancelled) return zipped;
  RemoveAbandonedCopies(folder.path());
  std::uint64_t bytes = 0;
  for (const PlannedArchive& archive : packing.archives) {
    for (const fs::path& file : archive.files) bytes += GetFileSize(file);
  }
  WatchedWork work(cmd::kZipJobs, str::kProcessing, bytes);
  for (const PlannedArchive& archive : packing.archives) {
    const Result written = work.Run(PathText(archive.path.filename()), [&](const ByteWatch& watch) {
      return WriteArchive(archive, watch);
    });
    if (written) {
      zipped.archives.push_back(archive.path);
      continue;
    }
    zipped.missing.Add(archive.path);
    zipped.has_failed = !work.IsCancelled();
    zipped.is_cancelled = work.IsCancelled() || ShowAlert(str::kGoOnWithOtherFiles, Buttons::kYesNo,
                                                          written.reason()) != Answer::kYes;
    if (zipped.is_cancelled) break;
  }
  return zipped;
}

ZippedJobs ZipWithFilesOfOthers(const JobFolder& folder, std::string& excluded,
                                FileReleaser& release) {
  return ZipSelectedJobs(folder, excluded, release,
                         AskForFilesOfOthers(folder.GetSelectedPaths(), Buttons::kYesNo, excluded));
}

UnzippedFiles UnzipArchives(const std::vector<fs::path>& archives, const fs::path& folder,
                            int caption_id, FileReleaser& release) {
  RemoveAbandonedCopies(folder);
  Unpacking unpacking(folder, caption_id, CountUnpackedBytes(archives), release);
  for (const fs::path& archive : archives) {
    if (!unpacking.Unpack(archive)) break;
  }
  const std::vector<std::string>& in_folders = unpacking.result.in_folders;
  if (!in_folders.empty()) {
    const bool restores = caption_id == cmd::kRestore;
    ShowAlert(restores ? str::kRestoredIntoCases : str::kUnzippedIntoFolders, Buttons::kOk,
              ListNames(in_folders));
  }
  return unpacking.result;
}

void UnpackRestoredFiles(const std::vector<fs::path>& restored, const fs::path& job_folder,
                         const fs::path& users_folder, FileReleaser& release) {
  std::vector<fs::path> archives = OfType(restored, "ZIP");
  std::erase_if(archives, [&restored](const fs::path& archive) {
    return !HoldsJob(archive) || std::ranges::any_of(restored, [&archive](const fs::path& file) {
      return IsOlderStateOf(archive, file);
    });
  });
  if (archives.empty()) return;
  const UnzippedFiles unzipped = UnzipArchives(archives, job_folder, cmd::kRestore, release);
  for (const fs::path& settings : OfType(unzipped.files, "INI")) {
    const fs::path target = StoredPath(PathText(settings.filename()), users_folder);
    if (!PathExists(target)) ShowExceptionMessage("", MoveFileWhole(settings, target));
  }
}

std::vector<fs::path> OfType(std::vector<fs::path> files, std::string_view type) {
  std::erase_if(files, [type](const fs::path& file) { return !JobFileName::Of(file).Is(type); });
  return files;
}

}  // namespace quorvex
