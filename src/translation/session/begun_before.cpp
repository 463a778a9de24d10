#include "translation/session/begun_before.h"

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "dictionary/dix_doc.h"
#include "document/files/open_transcript.h"
#include "document/job/source_entries.h"
#include "document/model/speakers.h"
#include "document/notes/begun_paragraphs.h"
#include "translation/session/session_host.h"
#include "translation/session/session_start.h"

namespace quorvex {
namespace {

/// Translates with the entries that have written a transcript.
class EarlierHost : public SessionHost {
 public:
  explicit EarlierHost(const CEngDoc& transcript, const std::filesystem::path& folder) {
    dictionary_.OnOpenDocument(folder / CDixDoc::kSessionMark);
    for (const SourceEntry& each : GetSourceEntries(transcript)) {
      if (each.is_spelled) continue;
      DixEntry entry;
      entry.key = each.key;
      entry.text = each.text;
      entry.SetLayout(each.layout);
      entry.SetAIData(each.conflict_data);
      dictionary_.StoreEntry(entry);
    }
  }
  CDixDoc* main_dictionary() override { return &dictionary_; }

 private:
  CDixDoc dictionary_;
};

}  // namespace

std::shared_ptr<BegunParagraphs> ReadBegunParagraphs(const CEngDoc& transcript,
                                                     const std::filesystem::path& notes,
                                                     const std::vector<bool>& left_out) {
  auto paragraphs = std::make_shared<BegunParagraphs>(transcript);
  const ScratchFolder folder;
  const std::filesystem::path copy = folder.path() / "job.not";
  if (!PathExists(notes) || !CopyFileWhole(notes, copy)) return paragraphs;
  EarlierHost host(transcript, folder.path());
  CEngDoc again(transcript.user());
  BeginTranscript(again);
  again.SetPath(folder.path() / "job.qvx");
  TakeSpeakers(again, transcript.header());
  BeginTranslation(again,
                   {.mode = TranslationMode::kQuickTran,
                    .notes = copy,
                    .left_out = left_out,
                    .is_for_copy = true,
                    .is_unasked = true},
                   host);
  paragraphs->CompareWith(BegunParagraphs(again));
  return paragraphs;
}

}  // namespace quorvex
