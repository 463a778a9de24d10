#include "jobs/manager/job_texts.h"

#include <algorithm>

#include "command_ids.h"
#include "core/files/file_version.h"
#include "core/files/path_text.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "document/document_registry.h"
#include "document/files/transcript_file.h"
#include "document/job/info_text.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

constexpr std::string_view kLineEnd = "\r\n";

std::string Line(const std::string& text) { return text + std::string(kLineEnd); }

std::string ValueLine(int label, const std::string& value) {
  return Line(LoadResString(label) + ": " + value);
}

std::string TimeLine(std::time_t time, int label) {
  return Line(FormatFileTime(time) + ' ' + LoadResString(label));
}

const std::string& TypeOf(const JobFolder& folder, const CJobFileInfo& file) {
  return folder.types.entries()[file.type].description;
}

std::string FileLines(const JobFolder& folder, const CJobFileInfo& file) {
  constexpr std::uint64_t kBytesOfStroke = 16;
  std::string text = Line({}) + Line(TypeOf(folder, file));
  if (file.name.Is("NOT")) {
    // The first record is the file's signature.
    const auto records = static_cast<std::int64_t>(file.size / kBytesOfStroke);
    text += ValueLine(str::kJobColumnStrokes, IntToString(std::max<std::int64_t>(records - 1, 0)));
  }
  return text + Line(FormatKilobytes(file.size)) + TimeLine(file.created, str::kJobColumnCreated) +
         TimeLine(file.written, str::kJobColumnEdited) +
         TimeLine(file.accessed, str::kJobColumnRead);
}

// --- The summary

constexpr std::size_t kPagesWidth = 6;
constexpr std::size_t kSizeWidth = 11;
constexpr std::string_view kIndent = "  ";

/// The letters of a UTF-8 text.
std::size_t CountLetters(std::string_view text) { return Utf8ToWide(text).size(); }

std::string AtLeft(const std::string& text, std::size_t width) {
  return text + std::string(width - std::min(CountLetters(text), width), ' ');
}

std::string AtRight(const std::string& text, std::size_t width) {
  return std::string(width - std::min(CountLetters(text), width), ' ') + text;
}

std::string NameOf(const CJobInfo& job) { return NameFromText(job.name); }
std::string NameOf(const JobFolder& folder, const CJobFileInfo& file) {
  return NameFromText(DescribeJobFile(folder, file));
}

std::size_t MeasureNames(const JobFolder& folder) {
  std::size_t width = 0;
  for (const CJobInfo& job : folder.jobs()) {
    width = std::max(width, CountLetters(NameOf(job)));
    for (const CJobFileInfo& file : job.files) {
      width = std::max(width, CountLetters(NameOf(folder, file)));
    }
  }
  return width + kIndent.size();
}

std::string ReadPageCount(const JobFolder& folder, const CJobInfo& job) {
  const CJobFileInfo* const transcript = job.FindFile({}, "QVX");
  if (!transcript) return {};
  const std::filesystem::path file = folder.GetJobFilePath(*transcript);
  if (const auto open = DocumentRegistry::Get().transcripts.FindOpen(file)) {
    CDocHandle end(*open);
    end.MoveToDocumentEnd();
    return IntToString(end.GetAbsPage());
  }
  TranscriptData data;
  if (!ReadTranscriptInfo(file, data)) return {};
  // Not the number on the last page: volumes may begin anew or go on from another's.
  return WStringToStdString(data.info[DocInfoKey::kPagesCounted]);
}

std::string SummarizeJob(const JobFolder& folder, const CJobInfo& job, const std::string& pages,
                         std::size_t width) {
  const std::string start = AtLeft(NameOf(job), width) + AtRight(pages, kPagesWidth) +
                            AtRight(FormatKilobytes(job.total_size) + "  ", kSizeWidth);
  std::vector<std::string> extensions;
  std::string files;
  for (const CJobFileInfo& file : job.files) {
    extensions.push_back(file.name.extension);
    files += Line(AtLeft(std::string(kIndent) + NameOf(folder, file), width + 2 * kIndent.size()) +
                  AtRight(FormatKilobytes(file.size), kSizeWidth));
  }
  return job.expanded ? Line(start) + files : Line(start + JoinStrings(extensions, '/'));
}

}  // namespace

std::string FormatKilobytes(std::uint64_t bytes) { return std::to_string(bytes / 1024) + 'K'; }

std::string DescribeJobFile(const JobFolder& folder, const CJobFileInfo& file) {
  return (file.name.suffix.empty() ? "" : file.name.suffix + ", ") + TypeOf(folder, file);
}

std::u16string DescribeJobRow(const JobFolder& folder, JobRow row) {
  const CJobInfo& job = folder.jobs()[row.job];
  std::string text = ValueLine(str::kJobColumnJobName, job.name) +
                     ValueLine(str::kJobColumnTotalSize, FormatKilobytes(job.total_size)) +
                     TimeLine(job.created, str::kJobColumnCreated) +
                     TimeLine(job.edited, str::kJobColumnEdited);
  if (row.IsFile()) text += FileLines(folder, job.files[row.file]);
  const CJobFileInfo* const transcript =
      job.FindFile(row.IsFile() ? job.files[row.file].name.suffix : "", "QVX");
  return Utf8ToWide(NameFromText(text)) +
         (transcript ? BuildInfoText(folder.GetJobFilePath(*transcript)) : u"");
}

bool SearchJobs(JobFolder& folder, std::u16string_view text) {
  const std::u16string wanted = ToUpperW(text);
  const auto progress = StartProgress(cmd::kFileManagement, str::kReading);
  const auto rows = static_cast<int>(folder.rows().size());
  const JobRow start = folder.current();
  progress->SetRange(0, rows);
  for (int row = folder.FindRow(folder.current()) + 1; row < rows && progress->Advance(row);
       ++row) {
    folder.SetCurrent(folder.rows()[row]);
    if (ToUpperW(DescribeJobRow(folder, folder.current())).find(wanted) != wanted.npos) return true;
  }
  folder.SetCurrent(start);
  return false;
}

std::optional<std::string> SummarizeJobs(const JobFolder& folder) {
  const std::size_t width = MeasureNames(folder);
  const bool takes_all = !folder.HasSelection();
  std::string text = Line(AtLeft(LoadResString(str::kJobColumnJobName), width + 1) +
                          LoadResString(str::kJobColumnPages)) +
                     Line({});
  const auto progress = StartProgress(cmd::kFileManagement, str::kReading);
  progress->SetRange(0, std::ssize(folder.jobs()));
  std::int64_t total = 0, done = 0;
  for (const CJobInfo& job : folder.jobs()) {
    if (!progress->Advance(done++)) return std::nullopt;
    if (!takes_all && !job.HasSelectedFiles()) continue;
    const std::string pages = ReadPageCount(folder, job);
    total += StringToInt(pages);
    text += SummarizeJob(folder, job, pages, width);
  }
  return text + Line({}) + Line("Total pages: " + IntToString(total));
}

}  // namespace quorvex
