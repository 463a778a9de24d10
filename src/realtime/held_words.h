#pragma once

#include <cstddef>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// A paragraph with words that an output has been given and that its receiver is still to get.
struct HeldParagraph {
  /// A word, or a piece of one.
  struct Word {
    int number;  ///< as in `SaidWords`
    int begin;   ///< among the characters of `text`
    int end;

    bool operator==(const Word&) const = default;
  };

  int time = 0;         ///< when it began
  std::u16string text;  ///< all of it, since somebody may edit it before the words go out
  std::vector<Word> words;
};

/// The words that an output held when the program died.
struct HeldWords {
  int type = 0;
  bool has_head = false;  ///< what stands in front of the first one's paragraph has gone out
  int from = 0;           ///< words with a lower number have gone out
  std::string transcript;
  std::map<int, HeldParagraph> paragraphs;  ///< by id
};

/// Marks the words as on air, but for those from `limit` on, and returns the character before the
/// first one. None when nobody finds any.
std::optional<CDocHandle> MarkHeldWords(CEngDoc& document, const HeldWords& held,
                                        const CDocHandle& limit);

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
  ~HeldWordsFile();

  bool IsOpen() const { return !path_.empty(); }
  /// Whether the next call of `Add` has to bring all words that are held.
  bool BeginsAnew() const { return begins_anew_ || size_ == 0; }
  void BeginAnew() { begins_anew_ = true; }
  /// To be called before anything goes out: a word that leaves must not be there any more.
  void Add(const std::vector<HeldChange>& changes);
  /// To be called when no words are held. Those that the program before has left stay until their
  /// job goes on.
  void Clear();
  /// Tells how many strokes of these notes have been translated. Their text may go out from now on.
  void SetTranslated(const std::filesystem::path& notes, int strokes);
  /// To be called behind `Add` and before anything goes out.
  void KeepTranslated();
  /// How many strokes of these notes had been translated when something went out last before the
  /// program died. None when nobody knows.
  std::optional<int> CountTranslated(const std::filesystem::path& notes) const;
  /// The words that outputs held of this transcript when the program died, by the outputs' places.
  /// They are theirs again: the next call returns none.
  std::map<int, HeldWords> Take(const std::string& transcript);

 private:
  void Close();
  std::filesystem::path GetTranslatedPath() const;

  std::filesystem::path path_;
  int descriptor_ = -1;  ///< none until something is written
  std::size_t size_ = 0;
  std::size_t most_ = 0;  ///< it is written anew when it is longer
  bool begins_anew_ = true;
  std::map<int, HeldWords> left_;  ///< of the program that ran before, until a session asks for it

  struct Translated {
    std::filesystem::path notes;
    int strokes = 0;

    bool operator==(const Translated&) const = default;
  };
  int translated_descriptor_ = -1;
  Translated translated_;
  Translated kept_translated_;
  Translated left_translated_;  ///< by the program that ran before
};

}  // namespace quorvex
