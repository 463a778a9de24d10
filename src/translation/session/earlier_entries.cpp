#include "translation/session/earlier_entries.h"

#include <algorithm>
#include <functional>

#include "dictionary/dix_doc.h"
#include "dictionary/entry_actions.h"
#include "document/job/job_dictionaries.h"
#include "document/job/marks_of_strokes.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/stroke_identity.h"
#include "document/model/translation_moves.h"
#include "document/notes/begun_paragraph.h"
#include "translation/globals/written_words.h"
#include "translation/strokes/longest_match.h"

namespace quorvex {
namespace {

constexpr std::size_t kMostMeanings = 3;

std::string ReadName(const std::string& entry) {
  const std::size_t command = entry.find(kSpeakerCommand);
  if (command == entry.npos) return {};
  return ReadSpeakerName(std::string_view(entry).substr(command)).value();
}

/// Whether the transcript shows the name of the second entry for the first one, here or there.
bool NameTheSame(const CEngDoc& transcript, const std::string& one, const std::string& other) {
  const std::string name = ReadName(other);
  return !name.empty() && ListShownNames(transcript, ReadName(one)).contains(name);
}

DixEntry MakeEntry(LayoutId layout, const std::string& key, const std::string& text) {
  DixEntry entry;
  entry.key = key;
  entry.text = text;
  entry.SetLayout(layout);
  return entry;
}

bool IsUntranslated(const CParagraph& paragraph, const TextOfStrokes& translation) {
  const int text = paragraph.text().SkipCodes(translation.from);
  return text < translation.to && paragraph.GetRunAttributesAt(text).type == kUntranslated;
}

}  // namespace

std::set<std::string> ListStrokesWithinEntries(const CEngDoc& transcript) {
  std::set<std::string> strokes;
  const SourceEntries* const entries = transcript.Find<SourceEntries>();
  if (!entries) return strokes;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const TextOfStrokes& each : ReadTextOfStrokes(*at)) {
      for (int i = each.strokes.first; i < each.strokes.end(); ++i) {
        const SourceEntry* const entry = entries->FindLongest(
            ReadKeys(*at, {i, each.strokes.end() - i}), at->GetStrokeUnit(i).layout);
        const int last = entry ? i + static_cast<int>(StrokeCount(entry->key)) - 1 : i;
        for (; i < last; ++i) strokes.insert(IdentifyStroke(at->GetStrokeUnit(i)));
      }
    }
  }
  return strokes;
}

EarlierEntries::EarlierEntries(const CEngDoc& transcript, CDixDoc* main) {
  ReadKnown(transcript);
  ReadGuesses(transcript);
  if (!main) return;
  if (entries_.empty()) ReadFrom(transcript, *main);
  // A transcript tells nothing of entries without text.
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& stroke : at->units().all()) AddCommand(stroke, *main);
  }
}

void EarlierEntries::ReadKnown(const CEngDoc& transcript) {
  std::vector<SourceEntry> known = GetSourceEntries(transcript);
  std::ranges::stable_partition(known, std::not_fn(&SourceEntry::is_guess));
  for (const SourceEntry& each : known) {
    if (each.is_spelled) continue;
    Meanings& meanings = entries_[{each.layout, each.key}];
    // Where it still was one, the transcript shows it.
    if (each.is_guess && !meanings.empty()) continue;
    // The list of speakers may have put another name into the same entry.
    const auto is_same = [&](const DixEntry& meaning) {
      return NameTheSame(transcript, meaning.text, each.text);
    };
    if (std::ranges::any_of(meanings, is_same)) continue;
    meanings.push_back(MakeEntry(each.layout, each.key, each.text));
    meanings.back().SetAIData(each.conflict_data);
    count_ = std::max(count_, meanings.size());
  }
}

/// Older transcripts don't know their entries. What the dictionaries have now is the best guess,
/// but for what stands there as steno.
void EarlierEntries::ReadFrom(const CEngDoc& transcript, CDixDoc& main) {
  CEngDoc job(transcript.user());
  job.SetPath(transcript.GetPath());
  job.EditHeader().dictionaries = transcript.header().dictionaries;
  const DictionarySearch search(job, [&main] { return &main; });
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const TextOfStrokes& each : ReadTextOfStrokes(*at)) {
      if (IsUntranslated(*at, each)) continue;
      std::vector<ParagraphUnit> strokes;
      for (int i = each.strokes.first; i < each.strokes.end(); ++i) {
        strokes.push_back(at->GetStrokeUnit(i));
      }
      ReadStrokes(strokes, TranslateStrokes(job, search, strokes));
    }
  }
  CloseJobDictionaries(job);
}

void EarlierEntries::ReadStrokes(const std::vector<ParagraphUnit>& strokes,
                                 const std::vector<TranslatedEntry>& entries) {
  auto stroke = strokes.begin();
  for (const TranslatedEntry& entry : entries) {
    const LayoutId layout = stroke->layout;
    std::string key;
    for (const auto next = stroke + entry.strokes; stroke != next; ++stroke) {
      key += KeyBytes(stroke->keys);
    }
    Meanings& meanings = entries_[{layout, key}];
    const bool is_new = meanings.empty() && !entry.text.empty();
    if (is_new) meanings.push_back(MakeEntry(layout, key, entry.text));
  }
}

void EarlierEntries::AddCommand(const ParagraphUnit& stroke, CDixDoc& main) {
  const std::string key = KeyBytes(stroke.keys);
  Meanings& meanings = entries_[{stroke.layout, key}];
  DixEntry entry = MakeEntry(stroke.layout, key, {});
  const bool is_known = !meanings.empty() || !main.Lookup(entry, CDixDoc::kCopyText);
  if (is_known || !(IsDeleteCommand(entry.text) || IsMacroCommand(entry.text))) return;
  meanings.push_back(entry);
}

void EarlierEntries::ReadGuesses(const CEngDoc& transcript) {
  const SourceEntries* const entries = transcript.Find<SourceEntries>();
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const TextOfStrokes& each : ReadTextOfStrokes(*at)) {
      if (each.strokes.count != 1 || !IsUntranslated(*at, each)) continue;
      const ParagraphUnit& stroke = at->GetStrokeUnit(each.strokes.first);
      const SourceEntry* const guess =
          entries ? entries->FindGuess(KeyBytes(stroke.keys), stroke.layout) : nullptr;
      guesses_[IdentifyStroke(stroke)] = guess ? guess->text : std::string();
    }
  }
}

bool EarlierEntries::WereDecided(const BegunParagraph& paragraph) const {
  return std::ranges::any_of(entries_, [&](const auto& each) {
    const auto& [place, meanings] = each;
    return !meanings.empty() && meanings.back().IsConflict() &&
           meanings.back().text.find(kSpeakerCommand) != std::string::npos &&
           paragraph.IsBegunBy(place.second);
  });
}

std::size_t EarlierEntries::CountMeanings() const { return std::min(count_, kMostMeanings); }

void EarlierEntries::Store(CDixDoc& dictionary, std::size_t changes) const {
  for (const auto& [place, meanings] : entries_) {
    if (meanings.empty()) continue;
    dictionary.StoreEntry(meanings[meanings.size() - 1 - std::min(changes, meanings.size() - 1)]);
  }
}

}  // namespace quorvex
