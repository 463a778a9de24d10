#include "translation/session/begun_before.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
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
#include "document/model/stroke_order.h"
#include "document/notes/begun_paragraphs.h"
#include "document/notes/chosen_texts.h"
#include "document/notes/deleted_sittings.h"
#include "translation/session/earlier_entries.h"
#include "translation/session/session_host.h"
#include "translation/session/session_start.h"
#include "writers/notes/gaps.h"
#include "writers/notes/repeated_strokes.h"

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

/// The words of a transcript, but for those of strokes that aren't in `notes`, without the marks of
/// the program. What begins a sentence has no capital here, since that goes with the mark before
/// it. An index is made again.
std::vector<std::u16string> ListWords(const CEngDoc& document, const std::set<std::string>& notes) {
  std::vector<std::u16string> words;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (const CParagraph* const end = FindEndOfIndex(*at)) {
      at = end;
      continue;
    }
    const auto is_of_others = [&](int index) {
      const StrokeRange strokes = at->GetStrokeNumberAt(index);
      return strokes.count > 0 && strokes.end() <= at->CountEntries() &&
             IsWrittenWord(*at, index) &&
             !notes.contains(IdentifyStroke(at->GetStrokeUnit(strokes.first)));
    };
    const CodedText& text = at->text();
    bool begins_sentence = true;
    for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
      std::u16string word;
      char16_t last = 0;
      const int start = i;
      for (; i < text.size() && text.At(i) > u' ' && !IsSpaceOrLockspace(text.At(i));
           i = text.NextText(i)) {
        last = text.At(i);
        const bool ends_sentence = IsOneOf(last, u".?!");
        if (!ends_sentence || IsTypedText(at->GetRunAttributesAt(i).type)) word += last;
        // Where paragraphs were joined, there may be no blank.
        const int next = text.NextText(i);
        const bool is_joined =
            ends_sentence && next < text.size() && ToLowerChar(text.At(next)) != text.At(next);
        if (is_joined) break;
      }
      if (last == 0) continue;
      if (begins_sentence && !word.empty()) word.front() = ToLowerChar(word.front());
      begins_sentence = IsOneOf(last, u".?!");
      if (!word.empty() && !is_of_others(start)) words.push_back(std::move(word));
    }
  }
  return words;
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

std::set<std::string> Identify(std::vector<TimedStroke> notes) {
  ApplyRules(notes);
  return ListLeftOut(notes, std::vector<bool>(notes.size(), true));
}

/// How many words stand in a transcript and not in another one at their place: those beyond the
/// longest row that both have in the same order. That is found for 64 words at a time.
int CountLostWords(const CEngDoc& transcript, const CEngDoc& again,
                   const std::set<std::string>& notes) {
  constexpr std::size_t kBits = 64;
  const std::vector<std::u16string> words = ListWords(transcript, notes);
  std::unordered_map<std::u16string_view, std::vector<std::size_t>> places;
  for (std::size_t i = 0; i < words.size(); ++i) places[words[i]].push_back(i);
  // A word is unset once it ends the best row of its length.
  std::vector<std::uint64_t> open(words.size() / kBits + 1, ~std::uint64_t{0});
  std::vector<std::uint64_t> same(open.size());
  for (const std::u16string& word : ListWords(again, notes)) {
    const auto found = places.find(word);
    if (found == places.end()) continue;
    for (const std::size_t place : found->second) {
      same[place / kBits] |= std::uint64_t{1} << place % kBits;
    }
    std::uint64_t carry = 0;
    for (std::size_t i = 0; i < open.size(); ++i) {
      const std::uint64_t ends = open[i] & std::exchange(same[i], 0);
      const std::uint64_t sum = open[i] + ends;
      const std::uint64_t all = sum + carry;
      carry = sum < open[i] || all < sum ? 1 : 0;
      open[i] = all | (open[i] - ends);
    }
  }
  int lost = 0;
  for (std::size_t i = 0; i < words.size(); ++i) lost += open[i / kBits] >> i % kBits & 1;
  return lost;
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
  const std::vector<TimedStroke> strokes = ReadInOrder(notes);
  BegunParagraphs given(*again);
  given.SetStruck(ListLeftOut(strokes, left_out));
  paragraphs->CompareWith(given);
  chosen.CompareWith(*again);
  paragraphs->SetChosen(std::move(chosen));
  paragraphs->SetStruck(FindDeletedSittings(transcript, *again, strokes));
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
  const std::unique_ptr<CEngDoc> again = translation.Run(paragraphs);
  paragraphs->commands().PutAtEnd(*again);
  return CountLostWords(transcript, *again, Identify(ReadInOrder(notes)));
}

}  // namespace quorvex
