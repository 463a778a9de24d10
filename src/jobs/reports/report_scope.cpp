#include "jobs/reports/report_scope.h"

#include <set>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "document/files/reading_transcript.h"
#include "string_ids/core.h"

namespace quorvex {

namespace fs = std::filesystem;

bool ReportScope::HoldsVolumeOf(const CDocHandle& at) const {
  return PageInRange(volumes, at.GetVolumeNumber());
}

void ReportScope::ForEachTranscript(CEngDoc& first,
                                    const std::function<void(CEngDoc&)>& visit) const {
  visit(first);
  std::set<fs::path> seen{WholePath(first.GetPath())};
  for (const fs::path& file : documents) {
    if (seen.insert(WholePath(file)).second && !WithTranscript(file, visit)) {
      ShowAlert(str::kFileDidNotOpen, Buttons::kOk, PathText(file));
    }
  }
}

std::vector<fs::path> ListTranscriptsBeside(const fs::path& transcript) {
  return FindFiles(transcript.parent_path(), "*.qvx");
}

bool WithTranscript(const fs::path& file, const std::function<void(CEngDoc&)>& use) {
  auto transcript = IsRegularFile(file) ? OpenForReading(file) : nullptr;
  if (!transcript) return false;
  use(*transcript);
  CloseAfterReading(transcript);
  return true;
}

}  // namespace quorvex
