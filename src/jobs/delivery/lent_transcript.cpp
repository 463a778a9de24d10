#include "jobs/delivery/lent_transcript.h"

#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/files/reading_transcript.h"
#include "layout/exports/html_files.h"
#include "string_ids/core.h"

namespace quorvex {

namespace fs = std::filesystem;

OpenDocuments<CEngDoc>::Lease BorrowTranscript(const fs::path& path) {
  if (IsRegularFile(path) || DocumentRegistry::Get().transcripts.FindOpen(path)) {
    return OpenForReading(path);
  }
  ShowAlert(str::kNotFound, Buttons::kOk, PathText(path));
  return nullptr;
}

void GiveBackTranscript(OpenDocuments<CEngDoc>::Lease& transcript) {
  // One that refuses to close stays in the registry, which tries again.
  if (transcript) CloseAfterReading(transcript);
  transcript.reset();
}

bool WriteTextFiles(CEngDoc& transcript, AsciiFileJob job) {
  constexpr std::size_t kWebPages = 3;
  bool has_all_pages = true;
  job.write_html = [&](const fs::path& file, const TextExportResult& exported) {
    std::vector<fs::path> web_pages = WriteHtmlFiles(file, exported, transcript);
    has_all_pages = web_pages.size() == kWebPages;
    return web_pages;
  };
  return WriteAsciiFile(transcript, GetUserSet(), job) && has_all_pages;
}

bool ExportAsciiFile(const fs::path& path, ExportNotice& notice) {
  auto transcript = BorrowTranscript(path);
  if (!transcript) return false;
  const DocumentSettings& settings = GetUserSet().settings.document;
  AsciiFileJob job;
  if (!settings.ascii_styles.empty()) job.text.style = settings.ascii_styles.front();
  job.path = GetAsciiPath(*transcript, GetUserSet());
  job.copies = settings.ascii_copies;
  job.lost_letters = &notice.lost_letters;
  const bool written = WriteTextFiles(*transcript, job);
  if (written) {
    notice.Add(*transcript);
    notice.AddPages(*transcript, PlainTextOptions(*transcript, job.text.style));
  }
  GiveBackTranscript(transcript);
  return written;
}

}  // namespace quorvex
