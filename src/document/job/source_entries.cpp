#include "document/job/source_entries.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/files/transcript_data.h"

namespace quorvex {

namespace {

enum class Kind : char { kEntry, kGuess, kSpelled };

std::string PlaceOf(std::string_view key, LayoutId layout, Kind kind) {
  return std::string{static_cast<char>(kind), static_cast<char>(layout)}.append(key);
}

Kind KindOf(const SourceEntry& entry) {
  return entry.is_spelled ? Kind::kSpelled : entry.is_guess ? Kind::kGuess : Kind::kEntry;
}

}  // namespace

bool SourceEntry::Spells(std::string_view words) const {
  constexpr std::string_view kAround = "{&-} \x10";  // a blank may keep it with a dash behind it
  const auto letters_of = [kAround](std::string_view all) {
    const std::size_t first = std::min(all.find_first_not_of(kAround), all.size());
    return std::string(all.substr(first, all.find_last_not_of(kAround) + 1 - first));
  };
  const std::string letters = letters_of(text);
  const std::string shown = letters_of(words);
  // Small letters have a capital where they begin a sentence.
  return !letters.empty() && (shown == letters || ToLowerCase(shown) == letters);
}

void SourceEntries::Add(const SourceEntry& entry) {
  if (entry.key.empty() || entry.text.empty()) return;
  std::vector<std::size_t>& places = places_[PlaceOf(entry.key, entry.layout, KindOf(entry))];
  const auto known = std::ranges::find_if(places, [&](std::size_t place) {
    return all_[place].text == entry.text && all_[place].conflict_data == entry.conflict_data;
  });
  if (known != places.end()) {
    std::rotate(known, known + 1, places.end());
    return;
  }
  // A guess may be another one at each place.
  const bool is_told = !places.empty() && !entry.is_guess;
  places.push_back(all_.size());
  all_.push_back(entry);
  if (!is_told) all_.back().since = 0;
  longest_key_ = std::max(longest_key_, entry.key.size());
}

void SourceEntries::Add(const std::vector<SourceEntry>& entries) {
  for (const SourceEntry& entry : entries) Add(entry);
}

void SourceEntries::AddOthers(std::vector<SourceEntry> entries) {
  for (SourceEntry& entry : entries) {
    entry.since = 0;
    Add(entry);
  }
}

void SourceEntries::Clear() {
  all_.clear();
  places_.clear();
}

const SourceEntry* SourceEntries::Find(const std::string& place, std::size_t earlier) const {
  const auto found = places_.find(place);
  if (found == places_.end()) return nullptr;
  const std::vector<std::size_t>& places = found->second;
  return &all_[places[places.size() - 1 - std::min(earlier, places.size() - 1)]];
}

const SourceEntry* SourceEntries::FindLongest(std::string_view keys, LayoutId layout,
                                              std::size_t earlier) const {
  for (std::size_t size = std::min(keys.size(), longest_key_); size > 0; size -= kKeyBytes) {
    const auto* const found = Find(PlaceOf(keys.substr(0, size), layout, Kind::kEntry), earlier);
    if (found) return found;
  }
  return nullptr;
}

const SourceEntry* SourceEntries::FindGuess(std::string_view key, LayoutId layout,
                                            std::size_t earlier) const {
  return Find(PlaceOf(key, layout, Kind::kGuess), earlier);
}

const SourceEntry* SourceEntries::FindSpelled(
    std::string_view key, LayoutId layout, const std::function<std::string()>& read_words) const {
  const auto found = places_.find(PlaceOf(key, layout, Kind::kSpelled));
  if (found == places_.end()) return nullptr;
  const std::string words = read_words();
  for (const std::size_t place : found->second) {
    if (all_[place].Spells(words)) return &all_[place];
  }
  return nullptr;
}

std::vector<SourceEntry> GetSourceEntries(const CEngDoc& document) {
  const SourceEntries* const entries = document.Find<SourceEntries>();
  return entries ? entries->all() : std::vector<SourceEntry>();
}

std::vector<SourceEntry> FindUsed(const std::vector<SourceEntry>& entries,
                                  const std::vector<StoredParagraph>& paragraphs) {
  std::unordered_map<StenoKeys, std::vector<std::size_t>> by_first_stroke;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    by_first_stroke[KeysAt(entries[i].key, 0)].push_back(i);
  }
  std::string strokes;
  for (const StoredParagraph& paragraph : paragraphs) {
    for (const ParagraphUnit& unit : paragraph.content.units) {
      if (unit.IsCounted()) AppendKeys(strokes, unit.keys);
    }
  }
  std::vector<bool> is_used(entries.size());
  for (std::size_t i = 0; i < StrokeCount(strokes); ++i) {
    const auto found = by_first_stroke.find(KeysAt(strokes, i));
    if (found == by_first_stroke.end()) continue;
    std::erase_if(found->second, [&](std::size_t entry) {
      const std::string& key = entries[entry].key;
      return is_used[entry] = strokes.compare(i * kKeyBytes, key.size(), key) == 0;
    });
  }
  std::vector<SourceEntry> used;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    if (is_used[i]) used.push_back(entries[i]);
  }
  return used;
}

}  // namespace quorvex
