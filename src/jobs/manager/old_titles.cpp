#include "jobs/manager/old_titles.h"

#include <string>

#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/name_list.h"
#include "jobs/manager/job_scan.h"
#include "layout/exports/markup_text.h"
#include "layout/pdf/pdf_library.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

bool HasTitle(const std::filesystem::path& file, const std::u16string& job) {
  const JobFileName name = JobFileName::Of(file);
  if (name.Is("PDF")) return ReadPdfTitle(file).starts_with(job);
  std::string text;
  if (!(name.Is("HTM") || name.Is("SMI")) || !ReadWholeFile(file, text)) return false;
  const std::string title = '>' + EscapeMarkup(job);
  return text.find("<title" + title) != text.npos || text.find("<TITLE" + title) != text.npos;
}

}  // namespace

void TellOldTitles(const std::vector<FileTransfer>& renamed) {
  std::vector<std::string> names;
  for (const FileTransfer& file : renamed) {
    const std::string job = JobFileName::Of(file.source).job;
    if (job.empty() || job == JobFileName::Of(file.target).job) continue;
    if (HasTitle(file.target, Utf8ToWide(job))) names.push_back(PathText(file.target.filename()));
  }
  if (!names.empty()) ShowAlert(str::kFilesHoldOldName, Buttons::kOk, ListNames(names));
}

}  // namespace quorvex
