#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <unordered_set>
#include <utility>
#include <vector>

namespace quorvex {

/// A set of words that remembers the order in which they were added.
class OrderedWords {
 public:
  bool Contains(std::string_view word) const { return set_.contains(std::string(word)); }
  bool Add(std::string_view word);
  bool Remove(std::string_view word);
  bool IsEmpty() const { return order_.empty(); }
  auto begin() const { return order_.begin(); }
  auto end() const { return order_.end(); }

 private:
  std::vector<std::string> order_;
  std::unordered_set<std::string> set_;
};

/// A user's word list with its file: a header line, which is kept as it is, and a word on each line
/// after it. Added and removed words are remembered separately, because another program may change
/// the file meanwhile.
class WordList {
 public:
  /// Reads the file, which is made if it is missing. False if it can't be read or is empty. Words
  /// that were added before, without a file or with this one, are kept; words that belong to
  /// another file are not taken along.
  bool Load(const std::filesystem::path& file);
  /// Names the file of this list when it can't be read now: new words wait until a save reaches it.
  void Await(const std::filesystem::path& file);
  /// Where a copy of the file goes whenever it is read or written with words; empty: nowhere.
  void SetBackupFolder(std::filesystem::path folder) { backup_folder_ = std::move(folder); }
  bool HasFile() const { return !file_.empty(); }
  const std::filesystem::path& file() const { return file_; }

  void Add(std::string_view word);
  void Remove(std::string_view word);
  /// Merges the changes made here with what the file holds now, and writes it. If that fails, the
  /// words in memory stay as they are. False if there was something to write that couldn't be.
  bool Save();

  const OrderedWords& words() const { return words_; }

 private:
  enum class Outcome { kRead, kMissing, kFailed };

  Outcome Read(std::string& header, OrderedWords& words) const;
  /// Applies the words that were added and removed here to `words`. True if that changed them.
  bool ApplyChanges(OrderedWords& words) const;
  void KeepCopy(const std::string& content) const;

  std::filesystem::path file_;
  std::filesystem::path backup_folder_;
  OrderedWords words_;
  OrderedWords added_;
  OrderedWords removed_;
};

/// Whether a list has lost its words, as after a crash, and this copy still has some.
bool HasMoreWords(const std::filesystem::path& copy, const std::filesystem::path& list);

}  // namespace quorvex
