#pragma once

#include <cstddef>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "core/files/descriptor.h"
#include "realtime/held_words.h"

namespace quorvex {

/// What has changed in the words that an output holds.
struct HeldChange {
  int output = 0;  ///< its place in the list
  int type = 0;
  bool has_head = false;
  int from = 0;
  std::string transcript;  ///< if set, no other words are held than those that follow
  int paragraph = 0;       ///< 0: none has changed
  int same_text = 0;       ///< so many of its characters stay, and so many of its words
  int same_words = 0;
  HeldParagraph rest;
};

/// Knows after a crash which words the outputs held then. What changes is added to a small file,
/// which is never flushed: it has to outlive the program, and not the computer's start.
class HeldWordsFile {
 public:
  /// Opens the file of the program that ran before. Without this call nothing is kept.
  void Open(const std::filesystem::path& file);

  bool IsOpen() const { return !path_.empty(); }
  /// Whether the next call of `Add` has to bring all words that are held.
  bool BeginsAnew() const { return begins_anew_ || size_ == 0; }
  void BeginAnew() { begins_anew_ = true; }
  /// To be called before anything goes out: a word that leaves must not be there any more.
  void Add(const std::vector<HeldChange>& changes);
  /// To be called when no words are held. Those that the program before has left stay until their
  /// job goes on.
  void Clear();
  /// Keeps words for an output that takes the place of the one that held them.
  void PassOn(const std::vector<HeldChange>& words);
  /// The words that outputs held of this transcript when the program died, by the outputs' places.
  /// They are theirs again: the next call returns none.
  std::map<int, HeldWords> Take(const std::string& transcript);

 private:
  std::filesystem::path path_;
  Descriptor file_;  ///< none until something is written
  std::size_t size_ = 0;
  std::size_t most_ = 0;  ///< it is written anew when it is longer
  bool begins_anew_ = true;
  std::map<int, HeldWords> left_;  ///< of the program that ran before, until a session asks for it
};

}  // namespace quorvex
