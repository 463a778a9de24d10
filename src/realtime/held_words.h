#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "realtime/unsent_text.h"

namespace quorvex {

/// Words that an output has been given and that its receiver is still to get.
struct HeldWords {
  int output = 0;  ///< its place in the list
  int type = 0;
  bool has_head = false;  ///< what stands in front of the first one's paragraph has gone out
  std::vector<UnsentText> text;

  bool operator==(const HeldWords&) const = default;
};

/// Knows after a crash which words the outputs held then. These stand in a small file, which is
/// written at once and never flushed: it has to outlive the program, and not the computer's start.
class HeldWordsFile {
 public:
  /// Opens the file of the program that ran before. Without this call nothing is kept.
  void Open(const std::filesystem::path& file);
  ~HeldWordsFile();

  /// To be called with all words that are held before anything goes out: a word that leaves must
  /// not be there any more.
  void Keep(const std::string& transcript, const std::vector<HeldWords>& words);
  /// The words that outputs held of this transcript when the program died. They are theirs again:
  /// the next call returns none.
  std::vector<HeldWords> Take(const std::string& transcript);

 private:
  struct Record {
    std::string transcript;
    std::vector<HeldWords> words;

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
