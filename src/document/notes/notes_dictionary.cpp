#include "document/notes/notes_dictionary.h"

#include "dictionary/dix_doc.h"
#include "document/job/job_dictionaries.h"

namespace quorvex {
namespace {

using Found = StrokeDictionary::Found;

Found FindInMain(CDixDoc& main, DixEntry entry) {
  const CDixDoc::Guard held = main.Lock();
  while (!entry.key.empty()) {
    DixEntry found = entry;
    const std::size_t bytes = main.store().FindByKeyPrefix(found, false).key_bytes;
    if (bytes < kKeyBytes) break;
    if (!found.text.empty()) return {std::move(found.text), static_cast<int>(bytes / kKeyBytes)};
    entry.key.resize(bytes - kKeyBytes);
  }
  return {};
}

Found FindInJob(CEngDoc& document, DixEntry entry, int least_strokes) {
  for (auto count = static_cast<int>(StrokeCount(entry.key)); count >= least_strokes; --count) {
    entry.key.resize(count * kKeyBytes);
    DixEntry found = entry;
    if (SearchDictionaries(document, found, kOnlyInUse) && !found.text.empty()) {
      return {std::move(found.text), count, true};
    }
  }
  return {};
}

}  // namespace

Found NotesDictionary::FindLongest(const StenoOutline& strokes) {
  DixEntry entry;
  entry.key = strokes.keys;
  entry.SetLayout(strokes.layout);
  Found found = main_ ? FindInMain(*main_, entry) : Found{};
  if (CEngDoc* const document = translating_()) {
    Found of_job = FindInJob(*document, entry, std::max(found.strokes, 1));
    if (of_job.from_job) return of_job;
  }
  return found;
}

}  // namespace quorvex
