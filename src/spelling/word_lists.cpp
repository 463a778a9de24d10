#include "spelling/word_lists.h"

#include <algorithm>

#include "core/files/files.h"
#include "core/log.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

/// The header of the spelling library's own word lists. Nothing reads it, but other programs expect
/// one.
constexpr char kHeader[] = "personal_ws-1.1 en 3 ";

std::string WriteLines(std::string content, const OrderedWords& words) {
  content += "\r\n";
  for (const std::string& word : words) content += word + "\r\n";
  return content;
}

bool HasWords(const std::filesystem::path& file) {
  std::string content;
  if (!ReadWholeFile(file, content)) return false;
  std::string_view words = content;
  TakeLine(words);
  return words.find_first_not_of("\r\n") != words.npos;
}

}  // namespace

bool OrderedWords::Add(std::string_view word) {
  if (!set_.emplace(word).second) return false;
  order_.emplace_back(word);
  return true;
}

bool OrderedWords::Remove(std::string_view word) {
  if (set_.erase(std::string(word)) == 0) return false;
  order_.erase(std::find(order_.begin(), order_.end(), word));
  return true;
}

WordList::Outcome WordList::Read(std::string& header, OrderedWords& words) const {
  std::error_code error;
  if (!std::filesystem::exists(file_, error)) return Outcome::kMissing;
  std::string content;
  if (!ReadWholeFile(file_, content)) return Outcome::kFailed;
  if (content.empty()) return Outcome::kMissing;
  std::string_view rest = content;
  header = TakeLine(rest);
  while (!rest.empty()) {
    if (const std::string_view word = TakeLine(rest); !word.empty()) words.Add(word);
  }
  return Outcome::kRead;
}

bool WordList::ApplyChanges(OrderedWords& words) const {
  bool is_changed = false;
  for (const std::string& word : added_) is_changed |= words.Add(word);
  for (const std::string& word : removed_) is_changed |= words.Remove(word);
  return is_changed;
}

bool WordList::Load(const std::filesystem::path& file) {
  WordList list;
  list.file_ = file;
  list.backup_folder_ = backup_folder_;
  std::error_code error;
  if (!std::filesystem::exists(file, error) && !ReplaceFile(file, WriteLines(kHeader, {}))) {
    return false;
  }
  std::string header;
  if (list.Read(header, list.words_) != Outcome::kRead) return false;
  // Without words, it may be a crash that has emptied it.
  if (!list.words_.IsEmpty()) list.KeepCopy(WriteLines(header, list.words_));
  if (!HasFile() || file_ == file) {
    list.added_ = std::move(added_);
    list.removed_ = std::move(removed_);
    list.ApplyChanges(list.words_);
  }
  *this = std::move(list);
  return true;
}

void WordList::Await(const std::filesystem::path& file) {
  if (HasFile() && file_ != file) {
    WordList other;
    other.SetBackupFolder(std::move(backup_folder_));
    *this = std::move(other);
  }
  file_ = file;
}

void WordList::Add(std::string_view word) {
  removed_.Remove(word);
  added_.Add(word);
  words_.Add(word);
}

void WordList::Remove(std::string_view word) {
  added_.Remove(word);
  removed_.Add(word);
  words_.Remove(word);
}

bool WordList::Save() {
  if (!HasFile()) return true;
  std::string header(kHeader);
  OrderedWords words;
  const Outcome outcome = Read(header, words);
  if (outcome == Outcome::kFailed) return added_.IsEmpty() && removed_.IsEmpty();
  // A file that is missing or empty is written anew from the words in memory.
  if (outcome == Outcome::kMissing) words = words_;
  if (ApplyChanges(words) || outcome == Outcome::kMissing) {
    const std::string content = WriteLines(header, words);
    if (!ReplaceFile(file_, content)) return outcome == Outcome::kMissing && words.IsEmpty();
    if (outcome == Outcome::kRead || !words.IsEmpty()) KeepCopy(content);
  }
  words_ = std::move(words);
  return true;
}

void WordList::KeepCopy(const std::string& content) const {
  if (backup_folder_.empty()) return;
  const std::filesystem::path copy = backup_folder_ / file_.filename();
  std::error_code ignored;
  std::string present;
  if (std::filesystem::equivalent(copy, file_, ignored) ||
      (ReadWholeFile(copy, present) && present == content)) {
    return;
  }
  if (const Result kept = ReplaceFile(copy, content); !kept) {
    WriteLog("The copy of a word list could not be written. " + kept.reason());
  }
}

bool HasMoreWords(const std::filesystem::path& copy, const std::filesystem::path& list) {
  std::error_code ignored;
  return std::filesystem::is_directory(list.parent_path(), ignored) && !HasWords(list) &&
         HasWords(copy);
}

}  // namespace quorvex
