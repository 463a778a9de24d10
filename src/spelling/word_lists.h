#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace quorvex {

/// Words in the order in which they came, each once.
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
/// after it. What was added and removed is remembered apart, because the file may meanwhile change
/// by another hand.
class WordList {
 public:
  /// Reads the file, which is made if there is none. False if it can't be read or is empty. Words
  /// that were added without a file, or to this one, are kept; those of another stay with it.
  bool Load(const std::filesystem::path& file);
  /// For a file that can't be read now: new words wait until a save reaches it.
  void Await(const std::filesystem::path& file);
  bool HasFile() const { return !file_.empty(); }
  const std::filesystem::path& file() const { return file_; }

  void Add(std::string_view word);
  void Remove(std::string_view word);
  /// Brings the file and the words together. If that fails, the words here stay as they are. False
  /// if there was something to write.
  bool Save();

  const OrderedWords& words() const { return words_; }

 private:
  enum class Outcome { kRead, kMissing, kFailed };

  Outcome Read(std::string& header, OrderedWords& words) const;
  /// Puts in what was added and takes out what was removed; true if that made a difference.
  bool ApplyChanges(OrderedWords& words) const;

  std::filesystem::path file_;
  OrderedWords words_;
  OrderedWords added_;
  OrderedWords removed_;
};

}  // namespace quorvex
