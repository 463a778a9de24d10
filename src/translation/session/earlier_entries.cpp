#include "translation/session/earlier_entries.h"

#include <algorithm>
#include <functional>
#include <ranges>

#include "dictionary/dix_doc.h"
#include "dictionary/entry_actions.h"
#include "document/job/job_dictionaries.h"
#include "document/job/marks_of_strokes.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/stroke_identity.h"
#include "document/model/translation_moves.h"
#include "document/notes/begun_paragraphs.h"
#include "document/notes/chosen_texts.h"
#include "translation/entries/tran_entry.h"
#include "translation/globals/written_words.h"
#include "translation/strokes/longest_match.h"

namespace quorvex {
namespace {

DixEntry MakeEntry(LayoutId layout, const std::string& key, const std::string& text) {
  DixEntry entry;
  entry.key = key;
  entry.text = text;
  entry.SetLayout(layout);
  return entry;
}

/// Whether the strokes of an entry write the same now.
bool HasStill(CDixDoc* dictionary, DixEntry entry) {
  const std::string text = entry.text;
  return !dictionary || (dictionary->Lookup(entry, CDixDoc::kCopyText) && entry.text == text);
}

bool IsUntranslated(const CParagraph& paragraph, const TextOfStrokes& translation) {
  const int text = paragraph.text().SkipCodes(translation.from);
  return text < translation.to && paragraph.GetRunAttributesAt(text).type == kUntranslated;
}

/// Goes through the strokes of a transcript. `use` is told the first of some that were written
/// together, and how many there are, and gives how many of them its entry has.
template <typename Use>
void ForEachEntry(const CEngDoc& transcript, Use use) {
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const TextOfStrokes& each : ReadTextOfStrokes(*at)) {
      StrokeRange strokes = each.strokes;
      const int end = std::min(strokes.end(), at->CountEntries());
      while (strokes.first < end) {
        strokes.count = end - strokes.first;
        strokes.first += use(*at, strokes, IsUntranslated(*at, each));
      }
    }
  }
}

}  // namespace

std::set<std::string> ListStrokesWithinEntries(const CEngDoc& transcript) {
  std::set<std::string> within;
  const SourceEntries* const entries = transcript.Find<SourceEntries>();
  if (!entries) return within;
  ForEachEntry(transcript, [&](const CParagraph& paragraph, const StrokeRange& strokes, bool) {
    const SourceEntry* const entry = entries->FindLongest(
        ReadKeys(paragraph, strokes), paragraph.GetStrokeUnit(strokes.first).layout);
    const int count = entry ? static_cast<int>(StrokeCount(entry->key)) : 1;
    for (int i = 0; i + 1 < count; ++i) {
      within.insert(IdentifyStroke(paragraph.GetStrokeUnit(strokes.first + i)));
    }
    return count;
  });
  return within;
}

EarlierEntries::EarlierEntries(const CEngDoc& transcript, const BegunParagraphs& paragraphs,
                               const ChosenTexts& chosen, CDixDoc* main)
    : included_(std::make_shared<IncludedTexts>(transcript)) {
  ReadKnown(transcript);
  FindMissing(ReadWritten(transcript, paragraphs, chosen), main);
  if (!main) return;
  if (entries_.empty()) ReadFrom(transcript, *main);
  AddCommands(transcript, *main);
}

void EarlierEntries::ReadKnown(const CEngDoc& transcript) {
  for (const SourceEntry& each : GetSourceEntries(transcript)) {
    if (each.is_spelled) continue;
    Meaning entry{MakeEntry(each.layout, each.key, each.text), each.since};
    entry.SetAIData(each.conflict_data);
    if (!each.is_guess) entries_[{each.layout, each.key}].push_back(entry);
    with_guesses_[{each.layout, each.key}].push_back(std::move(entry));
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
    std::vector<Meaning>& meanings = entries_[{layout, key}];
    const bool is_new = meanings.empty() && !entry.text.empty();
    if (is_new) meanings.push_back({MakeEntry(layout, key, entry.text)});
  }
}

/// A transcript tells nothing of entries without text. Those of several strokes stand where none of
/// them has written any.
void EarlierEntries::AddCommands(const CEngDoc& transcript, CDixDoc& main) {
  constexpr std::size_t kLongestCommand = 4 * kKeyBytes;
  std::string without_text;  // the last strokes
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& stroke : at->units().all()) {
      const std::string keys = KeyBytes(stroke.keys);
      AddCommand(stroke.layout, keys, main);
      without_text = stroke.IsCounted() ? "" : without_text + keys;
      if (without_text.size() > kLongestCommand) without_text.erase(0, kKeyBytes);
      for (std::size_t from = 0; from + kKeyBytes < without_text.size(); from += kKeyBytes) {
        AddCommand(stroke.layout, without_text.substr(from), main);
      }
    }
  }
}

void EarlierEntries::AddCommand(LayoutId layout, const std::string& key, CDixDoc& main) {
  DixEntry entry = MakeEntry(layout, key, {});
  const auto known = entries_.find({layout, key});
  const bool is_known = known != entries_.end() && !known->second.empty();
  if (is_known || !main.Lookup(entry, CDixDoc::kCopyText)) return;
  const bool is_command = IsDeleteCommand(entry.text) || IsMacroCommand(entry.text);
  if (is_command) entries_[{layout, key}].push_back({entry});
}

std::vector<EarlierEntries::Place> EarlierEntries::ReadWritten(const CEngDoc& transcript,
                                                               const BegunParagraphs& paragraphs,
                                                               const ChosenTexts& chosen) {
  std::vector<Place> places;
  if (with_guesses_.empty()) return places;
  EntryFinder finder(transcript, paragraphs, entries_);
  EntryFinder guesses(transcript, paragraphs, with_guesses_);
  ForEachEntry(transcript, [&](const CParagraph& paragraph, const StrokeRange& strokes,
                               bool is_untranslated) {
    const ParagraphUnit& stroke = paragraph.GetStrokeUnit(strokes.first);
    const std::string identity = IdentifyStroke(stroke);
    // What shows as a guess may be that of an entry, too.
    const DixEntry* entry = is_untranslated ? nullptr : finder.Find(paragraph, strokes);
    if (!entry) entry = guesses.Find(paragraph, strokes);
    if (!entry) {
      if (!is_untranslated) return 1;
      const std::string keys = KeyBytes(stroke.keys);
      written_[identity] = MakeEntry(stroke.layout, keys, "");
      places.push_back({.stroke = identity, .keys = keys});
      return 1;
    }
    const int count = static_cast<int>(StrokeCount(entry->key));
    DixEntry& written = written_[identity] = *entry;
    const int choice =
        entry->IsConflict() ? chosen.Find(stroke, ChosenTexts::kAnywhere, entry->text) : 0;
    if (choice > 0) written.text = CTranEntry{.text = entry->text}.GetAlternative(choice);
    const bool is_beginning = finder.IsBeginning(*entry);
    const int last = strokes.first + count - 1;
    if (finder.IsInclusion(*entry)) included_->Add(paragraph, last);
    places.push_back({.stroke = identity,
                      .keys = entry->key,
                      .entry = entry,
                      .is_beginning = is_beginning,
                      .has_begun = is_beginning && !paragraphs.Find(paragraph, last).empty()});
    return count;
  });
  return places;
}

/// Whoever has got an entry may have spoken before, when his strokes still lacked it or wrote a
/// word.
void EarlierEntries::FindMissing(const std::vector<Place>& places, CDixDoc* main) {
  constexpr std::size_t kLongestKey = 20 * kKeyBytes;
  std::map<std::string, const DixEntry*> next;  // by keys, which all begin a paragraph
  std::string following;
  for (const Place& place : places | std::views::reverse) {
    following.insert(0, place.keys);
    following.resize(std::min(following.size(), kLongestKey));
    if (place.is_beginning) next[place.keys] = place.entry;
    if (place.has_begun) continue;
    const DixEntry* missing = place.is_beginning ? place.entry : nullptr;
    for (const auto& [keys, entry] : next) {  // the longest one last
      if (!place.is_beginning && following.starts_with(keys)) missing = entry;
    }
    const bool is_word = place.entry && !place.is_beginning;
    if (!missing || (is_word && HasStill(main, *place.entry))) continue;
    missing_[place.stroke] = {missing->key, missing->text};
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

void EarlierEntries::Store(CDixDoc& dictionary) const {
  for (const auto& [place, meanings] : entries_) {
    if (!meanings.empty()) dictionary.StoreEntry(meanings.back());
  }
}

}  // namespace quorvex
