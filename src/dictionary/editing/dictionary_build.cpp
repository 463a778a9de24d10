#include "dictionary/editing/dictionary_build.h"

#include <algorithm>

#include "core/text/chars.h"
#include "dictionary/editing/ai_items.h"
#include "dictionary/editing/entry_edits.h"

namespace quorvex {
namespace {

constexpr std::string_view kLineEnds = "\r\n";

std::string TakeField(std::string_view& line) {
  const std::string_view field = line.substr(0, line.find('|'));
  line.remove_prefix(std::min(field.size() + 1, line.size()));
  return std::string(field);
}

}  // namespace

BuildList::BuildList(std::string lines, std::size_t place) : lines_(std::move(lines)) {
  GoToLineOf(place);
  if (IsDone()) Restart();
}

/// Goes to the start of the line in which `place` lies, or of the next one that isn't empty.
void BuildList::GoToLineOf(std::size_t place) {
  place = lines_.find_first_not_of(kLineEnds, place);
  if (place == lines_.npos) {
    place_ = lines_.size();
    return;
  }
  const std::size_t end_before = lines_.find_last_of(kLineEnds, place);
  place_ = end_before == lines_.npos ? 0 : end_before + 1;
}

BuildList::Word BuildList::word() const {
  std::string_view line = std::string_view(lines_).substr(place_);
  line = line.substr(0, line.find_first_of(kLineEnds));
  Word word{.text = TakeField(line)};
  for (std::size_t i = 0; i + 1 < kSuggestions; ++i) word.outlines[i] = TakeField(line);
  word.outlines.back() = line;
  return word;
}

void BuildList::ReadNextWord() { GoToLineOf(lines_.find_first_of(kLineEnds, place_)); }

void BuildList::StepBack() {
  const std::size_t before = place_ == 0 ? 0 : lines_.find_last_not_of(kLineEnds, place_ - 1);
  GoToLineOf(before == lines_.npos ? 0 : before);
}

void StoreBuiltWord(CDixDoc& dictionary, std::string_view word, LayoutId layout, std::string key) {
  word = word.substr(0, word.find("~~"));
  if (word.empty() || key.empty()) return;
  DixEntry entry;
  entry.key = std::move(key);
  entry.SetLayout(layout);
  dictionary.Lookup(entry);
  if (entry.text.empty() || entry.text == word || std::ranges::any_of(entry.text, IsDigitChar)) {
    entry.text = word;
  } else {
    if (!entry.IsConflict()) entry.text.insert(0, 1, '\\');
    if (std::ranges::count(ConflictAlternatives(entry.text), word) == 0) {
      entry.text.append(1, '\\').append(word);
    }
  }
  const UndoGroup group(dictionary);
  dictionary.StoreEntry(std::move(entry), CDixDoc::kNewEntry);
}

}  // namespace quorvex
