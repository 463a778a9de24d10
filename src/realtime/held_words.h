#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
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

/// Whether the mark with which a text ends belongs to the next word, and not to the one before.
bool OpensWord(std::u16string_view text);
/// Whether what stands there joins the text before it, as an ending or the mark of a sentence does.
/// A mark that doesn't, such as ">>" or a dash, begins something new.
bool JoinsTextBefore(const CDocHandle& at);

/// A mark that ends a sentence of which the receiver has all words.
struct HeldMark {
  int paragraph;  ///< its id
  std::string text;
};
/// Takes it away from the words, if they begin with one: it can't begin a line.
std::optional<HeldMark> TakeFirstMark(HeldWords& held);

/// Marks the words as on air, but for those from `limit` on and what is off air, and returns the
/// character before the first one. None when nobody finds any.
std::optional<CDocHandle> MarkHeldWords(CEngDoc& document, const HeldWords& held,
                                        const CDocHandle& limit);

/// Where the words stand in a transcript that was made anew since, by their numbers.
std::map<int, CDocHandle> FindWordsAgain(CEngDoc& document, const HeldWords& held);

/// Sets a transcript's air marks aside as long as this object lives. What is marked meanwhile can
/// go out to a single receiver as live text does.
class AirMarksAside {
 public:
  explicit AirMarksAside(CEngDoc& document);
  ~AirMarksAside();
  AirMarksAside(const AirMarksAside&) = delete;
  AirMarksAside& operator=(const AirMarksAside&) = delete;

 private:
  std::vector<std::pair<CParagraph*, AirMarks>> marks_;
};

}  // namespace quorvex
