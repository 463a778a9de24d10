#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace quorvex {

/// A word that an output has been given and still holds, since more may belong to it.
struct HeldWord {
  int output = 0;  ///< its place in the list
  int type = 0;
  int to_end = 0;  ///< characters from the word's first one to the end of the transcript
  std::string word;
  std::optional<std::string> head;  ///< of its paragraph, when that is to go out with it

  bool operator==(const HeldWord&) const = default;
};

/// Knows after a crash which words the outputs held then. These stand in a small file, which is
/// written at once and never flushed: it has to outlive the program, and not the computer's start.
class HeldWords {
 public:
  /// Opens the file of the program that ran before. Without this call nothing is kept.
  void Open(const std::filesystem::path& file);
  ~HeldWords();

  /// To be called with all words that are held before anything goes out: a word that leaves must
  /// not be there any more.
  void Keep(const std::string& transcript, const std::vector<HeldWord>& words);
  /// The words that outputs held of this transcript when the program died. They are theirs again:
  /// the next call returns none.
  std::vector<HeldWord> Take(const std::string& transcript);

 private:
  struct Record {
    std::string transcript;
    std::vector<HeldWord> words;

    bool operator==(const Record&) const = default;
  };

  void Close();
  static std::string Pack(const Record& record);
  static Record Unpack(const std::string& content);

  int descriptor_ = -1;
  Record kept_;  ///< what the file holds
  Record left_;  ///< of the program that ran before, until a session asks for it
};

}  // namespace quorvex
