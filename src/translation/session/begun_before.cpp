#include "translation/session/begun_before.h"

#include <algorithm>
#include <functional>
#include <set>
#include <string>
#include <utility>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "dictionary/dix_doc.h"
#include "document/document_registry.h"
#include "document/files/open_transcript.h"
#include "document/model/speakers.h"
#include "document/model/stroke_identity.h"
#include "document/notes/begun_paragraphs.h"
#include "document/notes/chosen_texts.h"
#include "document/notes/deleted_sittings.h"
#include "document/notes/identified_notes.h"
#include "document/notes/lost_words.h"
#include "translation/session/earlier_entries.h"
#include "translation/session/session_host.h"
#include "translation/session/session_start.h"
#include "writers/notes/gaps.h"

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

NotesInOrder ReadInOrder(const std::filesystem::path& path) {
  auto notes = DocumentRegistry::Get().notes.Open(path);
  if (!notes) return {};
  std::vector<TimedStroke> strokes = notes->ReadStrokes(0, notes->GetStrokeCount());
  DocumentRegistry::Get().notes.Close(notes);
  return PutIntoGaps(std::move(strokes));
}

/// All strokes as the job has got them, and which of them were written before others that it had.
void TellReadIn(const NotesInOrder& notes, BegunParagraphs& paragraphs) {
  std::vector<TimedStroke> strokes;
  std::set<int> read_in;
  for (int i = 0; i < std::ssize(notes.places); ++i) {
    strokes.push_back(notes.strokes[notes.places[i]]);
    if (notes.places[i] < i) read_in.insert(i);
  }
  paragraphs.SetReadIn(IdentifyNotes(std::move(strokes)), read_in);
}

std::set<std::string> ListLeftOut(const std::vector<TimedStroke>& notes,
                                  const std::vector<bool>& left_out) {
  std::set<std::string> strokes;
  for (std::size_t i = 0; i < std::min(notes.size(), left_out.size()); ++i) {
    if (left_out[i]) strokes.insert(IdentifyStroke(ParagraphUnit(notes[i])));
  }
  return strokes;
}

/// Translates notes once more with the entries that have written a transcript.
class SameTranslation {
 public:
  /// `paragraphs` and `chosen` are those of the transcript.
  SameTranslation(const CEngDoc& transcript, const std::filesystem::path& notes,
                  const BegunParagraphs& paragraphs, const ChosenTexts& chosen, CDixDoc* main,
                  const std::vector<bool>& left_out, const TranscriptHeader* speakers)
      : transcript_(transcript),
        // A copy, since the notes may be write-protected. The temporary folder may be full.
        notes_(CopyFileWhole(notes, folder_.path() / "job.not") ? folder_.path() / "job.not"
                                                                : notes),
        entries_(transcript, paragraphs, chosen, main),
        left_out_(left_out),
        speakers_(speakers ? *speakers : transcript.header()) {
    dictionary_.OnOpenDocument(folder_.path() / CDixDoc::kSessionMark);
    entries_.Store(dictionary_);
  }
  const EarlierEntries& entries() const { return entries_; }

  /// Puts what was read in where a new translation has it.
  void FillGaps() {
    if (notes_.parent_path() != folder_.path()) return;
    auto notes = DocumentRegistry::Get().notes.Open(notes_);
    if (!notes) return;
    quorvex::FillGaps(*notes);
    DocumentRegistry::Get().notes.Close(notes);
  }

  /// Without `earlier` it is what the notes alone give.
  std::unique_ptr<CEngDoc> Run(std::shared_ptr<const BegunParagraphs> earlier = {}) {
    EarlierHost host(dictionary_);
    auto again = std::make_unique<CEngDoc>(transcript_.user());
    BeginTranscript(*again);
    again->SetPath(folder_.path() / "job.qvx");
    TakeSpeakers(*again, speakers_);
    BeginTranslation(*again,
                     {.mode = TranslationMode::kQuickTran,
                      .notes = notes_,
                      .earlier_paragraphs = std::move(earlier),
                      .earlier_texts = entries_.included(),
                      .left_out = left_out_,
                      .within_entries = ListStrokesWithinEntries(transcript_),
                      .written = entries_.written(),
                      .is_for_copy = true,
                      .is_unasked = true},
                     host);
    return again;
  }

 private:
  const CEngDoc& transcript_;
  const ScratchFolder folder_;
  const std::filesystem::path notes_;
  const EarlierEntries entries_;
  const std::vector<bool>& left_out_;
  const TranscriptHeader& speakers_;
  CDixDoc dictionary_;
};

}  // namespace

std::shared_ptr<BegunParagraphs> ReadBegunParagraphs(const CEngDoc& transcript,
                                                     const std::filesystem::path& notes,
                                                     CDixDoc* main,
                                                     const std::vector<bool>& left_out,
                                                     const TranscriptHeader* speakers) {
  auto paragraphs = std::make_shared<BegunParagraphs>(transcript);
  if (!PathExists(notes)) return paragraphs;
  ChosenTexts chosen(transcript);
  SameTranslation translation(transcript, notes, *paragraphs, chosen, main, left_out, speakers);
  const EarlierEntries& entries = translation.entries();
  paragraphs->SetIncluded(entries.included());
  const std::unique_ptr<CEngDoc> again = translation.Run();
  const NotesInOrder in_order = ReadInOrder(notes);
  const std::vector<TimedStroke>& strokes = in_order.strokes;
  BegunParagraphs given(*again);
  given.SetStruck(ListLeftOut(strokes, left_out));
  paragraphs->CompareWith(given);
  chosen.CompareWith(*again);
  paragraphs->SetChosen(std::move(chosen));
  paragraphs->SetStruck(FindDeletedSittings(transcript, *again, strokes));
  TellReadIn(in_order, *paragraphs);
  paragraphs->SetMissing(entries.missing());
  paragraphs->Keep(std::bind_front(&EarlierEntries::WereDecided, &entries), {});
  return paragraphs;
}

int CountWordsWithoutNotes(const CEngDoc& transcript, const std::filesystem::path& notes,
                           CDixDoc* main, const std::vector<bool>& left_out,
                           const std::shared_ptr<const BegunParagraphs>& paragraphs) {
  if (!PathExists(notes)) return 0;
  SameTranslation translation(transcript, notes, BegunParagraphs(transcript),
                              ChosenTexts(transcript), main, left_out, nullptr);
  translation.FillGaps();
  const std::unique_ptr<CEngDoc> again = translation.Run(paragraphs);
  paragraphs->commands().PutAtEnd(*again);
  std::vector<std::string> strokes = IdentifyNotes(ReadInOrder(notes).strokes);
  // What still stands behind later words comes among these.
  std::erase_if(strokes,
                [&](const std::string& stroke) { return paragraphs->read_in().contains(stroke); });
  return CountLostWords(transcript, *again, strokes);
}

}  // namespace quorvex
