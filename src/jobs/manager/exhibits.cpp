#include "jobs/manager/exhibits.h"

#include <algorithm>
#include <string>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/text_edit.h"
#include "document/files/job_files.h"
#include "document/files/open_transcript.h"
#include "document/files/saving.h"
#include "document/model/print_command.h"
#include "jobs/manager/job_scan.h"
#include "translation/blocks/quiet_reading.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// The name of the file that a command stands for; empty in all other paragraphs.
std::string NamedFile(const CParagraph& paragraph) {
  if (!paragraph.IsPrintCommand()) return {};
  const std::u16string text = paragraph.GetPlainText();
  if (paragraph.GetFormat() == kAttachmentCommand) return TrimBlanks(WStringToStdString(text));
  if (paragraph.GetFormat() != kGraphicCommand) return {};
  const std::vector<std::string> link = ReadGraphicLink(text);
  return link.empty() ? std::string() : link.front();
}

bool Rename(CEngDoc& document, CParagraph& command, const FileTransfer& file) {
  const std::string stored = NamedFile(command);
  const std::string old_name = PathText(file.source.filename());
  if (!stored.ends_with(old_name) || FindNamedFile(document.GetPath(), stored) != file.source) {
    return false;
  }
  const std::u16string sought = StdStringToWString(old_name);
  CDocHandle at(document, command, static_cast<int>(command.GetText().rfind(sought)));
  EraseChars(at, static_cast<int>(sought.size()));
  InsertText(at, PathText(file.target.filename()));
  return true;
}

}  // namespace

std::vector<fs::path> ListExhibits(const fs::path& transcript) {
  std::vector<fs::path> exhibits;
  const auto document = ReadQuietly(transcript);
  const CParagraph* at = document ? &document->GetFirstParagraph() : nullptr;
  for (; at; at = at->Next()) {
    const std::string name = NamedFile(*at);
    fs::path file = name.empty() ? fs::path() : FindNamedFile(transcript, name);
    if (IsRegularFile(file) && std::ranges::count(exhibits, file) == 0) {
      exhibits.push_back(std::move(file));
    }
  }
  return exhibits;
}

void FollowRenamedExhibits(const std::vector<FileTransfer>& renamed) {
  if (renamed.size() < 2) return;
  for (const FileTransfer& transcript : renamed) {
    if (!JobFileName::Of(transcript.target).Is("QVX") || IsReadOnly(transcript.target)) continue;
    CEngDoc document;
    if (!OnOpenDocument(document, transcript.target)) continue;
    bool is_changed = false;
    for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      is_changed |= std::ranges::any_of(
          renamed, [&](const FileTransfer& file) { return Rename(document, *at, file); });
    }
    if (is_changed) document.Get<Saving>().Finish(false);
  }
}

}  // namespace quorvex
