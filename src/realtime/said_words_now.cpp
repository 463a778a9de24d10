// What waiting words read by now: somebody may have deleted or corrected them since they were said.
// In doubt they leave as they were, since nobody gets a lost word back.

#include <algorithm>
#include <ranges>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/model/redaction.h"
#include "document/sharing/letters.h"
#include "realtime/said_words.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

/// The longest row of words that both have in common, as pairs of indexes.
std::vector<std::pair<std::size_t, std::size_t>> MatchWords(
    const std::vector<std::u16string>& said, const std::vector<std::u16string>& now) {
  std::vector<std::vector<int>> common(said.size() + 1, std::vector<int>(now.size() + 1));
  for (std::size_t i = said.size(); i-- > 0;) {
    for (std::size_t j = now.size(); j-- > 0;) {
      common[i][j] = said[i] == now[j] ? common[i + 1][j + 1] + 1
                                       : std::max(common[i + 1][j], common[i][j + 1]);
    }
  }
  std::vector<std::pair<std::size_t, std::size_t>> matches;
  for (std::size_t i = 0, j = 0; i < said.size() && j < now.size();) {
    if (said[i] == now[j]) {
      matches.emplace_back(i++, j++);
    } else {
      common[i + 1][j] >= common[i][j + 1] ? ++i : ++j;
    }
  }
  return matches;
}

std::u16string_view TrimBlanks(std::u16string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
  return text.substr(0, text.find_last_not_of(u' ') + 1);
}

bool HasLetters(std::u16string_view text) { return std::ranges::any_of(text, IsOfWord); }

/// The words of a text, and their letters.
struct Words {
  explicit Words(std::u16string_view text) : words(SplitString(text, u' ')) {
    std::erase(words, u"");
    for (const std::u16string& word : words) letters.push_back(GetLetters(word));
  }
  bool Hold(const std::u16string& word) const {
    return std::ranges::find(letters, word) != letters.end();
  }

  std::vector<std::u16string> words, letters;
};

}  // namespace

/// The words that have the same place as one, since text has gone there or was written anew.
SaidWords::Spot SaidWords::FindSpot(std::size_t word) const {
  const Entry& said = words_[word];
  const CParagraph* const paragraph = said.place->paragraph();
  const auto counts = [&](const Entry& other) {
    return other.kind == said.kind && other.left > 0 && !other.IsBlank() && other.place;
  };
  const auto is_there = [&](const Entry& other) {
    return other.place->paragraph() == paragraph && other.place->index() == said.place->index();
  };
  Spot spot;
  std::size_t first = word;
  for (std::size_t i = word; i-- > 0;) {
    if (!counts(words_[i])) continue;
    if (!is_there(words_[i])) break;
    first = i;
  }
  for (const Entry& other : words_ | std::views::drop(first) | std::views::filter(counts)) {
    if (is_there(other)) {
      spot.words.push_back(&other);
      continue;
    }
    const bool follows =
        other.place->paragraph() == paragraph && other.place->index() > said.place->index();
    if (follows) spot.end = other.place->index();
    spot.is_last = false;
    break;
  }
  return spot;
}

/// Whether somebody has deleted or corrected a word of a stretch, or delete strokes have taken it
/// back while output was off. What live text changes otherwise it tells by itself.
bool SaidWords::WasEdited(const Entry& said, int begin, int end) {
  const CEngDoc& document = said.place->GetDocument();
  Letters* const letters = said.place->GetDocument().Find<Letters>();
  const LetterId first = said.place->letter();
  if (!letters || first == 0) return false;
  if (letters->FindMoved({first}).front().paragraph) return false;
  if (letters->WasErased(first)) return true;
  if (document.GetAirMark() == AirMark::kOffAir) return !letters->AreHere({first});
  const CParagraph& paragraph = said.place->GetParagraph();
  for (int i = begin; i < end; i = paragraph.text().NextText(i)) {
    if (IsTypedText(paragraph.GetRunAttributesAt(i).type)) return true;
  }
  return false;
}

std::optional<std::u16string> SaidWords::FindChange(int number, const IsTheirs& is_theirs) const {
  const auto said = std::ranges::lower_bound(words_, number, {}, &Entry::number);
  const bool stands_there = said != words_.end() && said->number == number && said->kind != kHead &&
                            !said->IsBlank() && said->place && said->place->paragraph();
  if (!stands_there) return {};
  if (said->IsTakenBack()) {
    // It has only moved to the next line, and its backspaces follow.
    const bool is_deleted = said->left == 0 && WasEdited(*said, 0, 0);
    return is_deleted ? std::optional(std::u16string(said->text.size(), u' ')) : std::nullopt;
  }
  const CEngDoc& document = said->place->GetDocument();
  const CParagraph& paragraph = said->place->GetParagraph();
  const CodedText& text = paragraph.text();
  const Spot spot = FindSpot(static_cast<std::size_t>(said - words_.begin()));
  const int begin = text.SkipCodes(std::max(said->place->index(), 0));
  const int end = spot.end.value_or(text.size());
  // Who has only a part of a word gets the rest as it was.
  const int before = text.PreviousText(begin);
  const bool goes_on = before != -1 && begin < end && IsWordChar(text.At(before)) &&
                       IsWordChar(text.At(begin)) && said->begins_word;
  if (goes_on) return {};

  std::u16string all;
  for (const Entry* const word : spot.words) all += GetLetters(word->text);
  const auto is_same = [&](const std::u16string& now) {
    return GetLetters(now) == all && (!all.empty() || TrimBlanks(now) == TrimBlanks(said->text));
  };
  std::u16string now =
      begin < end ? ToReceiversLetters(paragraph.GetPlainText(begin, end), letters_) : u"";
  // It may also have been said twice, or written anew.
  if (is_same(now) || (HasLetters(said->text) && Words(now).Hold(GetLetters(said->text))))
    return {};
  std::u16string characters;
  CDocHandle at(*said->place);
  for (int i = begin; i < end; i = text.NextText(i)) {
    at.SetCharIndex(i);
    if (is_theirs(at)) characters += text.At(i);
  }
  now = ToReceiversLetters(characters, letters_);
  if (is_same(now)) return {};
  if (HidesRedacted(document) && !HiddenText(paragraph, begin, end).IsEmpty()) return {};
  if (!WasEdited(*said, begin, end)) return {};
  if (!HasLetters(said->text)) {
    const bool is_gone = TrimBlanks(now).empty();
    return is_gone ? std::optional<std::u16string>(u"") : std::nullopt;
  }

  // Endings were said by themselves.
  std::vector<std::u16string> words;
  std::size_t own = 0;
  bool is_start = true;
  for (const Entry* const word : spot.words) {
    if (!HasLetters(word->text)) continue;
    const bool begins = words.empty() || word->begins_word;
    begins ? words.push_back(GetLetters(word->text)) : void(words.back() += GetLetters(word->text));
    if (word != &*said) continue;
    own = words.size() - 1;
    is_start = begins;
  }
  const Words present(now);
  if (present.words.empty()) return u"";
  if (present.Hold(words[own])) return {};
  std::size_t first = 0, first_now = 0;
  std::size_t last_now = present.words.size();
  for (const auto& [i, j] : MatchWords(words, present.letters)) {
    if (i > own) {
      last_now = j;
      break;
    }
    first = i + 1;
    first_now = j + 1;
  }
  // The first of the words that have gone leaves as what has taken their place.
  const auto from = present.words.begin();
  const std::vector<std::u16string> others(from + static_cast<std::ptrdiff_t>(first_now),
                                           from + static_cast<std::ptrdiff_t>(last_now));
  // At the end that may be live text which is held back, and goes out by itself.
  const bool is_held_back = spot.is_last && last_now == present.words.size() &&
                            document.translation() &&
                            document.user().settings.translation.word_buffer > 0;
  if (is_held_back && std::ranges::any_of(others, HasLetters)) return {};
  // Behind the last word of a correction, live text may have gone on.
  const bool may_be_later = said->kind == kAgain && !spot.end;
  if (words[own] != words[first] || !is_start || others.empty() || may_be_later) return u"";
  std::u16string change;
  for (const std::u16string& word : others) change += (change.empty() ? u"" : u" ") + word;
  const bool is_mark = IsClosingPunctuation(change.front());
  return is_mark ? change : said->text.substr(0, said->text.find_first_not_of(u' ')) + change;
}

void SaidWords::HideDeleted(int from, const IsTheirs& is_theirs) {
  for (auto word = std::ranges::lower_bound(words_, from, {}, &Entry::number); word != words_.end();
       ++word) {
    const auto change = FindChange(word->number, is_theirs);
    word->is_deleted |= change && !HasLetters(*change);
  }
}

void SaidWords::NoteLeft(int number, std::size_t characters) {
  const auto word = std::ranges::lower_bound(words_, number, {}, &Entry::number);
  if (word == words_.end() || word->number != number) return;
  word->unsent = static_cast<std::ptrdiff_t>(word->text.size() - characters);
  word->is_deleted = characters == 0;
  if (word->left == 0) word->text.assign(characters, u' ');  // its receiver has never seen it
}

}  // namespace quorvex
