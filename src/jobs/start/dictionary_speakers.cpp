#include "jobs/start/dictionary_speakers.h"

#include <algorithm>
#include <utility>

#include "dictionary/entry_pieces.h"
#include "document/job/job_dictionaries.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/stroke_order.h"
#include "jobs/start/translation_choice.h"
#include "translation/entries/entry_command.h"
#include "translation/globals/written_words.h"
#include "translation/strokes/longest_match.h"

namespace quorvex {
namespace {

constexpr std::size_t kLongestPhrase = 20 * kKeyBytes;

}  // namespace

DictionarySpeakers::DictionarySpeakers(const CEngDoc& transcript, const TranslationChoice& choice) {
  CEngDoc new_transcript(transcript.user());
  new_transcript.SetPath(choice.text);
  new_transcript.EditHeader().dictionaries =
      choice.has_own_dictionaries
          ? choice.dictionaries
          : MergeJobDictionaries(choice.dictionaries, ReadJobDictionaries(choice.text));
  const DictionarySearch search(new_transcript, [main = FindMainDictionary()] { return main; });
  for (const SourceEntry& entry : GetSourceEntries(transcript)) {
    if (entry.is_guess || entry.is_spelled) continue;
    std::vector<Beginning> before = Read(transcript, entry.text);
    if (before.empty()) {
      have_written_words_.insert(entry.key);
      continue;
    }
    const DictionaryMatch match = search.FindWithoutWaiting(entry.key, entry.layout);
    const bool is_whole = match.strokes == static_cast<int>(StrokeCount(entry.key));
    Outline& outline = outlines_[entry.key];
    outline.before.push_back({entry.text, std::move(before)});
    if (is_whole) outline.now = Read(transcript, match.text);
    outline.now_writes = is_whole ? '"' + match.text + '"' : "nothing";
    outline.layout = entry.layout;
  }
  ReadPhrases(transcript, search);
  CloseJobDictionaries(new_transcript);
}

/// An entry that came later may take the words behind a speaker's strokes together with them.
void DictionarySpeakers::ReadPhrases(const CEngDoc& transcript, const DictionarySearch& search) {
  std::string strokes;
  std::map<const CParagraph*, std::size_t> starts;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    starts[at] = strokes.size();
    for (int i = 0; i < at->CountEntries(); ++i) AppendKeys(strokes, at->GetStrokeUnit(i).keys);
  }
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    const StrokesOfParagraph begun = FindBeginning(*at);
    if (!begun.paragraph) continue;
    const std::size_t first = starts[begun.paragraph] + begun.strokes.first * kKeyBytes;
    const auto found = outlines_.find(strokes.substr(first, begun.strokes.count * kKeyBytes));
    if (found == outlines_.end()) continue;
    Outline& outline = found->second;
    const DictionaryMatch match =
        search.FindWithoutWaiting(strokes.substr(first, kLongestPhrase), outline.layout);
    if (match.strokes <= begun.strokes.count) continue;
    std::vector<Beginning> now = Read(transcript, match.text);
    // Whoever else speaks in the phrase does so behind its words.
    if (now.size() > outline.now.size()) now.resize(outline.now.size());
    if (now == outline.now) continue;
    outline.now = std::move(now);
    outline.now_writes = '"' + match.text + '"';
  }
}

std::optional<OtherBeginning> DictionarySpeakers::FindOther(const BegunParagraph& paragraph) const {
  const bool is_testimony =
      paragraph.format >= kQuestionFormat && paragraph.format <= kSpeakerContinuation;
  if (!is_testimony && paragraph.speaker.empty()) return std::nullopt;
  std::optional<OtherBeginning> other;
  for (const auto& [keys, outline] : outlines_) {
    // The whole outline counts, and not those within it.
    const bool is_longest = !other || keys.size() > other->before.keys.size();
    if (!is_longest || !paragraph.IsBegunBy(keys)) continue;
    if (auto compared = Compare(keys, outline, paragraph)) other = std::move(compared);
  }
  return other;
}

std::optional<OtherBeginning> DictionarySpeakers::Compare(const std::string& keys,
                                                          const Outline& outline,
                                                          const BegunParagraph& paragraph) const {
  const Meaning& before = outline.FindMeaning(paragraph);
  const std::size_t count = before.begins.size();
  // Whoever has been named by hand stays so, but needs the paragraph.
  const bool is_by_hand = before.Rate(paragraph) == 0;
  if (is_by_hand && (outline.now.size() >= count || have_written_words_.contains(keys))) return {};
  for (std::size_t i = is_by_hand ? count - 1 : 0; i < count; ++i) {
    const Beginning& begun = before.begins[i];
    // What follows the entry is said in its last paragraph.
    const bool is_last = i + 1 >= std::min(count, outline.now.size());
    const Beginning* const now = outline.now.empty() ? nullptr
                                 : is_last           ? &outline.now.back()
                                                     : &outline.now[i];
    const bool is_same = now && now->Fits(paragraph);
    if (!is_by_hand && (is_same || !begun.Fits(paragraph))) continue;
    return OtherBeginning{{keys, before.entry},
                          paragraph.speaker.empty() ? begun.name : paragraph.speaker,
                          now ? now->name : outline.now_writes};
  }
  return {};
}

bool DictionarySpeakers::NameSpeaker(const BegunParagraph& paragraph) const {
  return std::ranges::any_of(outlines_, [&](const auto& each) {
    const auto& [keys, outline] = each;
    // Of several speakers without a word between them, the last one speaks.
    return paragraph.strokes.ends_with(keys) &&
           std::ranges::any_of(outline.now, [&](const Beginning& begun) {
             return begun.format == kSpeakerFormat && begun.Fits(paragraph);
           });
  });
}

/// The one that goes best with the paragraph, or the last one where somebody has changed that.
const DictionarySpeakers::Meaning& DictionarySpeakers::Outline::FindMeaning(
    const BegunParagraph& paragraph) const {
  const auto rate = [&](const Meaning& meaning) { return meaning.Rate(paragraph); };
  const auto best = std::ranges::max_element(before, {}, rate);
  return rate(*best) > 0 ? *best : before.back();
}

std::ptrdiff_t DictionarySpeakers::Meaning::Rate(const BegunParagraph& paragraph) const {
  const auto fits = [&](const Beginning& begun) { return begun.Fits(paragraph); };
  if (std::ranges::none_of(begins, fits)) return 0;
  return 1 + std::ranges::count_if(begins, [&](const Beginning& begun) {
           return std::ranges::any_of(begun.all_names, [&](const std::string& name) {
             return paragraph.all_speakers.contains(name);
           });
         });
}

bool DictionarySpeakers::Beginning::Fits(const BegunParagraph& paragraph) const {
  if (format == kSpeakerFormat) return all_names.contains(paragraph.speaker);
  switch (paragraph.format) {
    case kQuestionFormat:
    case kQuestionContinuation:
      return format == kQuestionFormat;
    case kAnswerFormat:
    case kAnswerContinuation:
      return format == kAnswerFormat;
    case kSpeakerFormat:
    case kSpeakerContinuation:
      return false;
    default:
      return true;
  }
}

std::vector<DictionarySpeakers::Beginning> DictionarySpeakers::Read(const CEngDoc& transcript,
                                                                    const std::string& entry) {
  std::vector<Beginning> begins;
  TranState state = TranState::AtStart(transcript.user());
  const EntryReader reader{.state = state, .document = transcript};
  EntryPieces pieces(entry, transcript.user());
  while (const auto piece = pieces.Next()) {
    if (!piece->is_command) continue;
    const CTranEntry unit = reader.ReadCommand(piece->text);
    const int format = unit.paragraph_format;
    if (!unit.IsParagraph() || format < kQuestionFormat || format > kSpeakerFormat) continue;
    if (format == kSpeakerFormat) {
      begins.push_back({format, unit.text, ListShownNames(transcript, unit.text)});
    } else {
      begins.push_back({format, transcript.GetPghFormat(format).name, {}});
    }
  }
  return begins;
}

}  // namespace quorvex
