#include "layout/index/word_index.h"

#include <algorithm>
#include <tuple>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/nearest_letters.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"

namespace quorvex {
namespace {

/// Whether the character belongs to a word when it stands inside it, as in "2.5" or "don’t", but
/// not at its end, where a "’" may close a quotation.
bool IsInnerMark(char16_t character) {
  return character == kLockSpace ||
         std::u16string_view(u".,/:$%-’").find(character) != std::u16string_view::npos;
}

bool IsPercentage(std::u16string_view word) {
  return word.size() > 1 && word.back() == u'%' && IsDigitChar(word[word.size() - 2]);
}

std::u16string_view TrimWord(std::u16string_view word) {
  while (!word.empty() && IsInnerMark(word.back()) && !IsPercentage(word)) word.remove_suffix(1);
  while (word.starts_with(u' ') || word.starts_with(kLockSpace)) word.remove_prefix(1);
  return word;
}

}  // namespace

void CWordIndex::Reset() {
  word_.clear();
  volume_ = -1;
  entries_.clear();
  places_.clear();
  spellings_.clear();
  sorted_.clear();
  page_names.clear();
  page_count = 0;
  half_lines = true;
  several_volumes = false;
}

void CWordIndex::SetExcludedWords(std::u16string_view words) {
  spellings_.clear();
  excluded_.clear();
  for (std::u16string& word : SplitString(words, u',')) excluded_.insert(std::move(word));
}

void CWordIndex::SetCommonWords(const StringList& words) {
  spellings_.clear();
  common_.clear();
  common_.insert(words.begin(), words.end());
}

// Collecting --------------------------------------------------------------------------------------

WordReference CWordIndex::MakeReference(int volume, int page, int line) const {
  return {std::max(volume, 1), page, half_lines ? line / 2 + 1 : line + 1, abs_page};
}

void CWordIndex::AddLineWords(char16_t character, int volume, int page, int line) {
  if (character == kLiteralOn || character == kLiteralOff) return;
  if (volume != volume_) {
    if (volume_ != -1) several_volumes = true;
    volume_ = volume;
  }
  if (!IsWordChar(character) && !IsInnerMark(character)) {
    EndWord();
    return;
  }
  if (word_.empty()) reference_ = MakeReference(volume, page, line);
  word_ += character;
}

void CWordIndex::EndWord() {
  if (word_.empty()) return;
  std::u16string word(TrimWord(word_));
  word_.clear();
  std::replace(word.begin(), word.end(), kLockSpace, u' ');
  Add(word, reference_);

  // "cross-examination" is found under its parts as well.
  constexpr std::u16string_view kJoints = u" /-";
  std::size_t begin = 0;
  for (std::size_t joint; (joint = word.find_first_of(kJoints, begin)) != word.npos;
       begin = joint + 1) {
    const std::u16string_view part = std::u16string_view(word).substr(begin, joint - begin);
    if (!part.empty() && !IsDigitChar(part.front())) Add(part, reference_);
  }
  if (begin > 0) Add(std::u16string_view(word).substr(begin), reference_);
}

void CWordIndex::AddWord(std::u16string_view text, int volume, int page, int line) {
  Add(text, MakeReference(volume, page, line));
}

bool CWordIndex::IsLeftOut(std::u16string_view word) const {
  if (word.size() < 2 || excluded_.contains(std::u16string(word))) return true;
  const std::string narrow = WStringToStdString(word);
  return IsNonCapWord(narrow) || common_.contains(ToLowerCase(narrow));
}

void CWordIndex::Add(std::u16string_view word, const WordReference& reference) {
  // How a word is written decides whether it is left out, so each spelling is asked about once.
  const auto [spelling, is_new] = spellings_.try_emplace(std::u16string(word), kLeftOut);
  if (is_new && !IsLeftOut(word)) {
    const auto [place, is_new_word] = places_.try_emplace(ToUpperW(word), entries_.size());
    if (is_new_word) entries_.push_back({std::u16string(word), {}});
    spelling->second = place->second;
    // A word that is written small anywhere is no name, and is listed small.
    if (IsLowerLetter(word.front())) entries_[place->second].word = word;
  }
  if (spelling->second != kLeftOut) entries_[spelling->second].references.push_back(reference);
}

// Taking out --------------------------------------------------------------------------------------

bool CWordIndex::IsEmpty() const { return entries_.empty() && sorted_.empty(); }

void CWordIndex::Sort() {
  if (entries_.empty()) return;
  std::vector<std::tuple<std::u16string, std::u16string_view, std::size_t>> order;
  order.reserve(places_.size());
  for (const auto& [word, place] : places_) order.emplace_back(ToAlphabet(word), word, place);
  std::sort(order.begin(), order.end());
  for (const auto& each : order) sorted_.push_back(std::move(entries_[std::get<2>(each)]));
  entries_.clear();
  places_.clear();
  spellings_.clear();
}

std::optional<IndexEntry> CWordIndex::NextEntry() {
  Sort();
  if (sorted_.empty()) return std::nullopt;
  IndexEntry entry = std::move(sorted_.front());
  sorted_.pop_front();
  return entry;
}

void CWordIndex::PutBack(IndexEntry entry) {
  Sort();
  sorted_.push_front(std::move(entry));
}

bool CWordIndex::IsTooCommon(const IndexEntry& entry, int pages_for_one) const {
  return pages_for_one > 0 &&
         std::ssize(entry.references) > std::max(page_count / pages_for_one, 1);
}

// Pages -------------------------------------------------------------------------------------------

void AddPage(CWordIndex& index, const Page& page) {
  ++index.page_count;
  index.abs_page = page.position.abs_page;
  index.page_names[index.abs_page] = page.name;
  for (const PageLine& line : page.lines) {
    if (line.kind != LineKind::kText) continue;
    const PagePosition& at = line.position;
    const auto add = [&](char16_t character) {
      index.AddLineWords(character, at.volume, at.page, at.line);
    };
    // Words never run on from one paragraph to the next.
    if (line.first) add(u' ');
    int end = 0;
    for (const CTextUnit& unit : line.units) {
      if (unit.kind == kSpeakerLabelUnit) {
        const std::size_t length = unit.text.find_last_not_of(u' ') + 1;
        index.AddWord(u' ' + unit.text.substr(0, length), at.volume, at.page, at.line);
      }
      if (!unit.IsRunningText()) continue;
      if (unit.concealed || unit.x > end) add(u' ');  // a tab parts words, too
      end = unit.right();
      if (unit.concealed) continue;
      for (const char16_t character : unit.text) add(character);
    }
    if (line.last) add(u' ');
  }
}

}  // namespace quorvex
