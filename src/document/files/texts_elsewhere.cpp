#include "document/files/texts_elsewhere.h"

#include <algorithm>
#include <string>
#include <vector>

#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/strings.h"
#include "document/files/job_files.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kTexts = "Texts";
constexpr std::string_view kOwners = "Owners";

/// Whose file stands in a place, as "file=transcript".
std::vector<std::string> ReadOwners() {
  return SplitString(GetUserSet().profile.ReadText(kTexts, kOwners), '\t');
}

void KeepOwner(const std::string& place, const std::string& owner) {
  constexpr std::size_t kMost = 200;
  std::vector<std::string> owners = ReadOwners();
  std::erase_if(owners, [&](const std::string& each) { return each.starts_with(place); });
  if (owners.size() >= kMost) owners.erase(owners.begin());
  owners.push_back(owner);
  const Result kept = GetUserSet().profile.WriteText(kTexts, kOwners, JoinStrings(owners, '\t'));
  if (!kept) WriteLog("Texts of one name may stand beside their transcripts. " + kept.reason());
}

}  // namespace

fs::path FindPlaceOfOutput(const fs::path& transcript, const fs::path& name) {
  const fs::path file = GetFolderFor(transcript, "JOB") / name;
  if (IsJob(transcript) || file.parent_path() == transcript.parent_path()) return file;
  const std::string place = PathText(file) + '=';
  const std::string owner = place + PathText(transcript);
  if (std::ranges::count(ReadOwners(), owner) > 0) return file;
  if (PathExists(file)) return transcript.parent_path() / name;
  KeepOwner(place, owner);
  return file;
}

}  // namespace quorvex
