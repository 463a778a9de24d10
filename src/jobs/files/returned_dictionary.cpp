#include "jobs/files/returned_dictionary.h"

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "dictionary/dix_merge.h"
#include "document/document_registry.h"
#include "document/files/transcript_file.h"

namespace quorvex {

namespace fs = std::filesystem;

bool JoinReturnedDictionary(const fs::path& coming, const fs::path& present,
                            const fs::path& transcript) {
  if (!HasExtension(coming, "dix") || !IsRegularFile(coming) || !IsRegularFile(present)) {
    return false;
  }
  const auto created = ReadCreation(transcript);
  const fs::path other = StoredPath(PathText(coming.stem()) + ".qvx", coming.parent_path());
  if (!created || created->empty() || ReadCreation(other) != created) return false;
  DixRegistry& registry = DocumentRegistry::Get().dictionaries;
  DixRegistry::Lease from = registry.Open(coming);
  DixRegistry::Lease into = registry.Open(present);
  const bool is_joined = from && into;
  if (is_joined) {
    AddLaterEntries(*into, *from);
    into->UpdateAllViews();
  }
  if (from) registry.Close(from);
  if (into) registry.Close(into);
  return is_joined;
}

}  // namespace quorvex
