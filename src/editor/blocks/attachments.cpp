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

}  // namespace

std::filesystem::path FindNamedFile(const std::string& name, const std::filesystem::path& folder,
                                    CUserSet& user) {
  const auto folder_end = name.find('}');
  if (!name.starts_with('{') || folder_end == std::string::npos) return StoredPath(name, folder);
  const std::string named = name.substr(1, folder_end - 1);
  if (!user.IsNamedFolderDefined(named)) return name;
  return StoredPath(name.substr(folder_end + 1), user.ResolveFolder(named));
}

std::optional<std::filesystem::path> AskToOpenFile(const std::string& name,
                                                   const std::filesystem::path& folder,
                                                   CUserSet& user) {
  const std::filesystem::path file = FindNamedFile(name, folder, user);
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
  const auto file = AskToOpenFile(name, edit.document().GetPath().parent_path(), edit.user());
  if (file) edit.window().OpenFile(*file);
}

}  // namespace quorvex
