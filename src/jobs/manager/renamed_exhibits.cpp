#include "jobs/manager/renamed_exhibits.h"

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "document/editing/text_edit.h"
#include "document/files/job_files.h"
#include "document/files/open_transcript.h"
#include "document/files/saving.h"
#include "document/model/print_command.h"
#include "jobs/manager/job_scan.h"

namespace quorvex {
namespace {

bool NamesFile(const CParagraph& paragraph) {
  return paragraph.IsPrintCommand() &&
         (paragraph.GetFormat() == kAttachmentCommand || paragraph.GetFormat() == kGraphicCommand);
}

/// Gives the file that a command names its new name. The numbers behind a picture stay.
bool Rename(CEngDoc& document, CParagraph& command, const FileTransfer& file) {
  const std::u16string old_name = StdStringToWString(PathText(file.source.filename()));
  const std::u16string& text = command.GetText();
  const std::size_t place = text.rfind(old_name);
  if (place == text.npos) return false;
  const std::string stored = WStringToStdString(text.substr(0, place + old_name.size()));
  if (FindNamedFile(document.GetPath(), stored) != file.source) return false;
  CDocHandle at(document, command, static_cast<int>(place));
  EraseChars(at, static_cast<int>(old_name.size()));
  InsertText(at, PathText(file.target.filename()));
  return true;
}

}  // namespace

void FollowRenamedExhibits(const std::vector<FileTransfer>& renamed) {
  if (renamed.size() < 2) return;
  for (const FileTransfer& transcript : renamed) {
    if (!JobFileName::Of(transcript.target).Is("QVX") || IsReadOnly(transcript.target)) continue;
    CEngDoc document;
    if (!OnOpenDocument(document, transcript.target)) continue;
    bool is_changed = false;
    for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      if (!NamesFile(*at)) continue;
      for (const FileTransfer& file : renamed) {
        if (!Rename(document, *at, file)) continue;
        is_changed = true;
        break;
      }
    }
    if (is_changed) document.Get<Saving>().Finish(false);
  }
}

}  // namespace quorvex
