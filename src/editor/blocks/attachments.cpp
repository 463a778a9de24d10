#include "editor/blocks/attachments.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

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

/// "{JOB}exhibits\a.pdf" lies in a folder of the user's, "a.pdf" beside the transcript.
std::filesystem::path FindAttachment(EditSession& edit, const std::string& name) {
  const auto folder_end = name.find('}');
  if (!name.starts_with('{') || folder_end == std::string::npos) {
    return StoredPath(name, edit.document().GetPath().parent_path());
  }
  const std::string folder = name.substr(1, folder_end - 1);
  if (!edit.user().IsNamedFolderDefined(folder)) return name;
  return StoredPath(name.substr(folder_end + 1), edit.user().ResolveFolder(folder));
}

}  // namespace

void OfferAttachment(EditSession& edit) {
  const CDocHandle& cursor = edit.cursor;
  const std::string name =
      TrimBlanks(WStringToStdString(cursor.GetParagraph().GetPlainText(cursor.GetLineStart())));
  if (name.empty()) return;
  const std::filesystem::path file = FindAttachment(edit, name);
  const std::string shown = PathText(file);
  if (!IsDocument(file)) {
    Prompts::Get().ShowText(shown + "\nThis is no document that can be opened.|00|", Buttons::kOk);
    return;
  }
  const int answer =
      Prompts::Get().ShowText("Open this attachment?\n" + shown + "|00|", Buttons::kYesNoSafe);
  if (answer == Answer::kYes) edit.window().OpenFile(file);
}

}  // namespace quorvex
