#include "translation/session/begun_before.h"

#include <functional>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "dictionary/dix_doc.h"
#include "document/files/open_transcript.h"
#include "document/model/speakers.h"
#include "document/notes/begun_paragraphs.h"
#include "translation/session/earlier_entries.h"
#include "translation/session/session_host.h"
#include "translation/session/session_start.h"

namespace quorvex {
namespace {

/// Translates with the entries of that time.
class EarlierHost : public SessionHost {
 public:
  explicit EarlierHost(CDixDoc& dictionary) : dictionary_(dictionary) {}
  CDixDoc* main_dictionary() override { return &dictionary_; }

 private:
  CDixDoc& dictionary_;
};

}  // namespace

std::shared_ptr<BegunParagraphs> ReadBegunParagraphs(const CEngDoc& transcript,
                                                     const std::filesystem::path& notes,
                                                     CDixDoc* main,
                                                     const std::vector<bool>& left_out,
                                                     const TranscriptHeader* speakers) {
  auto paragraphs = std::make_shared<BegunParagraphs>(transcript);
  const ScratchFolder folder;
  if (!PathExists(notes)) return paragraphs;
  // A copy, since the notes may be write-protected. The temporary folder may be full.
  const std::filesystem::path copy = folder.path() / "job.not";
  const bool is_copied{CopyFileWhole(notes, copy)};
  const EarlierEntries entries(transcript, *paragraphs, main);
  CDixDoc dictionary;
  dictionary.OnOpenDocument(folder.path() / CDixDoc::kSessionMark);
  entries.Store(dictionary);
  EarlierHost host(dictionary);
  CEngDoc again(transcript.user());
  BeginTranscript(again);
  again.SetPath(folder.path() / "job.qvx");
  TakeSpeakers(again, speakers ? *speakers : transcript.header());
  BeginTranslation(again,
                   {.mode = TranslationMode::kQuickTran,
                    .notes = is_copied ? copy : notes,
                    .left_out = left_out,
                    .within_entries = ListStrokesWithinEntries(transcript),
                    .written = entries.written(),
                    .is_for_copy = true,
                    .is_unasked = true},
                   host);
  paragraphs->CompareWith(BegunParagraphs(again));
  paragraphs->SetMissing(entries.missing());
  paragraphs->Keep(std::bind_front(&EarlierEntries::WereDecided, &entries), {});
  return paragraphs;
}

}  // namespace quorvex
