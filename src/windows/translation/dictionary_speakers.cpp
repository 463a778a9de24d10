#include "windows/translation/dictionary_speakers.h"

#include <algorithm>

#include "dictionary/entry_pieces.h"
#include "document/job/job_dictionaries.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "translation/entries/entry_command.h"
#include "translation/globals/written_words.h"
#include "translation/strokes/longest_match.h"
#include "windows/translation/translation_choice.h"

namespace quorvex {
DictionarySpeakers::DictionarySpeakers(const CEngDoc& transcript, const TranslationChoice& choice) {
  CEngDoc new_transcript(transcript.user());
  new_transcript.SetPath(choice.text);
  new_transcript.EditHeader().dictionaries =
      choice.has_own_dictionaries
          ? choice.dictionaries
          : MergeJobDictionaries(choice.dictionaries, ReadJobDictionaries(choice.text));
  const DictionarySearch search(new_transcript, FindMainDictionary);
  for (const SourceEntry& entry : GetSourceEntries(transcript)) {
    if (entry.is_guess || entry.is_spelled) continue;
    std::optional<Meaning> before = Read(transcript, entry.text);
    if (!before) {
      have_written_words_.insert(entry.key);
      continue;
    }
    const DictionaryMatch match = search.FindWithoutWaiting(entry.key, entry.layout);
    const bool is_whole = match.strokes == static_cast<int>(StrokeCount(entry.key));
    Outline& outline = outlines_[entry.key];
    outline.before.push_back(*std::move(before));
    outline.now = is_whole ? Read(transcript, match.text) : std::nullopt;
    outline.now_writes = is_whole ? '"' + match.text + '"' : "nothing";
  }
  CloseJobDictionaries(new_transcript);
}

std::optional<OtherBeginning> DictionarySpeakers::FindOther(const BegunParagraph& paragraph) const {
  const bool is_testimony =
      paragraph.format >= kQuestionFormat && paragraph.format <= kSpeakerContinuation;
  if (!is_testimony && paragraph.speaker.empty()) return std::nullopt;
  const auto fits = [&](const Meaning& meaning) { return meaning.Fits(paragraph); };
  std::optional<OtherBeginning> other;
  for (const auto& [keys, outline] : outlines_) {
    // The whole outline counts, and not those within it.
    const bool is_longest = !other || keys.size() > other->before.keys.size();
    if (!is_longest || !paragraph.IsBegunBy(keys)) continue;
    const auto before = std::ranges::find_if(outline.before, fits);
    const bool fitted = before != outline.before.end();
    const Meaning& meaning = fitted ? *before : outline.before.back();
    const std::string& name = paragraph.speaker.empty() ? meaning.name : paragraph.speaker;
    const bool is_other = outline.now ? fitted && !fits(*outline.now)
                                      : fitted || !have_written_words_.contains(keys);
    if (!is_other) continue;
    other = {{keys, meaning.entry}, name, outline.now ? outline.now->name : outline.now_writes};
  }
  return other;
}

bool DictionarySpeakers::NameSpeaker(const BegunParagraph& paragraph) const {
  return std::ranges::any_of(outlines_, [&](const auto& each) {
    const auto& [keys, outline] = each;
    // Of several speakers without a word between them, the last one speaks.
    return paragraph.strokes.ends_with(keys) && outline.now &&
           outline.now->format == kSpeakerFormat && outline.now->Fits(paragraph);
  });
}

bool DictionarySpeakers::Meaning::Fits(const BegunParagraph& paragraph) const {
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

/// Nothing when the entry begins none of these paragraphs.
std::optional<DictionarySpeakers::Meaning> DictionarySpeakers::Read(const CEngDoc& transcript,
                                                                    const std::string& entry) {
  TranState state = TranState::AtStart(transcript.user());
  const EntryReader reader{.state = state, .document = transcript};
  EntryPieces pieces(entry, transcript.user());
  while (const auto piece = pieces.Next()) {
    if (!piece->is_command) continue;
    const CTranEntry unit = reader.ReadCommand(piece->text);
    const int format = unit.paragraph_format;
    if (!unit.IsParagraph() || format < kQuestionFormat || format > kSpeakerFormat) continue;
    if (format == kSpeakerFormat) {
      return Meaning{format, unit.text, ListShownNames(transcript, unit.text), entry};
    }
    return Meaning{format, transcript.GetPghFormat(format).name, {}, entry};
  }
  return std::nullopt;
}

}  // namespace quorvex
