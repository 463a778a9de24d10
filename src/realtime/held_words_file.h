#pragma once

#include <cstddef>
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/files/descriptor.h"
#include "realtime/held_words.h"

namespace quorvex {

/// What has changed in the words that an output holds.
struct HeldChange {
  int output = 0;  ///< its place in the list
  int type = 0;
  bool is_left = false;  ///< by an earlier session, whose job hasn't gone on yet
  bool has_head = false;
  int from = 0;
  std::string transcript;  ///< if set, no other words are held than those that follow
  int paragraph = 0;       ///< 0: none has changed
  int same_text = 0;       ///< so many of its characters stay, and so many of its words
  int same_words = 0;
  HeldParagraph rest;
};

/// Knows after a crash or a break which words the outputs held then. What changes is added to a
/// small file, which is never flushed: it has to outlive the program, and not the computer's start.
class HeldWordsFile {
 public:
  /// Opens the file of the program that ran before. Without this call nothing is kept.
  void Open(const std::filesystem::path& file);

  bool IsOpen() const { return !path_.empty(); }
  /// Whether the next call of `Add` has to bring all words that are held.
  bool BeginsAnew() const { return begins_anew_ || size_ == 0; }
  /// To be called before anything goes out: a word that leaves must not be there any more.
  void Add(const std::vector<HeldChange>& changes);
  /// To be called when no words are held. Those that an earlier session has left stay until their
  /// job goes on.
  void Clear(const std::vector<HeldChange>& changes);
  /// What outputs have held until now waits for its job, but for that of those that still send it
  /// themselves. The next call of `Add` has to bring all words that are held.
  void LeaveWords(const std::set<int>& sending);
  /// To be called when an output gets a place in the list (`by` is 1) or loses it (-1).
  void MovePlaces(int from, int by);
  /// Gives what an output has left to the one that takes its place.
  void PassLeftOn(int from, int to, int type);
  /// What earlier sessions have left, by the outputs' places.
  const std::vector<std::pair<int, HeldWords>>& left() const { return left_; }
  /// Forgets what was left on other days.
  void KeepDay(const std::string& day);
  /// Keeps words for an output that takes the place of the one that held them.
  void PassOn(const std::vector<HeldChange>& words);
  /// The words that outputs held of this transcript when the program died or the job ended, by the
  /// outputs' places. They are theirs again: the next call returns none.
  std::map<int, HeldWords> Take(const std::string& transcript);

 private:
  void Write(const std::vector<HeldChange>& changes);

  std::filesystem::path path_;
  Descriptor file_;  ///< none until something is written
  std::size_t size_ = 0;
  std::size_t most_ = 0;  ///< it is written anew when it is longer
  bool begins_anew_ = true;
  std::vector<std::pair<int, HeldWords>> left_;  ///< of earlier sessions, until theirs goes on
  /// Of closed outputs that still send them, and can't tell any more where they stand. They stay
  /// when the file is written anew.
  std::vector<std::pair<int, HeldWords>> sending_;
};

}  // namespace quorvex
