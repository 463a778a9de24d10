#include "translation/session/begun_before.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <set>
#include <string>
#include <utility>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "document/document_registry.h"
#include "document/files/open_transcript.h"
#include "document/model/formats.h"
#include "document/model/index_command.h"
#include "document/model/index_comments.h"
#include "document/model/speakers.h"
#include "document/model/stroke_identity.h"
#include "document/notes/begun_paragraphs.h"
#include "document/notes/chosen_texts.h"
#include "document/notes/deleted_sittings.h"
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

/// Whether a whole paragraph of testimony was written neither by its own strokes nor by hand: it
/// comes from a file that was read in, from a block, or from an entry that has begun above it. So
/// does an index item.
bool IsFromElsewhere(const CEngDoc& transcript, const CParagraph& paragraph) {
  if (MarksText(paragraph)) return paragraph.CountEntries() == 0;
  const int first = paragraph.text().SkipCodes(0);
  return paragraph.CountEntries() == 0 && first < paragraph.GetTextLength() &&
         HoldsTestimony(transcript, paragraph) &&
         !IsTypedText(paragraph.GetRunAttributesAt(first).type);
}

using Words = std::multiset<std::string>;

Words Without(const Words& words, const Words& others) {
  Words rest;
  std::ranges::set_difference(words, others, std::inserter(rest, rest.end()));
  return rest;
}

/// Adds the paragraph's words, those in which somebody has typed to `typed`. What begins a sentence
/// has no capital here, since that goes with the mark before it.
void AddWords(const CParagraph& paragraph, Words& words, Words& typed) {
  const CodedText& text = paragraph.text();
  std::u16string word;
  bool is_typed = false;
  bool begins_sentence = true;
  const auto finish = [&] {
    if (!word.empty()) {
      if (begins_sentence) word.front() = ToLowerChar(word.front());
      begins_sentence = IsOneOf(word.back(), u".?!");
      (is_typed ? typed : words).insert(WStringToStdString(word));
    }
    word.clear();
    is_typed = false;
  };
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    if (text.At(i) <= u' ') {
      finish();
      continue;
    }
    word += text.At(i);
    is_typed |= IsTypedText(paragraph.GetRunAttributesAt(i).type);
  }
  finish();
}

/// How many words have other capitals than the notes alone have given them. Commands change these,
/// and the letters stay the strokes'.
int CountOtherCapitals(const Words& own, const Words& given) {
  Words known;
  for (const std::string& word : Without(given, own)) known.insert(ToLowerCase(word));
  Words changed;
  for (const std::string& word : Without(own, given)) changed.insert(ToLowerCase(word));
  return static_cast<int>(changed.size() - Without(changed, known).size());
}

/// How many words were typed, got other capitals or were read in from other files, which the notes
/// alone don't bring.
int CountWordsWithoutNotes(const CEngDoc& transcript, const CEngDoc& again) {
  Words added, own, given;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    if (const CParagraph* const end = FindEndOfIndex(*at)) {  // it is made again
      at = end;
      continue;
    }
    AddWords(*at, IsFromElsewhere(transcript, *at) ? added : own, added);
  }
  for (const CParagraph* at = &again.GetFirstParagraph(); at; at = at->Next()) {
    AddWords(*at, given, given);
  }
  const Words known = Without(given, own);
  return static_cast<int>(Without(added, known).size()) + CountOtherCapitals(own, given);
}

std::vector<TimedStroke> ReadInOrder(const std::filesystem::path& path) {
  auto notes = DocumentRegistry::Get().notes.Open(path);
  if (!notes) return {};
  std::vector<TimedStroke> strokes = notes->ReadStrokes(0, notes->GetStrokeCount());
  DocumentRegistry::Get().notes.Close(notes);
  return PutIntoGaps(std::move(strokes)).strokes;
}

std::set<std::string> ListLeftOut(const std::vector<TimedStroke>& notes,
                                  const std::vector<bool>& left_out) {
  std::set<std::string> strokes;
  for (std::size_t i = 0; i < std::min(notes.size(), left_out.size()); ++i) {
    if (left_out[i]) strokes.insert(IdentifyStroke(ParagraphUnit(notes[i])));
  }
  return strokes;
}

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
  ChosenTexts chosen(transcript);
  const EarlierEntries entries(transcript, *paragraphs, chosen, main);
  CDixDoc dictionary;
  dictionary.OnOpenDocument(folder.path() / CDixDoc::kSessionMark);
  entries.Store(dictionary);
  EarlierHost host(dictionary);
  CEngDoc again(transcript.user());
  BeginTranscript(again);
  again.SetPath(folder.path() / "job.qvx");
  TakeSpeakers(again, speakers ? *speakers : transcript.header());
  paragraphs->SetIncluded(entries.included());
  BeginTranslation(again,
                   {.mode = TranslationMode::kQuickTran,
                    .notes = is_copied ? copy : notes,
                    .earlier_texts = entries.included(),
                    .left_out = left_out,
                    .within_entries = ListStrokesWithinEntries(transcript),
                    .written = entries.written(),
                    .is_for_copy = true,
                    .is_unasked = true},
                   host);
  const std::vector<TimedStroke> strokes = ReadInOrder(is_copied ? copy : notes);
  BegunParagraphs given(again);
  given.SetStruck(ListLeftOut(strokes, left_out));
  paragraphs->CompareWith(given);
  chosen.CompareWith(again);
  paragraphs->SetChosen(std::move(chosen));
  paragraphs->commands().PutInto(again);
  paragraphs->commands().PutAtEnd(again);
  paragraphs->SetWordsWithoutNotes(CountWordsWithoutNotes(transcript, again));
  paragraphs->SetStruck(FindDeletedSittings(transcript, again, strokes));
  paragraphs->SetMissing(entries.missing());
  paragraphs->Keep(std::bind_front(&EarlierEntries::WereDecided, &entries), {});
  return paragraphs;
}

}  // namespace quorvex
