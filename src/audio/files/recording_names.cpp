#include "audio/files/recording_names.h"

#include <vector>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "document/eng_doc.h"
#include "document/files/job_files.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// The names, without extension, by which a recording is looked for: the transcript's own, and then
/// the part before the "_", which all transcripts of the job share.
std::vector<std::string> BaseNames(const fs::path& name) {
  const std::string whole = name.stem().string();
  const std::size_t cut = whole.find('_');
  if (cut == std::string::npos || cut == 0) return {whole};
  const std::string rest = whole.substr(cut + 1);
  const bool names_channel = rest.size() == 1 && rest[0] >= '2' && rest[0] <= '0' + kAudioChannels;
  if (names_channel) return {whole.substr(0, cut)};
  return {whole, whole.substr(0, cut)};
}

fs::path InAnyCase(const fs::path& file) {
  return PathExists(file) ? file : StoredPath(PathText(file));
}

}  // namespace

fs::path ChannelFileName(const fs::path& base, int channel) {
  if (channel == 0) return base;
  return InAnyCase(
      fs::path(base).replace_extension().concat("_" + std::to_string(channel + 1) + ".wav"));
}

fs::path GetRecordingPath(const fs::path& name) {
  fs::path file;
  for (const std::string& base : BaseNames(name)) {
    file = InAnyCase(FindFileOfJob(name.parent_path() / (base + ".qvx"), "WAVREC", ".wav"));
    if (PathExists(file)) break;
  }
  return file;
}

void BeginRecording(const fs::path& name) {
  const fs::path found = GetRecordingPath(name);
  // What all transcripts of a job share has only the first part of their names.
  const bool has_its_name = found.stem() == name.stem();
  if (IsAmongJobs(name) || !has_its_name || !PathExists(found)) return;
  (void)CreateCompanionFile(fs::path(name).replace_extension(".wav"), found);
}

fs::path FindPlayFile(const fs::path& name) {
  const fs::path play_folder = GetFolderFor(name, "WAVPLAY");
  const fs::path folders[] = {name.parent_path(), play_folder, GetFolderFor(name, "WAVREC")};
  const std::vector<std::string> bases = BaseNames(name);
  for (const std::string& base : bases) {
    for (const fs::path& folder : folders) {
      for (const char* const extension : {".wav", ".avi"}) {
        if (fs::path file = InAnyCase(folder / (base + extension)); IsRegularFile(file))
          return file;
      }
    }
  }
  return play_folder / (bases.back() + ".wav");
}

fs::path FindRecording(const CEngDoc& document) {
  const std::string named = WStringToStdString(document.GetUserData(u"WAV"));
  if (!named.empty()) {
    const fs::path stored = StoredPath(named, document.GetPath().parent_path());
    for (const fs::path& folder : {GetUserSet().ResolveFolder("WAVPLAY"),
                                   document.GetPath().parent_path(), stored.parent_path()}) {
      const fs::path file = InAnyCase((folder / stored.filename()).replace_extension(".wav"));
      if (IsRegularFile(file)) return file;
    }
  }
  return FindPlayFile(document.GetPath());
}

void UseOwnRecording(CEngDoc& document) {
  if (!document.GetUserData(u"WAV").empty()) document.SetUserData(u"WAV", {});
}

}  // namespace quorvex
