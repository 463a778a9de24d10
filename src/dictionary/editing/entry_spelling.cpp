#include "dictionary/editing/entry_spelling.h"

#include <algorithm>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "dictionary/editing/entry_edits.h"
#include "dictionary/list/dix_list.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

bool BelongsToWord(char c) { return c != '\\' && c != '{' && IsWordCharNotHyphen(c); }

/// Moves `at` to the start of the next word and gives that; empty at the end.
std::string NextWord(std::string_view text, std::size_t& at) {
  while (at < text.size() && !BelongsToWord(text[at])) {
    at = text[at] == '{' ? std::min(text.find('}', at), text.size()) : at + 1;
  }
  const std::string_view rest = text.substr(at);
  return {rest.begin(), std::ranges::find_if_not(rest, BelongsToWord)};
}

}  // namespace

EntrySpelling::EntrySpelling(DixList& list, IsCorrect is_correct, Ask ask)
    : list_(list), is_correct_(std::move(is_correct)), ask_(std::move(ask)) {}

EntrySpelling::Outcome EntrySpelling::SpellCheckEntry(std::uint32_t id) {
  CDixDoc& dictionary = list_.dictionary();
  Outcome outcome = Outcome::kCorrect;
  std::optional<DixEntry> entry = dictionary.store().GetEntry(id);
  if (!entry) return outcome;
  std::size_t at = 0;
  for (std::string word; !(word = NextWord(entry->text, at)).empty(); at += word.size()) {
    if (is_correct_(word)) continue;
    outcome = Outcome::kHadErrors;
    progress_.reset();  // the progress window would cover the question
    list_.SelectEntry(*entry);
    const SpellingVerdict verdict = ask_(word);
    if (verdict.action == SpellingVerdict::kStop) return Outcome::kStopped;
    if (verdict.action == SpellingVerdict::kGoOn) continue;
    const UndoGroup group(dictionary);
    if (verdict.action == SpellingVerdict::kDeleteEntry) {
      dictionary.DeleteEntry(*entry);
      break;
    }
    entry->text.replace(at, word.size(), verdict.word);
    word = verdict.word;
    dictionary.ReplaceEntry(*entry, *entry);
  }
  return outcome;
}

EntrySpelling::Outcome EntrySpelling::CheckCurrentEntry() {
  if (list_.GetRowCount() == 0) return Outcome::kStopped;
  return SpellCheckEntry(list_.index().GetIdAt(list_.CurrentRow()));
}

void EntrySpelling::CheckToEnd() {
  const int start = list_.CurrentRow();
  // The ids are collected first, since a corrected entry may move to another row.
  const std::vector<std::uint32_t> ids = list_.index().GetIds(start);
  bool goes_on = true;
  for (std::size_t done = 0; goes_on && done < ids.size(); ++done) {
    if (!progress_) {
      progress_ = StartProgress(cmd::kCheckSpelling, str::kReading);
      progress_->SetRange(0, std::ssize(ids));
    }
    goes_on = progress_->Advance(static_cast<std::int64_t>(done)) &&
              SpellCheckEntry(ids[done]) != Outcome::kStopped;
  }
  progress_.reset();
  if (goes_on) list_.SelectRow(start);
}

}  // namespace quorvex
