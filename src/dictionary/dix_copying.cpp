#include "dictionary/dix_copying.h"

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "string_ids/dictionary.h"

namespace quorvex {

bool SaveForCopy(CDixDoc& dictionary) {
  if (!dictionary.IsModified()) return true;
  const bool is_shared = dictionary.IsNoWrite() && !IsReadOnly(dictionary.GetPathName());
  if (is_shared) dictionary.SetNoWrite(false);
  const bool saved = dictionary.SaveDictionary();
  if (is_shared) dictionary.SetNoWrite(true);
  if (!saved || !dictionary.IsModified()) return saved;
  // What was defined since the file was write-protected stands in its journal alone.
  ShowAlert(str::kCopyLacksEntries, Buttons::kOk, PathText(dictionary.GetPathName()));
  return false;
}

bool SaveForCopy(const std::filesystem::path& file, DixRegistry& registry) {
  if (const DixRegistry::Lease open = registry.FindOpen(file)) return SaveForCopy(*open);
  std::error_code error;
  const auto journal_bytes = std::filesystem::file_size(DixFile::JournalPath(file), error);
  if (error || journal_bytes == 0 || !PathExists(file)) return true;
  DixRegistry::Lease dictionary = registry.Open(file);
  if (!dictionary) return false;
  const bool is_whole = SaveForCopy(*dictionary);
  registry.Close(dictionary);
  return is_whole;
}

}  // namespace quorvex
