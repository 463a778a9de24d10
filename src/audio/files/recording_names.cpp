#include "audio/files/recording_names.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "audio/files/sound_reader.h"
#include "core/files/file_version.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "document/eng_doc.h"
#include "document/files/earlier_jobs.h"
#include "document/files/job_files.h"
#include "document/files/notes_owner.h"
#include "document/files/transcript_file.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// The part before the "_", which all transcripts of a job share.
std::string SharedName(const fs::path& name) {
  const std::string whole = name.stem().string();
  const std::size_t cut = whole.find('_');
  return cut == 0 ? whole : whole.substr(0, cut);
}

/// The names, without extension, by which a recording is looked for: the transcript's own, and then
/// the shared one. "smith_2" is rather the second channel of "smith", if there is one.
std::vector<std::string> BaseNames(const fs::path& name) {
  const std::string whole = name.stem().string();
  const std::string shared = SharedName(name);
  if (shared == whole) return {whole};
  const std::string rest = whole.substr(shared.size() + 1);
  const bool names_channel = rest.size() == 1 && rest[0] >= '2' && rest[0] <= '0' + kAudioChannels;
  if (names_channel) return {shared, whole};
  return {whole, shared};
}

fs::path InAnyCase(const fs::path& file) {
  return PathExists(file) ? file : StoredPath(PathText(file));
}

/// Whether a recording is more than silence there.
bool HasSoundBefore(const fs::path& file, std::int64_t stamp) {
  constexpr int kSpan = 500;
  const std::unique_ptr<SoundReader> sound = OpenSound(file);
  if (!sound) return false;
  sound->Seek(std::max<std::int64_t>(stamp - kSpan, 0) * sound->rate / 1000);
  const std::optional<Samples> heard = sound->Read(sound->rate * kSpan / 1000);
  return heard && std::ranges::adjacent_find(*heard, std::not_equal_to()) != heard->end();
}

/// A job has several when its folder for recordings was another one for a while, as when a disk was
/// away.
std::vector<fs::path> FindPlayFiles(const fs::path& name) {
  std::vector<fs::path> files;
  for (const std::string& base : BaseNames(name)) {
    for (const fs::path& folder :
         {name.parent_path(), GetFolderFor(name, "WAVPLAY"), GetFolderFor(name, "WAVREC")}) {
      for (const char* const extension : {".wav", ".avi"}) {
        fs::path file = InAnyCase(folder / (base + extension));
        if (IsRegularFile(file)) files.push_back(std::move(file));
      }
    }
    if (!files.empty()) break;
  }
  return files;
}

/// The recording of the job from which a block was written, wherever that has gone and whatever it
/// is called now. Every copy of a job has the time at which that was created.
fs::path FindRecordingOfSource(const CEngDoc& block) {
  for (const fs::path& job : FindJobsCreatedAt(block.GetInfoString(DocInfoKey::kDateTime))) {
    TranscriptData data;
    const bool is_source =
        ReadTranscriptHeader(job, data) && ListNamedRecordings(data.header).empty();
    if (!is_source) continue;
    if (fs::path file = FindPlayFile(job); IsRegularFile(file)) return file;
  }
  return {};
}

/// The recording that a block names; where it was if it is nowhere. Empty if that place is another
/// job's by now.
fs::path FindNamed(const CEngDoc& block, const std::u16string& name) {
  const fs::path folder = block.GetPath().parent_path();
  const fs::path named = StoredPath(WStringToStdString(name), folder).replace_extension(".wav");
  fs::path found;
  for (const fs::path& place :
       {named.parent_path(), GetUserSet().ResolveFolder("WAVPLAY"), folder}) {
    found = InAnyCase(place / named.filename());
    if (IsRegularFile(found)) break;
  }
  const bool is_there = IsRegularFile(found);
  if (!is_there) found = named;
  const fs::path job = GetTranscriptOf(found, "WAVREC");
  const auto created = ReadCreation(job);
  const std::u16string own = block.GetInfoString(DocInfoKey::kDateTime);
  if (own.empty() || (created ? created == own : is_there)) return found;
  if (fs::path moved = FindRecordingOfSource(block); !moved.empty()) return moved;
  if (fs::path earlier = FindAmongEarlierJobs(found, block); !earlier.empty()) return earlier;
  // A job that was translated anew has another time, too.
  return created && WasRecordedElsewhere(GetNotesOfJob(job), block) ? fs::path() : found;
}

}  // namespace

fs::path ChannelFileName(const fs::path& base, int channel) {
  if (channel == 0) return base;
  return InAnyCase(
      fs::path(base).replace_extension().concat("_" + std::to_string(channel + 1) + ".wav"));
}

fs::path GetRecordingPath(const fs::path& name) {
  const auto find = [&](const std::string& base) {
    return InAnyCase(FindFileOfJob(name.parent_path() / (base + ".qvx"), "WAVREC", ".wav"));
  };
  for (const std::string& base : BaseNames(name)) {
    if (fs::path file = find(base); PathExists(file)) return file;
  }
  return find(SharedName(name));
}

void BeginRecording(const fs::path& name) {
  const fs::path found = GetRecordingPath(name);
  // What all transcripts of a job share has only the first part of their names.
  const bool has_its_name = found.stem() == name.stem();
  if (PathExists(found)) {
    if (IsAmongJobs(name) || !has_its_name) return;
    (void)CreateCompanionFile(fs::path(name).replace_extension(".wav"), found);
  } else if (!has_its_name && !PathExists(name.parent_path() / (SharedName(name) + ".qvx"))) {
    // A take, which may meet others in a folder where each must have its own sound.
    (void)CreateCompanionFile(found.parent_path() / name.stem().concat(".wav"), found);
  }
}

fs::path FindPlayFile(const fs::path& name) {
  const std::vector<fs::path> files = FindPlayFiles(name);
  return files.empty() ? GetFolderFor(name, "WAVPLAY") / (SharedName(name) + ".wav")
                       : files.front();
}

fs::path FindRecording(const CEngDoc& document) {
  const std::u16string named = document.GetUserData(kOthersRecording);
  fs::path others = named.empty() ? fs::path() : FindNamed(document, named);
  if (IsRegularFile(others)) return others;
  fs::path own = FindPlayFile(document.GetPath());
  return others.empty() || IsRegularFile(own) ? own : others;
}

bool NamePresentPlaces(CEngDoc& document) {
  bool has_changed = false;
  for (const std::u16string_view where : {kOthersRecording, kEarlierRecordings}) {
    std::vector<std::u16string> names = ListNamedRecordings(document.header(), where);
    const std::vector<std::u16string> before = names;
    for (std::u16string& name : names) {
      const fs::path file = FindNamed(document, name);
      if (IsRegularFile(file)) name = StdStringToWString(PathText(file));
    }
    if (names == before) continue;
    NameRecordings(document, where, names);
    has_changed = true;
  }
  return has_changed;
}

std::vector<fs::path> ListRecordings(const CEngDoc& document) {
  std::vector<fs::path> files{FindRecording(document)};
  // Only the file that is recorded to can have all of what was recorded here.
  const fs::path recorded = GetRecordingPath(document.GetPath());
  const bool is_own = document.GetUserData(kOthersRecording).empty() && IsRegularFile(recorded);
  if (is_own && recorded != files.front()) files.insert(files.begin(), recorded);
  std::vector<fs::path> firsts{files.front()};
  if (is_own && IsJob(document.GetPath())) {
    for (fs::path& other : FindPlayFiles(document.GetPath())) {
      if (std::ranges::find(files, other) == files.end()) files.push_back(std::move(other));
    }
  }
  for (const auto& earlier : ListNamedRecordings(document.header(), kEarlierRecordings)) {
    fs::path file = FindNamed(document, earlier);
    if (file.empty()) continue;
    files.push_back(file);
    firsts.push_back(std::move(file));
  }
  for (const fs::path& first : firsts) {
    std::ranges::move(FindOtherVersions(first), std::back_inserter(files));
  }
  return files;
}

fs::path FindRecordingAt(const CEngDoc& document, std::int64_t stamp) {
  const std::vector<fs::path> files = ListRecordings(document);
  const auto sounds = [stamp](const fs::path& file) { return HasSoundBefore(file, stamp); };
  const auto found = files.size() > 1 ? std::ranges::find_if(files, sounds) : files.begin();
  return found == files.end() ? FindRecording(document) : *found;
}

void UseOwnRecording(CEngDoc& document) {
  const std::u16string others = document.GetUserData(kOthersRecording);
  if (others.empty()) return;
  AddEarlierRecording(document, others);
  document.SetUserData(kOthersRecording, {});
}

}  // namespace quorvex
