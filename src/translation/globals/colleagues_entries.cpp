#include "translation/globals/colleagues_entries.h"

#include <algorithm>
#include <string>
#include <vector>

#include "core/prompts.h"
#include "core/steno/steno.h"
#include "core/text/name_list.h"
#include "document/files/backup_copies.h"
#include "document/files/transcript_file.h"
#include "document/job/job_dictionaries.h"
#include "document/job/source_entries.h"
#include "settings/user_set.h"
#include "string_ids/translation.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/globals/written_words.h"
#include "translation/strokes/longest_match.h"

namespace quorvex {
namespace {

/// Who had a transcript open last, as its file tells. Opening it notes the present user.
std::u16string ReadLastEditor(const std::filesystem::path& path) {
  TranscriptData data;
  return ReadTranscriptInfo(path, data) ? data.info[DocInfoKey::kEditor] : std::u16string();
}

std::vector<SourceEntry> FindUnknown(CEngDoc& document) {
  const DictionarySearch search(document, [main = FindMainDictionary()] { return main; });
  const SourceEntries& written = document.Get<SourceEntries>();
  std::vector<SourceEntry> unknown;
  for (const SourceEntry& entry : written.all()) {
    const bool is_definition = !entry.is_guess && !entry.is_spelled;
    // She may have thought better of an earlier one.
    if (!is_definition || *written.FindLongest(entry.key, entry.layout) != entry) continue;
    const DictionaryMatch match = search.FindWithoutWaiting(entry.key, entry.layout);
    const bool is_whole = match.strokes == static_cast<int>(StrokeCount(entry.key));
    if (!is_whole || match.text != entry.text) unknown.push_back(entry);
  }
  return unknown;
}

/// The entries of the last version that the user herself has saved: she may have changed them in
/// her dictionaries since. None when the transcript isn't hers.
std::vector<SourceEntry> ReadOwnEntries(const CEngDoc& document) {
  const BackupCopies copies(GetUserSet().ResolveFolder("BACKUP"), document.GetPath(), {});
  for (const BackupCopies::Copy& copy : copies.Find()) {
    if (ReadCreation(copy.file) != document.GetInfoString(DocInfoKey::kDateTime) ||
        ReadLastEditor(copy.file) != document.GetInfoString(DocInfoKey::kEditor)) {
      continue;
    }
    if (const auto own = ReadQuietly(copy.file)) return GetSourceEntries(*own);
  }
  return {};
}

std::string Describe(const std::vector<SourceEntry>& entries) {
  std::vector<std::string> lines;
  for (const SourceEntry& entry : entries) {
    lines.push_back(KeysToStenoText(entry.layout, entry.key) + " = " + entry.text);
  }
  return ListNames(lines);
}

}  // namespace

void OfferColleaguesEntries(CEngDoc& document) {
  if (document.IsSavingDisabled() || document.IsSessionGuest() || document.translation()) return;
  const std::u16string editor = ReadLastEditor(document.GetPath());
  if (editor.empty() || editor == document.GetInfoString(DocInfoKey::kEditor)) return;
  std::vector<SourceEntry> entries = FindUnknown(document);
  const std::vector<SourceEntry> own =
      entries.empty() ? std::vector<SourceEntry>() : ReadOwnEntries(document);
  std::erase_if(entries, [&own](const SourceEntry& entry) {
    return std::ranges::find(own, entry) != own.end();
  });
  if (own.empty() || entries.empty()) return;
  CDixDoc* const dictionary = OpenJobDictionary(document, 0, kWithoutSearch);
  if (!dictionary) return;
  document.EditHeaderKeepingLayout();  // saved, it names the user, who isn't asked again
  if (ShowAlert(str::kColleaguesEntries, Buttons::kYesNo, Describe(entries)) != Answer::kYes) {
    return;
  }
  {
    const CDixDoc::Batch batch(*dictionary);
    for (const SourceEntry& entry : entries) {
      DixEntry defined{.key = entry.key, .text = entry.text};
      defined.SetLayout(entry.layout);
      dictionary->StoreEntry(std::move(defined), CDixDoc::kNewEntry);
    }
  }
  dictionary->UpdateAllViews();
}

}  // namespace quorvex
