#include "editor/blocks/attachments.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/files/job_files.h"

namespace quorvex {

namespace {

constexpr std::string_view kDocuments[] = {
    "pdf", "txt",  "rtf", "doc", "docx", "odt",  "xls", "xlsx", "ods", "csv", "ppt", "pptx", "odp",
    "jpg", "jpeg", "png", "gif", "bmp",  "tiff", "tif", "wav",  "mp3", "ogg", "mp4", "avi",  "qvx"};

bool IsDocument(const std::filesystem::path& file) {
  std::error_code error;
  const std::string extension = ToLowerCase(GetFileExtension(PathText(file)));
  return std::filesystem::is_regular_file(file, error) &&
         std::ranges::find(kDocuments, extension) != std::end(kDocuments);
}

}  // namespace

std::optional<std::filesystem::path> AskToOpenFile(const std::filesystem::path& transcript,
                                                   const std::string& name) {
  const std::filesystem::path file = FindNamedFile(transcript, name);
  const std::string shown = PathText(file);
  if (!IsDocument(file)) {
    Prompts::Get().ShowText(shown + "\nThis is no document that can be opened.|00|", Buttons::kOk);
    return {};
  }
  const int answer =
      Prompts::Get().ShowText("Open this attachment?\n" + shown + "|00|", Buttons::kYesNoSafe);
  return answer == Answer::kYes ? std::optional(file) : std::nullopt;
}

void OfferAttachment(EditSession& edit) {
  const CDocHandle& cursor = edit.cursor;
  const std::string name =
      TrimBlanks(WStringToStdString(cursor.GetParagraph().GetPlainText(cursor.GetLineStart())));
  if (name.empty()) return;
  const auto file = AskToOpenFile(edit.document().GetPath(), name);
  if (file) edit.window().OpenFile(*file);
}

}  // namespace quorvex
