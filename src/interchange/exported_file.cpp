#include "interchange/exported_file.h"

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/document_registry.h"
#include "string_ids/interchange.h"

namespace quorvex {

bool WriteExportedFile(const std::filesystem::path& file, std::string_view content) {
  const DocumentRegistry& open = DocumentRegistry::Get();
  if (open.transcripts.FindOpen(file) || open.notes.FindOpen(file) ||
      open.dictionaries.FindOpen(file)) {
    ShowAlert(str::kExportOverOpenFile, Buttons::kOk, PathText(file));
    return false;
  }
  const Result written = ReplaceFile(file, content);
  ShowExceptionMessage({}, written);
  return static_cast<bool>(written);
}

}  // namespace quorvex
